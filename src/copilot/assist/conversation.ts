/** What the assistant reads out of the caption lines. */
import type { CaptionSpeaker } from "../../../bridge";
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

/** All that the interviewer said in their last turn. */
export function latestFinalInterviewerText(lines: Lines): string {
  return mergeCaptionRuns(finalLinesOf(lines)).findLast(isInterviewer)?.text ?? "";
}

/** Names the last change between candidate and interviewer. One interviewer after another is none. */
export function detectSpeakerTurn(lines: Lines): string | null {
  const [previous, latest] = mergeCaptionRuns(finalLinesOf(lines)).slice(-2);
  if (!previous || !latest || previous.speaker === latest.speaker) return null;
  return `${captionSpeakerKey(previous)}→${captionSpeakerKey(latest)}:${latest.ts}`;
}

export interface InterviewerSegment {
  captionText: string;
  lastLineId: string;
}

/** What the interviewer said since the last reply, with the words that are still being heard. */
export function newInterviewerSegment(
  lines: Lines,
  lastProcessedLineId: string | null,
): InterviewerSegment | null {
  const cleaned = cleanCaptionLines(lines);
  const handled = cleaned.findLastIndex(({ id }) => id === lastProcessedLineId);
  const said = cleaned.slice(handled + 1).filter(isInterviewer);
  const last = said.at(-1);
  return last ? { captionText: said.map(({ text }) => text).join(" "), lastLineId: last.id } : null;
}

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
