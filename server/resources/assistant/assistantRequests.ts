/** What a window sends, read with suspicion. */
import { formatPipelineEvidence } from "#lib/assistant/evidence";
import { readLastMessage } from "#lib/assistant/message";
import { QUESTION_TYPE, questionTypeOptions } from "#lib/assistant/questionTypes";
import { INTERVIEW_LANGUAGES, INTERVIEW_TYPES } from "#lib/interviews/catalog";
import type { AnalyzeContextRequest } from "#lib/records/assistant";
import { isPlaceholderResume, resumeToPlainText } from "#lib/resume/content";
import { asList, asRecord, firstText, trimmedText } from "#lib/values";
import type { Briefing, Languages } from "../../ai/assistant/briefing";
import type { Asked } from "../../ai/assistant/reply";
import { refuse } from "../../frame/refusals";

type Body = Record<string, unknown>;

const LONGEST_TEXT = 200_000;
const MAX_SCREENSHOTS = 6;

function textOf(value: unknown, what: string): string {
  const text = trimmedText(value);
  if (text.length > LONGEST_TEXT) throw refuse(413, `${what} is too long for the assistant.`);
  return text;
}

function neededTextOf(value: unknown, what: string): string {
  const text = textOf(value, what);
  if (!text) throw refuse(400, `${what} is missing.`);
  return text;
}

/** It becomes part of our instructions to the model, so it is one of ours or a bare code. */
function languageOf(value: unknown): string {
  const name = firstText(value, "English");
  if (INTERVIEW_LANGUAGES.some(({ label }) => label === name) || /^[A-Z]{2,3}(?:-[A-Z]{2,4})?$/.test(name))
    return name;
  throw refuse(400, "The assistant does not know this language.");
}

export function readLanguages(body: Body): Languages {
  return { assistLanguage: languageOf(body.assistLanguage), answerLanguage: languageOf(body.answerLanguage) };
}

function questionTypeOf(type: unknown): number {
  return questionTypeOptions.find(({ value }) => value === type)?.value ?? QUESTION_TYPE.auto;
}

export function readBriefing(body: Body): Briefing {
  const typed = trimmedText(body.resumeText);
  const resume = typed || isPlaceholderResume(asRecord(body.resumeJson)) ? null : asRecord(body.resumeJson);
  return {
    interviewType: firstText(textOf(body.interviewType, "The meeting type"), INTERVIEW_TYPES[0]),
    jobDescription: neededTextOf(body.jobDescription, "The job description"),
    personalNote: textOf(body.personalNote, "The personal note"),
    givenNote: textOf(body.givenNote, "The personal note"),
    evidence: textOf(formatPipelineEvidence(body.pipelineEvidence), "The evidence"),
    resumeText: neededTextOf(typed || resumeToPlainText(resume), "The resume"),
    resume,
  };
}

function screenshotsOf(value: unknown): Asked["screenshots"] {
  const given = asList(value).map(asRecord);
  if (given.length > MAX_SCREENSHOTS) throw refuse(400, `Send at most ${MAX_SCREENSHOTS} screen captures.`);
  return given.map((shot) => {
    const [base64, mimeType] = [trimmedText(shot.base64), trimmedText(shot.mimeType)];
    const isPicture =
      /^image\/(?:png|jpeg|webp)$/.test(mimeType) && base64 && !/[^A-Za-z0-9+/=]/.test(base64);
    if (!isPicture) throw refuse(400, "A screen capture could not be read.");
    return { base64, mimeType };
  });
}

export function readAsked(body: Body): Asked {
  return {
    ...readLastMessage(neededTextOf(body.lastMessage, "The question")),
    ...readLanguages(body),
    questionType: questionTypeOf(body.questionType),
    recentTranscript: textOf(body.recentTranscript, "The transcript"),
    codeDraft: textOf(body.codeDraft, "The code"),
    screenshots: screenshotsOf(body.screenshots),
  };
}

export function readNotesRequest(body: Body): AnalyzeContextRequest {
  return {
    conversationTranscript: textOf(body.conversationTranscript, "The transcript"),
    latestInterviewerMessage: neededTextOf(body.latestInterviewerMessage, "What the interviewer said"),
    questionTypePreference: questionTypeOf(body.questionTypePreference),
    candidateContext: textOf(body.candidateContext, "The context"),
    assistLanguage: languageOf(body.assistLanguage),
    conversationId: trimmedText(body.conversationId),
  };
}
