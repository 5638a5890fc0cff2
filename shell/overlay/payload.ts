/** What the overlay shows, kept by the main process: a window that opens later starts where the last one stopped. */
import type { AnswerDisplayPayload } from "#bridge";
import { asText, isFiniteNumber, isRecord, trimmedText } from "#lib/values";

export type StoredPayload = Partial<AnswerDisplayPayload>;

export const CLEARED_PAYLOAD: StoredPayload = {
  question: "",
  answer: "",
  caption: "",
  context: "",
  statusLabel: "",
  statusDetail: "",
  questionTypeChip: "",
  answerStreaming: false,
  contextSections: [],
  keywords: [],
  alternate: null,
};

export const FIRST_PAYLOAD: StoredPayload = {
  ...CLEARED_PAYLOAD,
  previousAnswer: "",
  answerStreamKey: 0,
  candidateCaption: "",
  autoNotesEnabled: true,
  autoReplyEnabled: false,
  stealthEnabled: false,
  stealthArmed: false,
  codingExpanded: false,
  codingPaneOpen: false,
  codeCollapsed: true,
  codingSolutionLabel: "",
  codingActivePath: null,
  codingPreview: "",
  codingFileCount: 0,
  codingFiles: [],
  codingSolutions: [],
  codingActiveSolutionId: null,
  codingIsDesignWorkspace: false,
  captures: [],
  transcriptBubbles: [],
  interviewerName: "Interviewer",
  candidateName: "Me",
  candidateBadgeColor: "#a855f7",
  contextHintText: "",
  isContextAnalyzing: false,
  liveCandidateText: "",
};

const MAX_KEYWORDS = 8;

/** What a field becomes by an update; undefined keeps what is stored. */
type Rule = (received: unknown, isPresent: boolean) => unknown;

const textOrEmpty: Rule = (received) => asText(received);
const takenWhen =
  (fits: (received: unknown) => boolean): Rule =>
  (received) =>
    fits(received) ? received : undefined;
const text = takenWhen((received) => typeof received === "string");
const list = takenWhen(Array.isArray);
const flag: Rule = (received, isPresent) => (isPresent ? Boolean(received) : undefined);

const RULES: Record<keyof AnswerDisplayPayload, Rule> = {
  question: textOrEmpty,
  answer: text,
  previousAnswer: (received, isPresent) => (isPresent ? asText(received) : undefined),
  answerStreaming: flag,
  answerStreamKey: takenWhen(isFiniteNumber),
  caption: textOrEmpty,
  candidateCaption: text,
  context: text,
  contextSections: list,
  questionTypeChip: textOrEmpty,
  statusLabel: text,
  statusDetail: textOrEmpty,
  alternate: (received) =>
    isRecord(received) ? { question: asText(received.question), answer: asText(received.answer) } : null,
  keywords: (received) =>
    Array.isArray(received) ? received.map(String).filter(Boolean).slice(0, MAX_KEYWORDS) : undefined,
  autoNotesEnabled: flag,
  autoReplyEnabled: flag,
  stealthEnabled: flag,
  stealthArmed: flag,
  activeAnswerVariantId: takenWhen((received) => received === "primary" || received === "alt"),
  codingExpanded: flag,
  codingPaneOpen: flag,
  codeCollapsed: flag,
  codingSolutionLabel: text,
  codingActivePath: takenWhen((received) => typeof received === "string" || received === null),
  codingPreview: text,
  codingFileCount: (received) => (isFiniteNumber(received) ? Math.max(0, Math.round(received)) : undefined),
  codingFiles: list,
  codingSolutions: list,
  codingActiveSolutionId: (received, isPresent) => (isPresent ? (received ?? null) : undefined),
  codingIsDesignWorkspace: flag,
  captures: list,
  transcriptBubbles: list,
  interviewerName: text,
  candidateName: text,
  candidateBadgeColor: text,
  contextHintText: text,
  isContextAnalyzing: flag,
  liveCandidateText: text,
};

export function mergePayload(stored: StoredPayload, update: Record<string, unknown>): StoredPayload {
  const changes = Object.entries(RULES)
    .map(([field, rule]) => [field, rule(update[field], field in update)])
    .filter(([, value]) => value !== undefined);
  return { ...stored, ...Object.fromEntries(changes) };
}

export function needsCodingInteraction(payload: StoredPayload): boolean {
  const hasCode =
    payload.codingSolutions?.length || payload.codingFiles?.length || trimmedText(payload.codingPreview);
  return Boolean(payload.codingExpanded && payload.codeCollapsed === false && hasCode);
}
