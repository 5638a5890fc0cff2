/** Whether what the interviewer said asks for an answer. */
import { spokenSentencesOf, withoutEndMarks } from "../sentences";
import { singleSpaced } from "../values";

const QUESTION_MIN_CHARS_WITHOUT_OPENER = 24;

const TAGS =
  "right|yeah|yes|yep|yup|no|nope|nah|ok|okay|correct|true|sure|you know|see|clear|got it|makes sense|does that make sense|does that work|does that sound good|sound good|is that ok|is that okay|is that clear|is that right";
const OTHER_CONFIRMATIONS =
  "cool|great|good|fine|understood|agree|agreed|know what i mean|are we good|are we clear|makes sense to you";

const SHORT_CONFIRMATION_PATTERN = new RegExp(`^(?:${TAGS}|${OTHER_CONFIRMATIONS})(?: there)?[ .!?]*$`, "i");
/** Whole words only: "playbook?" ends in no "ok?". */
const TAG_ENDING_PATTERN = new RegExp(` ?[,—-]? ?\\b(?:${TAGS})[ .!?]*$`, "i");
const QUESTION_OPENER_PATTERN =
  /\b(?:what|why|how|when|where|who|which|tell (?:me|us)|(?:can|could|would|will|do|did|have|are|were) you|has|(?:is|was) there|walk me through|describe|explain|share|talk about|give me an example|any questions)\b/i;

const REQUEST_PATTERN =
  /^(?:(?:and|so|but|or|now|then|okay|well|good|great|fine|right|please),? )*(?:(?:tell|give|show|walk|talk|take) (?:me|us)|describe|explain|introduce yourself)\b/i;

/** "Is Kafka new to you?" */
const VERB_FIRST_PATTERN =
  /^(?:(?:and|so|but|or|now|okay|well),? )*(?:is|are|was|were|do|does|did|have|has|had|can|could|would|will|should)\b/i;

export function hasQuestionOpener(text: string): boolean {
  return QUESTION_OPENER_PATTERN.test(text);
}

/** A question mark is always needed; a bare "okay?" and a statement that ends in ", right?" are no questions. */
export function isLikelyQuestion(text: string): boolean {
  const said = singleSpaced(text);
  if (!said.includes("?") || SHORT_CONFIRMATION_PATTERN.test(said)) return false;
  const rest = said.replace(TAG_ENDING_PATTERN, "").trim();
  if (hasQuestionOpener(rest)) return true;
  return (
    rest.includes("?") && (VERB_FIRST_PATTERN.test(rest) || rest.length >= QUESTION_MIN_CHARS_WITHOUT_OPENER)
  );
}

/** "Tell me about a time when you failed." It wants an answer as a question does, and is heard as a statement. */
export const isRequest = (sentence: string) => REQUEST_PATTERN.test(sentence) && /[.!]$/.test(sentence);

/** "What happened?" says nothing without the sentence before it. */
const MOST_WORDS_OF_A_REST = 4;

/** The last sentence that asks something: a turn often begins with small talk, and ends with "Does that make sense?" */
export function questionIn(said: string): string {
  const sentences = spokenSentencesOf(said);
  const asking =
    sentences.findLast(isLikelyQuestion) ??
    sentences.findLast((text) => text.endsWith("?")) ??
    sentences.findLast(hasQuestionOpener);
  // A task or a statement is shown as it was said.
  if (!asking) return sentences.at(-1) ?? said;
  const before = sentences[sentences.lastIndexOf(asking) - 1] ?? "";
  const isRest = asking.split(" ").length <= MOST_WORDS_OF_A_REST && hasQuestionOpener(before);
  const question = isRest ? `${before} ${asking}` : asking;
  return `${question[0]?.toUpperCase()}${withoutEndMarks(question.slice(1))}?`;
}
