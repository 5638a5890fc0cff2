/*
 * Fills the calendars of the sample profiles with interviews and reserved times around the present
 * week. The tables give each meeting as a day and a clock time, which startsFrom turns into an
 * instant. For each path takeJob finds an application that fits, and the rounds are stored one
 * after another, each with the one before it as its parent. The applications and the members must
 * therefore exist before addInterviews is called, and the profiles must come in the order that the
 * tables count on, from place 0 to 5.
 */
import { makeProgressKey } from "#lib/jobs/rows";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { JobRow } from "#lib/records/jobs";
import { addDaysToDayKey, todayKeyInZone, weekStartDayKey, zonedDayMinutesToIso } from "#lib/time/zonedDates";
import type { Member, StoredProfile } from "../data";
import type { Server } from "../frame/server";
import { newInterview } from "../resources/interviews/interviewRecords";
import { announceInterview } from "../resources/interviews/interviews";
import type { Dice } from "./random";

/**
 * With Sunday as day 0, day 3 is this Wednesday and day -6 the Monday of last week. The clock is
 * local time in the calendar's zone; left empty, it means "soon".
 */
type Meeting = [
  /** Days from the Sunday that starts this week. */
  day: number,
  clock: string,
  minutes: number,
  type: string,
  mode: string,
  notes?: string,
];

/** The rounds that a profile, named by its place in the list, goes through for one job. */
type Path = [profile: number, first: Meeting, ...later: Meeting[]];

/**
 * The rounds of a path must be in order of time. The order of the paths counts, too: the first
 * rounds are returned in it, and an earlier path has the first pick of the jobs.
 */
const PATHS: Path[] = [
  [
    0,
    [-6, "10:00", 45, "Initial Screen", "video-call"],
    [3, "15:00", 75, "System Design", "video-call", "With the two engineers of the first call."],
  ],
  [1, [-5, "15:30", 60, "Initial Screen", "phone-call"], [5, "14:00", 60, "Panel", "video-call"]],
  [
    3,
    [-13, "11:00", 45, "Initial Screen", "video-call"],
    [-4, "11:00", 60, "Technical Screen", "video-call"],
    [8, "09:30", 60, "Final", "on-site", "Lunch with the team afterwards."],
  ],
  [
    0,
    [-33, "14:00", 30, "Initial Screen", "phone-call"],
    [-26, "10:30", 60, "Technical Screen", "video-call"],
    [-18, "13:00", 90, "System Design", "desktop-call"],
    [-10, "15:00", 60, "Behavioral/Cultural", "video-call"],
    [5, "16:00", 60, "Final", "video-call", "With the head of engineering. The salary may come up."],
  ],
  [
    2,
    [-25, "16:00", 45, "Initial Screen", "video-call"],
    [-16, "11:00", 60, "Technical Screen", "video-call"],
    [-3, "14:00", 60, "System Design", "video-call"],
    [5, "10:30", 60, "Panel", "on-site", "Four people. Bring the paper about segmentation."],
  ],
  [
    1,
    [-19, "09:30", 45, "Initial Screen", "video-call"],
    [-11, "14:30", 60, "Technical Screen", "video-call"],
  ],
  [0, [-12, "16:00", 30, "Initial Screen", "phone-call"]],
  [0, [1, "09:30", 45, "Initial Screen", "video-call", "Recruiter: Jana. Ask about the on-call rota."]],
  [2, [1, "14:00", 60, "Technical Screen", "desktop-call"]],
  [4, [2, "10:00", 60, "Initial Screen", "video-call"]],
  [0, [2, "16:00", 90, "Live Coding", "desktop-call", "Shared editor. Go, two problems, hints are welcome."]],
  [5, [3, "11:30", 30, "Initial Screen", "phone-call"]],
  [3, [4, "09:00", 60, "System Design", "video-call", "Draw the deployment of one service and scale it."]],
  [1, [4, "13:30", 45, "Behavioral/Cultural", "video-call"]],
  [0, [6, "11:00", 45, "Initial Screen", "video-call"]],
  [5, [8, "11:30", 45, "Technical Screen", "video-call"]],
  [4, [9, "10:00", 60, "Technical Screen", "video-call"]],
  [3, [11, "15:00", 45, "Initial Screen", "phone-call"]],
  // Without a time of its own: it starts within the hour, whatever the hour is.
  [0, [0, "", 45, "Technical Screen", "video-call", "Two engineers. Have the ledger story ready."]],
];

/**
 * Type and mode are empty, for these are no interviews.
 */
const HOLDS: [profile: number, title: string, Meeting][] = [
  [0, "Prepare for the system design round", [3, "13:00", 60, "", ""]],
  [0, "Mock interview with Theo", [4, "16:00", 45, "", ""]],
];

const HOUR_MS = 3_600_000;
const QUARTER_MS = HOUR_MS / 4;
const SOON_MS = 35 * 60_000;

/** When a meeting starts, in a calendar that is read in this time zone. */
function startsFrom(now: number, timeZone: string): (meeting: Meeting) => number {
  // Today is taken in the calendar's own zone, since near midnight it may be another day there,
  // and even another week, than in UTC.
  const sunday = weekStartDayKey(todayKeyInZone(timeZone, now));
  // Rounded up to a quarter, this lies 35 to 50 minutes ahead. At 10:05 it is 10:45, and a meeting
  // planned for 10:30 moves to 11:45.
  const soon = Math.ceil((now + SOON_MS) / QUARTER_MS) * QUARTER_MS;
  return ([day, clock]) => {
    if (!clock) return soon;
    const [hours, minutes] = clock.split(":").map(Number);
    // Days are added to the day key, not as milliseconds, so 14:00 stays 14:00 when the clocks
    // change in between.
    const start = Date.parse(
      zonedDayMinutesToIso(addDaysToDayKey(sunday, day), hours! * 60 + minutes!, timeZone),
    );
    // Whoever opens the sample has half an hour to look around before a reminder comes.
    return start > now && start <= soon ? soon + HOUR_MS : start;
  };
}

/** A busy week, with what led to it and what follows. Answers the first rounds; the first two lie in last week. */
export function addInterviews(
  server: Server,
  dice: Dice,
  profiles: readonly StoredProfile[],
  jobs: readonly JobRow[],
  timeZone: string,
): RegisteredInterview[] {
  const { data } = server;
  // Read once, so that all meetings are placed around the same instant.
  const now = server.now();
  const startOf = startsFrom(now, timeZone);

  // The fields are spread over the form last, so they win over what the meeting says. The given
  // creation time replaces the one of newInterview, for a past round must look as if it was
  // arranged back then.
  function add(
    place: number,
    meeting: Meeting,
    createdAt: number,
    fields: object,
    parent?: RegisteredInterview,
  ) {
    const [day, , durationMinutes, meetingType, meetingMode, meetingNotes] = meeting;
    const { orgId, ownerId: clientId, content } = profiles[place]!;
    const owner = data.members.find({ orgId, clientId }) as Member;
    const scheduleIso = new Date(startOf(meeting)).toISOString();
    const form = { scheduleIso, durationMinutes, meetingType, meetingMode, meetingNotes, ...fields };
    const interview = { ...newInterview(server, owner, content, form, parent), createdAt };
    data.interviews.put({ orgId, id: interview.id, interview });
    // What was arranged for next week is news.
    if (day > 7) announceInterview(server, owner, interview);
    return interview;
  }

  // Shared by all paths, so no two of them are about the same job, even for different profiles.
  const taken = new Set<string>();
  /** The newest job that the profile had applied for by then. */
  function takeJob({ orgId, id: profileId }: StoredProfile, invitedAt: number): JobRow {
    const results = data.applications.held(orgId);
    const row = jobs.find(({ id }) => {
      // Without an application, or with one that was not sent, the time counts as now. Since the
      // invitation always lies before now, such a job is passed over. The first match is taken, so
      // the jobs must come newest first.
      const { appliedAt = now, atsScore = 0 } = results.get(makeProgressKey(id, profileId)) ?? {};
      return appliedAt < invitedAt && atsScore >= 60 && !taken.has(id);
    });
    // Stops the filling rather than leave an interview without its job.
    if (!row) throw new Error("The sample has too few applications for its interviews.");
    taken.add(row.id);
    return row;
  }

  for (const [place, title, meeting] of HOLDS)
    add(place, meeting, now, { title, calendarKind: "reservation" });

  return PATHS.map(([place, first, ...later]) => {
    // For a first round that is still to come, the invitation is counted back from now: with a
    // draw of 50 it came 50 hours ago, even if the round is four days ahead.
    const invitedAt = Math.min(now, startOf(first)) - dice.between(30, 90) * HOUR_MS;
    const { id: rowId, jobTitle: title, companyName } = takeJob(profiles[place]!, invitedAt);
    const fields = { rowId, title, companyName, meetingLink: `https://meet.example/${rowId.slice(0, 8)}` };
    const firstRound = add(place, first, invitedAt, fields);
    let parent = firstRound;
    for (const meeting of later) {
      // The next round is arranged 3 to 30 hours after the last one began. In the table each round
      // that has a successor lies before this week, so this time is in the past; a new path should
      // keep to that.
      const passedAt = Date.parse(parent.scheduleIso) + dice.between(3, 30) * HOUR_MS;
      parent = add(place, meeting, passedAt, fields, parent);
    }
    return firstRound;
  });
}
