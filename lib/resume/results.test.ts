/*
 * Checks the life of an application result: reading it from a server record, merging copies of it,
 * settling its theme, judging whether it can be used, and detaching it from its document. The
 * choice of matcher matters: toStrictEqual proves that a key is absent, toEqual treats undefined
 * as absent, and toBe proves that the same object came back.
 */
import { describe, expect, test } from "vitest";
import type { ApplicationResult } from "../records/applications";
import type { RenderConfig } from "../records/renderConfig";
import { EMPTY_RESUME } from "./content";
import {
  canonicalizeApplicationResult,
  hasUsableResult,
  mergeApplicationResult,
  normalizeApplicationResult,
  summarizeApplicationResult,
  toGeneratedResult,
} from "./results";

/**
 * A name alone is enough for a resume to count as having content, in contrast to EMPTY_RESUME.
 */
const ann = { name: "Ann" };
const bob = { name: "Bob" };
const question = { question: "Why us?", answer: "The product.", updatedAt: 1 };

test("a server record keeps only what has the expected form", () => {
  // Mixes valid fields with near misses: texts where a boolean or a number is due, a source
  // outside the two known ones, an empty list and a key that results do not have.
  const application = {
    jobId: "j1",
    resumeJson: null,
    applied: "true",
    source: "uploaded",
    costMilliUsd: 0,
    atsScore: "80",
    generatedAt: 5,
    generationPerformance: { ms: 1 },
    applicationQuestions: [],
  };
  // The cost of 0 survives because the check asks for the type and not for a truthy value.
  expect(normalizeApplicationResult(application)).toStrictEqual({
    resumeJson: EMPTY_RESUME,
    generatedAt: 5,
    costMilliUsd: 0,
    generationPerformance: { ms: 1 },
  });
});

describe("merging results", () => {
  // Each row passes current, fallback and incoming in that order. In the third, the fallback's
  // score of 3 must not appear: other fields come from the fallback only when there is no current
  // result.
  test.each<[string, Parameters<typeof mergeApplicationResult>, Partial<ApplicationResult>]>([
    [
      "a new score does not take the content away",
      [{ resumeJson: ann, atsScore: 1 }, null, { resumeJson: EMPTY_RESUME, atsScore: 9 }],
      { resumeJson: ann, atsScore: 9 },
    ],
    ["new content replaces the old", [{ resumeJson: ann }, null, { resumeJson: bob }], { resumeJson: bob }],
    [
      "the fallback lends content and questions only",
      [
        { resumeJson: EMPTY_RESUME },
        { resumeJson: ann, atsScore: 3, applicationQuestions: [question] },
        { applicationQuestions: [] },
      ],
      { resumeJson: ann, applicationQuestions: [question] },
    ],
    ["nothing known", [null, undefined, { atsScore: 9 }], { atsScore: 9 }],
  ])("%s", (_name, results, expected) => {
    // The merge writes applicationQuestions even when no side has them; toEqual ignores that
    // undefined key.
    expect(mergeApplicationResult(...results)).toEqual(expected);
  });

  test("a summary merged back loses nothing", () => {
    const result: ApplicationResult = { resumeJson: ann, applied: true, applicationQuestions: [question] };
    // The summary carries EMPTY_RESUME, so the merge must pass over it and find ann in the current
    // result.
    expect(mergeApplicationResult(result, null, summarizeApplicationResult(result))).toEqual(result);
  });
});

describe("how a result is rendered", () => {
  test("its canonical configuration decides, an unknown theme is left alone", () => {
    const stored = { resumeJson: { name: "A\u2013B" }, renderTheme: "aurora" };
    const renderConfig: RenderConfig = {
      version: 1,
      renderTheme: "external-pdf",
      hiddenSections: ["skills"],
    };
    // The configuration's theme replaces "aurora" in renderTheme, and hiddenSections goes because
    // a stored PDF takes none.
    expect(canonicalizeApplicationResult({ ...stored, renderConfig })).toEqual({
      resumeJson: { name: "A-B" },
      renderTheme: "external-pdf",
      renderConfig: { version: 1, renderTheme: "external-pdf" },
    });
    // The cast is needed since "neon" is no theme of the type. Normalizing it yields undefined, so
    // neither theme field is overwritten.
    const unknown = { version: 1, renderTheme: "neon" } as unknown as RenderConfig;
    expect(canonicalizeApplicationResult({ ...stored, renderConfig: unknown })).toEqual({
      resumeJson: { name: "A-B" },
      renderTheme: "aurora",
      renderConfig: unknown,
    });
  });
});

// An empty resume needs a pointer to a document or preset to be usable; the source "generated"
// alone says nothing about where the content is.
test.each<[string, ApplicationResult | null, boolean]>([
  ["none", null, false],
  ["a summary of a generated resume", { resumeJson: EMPTY_RESUME, source: "generated" }, false],
  ["a suggested preset", { resumeJson: EMPTY_RESUME, source: "preset", presetResumeId: "x" }, true],
  ["a stored document", { resumeJson: EMPTY_RESUME, documentAssetId: "d" }, true],
  ["content", { resumeJson: ann }, true],
])("can apply with %s: %s", (_name, result, expected) => {
  expect(hasUsableResult(result)).toBe(expected);
});

test("an edited result lets go of its document, one taken from a preset does not", () => {
  const result: ApplicationResult = {
    resumeJson: ann,
    documentAssetId: "d",
    presetResumeId: "x",
    atsScore: 5,
  };
  // Strict equality shows that the document and preset keys are removed and not merely set to
  // undefined, while the score stays.
  expect(toGeneratedResult(result)).toStrictEqual({
    resumeJson: ann,
    atsScore: 5,
    source: "generated",
    contentKind: "resume_json",
  });
  const preset: ApplicationResult = { ...result, source: "preset" };
  // The same object comes back, with its document and preset fields untouched.
  expect(toGeneratedResult(preset)).toBe(preset);
});

// Missing or null keyword lists would pass as empty ones; the number 5 is neither, so the whole
// breakdown is left out.
test("a breakdown whose keywords are no lists does not count", () => {
  const result = normalizeApplicationResult({ atsScore: 70, atsScoreBreakdown: { missingKeywords: 5 } });
  expect(result).not.toHaveProperty("atsScoreBreakdown");
});
