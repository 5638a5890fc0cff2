import type { CaptionSpeaker } from "#bridge";
import { trimmedText } from "#lib/values";
import type { CaptionLine } from "./captionsState";
import { isTranscriptionPromptEcho, normalizeCaptionWhitespace } from "./text";

export type { CaptionLine };

type Lines = readonly CaptionLine[];

/** Lines that follow each other with the same key are one run. */
export function captionSpeakerKey(line: Pick<CaptionLine, "speaker" | "sonioxSpeaker">): string {
  if (line.speaker === "candidate") return "me";
  const voice = trimmedText(line.sonioxSpeaker);
  return voice ? `interviewer:${voice}` : "interviewer";
}

export function sortCaptionLines(lines: Lines): CaptionLine[] {
  return lines.toSorted((a, b) => a.ts - b.ts || a.id.localeCompare(b.id));
}

// The views below are asked for with every word that is heard, and all but one line are as they were. So each line is
// cleaned once, and each run joined once: it stays the same record, and what shows it need not be drawn again.

const cleanedLines = new WeakMap<CaptionLine, CaptionLine | null>();

function cleanLine(line: CaptionLine): CaptionLine | null {
  let cleaned = cleanedLines.get(line);
  if (cleaned !== undefined) return cleaned;
  const text = normalizeCaptionWhitespace(line.text);
  if (!text || isTranscriptionPromptEcho(text)) cleaned = null;
  else cleaned = text === line.text ? line : { ...line, text };
  cleanedLines.set(line, cleaned);
  return cleaned;
}

export function cleanCaptionLines(lines: Lines): CaptionLine[] {
  return sortCaptionLines(lines)
    .map(cleanLine)
    .filter((line) => line !== null);
}

/** By their first lines. */
const joinedRuns = new WeakMap<CaptionLine, { lines: Lines; run: CaptionLine }>();

function joinRun(lines: Lines): CaptionLine {
  const first = lines[0]!;
  if (lines.length === 1) return first;
  const known = joinedRuns.get(first);
  if (known?.lines.length === lines.length && known.lines.every((line, at) => line === lines[at])) {
    return known.run;
  }
  const run = {
    ...first,
    text: lines.map(({ text }) => text).join(" "),
    pending: lines.some(({ pending }) => pending),
    ts: lines[lines.length - 1]!.ts,
  };
  joinedRuns.set(first, { lines, run });
  return run;
}

const runsOfLists = new WeakMap<Lines, Lines>();

/** What one person said without a break, each as one line that bears the id of its first. */
export function mergeCaptionRuns(lines: Lines): Lines {
  const known = runsOfLists.get(lines);
  if (known) return known;
  const groups: CaptionLine[][] = [];
  let speaker = "";
  for (const line of cleanCaptionLines(lines)) {
    const key = captionSpeakerKey(line);
    if (key === speaker) groups[groups.length - 1]!.push(line);
    else groups.push([line]);
    speaker = key;
  }
  const runs = groups.map(joinRun);
  runsOfLists.set(lines, runs);
  return runs;
}

const CONTEXT_RUNS = 4;
const CONTEXT_LINES = 20;

/** What one side said lately: during the call with what it is saying now, afterwards the finished lines alone. */
function recentSpeakerCaption(side: CaptionSpeaker, lines: Lines, isCapturing: boolean): string {
  const lastOf = (list: Lines, count: number) =>
    list
      .filter(({ speaker }) => speaker === side)
      .slice(-count)
      .map(({ text }) => text)
      .join(" ");
  const live = isCapturing ? lastOf(mergeCaptionRuns(lines), CONTEXT_RUNS) : "";
  return live || lastOf(cleanCaptionLines(lines.filter(({ pending }) => !pending)), CONTEXT_LINES);
}

export const interviewerContextText = (lines: Lines, isCapturing: boolean) =>
  recentSpeakerCaption("interviewer", lines, isCapturing);
export const candidateContextText = (lines: Lines, isCapturing: boolean) =>
  recentSpeakerCaption("candidate", lines, isCapturing);
