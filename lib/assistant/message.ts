/** The question as it travels to the assistant: what was asked, then what the answer should heed. */

const FOLLOW_UP_MODE =
  "\n\nFollow-up mode: the interviewer is making a statement or direction. Respond with a short natural acknowledgement/agreement first, then add a concise aligned continuation. Do not force a clarifying question unless it is absolutely necessary.";
const EXTRA_CONTEXT = "\n\nAdditional context from candidate:\n";

export interface AskedMessage {
  question: string;
  isFollowUp: boolean;
  extraContext: string;
}

export function composeLastMessage({ question, isFollowUp, extraContext }: AskedMessage): string {
  return question + (isFollowUp ? FOLLOW_UP_MODE : "") + (extraContext && EXTRA_CONTEXT + extraContext);
}

export function readLastMessage(message: string): AskedMessage {
  const [head = "", ...context] = message.split(EXTRA_CONTEXT);
  const isFollowUp = head.endsWith(FOLLOW_UP_MODE);
  const question = isFollowUp ? head.slice(0, -FOLLOW_UP_MODE.length) : head;
  return { question: question.trim(), isFollowUp, extraContext: context.join(EXTRA_CONTEXT).trim() };
}
