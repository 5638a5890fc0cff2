/*
 * Gives the sample workspace two projects with dated materials and answered questions. addProjects
 * creates each project for its owner, stores it again with its collaborator, and lets fill write
 * the journal and the chats. The materials go in before the questions, because every answer is
 * built from the sources found in them at that moment. Members, profiles and interviews have to
 * exist already, which is why addTeam calls this last.
 */
import { createId } from "#lib/ids";
import type { MaterialRole } from "#lib/records/projects";
import type { ProjectAnswer } from "../ai/projects/answer";
import { projectAnswerTask } from "../ai/projects/answer";
import type { Member } from "../data";
import type { Server } from "../frame/server";
import { addExchange } from "../resources/projects/chats";
import { interviewsSeenBy } from "../resources/projects/hiringPath";
import { putMaterial } from "../resources/projects/materials";
import { addProject } from "../resources/projects/projects";
import type { StoredProject } from "../resources/projects/projectTables";
import { canonicalSources, findSources } from "../resources/projects/sources";

/**
 * daysAgo counts back from the moment of filling, so the journal looks recent whenever the sample
 * is opened.
 */
type Entry = [daysAgo: number, type: string, role: MaterialRole, title: string, content: string];

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The two entries on the take-home task belong together: the later revision moves the deadline
 * from Monday to Wednesday, and the first question of this project asks for it. The canonical
 * entry holds the on-call rule that the second question is about.
 */
const HIRING_JOURNAL: Entry[] = [
  [
    5,
    "requirements",
    "canonical",
    "What an offer must have",
    "Remote on three days a week at least. No more than one week in five on call.",
  ],
  [
    4,
    "note",
    "source",
    "Take-home task",
    "Design a ledger that survives lost replies. Two pages, due on Monday.",
  ],
  [
    2,
    "note",
    "revision",
    "Take-home task",
    "The deadline of the take-home task moved to Wednesday. They want a diagram of the retry path too.",
  ],
  [
    0,
    "daily_event",
    "source",
    "Call with the recruiter",
    "Jana says the salary band goes up to 118,000, with a review after six months.\nTwo other candidates are in the last round.",
  ],
];
const FIRST_MONTHS_JOURNAL: Entry[] = [
  [
    3,
    "ticket",
    "source",
    "First ticket: slow export",
    "The monthly export takes 40 minutes. It reads the accounts one by one.",
  ],
  [
    1,
    "note",
    "source",
    "Who knows what",
    "Ines owns the release train. Ask Marek about the staging database.",
  ],
];

function fill(server: Server, project: StoredProject, journal: Entry[], questions: string[]): void {
  const { data, now } = server;
  const projectId = project.id;
  for (const [daysAgo, type, materialRole, title, content] of journal) {
    // With daysAgo 5, a run on 15 June at 10:00 gives 10 June at 10:00 here and the midnight that
    // began 10 June, in the server's time zone, as occurredAt.
    const createdAt = now() - daysAgo * DAY_MS;
    const occurredAt = new Date(createdAt).setHours(0, 0, 0, 0);
    putMaterial(data, {
      projectId,
      id: createId(),
      type,
      materialRole,
      title,
      content,
      occurredAt,
      createdAt,
    });
  }
  for (const [index, question] of questions.entries()) {
    // Questions are a day apart and the last is asked now: of two, the first gets yesterday's time
    // and the second today's.
    const createdAt = now() - (questions.length - index - 1) * DAY_MS;
    const chat = { projectId, id: createId(), title: "", updatedAt: createdAt };
    // Canonical materials go in whatever the question is; the others have to be found by it.
    const sources = [...canonicalSources(data, projectId), ...findSources(data, projectId, question)];
    const input = {
      question,
      sources,
      instructions: "",
      history: [],
      unreadFiles: [],
      pictures: [],
      sourcePictures: [],
    };
    const asked = {
      projectId,
      sessionId: chat.id,
      id: createId(),
      role: "user",
      content: question,
      createdAt,
    } as const;
    addExchange(data, chat, asked, projectAnswerTask.builtIn(input) as ProjectAnswer, createdAt);
  }
}

/** The owner's project for a hiring path with captions, and one that a teammate shares with them. */
export function addProjects(server: Server, orgId: string, ownerId: string, teammateId: string): void {
  const { data } = server;
  // The casts hold because addTeam has added both people as members before.
  const [owner, teammate] = [ownerId, teammateId].map(
    (clientId) => data.members.find({ orgId, clientId }) as Member,
  );

  const profileId = data.profiles.find({ orgId, ownerId: teammateId })?.id;
  const firstMonths = addProject(server, teammate!, { name: "The first 90 days", icon: "rocket", profileId });
  data.projects.put({ ...firstMonths, collaboratorIds: [ownerId] });
  fill(server, firstMonths, FIRST_MONTHS_JOURNAL, ["Who owns the release train?"]);

  // Needs the interviews of addWork, as the project takes its name and its link from the first one
  // with session artifacts that the owner may see.
  const anchor = interviewsSeenBy(data, owner!).find(({ sessionArtifacts }) => sessionArtifacts);
  const name = `${anchor?.companyName} - ${anchor?.profileName}`;
  const hiring = addProject(server, owner!, { name, icon: "briefcase", interviewId: anchor?.id });
  const instructions = "Answer in three sentences at most, and name the round that a fact comes from.";
  data.projects.put({ ...hiring, instructions, collaboratorIds: [teammateId] });
  fill(server, hiring, HIRING_JOURNAL, [
    "What is the deadline of the take-home task?",
    "How is on-call shared?",
  ]);
}
