import type { ApplicationQuestion, ApplicationResult } from "../records/applications";
import { asRecord } from "../values";

// What a tailoring run cost and how long it took

/** JSON null and blank text count as 0; a missing value and other text as no number. */
function readNumber(value: unknown): number | undefined {
  const isReadable = value === null || typeof value === "number" || typeof value === "string";
  const number = isReadable ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

function nonNegativeInteger(value: unknown): number | undefined {
  const number = readNumber(value);
  return number === undefined ? undefined : Math.max(0, Math.round(number));
}

export function generationCostMilliUsd(
  result: Pick<ApplicationResult, "generationPerformance" | "costMilliUsd"> | null | undefined,
): number | undefined {
  const measured = asRecord(result?.generationPerformance).costMilliUsd;
  return nonNegativeInteger(measured) ?? nonNegativeInteger(result?.costMilliUsd);
}

export function nonNegativeIntegerText(value: unknown): string | undefined {
  return nonNegativeInteger(value)?.toString();
}

export function formatMilliUsd(value: unknown): string | undefined {
  const text = nonNegativeIntegerText(value);
  return text && `${text} mUSD`;
}

export function formatElapsedMs(ms: number): string {
  if (!Number.isFinite(ms) || ms <= 0) return "0s";
  return ms < 1000 ? `${Math.round(ms)}ms` : `${(ms / 1000).toFixed(1)}s`;
}

// Questions of an application form that the assistant answered

export interface ApplicationChatMessage {
  role: "user" | "assistant";
  content: string;
}

export const APPLICATION_CHAT_GREETING =
  "Ask me any interview or application question. I will answer as the profile owner.";

function cleanQuestion(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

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
  const entry = { question: cleanQuestion(question), answer: cleanAnswer(answer), updatedAt: now };
  if (!entry.question || !entry.answer) return questions;
  const key = entry.question.toLowerCase();
  const known = questions.findIndex((other) => other.question.toLowerCase() === key);
  if (known < 0) return [...questions, entry];
  return questions.with(known, entry);
}

export function applicationChatInitialMessages(
  list: readonly ApplicationQuestion[] | null | undefined,
): ApplicationChatMessage[] {
  const messages: ApplicationChatMessage[] = [{ role: "assistant", content: APPLICATION_CHAT_GREETING }];
  for (const { question, answer } of list ?? []) {
    if (!question.trim()) continue;
    messages.push({ role: "user", content: question });
    if (answer.trim()) messages.push({ role: "assistant", content: answer });
  }
  return messages;
}

/** The answered questions of a conversation; the chat shows a failure as an answer that begins "Error:". */
export function applicationQuestionsFromMessages(
  messages: readonly ApplicationChatMessage[],
  now: number,
): ApplicationQuestion[] {
  return messages.reduce<ApplicationQuestion[]>((questions, message, index) => {
    const reply = messages[index + 1];
    if (message.role !== "user" || reply?.role !== "assistant") return questions;
    if (cleanAnswer(reply.content).startsWith("Error:")) return questions;
    return upsertApplicationQuestion(questions, message.content, reply.content, now);
  }, []);
}
