/** What the workspace knows of a hiring path, as material of the project that follows it. */
import { createHash } from "node:crypto";
import { isInterviewEntry } from "#lib/profiles/access";
import {
  chainRootOf,
  type HiringPathLayer,
  PROJECT_MAX_TITLE_CHARS,
  SYSTEM_MATERIAL_TYPES,
} from "#lib/projects";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import type { HiringPathSyncResult } from "#lib/records/projects";
import { ENTRY_FIELDS } from "#lib/records/resume";
import { resumeHasContent, resumeToPlainText } from "#lib/resume/content";
import { formatDateTimeInZone } from "#lib/time/dateTexts";
import { deviceTimeZone } from "#lib/time/zonedDates";
import { asList, asRecord, firstText, singleSpaced } from "#lib/values";
import type { Data, Member } from "../../data";
import { profilesAllowing, profilesSeenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { withSessionsFor } from "../copilotSessions/access";
import { withinOneEntry } from "./fileText";
import { putMaterial, removeMaterial } from "./materials";
import { announceProject, shortened } from "./projectRecords";
import type { StoredMaterial, StoredProject, StoredProjectMessage } from "./projectTables";

interface PathPiece {
  layer: HiringPathLayer;
  /** What it is made from, within its layer. */
  source: string;
  title: string;
  content: string;
  occurredAt?: number;
  /** Made from what is left of its origin, so it replaces nothing. */
  isRemnant?: boolean;
}

const REMOVED_ROUND = "This round was removed from the calendar.\n";

const WITHDRAWN_ANSWER = "This answer quoted what was deleted, or is no longer shared.";

const materialIdOf = (projectId: string, layer: HiringPathLayer, source: string) =>
  `${layer}-${createHash("sha256").update(`${projectId}:${source}`).digest("hex").slice(0, 20)}`;

/** The profiles of whose interviews the member may read. */
function interviewedProfiles(data: Data, member: Member): Set<string> {
  const profiles = (["calendar", "copilot"] as const).flatMap((feature) =>
    profilesAllowing(data, member, feature, "read"),
  );
  return new Set(profiles.map(({ id }) => id));
}

/** With the saved sessions that the member may review; of one hiring path alone where its first round is named. */
export function interviewsSeenBy(data: Data, member: Member, chainRootId?: string): RegisteredInterview[] {
  const profileIds = interviewedProfiles(data, member);
  return [...data.interviews.held(member.orgId).values()]
    .filter((interview) => !chainRootId || chainRootOf(interview) === chainRootId)
    .filter((interview) => isInterviewEntry(interview) && profileIds.has(interview.profileId))
    .map((interview) => withSessionsFor(data, member, interview));
}

const joined = (separator: string, ...parts: unknown[]) => parts.filter(Boolean).join(separator);
const labelled = (label: string, text: string | undefined) => text?.trim() && `${label}: ${text.trim()}`;
const roundName = ({ roundNumber = 1, meetingType, companyName }: RegisteredInterview) =>
  joined(" · ", `Round ${roundNumber}`, meetingType, companyName);

function profilePiece(profile: ResumeProfile): PathPiece {
  const name = firstText(profile.fullName, profile.name);
  const roles = profile.experience.map(({ role, company, location, start, end, products }) =>
    joined("\n", joined(", ", joined(" at ", role, company), location, joined(" - ", start, end)), products),
  );
  const entries = Object.entries(ENTRY_FIELDS).flatMap(([section, fields]) =>
    asList(asRecord(profile)[section]).map((entry) =>
      labelled(
        section
          .replace(/[A-Z]/, " $&")
          .toLowerCase()
          .replace(/^./, (letter) => letter.toUpperCase()),
        joined(", ", ...fields.map((field) => asRecord(entry)[field])),
      ),
    ),
  );
  const skills = labelled("Technologies", profile.techStackFocus.join(", "));
  // Without the bio: teammates read a project's sources, and letters are written from them.
  const content = joined("\n", name, skills, ...roles, ...entries);
  return { layer: "profile", source: "", title: joined(" · ", "Profile", name), content };
}

/** An interview keeps the posting and the resume, even when its job has gone. */
function applicationPiece(data: Data, owner: Member, firstRound: RegisteredInterview): PathPiece {
  const { orgId } = owner;
  const { id, rowId: jobId, profileId, title, companyName, sourceUrl, createdAt } = firstRound;
  const { jobDescription, resumeJson } = data.interviews.find({ orgId, id })?.interview ?? firstRound;
  const mayRead = profilesAllowing(data, owner, "kestrova", "read").some(
    (profile) => profile.id === profileId,
  );
  const result = mayRead ? data.applications.find({ orgId, jobId, profileId })?.result : undefined;
  const position = joined(" at ", title, companyName);
  const content = joined(
    "\n",
    position,
    labelled("Link", sourceUrl),
    labelled("Posting", jobDescription),
    resumeHasContent({ resumeJson }) && `\nResume sent:\n${resumeToPlainText(resumeJson)}`,
    ...(result?.applicationQuestions ?? []).map(({ question, answer }) => `\n${question}\n${answer}`),
  );
  const occurredAt = result?.appliedAt ?? createdAt;
  const isRemnant = chainRootOf(firstRound) !== id || Boolean(jobId && !data.jobs.find({ orgId, id: jobId }));
  return {
    layer: "application",
    source: "",
    title: `Application · ${position}`,
    content,
    occurredAt,
    isRemnant,
  };
}

function roundPiece(round: RegisteredInterview, timeZone: string): PathPiece {
  const occurredAt = Date.parse(round.scheduleIso);
  const when = `${formatDateTimeInZone(occurredAt, timeZone)} (${timeZone})`;
  const content = joined(
    "\n",
    `Interview for ${round.title}, scheduled for ${when}, ${round.durationMinutes} minutes, ${round.meetingMode.replace("-call", " call")}.`,
    labelled("Notes", round.meetingNotes),
    labelled("Link", round.meetingLink),
  );
  return { layer: "scheduled", source: round.id, title: roundName(round), content, occurredAt };
}

function captionPieces(data: Data, orgId: string, round: RegisteredInterview): PathPiece[] {
  return (round.sessionArtifacts ?? []).map(({ id: sessionId, startedAt }) => ({
    layer: "captions",
    source: `${round.id}:${sessionId}`,
    title: `Captions · ${roundName(round)}`,
    content: data.copilotLines
      .list({ orgId, interviewId: round.id, sessionId })
      .map(({ line }) => line)
      .sort((a, b) => a.ts - b.ts)
      .map(({ speaker, text }) => `${speaker === "candidate" ? "Candidate" : "Interviewer"}: ${text}`)
      .join("\n"),
    occurredAt: startedAt,
  }));
}

/** By the rights of the project's owner, whoever asks. */
function piecesOf(data: Data, { orgId, ownerClientId, profileId, chainRootId }: StoredProject): PathPiece[] {
  const owner = data.members.find({ orgId, clientId: ownerClientId });
  if (!owner || !chainRootId) return [];
  const timeZone = data.accounts.find({ id: ownerClientId })?.settings.calendarTimezone || deviceTimeZone();
  const profiles = profilesSeenBy(data, owner).filter(({ id }) => id === profileId);
  const rounds = interviewsSeenBy(data, owner, chainRootId).sort(
    (a, b) => (a.roundNumber ?? 1) - (b.roundNumber ?? 1),
  );
  return [
    ...profiles.map(profilePiece),
    ...rounds.slice(0, 1).map((round) => applicationPiece(data, owner, round)),
    ...rounds.flatMap((round) => [roundPiece(round, timeZone), ...captionPieces(data, orgId, round)]),
  ].filter(({ content }) => content);
}

/** The ids of the materials that are made from these. */
function idsFrom(
  { id: projectId, chainRootId }: StoredProject,
  profile: object | undefined,
  rounds: readonly RegisteredInterview[],
): string[] {
  return [
    ...(profile ? [materialIdOf(projectId, "profile", "")] : []),
    ...rounds.flatMap(({ id, sessionArtifacts = [] }) => [
      ...(id === chainRootId ? [materialIdOf(projectId, "application", "")] : []),
      materialIdOf(projectId, "scheduled", id),
      ...sessionArtifacts.map((session) => materialIdOf(projectId, "captions", `${id}:${session.id}`)),
    ]),
  ];
}

/**
 * What the owner may no longer see goes, and returns with the right. What has no origin any more is the last copy, and stays
 * as long as there is a right to such things: not when the profile was deleted, or is no longer shared.
 */
function settleUnsynced(server: Server, project: StoredProject, materials: StoredMaterial[]): void {
  const { data } = server;
  const { orgId, ownerClientId, profileId, chainRootId } = project;
  const owner = data.members.find({ orgId, clientId: ownerClientId });
  const hasRight = owner && interviewedProfiles(data, owner).has(profileId);
  // Whoever may see it.
  const rounds = [...data.interviews.held(orgId).values()].filter(
    (round) => chainRootOf(round) === chainRootId,
  );
  const withheld = idsFrom(project, data.profiles.held(orgId).get(profileId), rounds);
  for (const material of materials) {
    const { id, type, content, isEdited } = material;
    if (isEdited) continue;
    if (!hasRight || withheld.includes(id)) removeMaterial(server, material);
    else if (type === SYSTEM_MATERIAL_TYPES.scheduled && !content.startsWith(REMOVED_ROUND)) {
      putMaterial(data, { ...material, content: REMOVED_ROUND + content });
    }
  }
}

function syncedMaterials(data: Data, { id: projectId }: StoredProject): StoredMaterial[] {
  return Object.values(SYSTEM_MATERIAL_TYPES).flatMap((type) =>
    data.projectMaterials.list({ projectId, type }),
  );
}

/** Writes only what has changed. What a person edited or deleted stays as they left it. */
export function syncHiringPath(server: Server, project: StoredProject): HiringPathSyncResult {
  const { data, now } = server;
  const projectId = project.id;
  const left = new Map(syncedMaterials(data, project).map((material) => [material.id, material]));
  const pieces = piecesOf(data, project);
  let synced = 0;
  for (const { layer, source, occurredAt, isRemnant, ...piece } of pieces) {
    const id = materialIdOf(projectId, layer, source);
    const known = left.get(id);
    left.delete(id);
    const { isRetitled } = known ?? {};
    const title = isRetitled
      ? known!.title
      : shortened(singleSpaced(piece.title), PROJECT_MAX_TITLE_CHARS - 1);
    const content = withinOneEntry(piece.content);
    const isSame = known?.title === title && known.content === content && known.occurredAt === occurredAt;
    if (isSame || known?.isEdited || (known && isRemnant) || project.deletedMaterialIds.includes(id))
      continue;
    const type = SYSTEM_MATERIAL_TYPES[layer];
    const { materialRole = "source", createdAt = now() } = known ?? {};
    const sourceRef = { kind: type, layer };
    putMaterial(data, {
      projectId,
      id,
      type,
      title,
      content,
      materialRole,
      occurredAt,
      createdAt,
      sourceRef,
      isRetitled,
    });
    synced += 1;
  }
  settleUnsynced(server, project, [...left.values()]);
  const count = (layer: HiringPathLayer) => pieces.filter((piece) => piece.layer === layer).length;
  return {
    synced,
    captions: count("captions"),
    scheduled: count("scheduled"),
    interviews: count("scheduled"),
  };
}

/**
 * The messages as they may be read: an answer quotes its sources, so it goes with those that a right was lost to, and returns
 * with them. What a person deleted stays quoted.
 */
export function readableMessages(
  data: Data,
  { id: projectId, deletedMaterialIds }: StoredProject,
): (message: StoredProjectMessage) => StoredProjectMessage {
  const isOfPath = (id: string) =>
    Object.keys(SYSTEM_MATERIAL_TYPES).some((layer) => id.startsWith(`${layer}-`));
  const isWithdrawn = (id: string) =>
    isOfPath(id) && !data.projectMaterials.held(projectId).has(id) && !deletedMaterialIds.includes(id);
  return (message) =>
    message.citations?.some(({ materialId }) => isWithdrawn(materialId))
      ? { ...message, content: WITHDRAWN_ANSWER, citations: [] }
      : message;
}

function forgetAnswers(data: Data, project: StoredProject): void {
  const readable = readableMessages(data, project);
  for (const message of data.projectMessages.each({ projectId: project.id })) {
    const left = readable(message);
    if (left !== message) data.projectMessages.put(left);
  }
}

/** After a change of rights, so that nobody reads on until the project is opened. What is new waits for that. */
export function withdrawMaterials(
  server: Server,
  orgId: string,
  isMeant: (project: StoredProject) => boolean,
): void {
  const { data } = server;
  for (const project of data.projects.list({ orgId }).filter(isMeant)) {
    const { ownerClientId, profileId, chainRootId } = project;
    if (!chainRootId) continue;
    const owner = data.members.find({ orgId, clientId: ownerClientId });
    const profile = owner && profilesSeenBy(data, owner).find(({ id }) => id === profileId);
    const seen = idsFrom(project, profile, owner ? interviewsSeenBy(data, owner, chainRootId) : []);
    const lost = syncedMaterials(data, project).filter(({ id }) => !seen.includes(id));
    if (lost.length > 0) {
      settleUnsynced(server, project, lost);
      announceProject(server, project, {});
    }
    // It never returns.
    if (!data.profiles.held(orgId).has(profileId)) forgetAnswers(data, project);
  }
}
