/** One run: from what is stored about job, profile and prompt to the stored result. */
import { isolated } from "#lib/isolated";
import { roleCanUseTailorCredits } from "#lib/people/groupRoles";
import { defaultResumePrompt } from "#lib/profiles/defaultPrompt";
import { labelWithPerson } from "#lib/profiles/names";
import { promptForSegment } from "#lib/profiles/prompts";
import type { ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import { hasUsableResult } from "#lib/resume/results";
import { firstText } from "#lib/values";
import type { Usage } from "../../ai/model";
import { evidenceOf } from "../../ai/resume/evidence";
import { resumeOfProfile } from "../../ai/resume/profileResume";
import { resumeTask } from "../../ai/resume/resumeTask";
import { memberOf } from "../../frame/identity";
import { refuse } from "../../frame/refusals";
import { requireProfile } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { announceResults, saveResult } from "../applications/applicationRecords";
import { announceActivity } from "../jobs/activity";
import { analyzeJob } from "../jobs/analysis";
import { announceJob, findJob } from "../jobs/jobRecords";
import { announce } from "../notifications";
import { promptsOfProfile } from "../prompts";
import { markOfResume, tellOfGeneration } from "./generationRecords";
import type { StoredGeneration } from "./generationTables";

type Chip = Pick<StoredGeneration, "orgId" | "clientId" | "jobId" | "profileId">;

/** Asked at the start, and again before the result is stored: a share may be taken back meanwhile. */
export function requireTailorable(server: Server, { orgId, clientId, jobId, profileId }: Chip) {
  const member = memberOf(server.data, orgId, clientId);
  const profile = requireProfile(server.data, member, profileId, "kestrova", "create");
  if (!roleCanUseTailorCredits(member.role)) throw refuse(403, "Your role cannot use tailor credits.");
  const job = findJob(server, orgId, jobId);
  if (!job.row.jobDescription.trim()) throw refuse(422, "Add a job description before tailoring a resume.");
  const facts = resumeOfProfile(profile);
  if (facts.experience.length + facts.skills.length + (facts.education?.length ?? 0) === 0) {
    throw refuse(422, "Add work history, education or skills to this profile before tailoring a resume.");
  }
  return { job, profile, facts };
}

/** A starred prompt that the server does not know, one that was never saved for instance, is no reason to fail. */
function choosePrompt(server: Server, run: StoredGeneration, row: JobRow): string {
  const { orgId, profileId, promptSelectionMode, manualPresetId } = run;
  const prompts = promptsOfProfile(server, orgId, profileId);
  const chosen =
    promptSelectionMode === "manual"
      ? (prompts.find(({ id }) => id === manualPresetId) ?? prompts.find(({ isCatchAll }) => isCatchAll))
      : promptForSegment(prompts, profileId, row.engineeringSegment);
  return firstText(chosen?.text, defaultResumePrompt);
}

/** An imported job has not been read yet, and its segment decides on the prompt. */
function readJob(server: Server, run: StoredGeneration): JobRow {
  const { job } = requireTailorable(server, run);
  if (job.row.engineeringSegment || job.row.techStack?.length) return job.row;
  const read = server.data.jobs.put({ ...job, row: analyzeJob(job.row) });
  announceJob(server, read);
  return read.row;
}

export async function tailor(
  server: Server,
  run: StoredGeneration,
  report: (percent: number, stage: string) => void,
  signal: AbortSignal,
): Promise<void> {
  const { ai, data, write, now } = server;
  const startedAt = performance.now();
  const job = write(() => readJob(server, run));
  const { profile } = requireTailorable(server, run);
  report(10, "Writing resume...");

  const onProgress = (share: number, stage: string) => report(10 + Math.round(share * 80), stage);
  const input = { profile, job, prompt: choosePrompt(server, run, job), now: now(), onProgress };
  const timeZone = data.accounts.find({ id: run.clientId })?.settings.calendarTimezone;
  const { resume, usage } = await ai.run(resumeTask, input, { person: run.clientId, signal, timeZone });
  report(92, "Scoring ATS...");
  signal.throwIfAborted();

  const figures = figuresOf(server, Math.round(performance.now() - startedAt), usage);
  write(() => store(server, run.id, { resumeJson: resume, ...figures }));
}

/** Only what was measured: an endpoint may count no tokens, and none names a price. */
function figuresOf({ ai }: Server, ms: number, usage: Usage | undefined): Partial<ApplicationResult> {
  const tokenUsage = usage && usage.input + usage.output > 0 ? { ...usage } : undefined;
  const generationPerformance = {
    provider: ai.provider,
    providerLabel: ai.providerLabel,
    totalMs: ms,
    tokenUsage,
    stages: [
      { id: "draft", status: "run", ms, inputTokens: tokenUsage?.input, outputTokens: tokenUsage?.output },
    ],
    models: ai.hasModel ? { draft: ai.providerLabel } : undefined,
  };
  return { tokenUsage, generationPerformance };
}

function store(server: Server, id: string, written: ApplicationResult): void {
  const { data, now } = server;
  const run = data.generations.find({ id });
  if (run?.status !== "running") return;
  const { orgId, clientId, jobId, profileId, renderConfig, heldResume } = run;
  const { job, profile, facts } = requireTailorable(server, run);
  const ids = { orgId, jobId, profileId };
  const present = data.applications.find(ids)?.result;
  if (heldResume && hasUsableResult(present) && markOfResume(present) !== heldResume) {
    throw refuse(409, "This resume was changed meanwhile. It was kept, and your credit is back.");
  }
  const saved = saveResult(
    server,
    { ...ids, row: job.row },
    {
      ...written,
      source: "generated",
      contentKind: "resume_json",
      renderConfig,
      applied: present?.applied,
    },
    { madeAt: now() },
  ).result;
  const result = { ...saved, pipelineEvidence: { ...evidenceOf(facts, saved.atsScoreBreakdown) } };
  data.applications.put({ ...ids, result });
  data.generations.put({ ...run, status: "done" });

  // Before the result: a window that fills many chips wants no notice, and its last result ends that.
  const message = `Resume generated: ${isolated(labelWithPerson(profile))} for ${isolated(job.row.jobTitle || "Unknown Role")} – ATS score: ${result.atsScore}`;
  announce(
    server,
    { orgId, type: "resume_generated", about: { jobId, profileId }, message },
    (reader) => reader.orgId === orgId && reader.clientId === clientId,
  );
  announceResults(server, orgId, [ids]);
  announceActivity(server, orgId, [jobId]);
  tellOfGeneration(server, run, "result", { result: { ...result, persisted: true, savedJob: job.row } });
}
