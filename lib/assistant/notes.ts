/** Notes on where a conversation stands: read leniently from the AI's text, with a guess for every gap. */
import { withoutEndMarks } from "../sentences";
import { asRecord, asText, firstText, parseJsonOrNull, singleSpaced, trimmedText } from "../values";
import { endsAsQuestion, hasQuestionMark, questionIn } from "./questions";
import { guessQuestionType } from "./questionTypes";

export interface InterviewNotes {
  notes: string;
  /** Always phrased as a question. */
  expectedQuestion: string;
  /** True: the interviewer makes a statement, and expects an acknowledgement first. Null: the notes can't tell. */
  shouldFollowUp: boolean | null;
  questionType: number;
  interviewerName: string | null;
}

const QUOTED_MAX_CHARS = 180;

/** Models coin this word now and then. */
function replaceConfidencyWord(text: string): string {
  return text.replace(/\bconfidency\b/gi, "Confidence").trim();
}

const QUESTION_BEGINNING =
  /^(?:who|what|when|where|why|how|could|would|can|will|do|did|is|are|am|should|tell me|walk me)/i;

export function toQuestionSentence(text: string, fallback: string): string {
  const said = replaceConfidencyWord(text) || replaceConfidencyWord(fallback);
  if (endsAsQuestion(said)) return said;
  const bare = withoutEndMarks(said);
  if (QUESTION_BEGINNING.test(bare)) return `${bare}?`;
  return `Could you clarify ${bare.charAt(0).toLowerCase()}${bare.slice(1)}?`;
}

/** Also finds an object that stands between sentences. */
export function parseLooseJson(text: string): unknown {
  return parseJsonOrNull(text) ?? parseJsonOrNull(text.slice(text.indexOf("{"), text.lastIndexOf("}") + 1));
}

function parseFollowUpFlag(value: unknown): boolean | null {
  if (typeof value === "boolean") return value;
  const word = trimmedText(value).toLowerCase();
  if (["yes", "true", "follow up", "follow up now", "needed", "required"].includes(word)) return true;
  return ["no", "false", "wait", "not yet", "hold"].includes(word) ? false : null;
}

function cleanInterviewerName(value: unknown): string | null {
  const name = replaceConfidencyWord(asText(value));
  return ["", "interviewer", "unknown", "null", "n/a"].includes(name.toLowerCase()) ? null : name;
}

function joinNotesFields(parsed: Record<string, unknown>): string {
  const fields = ["currentSituation", "interviewerIntent", "candidateGuidance", "interviewerSummary"];
  return singleSpaced(fields.map((field) => asText(parsed[field])).join(" "));
}

export function heuristicInterviewNotes(transcript: string, latest: string): InterviewNotes {
  const quoted = latest.length > QUOTED_MAX_CHARS ? `${latest.slice(0, QUOTED_MAX_CHARS)}…` : latest;
  return {
    notes: replaceConfidencyWord(
      `The interviewer is on "${quoted}". Stay with their topic, answer directly, and add one concrete example if it helps.`,
    ),
    expectedQuestion: toQuestionSentence(questionIn(latest), ""),
    shouldFollowUp: !hasQuestionMark(latest),
    questionType: guessQuestionType(`${latest} ${transcript}`),
    interviewerName: null,
  };
}

export function normalizeInterviewNotes(parsed: unknown, transcript: string, latest: string): InterviewNotes {
  const guess = heuristicInterviewNotes(transcript, latest);
  if (!parsed) return guess;
  const given = asRecord(parsed);
  const questionType = Number(given.questionType);
  return {
    notes: replaceConfidencyWord(firstText(given.notes, joinNotesFields(given), guess.notes)),
    expectedQuestion: toQuestionSentence(asText(given.expectedQuestion), guess.expectedQuestion),
    shouldFollowUp: parseFollowUpFlag(given.shouldFollowUp),
    questionType: Number.isFinite(questionType) ? questionType : guess.questionType,
    interviewerName: cleanInterviewerName(given.interviewerName),
  };
}

/** A name once heard survives notes that name nobody. */
export function withInterviewerName(previous: InterviewNotes | null, next: InterviewNotes): InterviewNotes {
  return { ...next, interviewerName: firstText(next.interviewerName, previous?.interviewerName) || null };
}
