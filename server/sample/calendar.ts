import { makeProgressKey } from "../../src/lib/jobs/rows";
import type { RegisteredInterview } from "../../src/lib/records/interviews";
import type { JobRow } from "../../src/lib/records/jobs";
import {
  addDaysToDayKey,
  todayKeyInZone,
  weekStartDayKey,
  zonedDayMinutesToIso,
} from "../../src/lib/time/zones";
import type { Member, StoredProfile } from "../data";
import type { Server } from "../frame/server";
import { announceInterview } from "../resources/interviews/interviews";
import { newInterview } from "../resources/interviews/records";
import type { Dice } from "./random";

type Meeting = [
  /** Days from the Sunday that starts this week. */
  day: number,
  clock: string,
  minutes: number,
  /** Place in the list of profiles. */
  profile: number,
  type: string,
  mode: string,
  notes?: string,
];

const FIRST_ROUNDS: Meeting[] = [
  [-6, "10:00", 45, 0, "Initial Screen", "video-call"],
  [-5, "15:30", 60, 1, "Initial Screen", "phone-call"],
  [-4, "11:00", 45, 3, "Initial Screen", "video-call"],
  [1, "09:30", 45, 0, "Initial Screen", "video-call", "Recruiter: Jana. Ask about the on-call rota."],
  [1, "14:00", 60, 2, "Technical Screen", "desktop-call"],
  [2, "10:00", 60, 4, "Initial Screen", "video-call"],
  [2, "16:00", 90, 0, "Live Coding", "desktop-call", "Shared editor. Go, two problems, hints are welcome."],
  [3, "11:30", 30, 5, "Initial Screen", "phone-call"],
  [4, "09:00", 60, 3, "System Design", "video-call", "Draw the deployment of one service and scale it."],
  [4, "13:30", 45, 1, "Behavioral/Cultural", "video-call"],
  [5, "10:30", 60, 2, "Panel", "on-site", "Four people. Bring the paper about segmentation."],
  [6, "11:00", 45, 0, "Initial Screen", "video-call"],
  [8, "11:30", 45, 5, "Technical Screen", "video-call"],
  [9, "10:00", 60, 4, "Technical Screen", "video-call"],
  [11, "15:00", 45, 3, "Initial Screen", "phone-call"],
];
/** Starts within the hour, whatever the hour is. */
const SOON: Meeting = [
  0,
  "",
  45,
  0,
  "Technical Screen",
  "video-call",
  "Two engineers. Have the ledger story ready.",
];
const SOON_MS = 35 * 60 * 1000;
const QUARTER_MS = 15 * 60 * 1000;
/** Each follows the first round at its place in the list above. */
const NEXT_ROUNDS: [firstRound: number, ...Meeting][] = [
  [0, 3, "15:00", 75, 0, "System Design", "video-call", "With the two engineers of the first call."],
  [1, 5, "14:00", 60, 1, "Panel", "video-call"],
  [2, 8, "09:30", 60, 3, "Final", "on-site", "Lunch with the team afterwards."],
];
const HOLDS: [title: string, ...Meeting][] = [
  ["Prepare for the system design round", 3, "13:00", 60, 0, "", ""],
  ["Mock interview with Theo", 4, "16:00", 45, 0, "", ""],
];

/** A busy week, with what led to it and what follows. The calendar is read in this time zone. */
export function addInterviews(
  server: Server,
  dice: Dice,
  profiles: readonly StoredProfile[],
  jobs: readonly JobRow[],
  timeZone: string,
): void {
  const { data, now } = server;
  const sunday = weekStartDayKey(todayKeyInZone(timeZone, now()));
  const startOf = (day: number, clock: string) => {
    const [hours, minutes] = clock.split(":").map(Number);
    return zonedDayMinutesToIso(addDaysToDayKey(sunday, day), hours * 60 + minutes, timeZone);
  };
  const soon = new Date(Math.ceil((now() + SOON_MS) / QUARTER_MS) * QUARTER_MS).toISOString();
  const add = (
    [day, clock, durationMinutes, place, meetingType, meetingMode, meetingNotes]: Meeting,
    fields: object,
    parent?: RegisteredInterview,
  ) => {
    const { orgId, ownerId: clientId, content } = profiles[place];
    const owner = data.members.find({ orgId, clientId }) as Member;
    const scheduleIso = clock ? startOf(day, clock) : soon;
    const meeting = { scheduleIso, durationMinutes, meetingType, meetingMode, meetingNotes, ...fields };
    const registered = newInterview(server, owner, content, meeting, parent);
    const interview = {
      ...registered,
      createdAt: Math.min(now(), Date.parse(scheduleIso)) - dice.between(30, 90) * 3_600_000,
    };
    data.interviews.put({ orgId, id: interview.id, interview });
    // What was arranged for next week is news.
    if (day > 7) announceInterview(server, owner, interview);
    return interview;
  };

  const taken = new Set<string>();
  const firstRounds = [...FIRST_ROUNDS, SOON].map((meeting) => {
    const { orgId, id } = profiles[meeting[3]];
    const results = data.applications.held(orgId);
    const row = jobs.find((job) => {
      const { applied, atsScore = 0 } = results.get(makeProgressKey(job.id, id)) ?? {};
      return applied && atsScore >= 60 && !taken.has(job.id);
    });
    if (!row) throw new Error("The sample has too few applications for its interviews.");
    taken.add(row.id);
    const { id: rowId, jobTitle: title, companyName } = row;
    return add(meeting, {
      rowId,
      title,
      companyName,
      meetingLink: `https://meet.example/${rowId.slice(0, 8)}`,
    });
  });
  for (const [first, ...meeting] of NEXT_ROUNDS) {
    const parent = firstRounds[first];
    const { title, companyName, meetingLink } = parent;
    add(meeting, { title, companyName, meetingLink }, parent);
  }
  for (const [title, ...meeting] of HOLDS) add(meeting, { title, calendarKind: "reservation" });
}
