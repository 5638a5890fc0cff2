import type { ApplicationQuestion, ApplicationResult } from "../records/applications";
import type { ExportFormat } from "../records/renderConfig";
import type { ResumeContent } from "../records/resume";
import { asList, asRecord, isFiniteNumber, isRecord, trimmedText } from "../values";
import { EMPTY_RESUME, resumeHasContent } from "./content";
import { normalizeRenderConfig } from "./renderConfig";
import { normalizeResumeTextDeep } from "./text";

type MaybeResult = ApplicationResult | null | undefined;

const isText = (value: unknown) => typeof value === "string";
const isNumber = (value: unknown) => typeof value === "number";
const isBoolean = (value: unknown) => typeof value === "boolean";
const isSource = (value: unknown) => value === "generated" || value === "preset";
const isFilledList = (value: unknown) => Array.isArray(value) && value.length > 0;
const isQuestion = (value: unknown) => isRecord(value) && isText(value.question) && isText(value.answer);
const isQuestionList = (value: unknown) => isFilledList(value) && asList(value).every(isQuestion);

function isBreakdown(value: unknown): boolean {
  const { matchedKeywords, missingKeywords, weights, ...points } = asRecord(value);
  return (
    isRecord(value) &&
    [matchedKeywords, missingKeywords].every((list) => Array.isArray(list ?? [])) &&
    Object.values({ ...points, ...asRecord(weights) }).every((figure) => isNumber(figure ?? 0))
  );
}

/** What we know of a result besides its resume, and when a stored value counts. */
const resultFields: readonly [field: keyof ApplicationResult, counts: (value: unknown) => boolean][] = [
  ["applied", isBoolean],
  ["source", isSource],
  ["contentKind", Boolean],
  ["renderTheme", Boolean],
  ["renderConfig", isRecord],
  ["generatedAt", isNumber],
  ["appliedAt", isNumber],
  ["documentAssetId", isText],
  ["documentFileName", isText],
  ["documentMimeType", isText],
  ["presetResumeKind", Boolean],
  ["presetResumeId", isText],
  ["presetResumeTag", isText],
  ["presetResumeFileName", isText],
  ["atsScore", isNumber],
  ["atsScoreBreakdown", isBreakdown],
  ["tokenUsage", isRecord],
  ["costMilliUsd", isNumber],
  ["generationPerformance", isRecord],
  ["suggestedSalaryRange", isRecord],
  ["salaryYearly", isRecord],
  ["pipelineEvidence", isRecord],
  ["applicationQuestions", isQuestionList],
];

function knownFields(stored: Record<string, unknown>): Partial<ApplicationResult> {
  return Object.fromEntries(
    resultFields.filter(([field, counts]) => counts(stored[field])).map(([field]) => [field, stored[field]]),
  );
}

/** The result without its resume, as the job list keeps it while the server stores the whole. */
export function summarizeApplicationResult(result: ApplicationResult): ApplicationResult {
  return { resumeJson: EMPTY_RESUME, ...knownFields({ ...result }) };
}

/** Plain texts throughout, and one theme in both places that name it. An unknown theme stays as it is. */
export function canonicalizeApplicationResult(result: ApplicationResult): ApplicationResult {
  const { resumeJson, pipelineEvidence } = result;
  const renderConfig = normalizeRenderConfig(result.renderConfig);
  return {
    ...result,
    ...(isRecord(resumeJson) && { resumeJson: normalizeResumeTextDeep(resumeJson) }),
    ...(isRecord(pipelineEvidence) && { pipelineEvidence: normalizeResumeTextDeep(pipelineEvidence) }),
    ...(renderConfig && { renderConfig, renderTheme: renderConfig.renderTheme }),
  };
}

/** A result as the server's record holds it. */
export function normalizeApplicationResult(application: unknown): ApplicationResult {
  const stored = asRecord(application);
  const resumeJson = isRecord(stored.resumeJson) ? (stored.resumeJson as ResumeContent) : EMPTY_RESUME;
  return canonicalizeApplicationResult({ resumeJson, ...knownFields(stored) });
}

function filledQuestions(result: Partial<ApplicationResult> | null | undefined) {
  const questions = result?.applicationQuestions;
  return isFilledList(questions) ? (questions as ApplicationQuestion[]) : undefined;
}

/** Lays a fresh copy over a known one; a summary never wipes out the resume or the answered questions. */
export function mergeApplicationResult(
  current: MaybeResult,
  fallback: MaybeResult,
  incoming: Partial<ApplicationResult>,
): ApplicationResult {
  const base = current ?? fallback ?? { resumeJson: EMPTY_RESUME };
  const withContent = [incoming, fallback, base].find(resumeHasContent);
  return {
    ...base,
    ...incoming,
    resumeJson: (withContent ?? incoming).resumeJson as ResumeContent,
    applicationQuestions: filledQuestions(incoming) ?? filledQuestions(fallback) ?? base.applicationQuestions,
  };
}

/** An edited or re-scored result stands on its own content; one taken from a preset stays what it is. */
export function toGeneratedResult(result: ApplicationResult): ApplicationResult {
  if (result.source === "preset") return result;
  const {
    documentAssetId,
    documentFileName,
    documentMimeType,
    presetResumeKind,
    presetResumeId,
    presetResumeTag,
    presetResumeFileName,
    ...rest
  } = result;
  return { ...rest, source: "generated", contentKind: "resume_json" };
}

export function withResumeContent(result: ApplicationResult, content: ResumeContent): ApplicationResult {
  return { ...result, resumeJson: content };
}

export function isPresetPdfCopy(result: MaybeResult): boolean {
  return result?.contentKind === "preset_pdf_copy";
}

/** Whether the result's document is a stored PDF and not rendered from its content. */
export function isDocumentBackedResult(result: MaybeResult): boolean {
  return isPresetPdfCopy(result) || trimmedText(result?.documentAssetId) !== "";
}

/** Whether the result holds a resume, or says where it is. */
export function hasUsableResult(result: MaybeResult): boolean {
  if (!result) return false;
  const isFromPreset = result.source === "preset" && typeof result.presetResumeId === "string";
  return resumeHasContent(result) || isDocumentBackedResult(result) || isFromPreset;
}

/** Whether there is a resume, also where the list brought its result without it. It is paid for and stays. */
export function isFilledResult(result: MaybeResult): boolean {
  return hasUsableResult(result) || isFiniteNumber(result?.generatedAt);
}

export function resolveResultFormat(result: MaybeResult, format: ExportFormat): ExportFormat {
  return isDocumentBackedResult(result) ? "pdf" : format;
}
