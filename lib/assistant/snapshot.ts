import type { AssistantSnapshot, PrepItem } from "../records/assistant";
import { asList, isRecord, trimmedText } from "../values";

export const defaultAssistantSnapshot: AssistantSnapshot = {
  isPrepared: false,
  interviewType: null,
  candidateProfile: {
    profile_name: null,
    location: null,
    work_history: [],
    key_skills: null,
    education: null,
  },
  jobDescription: {
    target_role: null,
    required_core_skill: null,
    required_qualification: null,
    company_overview: null,
    product_or_problem: null,
    others: null,
  },
  personalNote: null,
  mustKnowItems: [],
  preparationReport: null,
  messages: [],
  currentOptions: null,
  lastTrace: null,
};

/** Null where the server sent none. */
export function readSnapshot(value: unknown): AssistantSnapshot | null {
  if (!isRecord(value)) return null;
  const messages = asList(value.messages).filter(isRecord);
  return { ...defaultAssistantSnapshot, ...value, messages } as unknown as AssistantSnapshot;
}

/** The newest answer; "" before the first. */
export function lastAnswerOf({ messages }: AssistantSnapshot): string {
  return trimmedText(messages.findLast(({ role }) => role === "candidate")?.text);
}

/** What it answers, without the task that was on the screen; "" before the first. */
export function lastQuestionOf({ messages }: AssistantSnapshot): string {
  const [question = ""] = trimmedText(messages.findLast(({ role }) => role === "interviewer")?.text).split(
    "\n",
  );
  return question;
}

export function prepItemStatus({ status, included }: PrepItem): string {
  return trimmedText(status) || (included ? "included" : "missing");
}
