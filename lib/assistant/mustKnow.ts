import type { MustKnowItem } from "../records/assistant";
import { asList, isRecord } from "../values";

export const MUST_KNOW_COUNT = 5;

const YOURSELF = "Tell me about yourself.";
const ROLE = "Why are you interested in this role?";
const COMPANY = "How much do you know about our company?";
const FIT = "What makes you a strong fit for this position?";
const YOUR_QUESTIONS = "What questions do you have for us?";

/** An interview's type takes the first key that it contains. */
const interviewQuestionsByType = {
  "initial screen": [YOURSELF, ROLE, COMPANY, "Why are you looking for a new opportunity right now?", FIT],
  "technical screen": [
    ROLE,
    COMPANY,
    "Walk me through a recent project you owned end to end.",
    "What was the hardest technical problem you solved recently?",
    "How do you handle unclear requirements or shifting priorities?",
  ],
  "live coding": [
    ROLE,
    "How do you approach a coding problem you have not seen before?",
    "How do you test and debug under time pressure?",
    "Tell me about a time you improved code quality on a team.",
    COMPANY,
    YOUR_QUESTIONS,
  ],
  panel: [
    YOURSELF,
    ROLE,
    COMPANY,
    "Tell me about cross-functional work with PM, design, or leadership.",
    "How do you influence decisions without direct authority?",
  ],
  "system design": [
    ROLE,
    COMPANY,
    "Describe a system you designed or significantly shaped.",
    "How do you reason about tradeoffs (scale, cost, reliability)?",
    "Tell me about a production incident and what you learned.",
  ],
  "behavioral/cultural": [
    ROLE,
    COMPANY,
    "Tell me about a conflict or disagreement on a team and how you handled it.",
    "Describe a failure or mistake and what you changed afterward.",
    "What kind of team culture helps you do your best work?",
  ],
  final: [
    ROLE,
    "Why do you want to join us now versus other opportunities?",
    "What would you focus on in your first 90 days?",
    "What is still an open question you have about the role or team?",
    YOUR_QUESTIONS,
  ],
};

const GENERAL_INTERVIEW_QUESTIONS = [YOURSELF, ROLE, COMPANY, FIT, YOUR_QUESTIONS];

export function defaultQuestionsForType(interviewType: string): string[] {
  const type = interviewType.toLowerCase();
  const known = Object.entries(interviewQuestionsByType).find(([key]) => type.includes(key));
  return [...(known?.[1] ?? GENERAL_INTERVIEW_QUESTIONS)];
}

const NO_ANSWER_YET =
  "Run Prepare Agent to generate a spoken answer, or draft one from your profile and job description banks.";

/** The entries that hold a question and its answer. */
export function readMustKnowItems(items: unknown): MustKnowItem[] {
  return asList(items)
    .filter(isRecord)
    .map(({ question, answer }) => ({
      question: String(question ?? "").trim(),
      answer: String(answer ?? "").trim(),
    }))
    .filter(({ question, answer }) => question && answer);
}

/** Five items: the assistant's, filled up with the usual questions of this type of interview. */
export function buildMustKnowItems(serverItems: unknown, interviewType: string): MustKnowItem[] {
  const answered = readMustKnowItems(serverItems);
  const asked = new Set(answered.map(({ question }) => question.toLowerCase()));
  const unanswered = defaultQuestionsForType(interviewType)
    .filter((question) => !asked.has(question.toLowerCase()))
    .map((question) => ({ question, answer: NO_ANSWER_YET }));
  return [...answered, ...unanswered].slice(0, MUST_KNOW_COUNT);
}
