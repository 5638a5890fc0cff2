/*
 * Checks the logic behind a chip without drawing anything: which state and file name a chip gets,
 * how a resume goes into the text of the edit form and back, and what the summary of a run says.
 * The edit form gets the closest look, since its texts use separators that may also occur in the
 * resume itself.
 */
import { expect, test } from "vitest";
import { normalizeJobRow } from "#lib/jobs/rows";
import { normalizeProfile } from "#lib/profiles/record";
import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeContent } from "#lib/records/resume";
import { chipView } from "./chipView";
import { editFormToResume, resumeToEditForm } from "./editForm";
import { generationSummaryTitle } from "./runSummary";

const result: ApplicationResult = { resumeJson: { name: "Ana Ruiz" } };
/**
 * A chip with nothing done yet; each case gives only the facts it is about, and those replace the
 * defaults.
 */
const viewOf = (facts: Partial<Parameters<typeof chipView>[0]>) =>
  chipView({
    row: normalizeJobRow({ id: "job_12ab34cd", exportFormat: "docx" }),
    profile: normalizeProfile({ id: "p1", fullName: "Ana Ruiz" }, 0),
    result: undefined,
    filePath: "",
    fault: "",
    generation: undefined,
    exporting: undefined,
    layout: "default",
    ...facts,
  });
const at = (progress: number) => ({ progress, message: "" });

// A run counts as building until its result is there, even at 100. Once a result has come, a
// finished run no longer hides it, but one at 20 does, even with a file at hand. A result without
// content is still `saved` if it names a preset or has a time of generation.
test.each([
  ["nothing yet", {}, "staged"],
  ["a run at its end whose result is still to come", { generation: at(100) }, "building"],
  ["a run at its end with its result", { generation: at(100), result }, "saved"],
  ["a file being written", { exporting: at(96), result }, "building"],
  [
    "a preset without its content",
    { result: { resumeJson: {}, source: "preset", presetResumeId: "cv" } },
    "saved",
  ],
  [
    "a resume that the list brought without its content",
    { result: { resumeJson: {}, generatedAt: 1 } },
    "saved",
  ],
  ["a file", { result, filePath: "/a" }, "ready"],
  ["a file that is tailored anew", { result, filePath: "/a", generation: at(20) }, "building"],
] as const)("%s", (_, facts, state) => {
  expect(viewOf(facts).state).toBe(state);
});

// Without a stored document the name ends in the first eight letters and digits of the job's id,
// `job_12ab34cd` giving `job12ab3`, with the row's format. With one it takes twelve from the
// document's id, dashes left out, and ends in `.pdf` although the row says docx.
test.each([
  [{}, "Ana-Ruiz-job12ab3.docx"],
  [{ documentAssetId: "0123-4567-89ab-cdef" }, "Ana-Ruiz-asset-0123456789ab.pdf"],
])("a result with %o is called %s", (fields, fileName) => {
  expect(viewOf({ result: { ...result, ...fields } }).fileName).toBe(fileName);
});

/**
 * Nearly every text here holds a character the form uses as a separator: a bar in a title, a star
 * before a bullet, a colon in a category, a comma in a skill, a line break in a paragraph.
 * `volunteer` has no field in the form and must come through all the same.
 */
const awkward: ResumeContent = {
  name: "Ana",
  headline: "",
  contact: { phone: "", email: "", linkedin: "", github: "", portfolio: "", address: "", links: [] },
  summary: [],
  experience: [
    { roleTitle: "Lead | Payments", companyName: "Quill", bullets: ["* Starred"] },
    { roleTitle: "Engineer", companyName: "Tidewater", bullets: ["Built a ledger."] },
  ],
  skills: [{ category: "Cloud: AWS", items: ["S3, Glacier"] }],
  education: [],
  certifications: [],
  coverLetter: { paragraphs: ["Sincerely,\nAna"] },
  volunteer: [{ role: "Mentor" }],
};

test("what was not touched in the form stays as it was, also beside an entry that was", () => {
  const form = resumeToEditForm(awkward);
  expect(editFormToResume(awkward, form)).toEqual(awkward);
  // Edits one line in each role, adds a skill at the end and a paragraph at the start, so that
  // changed and unchanged entries stand side by side.
  const { experience, skills, coverLetter } = editFormToResume(awkward, {
    ...form,
    experience: form.experience.replace("a ledger", "two").replace("Starred", "Starred twice"),
    skills: `${form.skills}, EC2 (spot, reserved)`,
    coverLetter: `To whom it may concern,\n\n${form.coverLetter}`,
  });
  // The title keeps its bar because its line wasn't touched. The bullet that was edited is read
  // anew and loses its star.
  expect(experience).toMatchObject([
    { roleTitle: "Lead | Payments", companyName: "Quill", bullets: ["Starred twice"] },
    { companyName: "Tidewater", bullets: ["Built two."] },
  ]);
  // `S3, Glacier` stays one skill although it has a comma, and a comma within brackets doesn't
  // split the new one.
  expect(skills).toEqual([{ category: "Cloud: AWS", items: ["S3, Glacier", "EC2 (spot, reserved)"] }]);
  expect(coverLetter?.paragraphs).toEqual(["To whom it may concern,", "Sincerely,\nAna"]);
});

test("what is typed is read with its blanks and gaps forgiven", () => {
  const typed = {
    experience: "Lead | Quill | Leiden\r\n• Led.\n\n- • Hired.\n-30% costs\n-\n   \nIntern",
    skills: "Cloud: AWS, , GCP\nGo, Rust",
    certifications: "CKA",
  };
  // An empty line begins a role only if no bullet follows: `Hired.` still belongs to the first
  // role, while `Intern` starts the second. A dash directly before text is part of it, as in `-30%
  // costs`, and a dash alone is dropped. Skills without a category go under `Skills`.
  expect(editFormToResume({}, { ...resumeToEditForm({}), ...typed })).toMatchObject({
    experience: [
      {
        roleTitle: "Lead",
        companyName: "Quill",
        location: "Leiden",
        workMode: "",
        dateRange: "",
        bullets: ["Led.", "Hired.", "-30% costs"],
      },
      { roleTitle: "Intern", bullets: [] },
    ],
    skills: [
      { category: "Cloud", items: ["AWS", "GCP"] },
      { category: "Skills", items: ["Go", "Rust"] },
    ],
    certifications: [{ name: "CKA", detail: "" }],
  });
});

// The last case has all the figures. 950 ms stays in milliseconds, while 1500 becomes 1.5s; the
// draft's 10 and 5 tokens add up to 15. The skipped stage gets no line, and the model that both
// stages share is named once.
test.each([
  [{ costMilliUsd: 12 }, "Generated resume · 12 mUSD"],
  [{ generationPerformance: { totalMs: 950 } }, "LLM · total 950ms"],
  // A teammate's window may have stored anything.
  [
    { generationPerformance: JSON.parse('{"stages":[{"id":{"toString":1},"status":"run","ms":5}]}') },
    "LLM · total 0s\n: 5ms",
  ],
  [
    {
      generationPerformance: {
        providerLabel: "Local",
        totalMs: 1500,
        tokenUsage: { input: 10, output: 5, cached: 2 },
        models: { draft: "m", polish: "m" },
        stages: [
          { id: "draft", status: "run", ms: 1200, inputTokens: 10, outputTokens: 5 },
          { id: "polish", status: "skipped", ms: 1 },
        ],
      },
    },
    "Local · total 1.5s\n10 in · 5 out · 2 cached\nDraft model: m\ndraft: 1.2s · 15 tok",
  ],
])("a run's summary tells only what is known of it", (fields, summary) => {
  // The stored value whose `toString` is a number would throw if it were simply put into a text.
  // The summary has to come out regardless, with that stage's name left empty.
  expect(generationSummaryTitle({ ...result, ...fields })).toBe(summary);
});
