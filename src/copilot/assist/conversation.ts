/** What the assistant reads out of the caption lines. */
import type { CaptionSpeaker } from "#bridge";
import {
  beginsRequest,
  hasQuestionMark,
  isLikelyQuestion,
  isQuestionInAll,
  isRequest,
  questionIn,
  spelledOut,
} from "#lib/assistant/questions";
import { spokenSentencesOf } from "#lib/sentences";
import { type CaptionLine, captionSpeakerKey, cleanCaptionLines, mergeCaptionRuns } from "../captions/lines";

type Lines = readonly CaptionLine[];

const finalsOfLists = new WeakMap<Lines, Lines>();

/** Several readers ask with every word that is heard; they share one list, and with it its runs. */
function finalLinesOf(lines: Lines): Lines {
  const finals = finalsOfLists.get(lines) ?? cleanCaptionLines(lines.filter(({ pending }) => !pending));
  finalsOfLists.set(lines, finals);
  return finals;
}

const isInterviewer = ({ speaker }: CaptionLine) => speaker === "interviewer";

export function latestInterviewerLineText(lines: Lines): string {
  return finalLinesOf(lines).findLast(isInterviewer)?.text ?? "";
}

/** Ten minutes of speech: a task stays whole however long it is explained, and a model with little room takes it. */
const MOST_LETTERS_SENT = 12_000;

const endOf = (text: string) =>
  text.length > MOST_LETTERS_SENT ? text.slice(-MOST_LETTERS_SENT).replace(/^\S* /, "") : text;

/** What the interviewer said in their last turn. */
export function latestFinalInterviewerText(lines: Lines): string {
  return endOf(mergeCaptionRuns(finalLinesOf(lines)).findLast(isInterviewer)?.text ?? "");
}

/** Names the last change between candidate and interviewer, as far as that turn has come. One interviewer after another is none. */
export function detectSpeakerTurn(lines: Lines): string | null {
  const [previous, latest] = mergeCaptionRuns(finalLinesOf(lines)).slice(-2);
  if (!previous || !latest || previous.speaker === latest.speaker) return null;
  return `${captionSpeakerKey(previous)}→${captionSpeakerKey(latest)}:${latest.ts}`;
}

/** The lines as they stood at some moment, by their ids. */
export type HeardWords = ReadonlyMap<string, string>;

export const heardSoFar = (lines: Lines): HeardWords => new Map(lines.map(({ id, text }) => [id, text]));

/** With the blanks between them. Japanese and Chinese have none: there each letter is a word. */
const wordsOf = (text: string) => text.split(/(?<= )|(?=[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}])/u);

const bareWord = (word: string) => word.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, "");

/** What a line has gained since. A corrected word or a late question mark is no gain. */
function gainOf(text: string, before: string): string {
  if (!before) return text;
  if (text === before) return "";
  const words = wordsOf(text);
  const bare = words.map(bareWord);
  const known = wordsOf(before).map(bareWord);
  // How many words would have to be changed to make each beginning of the text what it was: the nearest one is that.
  const distances = [0, ...words.map((_, at) => at + 1)];
  for (const word of known) {
    let diagonal = distances[0]!++;
    for (const [at, other] of bare.entries()) {
      const replaced = diagonal + Number(other !== word);
      diagonal = distances[at + 1]!;
      distances[at + 1] = Math.min(replaced, diagonal + 1, distances[at]! + 1);
    }
  }
  const kept = distances.lastIndexOf(Math.min(...distances));
  // "gonna" has become "going to".
  const isCorrection = kept === words.length - 1 && bare[kept - 1] !== known.at(-1);
  return isCorrection ? "" : words.slice(kept).join("");
}

interface NewWords {
  line: CaptionLine;
  gain: string;
}

/** The interviewer's lines in which there is something new, with what that is. */
function newWords(lines: Lines, heard: HeardWords): NewWords[] {
  return cleanCaptionLines(lines)
    .filter(isInterviewer)
    .map((line) => ({ line, gain: gainOf(line.text, heard.get(line.id) ?? "") }))
    .filter(({ gain }) => gain);
}

const textOf = (said: readonly NewWords[]) => said.map(({ gain }) => gain).join(" ");

/** Changes with each word, and with no mark that comes after it. */
export const newWordsKey = (lines: Lines, heard: HeardWords) => bareWord(textOf(newWords(lines, heard)));

export const hasNewWords = (lines: Lines, heard: HeardWords) => newWords(lines, heard).length > 0;

/** "Sure, that's a good question, let me think" is no answer yet. */
const ANSWERING_WORDS = 12;

/** The candidate has answered, or is well into answering, what was said before that. */
function lastAnswerAt(lines: Lines): number {
  let words = 0;
  for (const line of lines.toReversed()) {
    if (!isInterviewer(line)) words += spelledOut(line.text).split(" ").length;
    if (words >= ANSWERING_WORDS) return line.ts;
  }
  return Number.NEGATIVE_INFINITY;
}

/** Whether the interviewer has finished a line since then that the candidate is not well into answering. */
export function hasUnansweredWords(lines: Lines, heard: HeardWords): boolean {
  const answeredUntil = lastAnswerAt(lines);
  return newWords(lines, heard).some(({ line }) => !line.pending && line.ts > answeredUntil);
}

export interface InterviewerSegment {
  captionText: string;
  /** What it asks, in a whole sentence: the first words may have been sent before. */
  question: string;
}

/** What the interviewer said since then, with the words that are still being heard. */
export function newInterviewerSegment(lines: Lines, heard: HeardWords): InterviewerSegment | null {
  const said = newWords(lines, heard);
  if (said.length === 0) return null;
  const answeredUntil = lastAnswerAt(lines);
  const open = said.filter(({ line }) => line.ts > answeredUntil);
  return {
    captionText: endOf(textOf(said)),
    question: questionIn(endOf((open.length > 0 ? open : said).map(({ line }) => line.text).join(" "))),
  };
}

/** Whether the interviewer asked something since then that the candidate is not well into answering. */
export function hasOpenQuestion(lines: Lines, heard: HeardWords): boolean {
  const said = newWords(lines, heard);
  const asking = said.findLast(({ gain }) => hasQuestionMark(gain));
  if (!asking) return false;
  if (asking.line.ts < lastAnswerAt(lines)) return false;
  const before = lines.findLast((line) => !isInterviewer(line) && line.ts < asking.line.ts);
  return (
    spokenSentencesOf(textOf(said)).some(isLikelyQuestion) ||
    isQuestionInAll(textOf(said.filter(({ line }) => !before || line.ts > before.ts)))
  );
}

/** What the interviewer asked for since then without asking it as a question. */
export const openRequest = (lines: Lines, heard: HeardWords) =>
  newWords(lines, heard)
    .flatMap(({ line, gain }) => {
      const added = spokenSentencesOf(gain);
      const sentences = spokenSentencesOf(line.text).slice(-added.length);
      // A reply may have gone out in the middle of one. "Tell me about" was answered, "Let's start" was not.
      return sentences.filter((sentence, at) => !beginsRequest(sentence.slice(0, -added[at]!.length)));
    })
    .findLast(isRequest) ?? "";

export function formatTranscript(lines: Lines, count: number, names: Record<CaptionSpeaker, string>): string {
  return finalLinesOf(lines)
    .slice(-count)
    .map(({ speaker, text }) => `${names[speaker]}: ${text}`)
    .join("\n");
}

const RUNS_IN_A_PASSAGE = 10;
/** Each passage costs a little with every frame, even out of sight: so what is long past lies in few. */
const RUNS_IN_AN_OLD_PASSAGE = 100;

/**
 * What one side said: during the call with what it is saying now, afterwards the finished lines alone. It comes in
 * passages, so that a new word lays out the last one again and not two hours of text.
 */
export function laneSpeechText(lines: Lines, side: CaptionSpeaker, isCapturing: boolean): string[] {
  const texts = mergeCaptionRuns(isCapturing ? lines : finalLinesOf(lines))
    .filter(({ speaker }) => speaker === side)
    .map(({ text }) => text);
  const passages: string[] = [];
  while (texts.length > 0) {
    const isLongPast = texts.length > RUNS_IN_AN_OLD_PASSAGE + 2 * RUNS_IN_A_PASSAGE;
    passages.push(texts.splice(0, isLongPast ? RUNS_IN_AN_OLD_PASSAGE : RUNS_IN_A_PASSAGE).join("\n\n"));
  }
  return passages;
}
