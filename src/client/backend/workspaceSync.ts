/*
 * Turns raw news from the server into typed changes and hands such changes to whoever subscribed.
 * `parseWorkspaceSyncPatch` picks a reader by the `op` of the message; the reader builds a new
 * object from the fields it knows, or returns false to have the message dropped. Fields that no
 * reader names therefore do not get through. Parsing and publishing are separate steps: the hub
 * does not check what it is given.
 */
import { createHub } from "#client/hub";
import type { Unchecked } from "#lib/api/kinds";
import type { News } from "#lib/api/news";
import type { JobActivityMap } from "#lib/records/jobs";
import { asList, asRecord, hasTexts, isRecord, ownEntry, trimmedText } from "#lib/values";

type Fields = Record<string, unknown>;

/**
 * For optional fields: a value of the wrong kind counts as absent and does not cost the whole
 * message.
 */
const textOrNone = (value: unknown) => (typeof value === "string" ? value : undefined);
const flagOrNone = (value: unknown) => (typeof value === "boolean" ? value : undefined);
const textsOf = (value: unknown) => asList(value).filter((item) => typeof item === "string");

/**
 * These checks cover just the fields named, and "" counts as a text: an interview with an empty
 * `scheduleIso` passes. The rest of the record goes on unchecked.
 */
const isInterviewRecord = (value: unknown) => hasTexts(value, "id", "scheduleIso");
const isProfileRecord = (value: unknown) => hasTexts(value, "id", "name");
const isJobRecord = (value: unknown) => hasTexts(value, "id", "url");
const isChatMessageRecord = (value: unknown) => hasTexts(value, "id", "channelId");
const isChatPinRecord = (value: unknown) => hasTexts(value, "messageId", "channelId");

/** Null and "" read as 0. */
function wholeNumberOrNone(value: unknown): number | undefined {
  // `Number` also takes numeric texts, so "42" gives 42, while "abc" gives NaN and so undefined.
  const number = value === undefined ? Number.NaN : Number(value);
  return Number.isFinite(number) ? Math.round(number) : undefined;
}

/** A message is dropped when one of its parts is false. */
function inChannel<Rest extends object>(patch: Fields, rest: Rest | false) {
  // `rest` may be false because callers write `check && {...}`. An empty object is truthy and
  // passes.
  if (!rest || !hasTexts(patch, "orgId", "channelId")) return false;
  return { orgId: patch.orgId, channelId: patch.channelId, ...rest };
}

/**
 * Puts the fields that all news of a generation shares around the part of its own. `generationId`
 * is required, though it may be ""; the other three become undefined when they are not texts.
 */
function aboutGeneration<Rest extends object>(patch: Fields, rest: Rest | false) {
  if (!rest || !hasTexts(patch, "generationId")) return false;
  const { generationId, progressKey, jobId, profileId } = patch;
  return {
    generationId,
    progressKey: textOrNone(progressKey),
    jobId: textOrNone(jobId),
    profileId: textOrNone(profileId),
    ...rest,
  };
}

const changedMessage = (patch: Fields) => {
  const { message } = patch;
  // The ids of the channel are read from the patch itself; those inside the message do not replace
  // them.
  return inChannel(patch, isChatMessageRecord(message) && { message });
};
const messageId = (patch: Fields) =>
  inChannel(patch, hasTexts(patch, "messageId") && { messageId: patch.messageId });

/** All that can change in a shared workspace, and what word of it must hold to be passed on. */
const patchReaders = {
  "interview.upsert": ({ interview }) => isInterviewRecord(interview) && { interview },
  "interview.removed": (patch) => {
    // Trimmed before the test: " i " is passed on as "i", and " " is dropped, as it names nothing
    // to remove.
    const interviewId = trimmedText(patch.interviewId);
    return interviewId !== "" && { interviewId };
  },

  "jobs.invalidate": () => ({}),
  "jobs.upsert": ({ job, isSubmission, jdAnalyzing }) =>
    isJobRecord(job) && {
      job,
      isSubmission: flagOrNone(isSubmission),
      jdAnalyzing: flagOrNone(jdAnalyzing),
    },
  "jobs.removed": (patch) => {
    const jobId = trimmedText(patch.jobId);
    return jobId !== "" && { jobId };
  },
  "jobs.result": (patch) =>
    hasTexts(patch, "jobId", "profileId") && {
      jobId: patch.jobId,
      profileId: patch.profileId,
      isRemoved: patch.isRemoved === true,
    },
  "jobs.profileActivity": (patch) => ({
    activityByJobId: asRecord(patch.activityByJobId) as JobActivityMap,
  }),

  "chat.message": changedMessage,
  "chat.message.updated": changedMessage,
  "chat.message.deleted": messageId,
  "chat.message.unpinned": messageId,
  "chat.message.pinned": (patch) => {
    const { pin } = patch;
    return inChannel(patch, isChatPinRecord(pin) && { pin });
  },
  "chat.reaction.updated": (patch) => {
    // Reuses the check of the three ids; a false result has to be returned as it is, before the
    // reactions are added.
    const message = messageId(patch);
    return message && { ...message, reactions: asList(patch.reactions) };
  },
  "chat.typing": (patch) => inChannel(patch, { typistClientIds: textsOf(patch.typistClientIds) }),
  /** The person's channels, their counts or the group's people are others than the window knows. */
  "chat.channels.changed": (patch) => hasTexts(patch, "orgId") && { orgId: patch.orgId },
  "projects.changed": (patch) => hasTexts(patch, "orgId") && { orgId: patch.orgId },
  "presence.updated": (patch) =>
    hasTexts(patch, "orgId") && { orgId: patch.orgId, onlineClientIds: textsOf(patch.onlineClientIds) },

  "app-state.reload": (patch) => {
    // Names other than these two are left out: ["jobs", "profiles"] becomes ["profiles"], and
    // ["jobs"] alone leaves nothing, so the message is dropped.
    const sections = asList(patch.sections).filter((name) => name === "profiles" || name === "interviews");
    // A list that is missing stays undefined, which differs from an empty one. In a list that did
    // come, unfit records are removed one by one.
    const { profiles, interviews } = patch;
    return (
      sections.length > 0 && {
        sections,
        profiles: Array.isArray(profiles) ? profiles.filter(isProfileRecord) : undefined,
        interviews: Array.isArray(interviews) ? interviews.filter(isInterviewRecord) : undefined,
      }
    );
  },

  "generation.queued": (patch) => {
    const position = wholeNumberOrNone(patch.queuePosition);
    // Places count from 1: null is read as 0 and raised to 1, while an unreadable value stays
    // undefined and the message still passes.
    const queuePosition = position === undefined ? undefined : Math.max(1, position);
    return aboutGeneration(patch, { queuePosition, stage: textOrNone(patch.stage) });
  },
  "generation.started": (patch) => aboutGeneration(patch, { stage: textOrNone(patch.stage) }),
  "generation.progress": (patch) => {
    // Here the number is the point of the message, so without one it is dropped. Otherwise it is
    // held between 0 and 100: 150.4 rounds to 150 and becomes 100, and -3 becomes 0.
    const percent = wholeNumberOrNone(patch.pct);
    if (percent === undefined) return false;
    return aboutGeneration(patch, {
      pct: Math.min(100, Math.max(0, percent)),
      stage: textOrNone(patch.stage),
    });
  },
  "generation.result": (patch) => {
    const { result } = patch;
    return aboutGeneration(patch, isRecord(result) && { result });
  },
  "generation.failed": (patch) => {
    // The message must be a text; a missing code is replaced, so listeners can rely on having one.
    const { message, code } = patch;
    return aboutGeneration(
      patch,
      typeof message === "string" && { message, code: textOrNone(code) ?? "RESUME_GENERATION_FAILED" },
    );
  },
  "generation.cancelled": (patch) => aboutGeneration(patch, {}),
} satisfies { [Op in keyof News]: (patch: Unchecked<News[Op]>) => object | false };

type PatchReaders = typeof patchReaders;

/** A change that another person or device made, as the server passes it on. */
export type WorkspaceSyncPatch = {
  /**
   * Derived from the readers, so the type follows what they return. `Exclude` takes away the false
   * that stands for a dropped message. The `satisfies` above demands a reader for each key of
   * `News`.
   */
  [Op in keyof PatchReaders]: { op: Op } & Exclude<ReturnType<PatchReaders[Op]>, false>;
}[keyof PatchReaders];

/** Null for what is no change that we know. */
export function parseWorkspaceSyncPatch(value: unknown): WorkspaceSyncPatch | null {
  // What is no record, such as the bare text "jobs.invalidate", ends up without an `op` and so
  // gives null.
  const patch = asRecord(value);
  const { op } = patch;
  // `op` comes from outside, so just the table's own keys count: a plain lookup of "constructor"
  // would find the function that objects inherit.
  const read: ((patch: Fields) => object | false) | undefined =
    typeof op === "string" ? ownEntry(patchReaders, op) : undefined;
  const fields = read?.(patch);
  // The {} of "jobs.invalidate" is truthy, so a change without fields is still passed on, with its
  // `op` alone.
  return fields ? ({ op, ...fields } as WorkspaceSyncPatch) : null;
}

/**
 * One hub for the whole module, so each subscriber hears all kinds of change and has to choose by
 * `op`.
 */
const workspaceSyncListeners = createHub<WorkspaceSyncPatch>();

export const subscribeWorkspaceSync = workspaceSyncListeners.subscribe;
export const publishWorkspaceSync = workspaceSyncListeners.publish;
