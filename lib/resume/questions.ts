/** Questions of an application form that the assistant answered, and the chat in which it did. */
import type { ApplicationQuestion } from "../records/applications";
import { singleSpaced } from "../values";

export interface JobChatMessage {
  role: "user" | "assistant";
  content: string;
}

export const APPLICATION_CHAT_GREETING =
  "Ask me any interview or application question. I will answer as the profile owner.";

function cleanAnswer(text: string): string {
  return text.replaceAll("\r\n", "\n").trim();
}

/** A question asked again keeps its place and takes the later wording and answer. */
export function upsertApplicationQuestion(
  list: readonly ApplicationQuestion[] | null | undefined,
  question: string,
  answer: string,
  now: number,
): ApplicationQuestion[] {
  const questions = [...(list ?? [])];
  const entry = { question: singleSpaced(question), answer: cleanAnswer(answer), updatedAt: now };
  if (!entry.question || !entry.answer) return questions;
  const key = entry.question.toLowerCase();
  const known = questions.findIndex((other) => other.question.toLowerCase() === key);
  if (known < 0) return [...questions, entry];
  return questions.with(known, entry);
}

export function applicationChatInitialMessages(
  list: readonly ApplicationQuestion[] | null | undefined,
): JobChatMessage[] {
  const messages: JobChatMessage[] = [{ role: "assistant", content: APPLICATION_CHAT_GREETING }];
  for (const { question, answer } of list ?? []) {
    if (!question.trim()) continue;
    messages.push({ role: "user", content: question });
    if (answer.trim()) messages.push({ role: "assistant", content: answer });
  }
  return messages;
}

/** The answered questions of a conversation; the chat shows a failure as an answer that begins "Error:". */
export function applicationQuestionsFromMessages(
  messages: readonly JobChatMessage[],
  now: number,
): ApplicationQuestion[] {
  return messages.reduce<ApplicationQuestion[]>((questions, message, index) => {
    const reply = messages[index + 1];
    if (message.role !== "user" || reply?.role !== "assistant") return questions;
    if (cleanAnswer(reply.content).startsWith("Error:")) return questions;
    return upsertApplicationQuestion(questions, message.content, reply.content, now);
  }, []);
}
