/*
 * Gives a sample profile its saved resumes and its applications. The presets that addPresets
 * returns go into addResults, which picks from them for some jobs and has a resume tailored for
 * the others, so the presets must be made first. Each result is then joined with a drawn status
 * and handed to saveResult. All times are counted from the server's clock or from the creation of
 * the job, and no result is dated later than now.
 */
import type { ApplicationQuestion, ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { resumeToPlainText } from "#lib/resume/content";
import type { StoredPreset, StoredProfile } from "../data";
import type { Server } from "../frame/server";
import { saveResult } from "../resources/applications/applicationRecords";
import { addDocument, findDocument } from "../resources/documents";
import { textPdf } from "./pdf";
import type { SampleProfile } from "./profiles";
import type { Dice } from "./random";
import { resumeOf } from "./resumes";

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

/**
 * The first line is the name, set large and without its label. Another line is bold only if it is
 * a section heading and nothing else: "Skills" is, "Skills: Go" is not.
 */
function pdfOf(fileName: string, resume: ResumeContent) {
  const [name, ...lines] = resumeToPlainText(resume).split("\n");
  return textPdf(fileName, [
    { text: name!.replace("Name: ", ""), size: 20, isBold: true },
    ...lines.map((text) => ({
      text: text.replace("Headline: ", ""),
      isBold: /^(Summary|Experience|Skills|Education|Certifications)$/.test(text),
    })),
  ]);
}

/** A resume saved from the application, and an older PDF. */
export function addPresets(server: Server, { orgId, id: profileId, content }: StoredProfile): StoredPreset[] {
  const { data, files, now } = server;
  const resumeJson = resumeOf(content);
  // The age is in days. Both presets hold the same resume and differ in kind, label and age.
  const presets = [
    { id: `${profileId}-a`, kind: "kestrova_json", tag: "General", fileName: "General.pdf", age: 21 },
    {
      id: `${profileId}-b`,
      kind: "uploaded_pdf",
      tag: "Last year",
      fileName: `${content.fullName}.pdf`,
      age: 90,
    },
  ] as const;
  // The age is taken out here, so it is not stored; 21 becomes a date three weeks before now. Each
  // preset gets a PDF document of its own.
  return presets.map(({ age, ...preset }) =>
    data.presets.put({
      ...preset,
      orgId,
      profileId,
      resumeJson,
      documentAssetId: addDocument(files, pdfOf(preset.fileName, resumeJson)),
      documentMimeType: "application/pdf",
      uploadedAt: now() - age * DAY_MS,
      updatedAt: now() - age * DAY_MS,
    }),
  );
}

/**
 * The answers are functions, so that one can name the company of the job.
 */
const QUESTIONS: [question: string, answer: (job: JobRow) => string][] = [
  [
    "Why do you want to work here?",
    (job) =>
      `${job.companyName} builds something that I would use myself, and the posting names the problems honestly.`,
  ],
  ["What is your notice period?", () => "Six weeks, less if we find a good moment."],
];

/** Resumes tailored to the jobs that a person looks for, in every state that a result can be in. */
export function addResults(
  server: Server,
  dice: Dice,
  { orgId, id: profileId, content }: StoredProfile,
  { seeks }: SampleProfile,
  jobs: readonly JobRow[],
  presets: readonly StoredPreset[],
): void {
  for (const row of jobs) {
    const isWanted = seeks.some((segment) => segment === row.engineeringSegment);
    // The dice are thrown only for wanted jobs, and about one in ten of those is left without a
    // result.
    if (!isWanted || dice.chance(0.1)) continue;
    // A job posted three hours ago with a draw of five hours would lie in the future, so its
    // result is dated now.
    const madeAt = Math.min(server.now(), (row.createdAtMs ?? 0) + dice.between(1, 8) * HOUR_MS);
    const known = row.techStack?.filter((name) => content.techStackFocus.includes(name)) ?? [];
    // A preset needs at least three technologies that the job and the profile share. With two, the
    // resume is always tailored.
    const preset = known.length > 2 && dice.chance(0.4) ? dice.pick(presets) : undefined;
    const made = preset ? fromPreset(preset) : tailored(dice, content, row);
    const document =
      preset?.kind === "uploaded_pdf" ? findDocument(server.files, preset.documentAssetId) : undefined;
    const ids = { orgId, jobId: row.id, profileId, row };
    // The status is spread last. Where it is empty, the result stays undecided.
    const result = { ...made, ...status(dice, madeAt, server.now()) };
    saveResult(server, ids, result, { document, madeAt });
  }
}

/** What would fall into the night is done in the morning. */
function whenAwake(instant: number): number {
  // The hours are in UTC. 21:30 becomes 07:30 and 06:15 becomes 16:15, so a moved time never falls
  // into the night again.
  const hour = new Date(instant).getUTCHours();
  return hour >= 21 || hour < 7 ? instant + 10 * HOUR_MS : instant;
}

/**
 * A roll below 0.12 means that the person decided against the job, one up to 0.72 that they
 * applied, and a higher one that it is still open. It is also open where the application would lie
 * in the future.
 */
function status(dice: Dice, madeAt: number, now: number): Partial<ApplicationResult> {
  const appliedAt = whenAwake(madeAt + dice.between(1, 12) * HOUR_MS);
  const roll = dice.roll();
  if (appliedAt > now || roll > 0.72) return {};
  return roll < 0.12 ? { applied: false } : { applied: true, appliedAt };
}

function tailored(dice: Dice, profile: ResumeProfile, row: JobRow): Partial<ApplicationResult> {
  const input = dice.between(5200, 9800);
  const output = dice.between(1400, 2600);
  const updatedAt = row.createdAtMs ?? 0;
  const applicationQuestions = QUESTIONS.map(
    ([question, answer]): ApplicationQuestion => ({ question, answer: answer(row), updatedAt }),
  );
  // With 6000 tokens in and 2000 out the cost is 15 + 20 = 35. The questions are added to about 15
  // in 100 results; otherwise the spread adds nothing.
  return {
    resumeJson: resumeOf(profile, row),
    source: "generated",
    contentKind: "resume_json",
    renderTheme: "default",
    tokenUsage: { input, output, cached: 0 },
    costMilliUsd: Math.round(input * 0.0025 + output * 0.01),
    ...(dice.chance(0.15) && { applicationQuestions }),
  };
}

/**
 * The bytes of an uploaded PDF are not part of this: addResults looks the document up and passes
 * it to saveResult.
 */
function fromPreset({ id, kind, tag, fileName, resumeJson }: StoredPreset): Partial<ApplicationResult> {
  const isPdf = kind === "uploaded_pdf";
  return {
    resumeJson,
    source: "preset",
    contentKind: isPdf ? "preset_pdf_copy" : "preset_json",
    renderTheme: isPdf ? "external-pdf" : "default",
    presetResumeKind: kind,
    presetResumeId: id,
    presetResumeTag: tag,
    presetResumeFileName: fileName,
  };
}
