/** Whether what the interviewer said asks for an answer. */
import { spokenSentencesOf, withoutEndMarks } from "../sentences";
import { singleSpaced } from "../values";

const QUESTION_MIN_CHARS_WITHOUT_OPENER = 24;

export const hasQuestionMark = (text: string) => /[?？؟]/.test(text);
export const endsAsQuestion = (text: string) => /[?？؟]$/.test(text);

/** About as long, and of as many words, as in Latin letters: "職" is a word, "か" a syllable, and "？" has its blank in it. */
export const spelledOut = (text: string) =>
  text.replace(/\p{sc=Han}/gu, "words ").replace(/[\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}？]/gu, "ka");

const TAGS =
  "right|yeah|yes|yep|yup|no|nope|nah|ok|okay|correct|true|sure|you know|see|clear|got it|makes sense|does that make sense|does that work|does that sound good|sound good|is that ok|is that okay|is that clear|is that right";
const OTHER_CONFIRMATIONS =
  "cool|great|good|fine|understood|agree|agreed|know what i mean|are we good|are we clear|makes sense to you";

const SHORT_CONFIRMATION_PATTERN = new RegExp(`^(?:${TAGS}|${OTHER_CONFIRMATIONS})(?: there)?[ .!?]*$`, "i");
/** Whole words only: "playbook?" ends in no "ok?". */
const TAG_ENDING_PATTERN = new RegExp(` ?[,—-]? ?\\b(?:${TAGS})[ .!?]*$`, "i");
const QUESTION_OPENER_PATTERN =
  /\b(?:what|why|how|when|where|who|which|tell (?:me|us)|(?:can|could|would|will|do|did|have|are|were) you|has|(?:is|was) there|walk me through|describe|explain|share|talk about|give me an example|any questions)\b/i;

/** "Thanks, Maya, so": up to three words with their comma at a time, then small ones. */
const OPENINGS =
  "^(?:(?:[^ ,]+ ){0,2}[^ ,]+, )*(?:(?:and|so|but|or|um|uh|ok|okay|well|good|great|fine|right|yeah|alright|thanks|then|now|first|just|please|maybe) )*";
/** "If you could", "I'd like you to" */
const POLITE_OPENINGS =
  "(?:(?:(?:if )?you (?:can|could)|(?:I|we)(?:['’]d| would) like you to) (?:(?:just|please|maybe|first) )*)?";
const REQUESTS = [
  "(?:tell|show|walk|talk|talk to|take) (?:me|us) (?:(?:a little|a bit|a little bit|something|more) )*(?:about|of|through|how|what|why|which|where|your)",
  "(?:describe|explain|compare|summarize|outline|introduce yourself)",
  "name (?:one|two|three|an?|your)",
  "give (?:me|us) (?:[^ ]+ ){0,4}(?:example|overview|idea|summary|introduction|reason)s?",
  "(?:let['’]s )?talk about your",
  "let['’]s start with your",
  "(?:I|we)(?:['’]d| would) (?:like|love|want|be curious|be interested) to (?:hear|know|learn|understand) (?:a (?:little|bit) )?(?:more )?(?:about|how|what|why)",
  "(?:write|design|implement|build|solve|sketch|draw) (?:an?|the|this)",
];
const REQUEST_PATTERN = new RegExp(`${OPENINGS}${POLITE_OPENINGS}(?:${REQUESTS.join("|")})\\b`, "i");

const VERBS = "is|are|was|were|do|does|did|have|has|had|can|could|would|will|should";
/** "Is Kafka new to you?" */
const VERB_FIRST_PATTERN = new RegExp(`^(?:(?:and|so|but|or|now|okay|well),? )*(?:${VERBS})\\b`, "i");
const QUESTION_BEGINNING = new RegExp(`${OPENINGS}(?:what|why|how|when|where|who|which|${VERBS})\\b`, "i");

function hasQuestionOpener(text: string): boolean {
  return QUESTION_OPENER_PATTERN.test(text);
}

/** Also where the captions have no question marks, as the basic ones. */
export const isAsking = (text: string) => hasQuestionMark(text) || hasQuestionOpener(text);

/** A question mark is always needed; a bare "okay?" and a statement that ends in ", right?" are no questions. */
export function isLikelyQuestion(text: string): boolean {
  const said = singleSpaced(text);
  if (!hasQuestionMark(said) || SHORT_CONFIRMATION_PATTERN.test(said)) return false;
  const rest = said.replace(TAG_ENDING_PATTERN, "").trim();
  if (hasQuestionOpener(rest)) return true;
  return (
    hasQuestionMark(rest) &&
    (VERB_FIRST_PATTERN.test(rest) || spelledOut(rest).length >= QUESTION_MIN_CHARS_WITHOUT_OPENER)
  );
}

/** Also while it is still being said. */
export const beginsRequest = (sentence: string) => REQUEST_PATTERN.test(sentence);

/** "Tell me about a time when you failed." It wants an answer as a question does, and is heard as a statement. */
export const isRequest = (sentence: string) => beginsRequest(sentence) && /[.!]$/.test(sentence);

/** Its question mark wants no answer: "We had a queue, right?", "Okay?", "Really?" */
const isAside = (sentence: string) =>
  endsAsQuestion(sentence) &&
  (SHORT_CONFIRMATION_PATTERN.test(sentence) || TAG_ENDING_PATTERN.test(sentence) || !sentence.includes(" "));

/** What somebody said in one go. "And your notice period?" is too short for a question without what stands before it. */
export const isQuestionInAll = (turn: string) =>
  isLikelyQuestion(
    spokenSentencesOf(turn)
      .filter((sentence) => !isAside(sentence))
      .join(" "),
  );

/** "What happened?" says nothing without the sentence before it. */
const MOST_WORDS_OF_A_REST = 4;

/** "So how would you test" is still being said. */
const isQuestionToBe = (sentence: string) =>
  !/[.!?]$/.test(sentence) &&
  sentence.split(" ").length > MOST_WORDS_OF_A_REST &&
  (QUESTION_BEGINNING.test(sentence) || beginsRequest(sentence));

/** The last sentence that asks something: a turn often begins with small talk, and ends with "Does that make sense?" */
export function questionIn(said: string): string {
  const sentences = spokenSentencesOf(said);
  const last = sentences.at(-1) ?? said;
  const asking = isQuestionToBe(last)
    ? last
    : (sentences.findLast((sentence) => isLikelyQuestion(sentence) || isRequest(sentence)) ??
      sentences.findLast(endsAsQuestion));
  // A task or a statement is shown as it was said.
  if (!asking) return last;
  const before = sentences[sentences.lastIndexOf(asking) - 1] ?? "";
  const isRest = asking.split(" ").length <= MOST_WORDS_OF_A_REST && hasQuestionOpener(before);
  const question = isRest ? `${before} ${asking}` : asking;
  if (beginsRequest(asking) && !endsAsQuestion(asking)) return question;
  const bare = withoutEndMarks(question);
  const shown = `${bare.charAt(0).toUpperCase()}${bare.slice(1)}`;
  return endsAsQuestion(shown) ? shown : `${shown}?`;
}
