/** Tailored resumes are asked for here, and paid for when they are. */
import type { GenerationApi } from "#lib/api/ai";
import type { Unchecked } from "#lib/api/kinds";
import { createId } from "#lib/ids";
import { parseProgressKey } from "#lib/jobs/rows";
import { EXPORT_PRESET_IDS } from "#lib/records/renderConfig";
import type { GenerationRequest, GenerationStatusItem } from "#lib/records/tailoring";
import { buildRenderConfig } from "#lib/resume/renderConfig";
import { hasUsableResult } from "#lib/resume/results";
import { tailorCreditsDayKey } from "#lib/tailorCredits";
import { asRecord, asText, distinctTexts, trimmedText } from "#lib/values";
import type { Member } from "../../data";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { consumeCredits, creditKeyOf } from "../credits";
import { isUnderWay, markOfResume, referenceOf } from "./generationRecords";
import type { StoredGeneration } from "./generationTables";
import { openGenerationQueue } from "./queue";
import { requireTailorable } from "./tailor";

const MOST_STATUSES = 50;
const MOST_WITHDRAWN = 200;
/** So long a window may stay closed and still hear what became of its runs. */
const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

export function generationRoutes(server: Server): void {
  const { routes, data, now } = server;
  const queue = openGenerationQueue(server);
  /** The keys of starts that their own cancel has overtaken. The built-in writer would be done before a second one. */
  let withdrawn: string[] = [];

  function start(member: Member, body: Unchecked<GenerationRequest>): StoredGeneration {
    const { orgId, clientId } = member;
    const chip = { orgId, jobId: trimmedText(body.jobId), profileId: trimmedText(body.profileId) };
    requireTailorable(server, { ...chip, clientId });
    if (body.persist === false) throw refuse(400, "A tailored resume is always stored with its job.");
    const creditKey = creditKeyOf(member, trimmedText(body.tailorCreditKey) || createId());
    if (withdrawn.includes(`${clientId} ${creditKey.key}`))
      throw refuse(409, "This generation was cancelled.");
    const runs = data.generations.list(chip, { orderBy: "createdAt" });

    // The window repeats a start whose outcome it missed, or that failed in a way that may pass.
    const earlier = runs.findLast(
      (run) => run.clientId === clientId && run.creditKeys.includes(creditKey.key),
    );
    if (earlier?.error && earlier.error.status < 500)
      throw refuse(earlier.error.status, earlier.error.message);
    if (earlier && (isUnderWay(earlier) || earlier.status === "done")) return earlier;
    if (data.creditKeys.find(creditKey))
      throw refuse(409, "This credit has paid for another resume already.");

    const running = runs.find(isUnderWay);
    if (running?.clientId === clientId) {
      // From another window of theirs. Its key counts as paid, or that window would pay for the same resume again.
      data.creditKeys.put(creditKey);
      return data.generations.put({ ...running, creditKeys: [...running.creditKeys, creditKey.key] });
    }
    if (running) throw refuse(409, "A teammate is tailoring this resume right now.");
    if (body.skipFilledChips === true && hasUsableResult(data.applications.find(chip)?.result)) {
      throw refuse(409, "This job has a resume for this profile already.");
    }
    if (!consumeCredits(server, member, 1, creditKey.key)) throw refuse("OUT_OF_TAILOR_CREDITS");

    for (const old of data.generations.list({ createdAt: { before: now() - KEPT_MS } })) {
      if (!isUnderWay(old)) data.generations.remove({ id: old.id });
    }
    const run: StoredGeneration = {
      id: createId(),
      ...chip,
      clientId,
      promptSelectionMode: body.promptSelectionMode === "manual" ? "manual" : "auto",
      manualPresetId: trimmedText(body.manualPresetId),
      renderConfig: readRenderConfig(body),
      creditKeys: [creditKey.key],
      creditDay: tailorCreditsDayKey(now()),
      heldResume: earlier?.heldResume ?? markOfResume(data.applications.find(chip)?.result),
      status: "queued",
      createdAt: now(),
    };
    queue.add(run);
    return run;
  }

  // Nobody but whoever started a run finds it.

  const byId = ({ orgId, clientId }: Member, id: string) => data.generations.find({ orgId, clientId, id });

  const latestOfChip = ({ orgId, clientId }: Member, progressKey: string) => {
    const { rowId: jobId = "", profileId = "" } = parseProgressKey(progressKey) ?? {};
    return data.generations.list({ orgId, jobId, profileId, clientId }, { orderBy: "createdAt" }).at(-1);
  };

  /** A result comes without its resume: that is fetched like any other, with the rights of that moment. */
  const statusOf = (run: StoredGeneration): GenerationStatusItem => {
    const { orgId, jobId, profileId, status, error } = run;
    const isTakenBack = status === "done" && !data.applications.find({ orgId, jobId, profileId });
    return {
      ...referenceOf(run),
      ...queue.progressOf(run.id),
      status: isTakenBack ? "cancelled" : status,
      result: status === "done" && !isTakenBack ? { persisted: true } : undefined,
      error: error && { message: error.message, code: error.code },
    };
  };

  routes.member<GenerationApi>({
    "POST /api/ai/resume/generate/async"({ member, body }) {
      const run = start(member, body);
      const { generationId, progressKey } = referenceOf(run);
      return { data: { generationId, progressKey, status: run.status } };
    },
    "GET /api/ai/resume/generations/status-batch"({ member, query }) {
      const named = (list: unknown) => distinctTexts(asText(list).split(",")).slice(0, MOST_STATUSES);
      const runs = [
        ...named(query.ids).map((id) => byId(member, id)),
        ...named(query.progressKeys).map((key) => latestOfChip(member, key)),
      ];
      return { generations: runs.flatMap((run) => (run ? statusOf(run) : [])) };
    },
    // What is over already is no reason to complain.
    "POST /api/ai/resume/generations/:id/cancel"({ member, params }) {
      if (byId(member, params.id)) queue.cancel(params.id);
    },
    "POST /api/ai/resume/generations/cancel-by-progress-key"({ member, body }) {
      const run = latestOfChip(member, trimmedText(body.progressKey));
      const { key } = creditKeyOf(member, trimmedText(body.tailorCreditKey));
      if (run && (!key || run.creditKeys.includes(key))) queue.cancel(run.id);
      else if (key) withdrawn = [...withdrawn.slice(1 - MOST_WITHDRAWN), `${member.clientId} ${key}`];
    },
  });
}

function readRenderConfig(body: Unchecked<GenerationRequest>) {
  const { renderTheme = body.renderTheme, hiddenSections, styleOverrides } = asRecord(body.renderConfig);
  const layout = EXPORT_PRESET_IDS.find((id) => id === renderTheme) ?? "default";
  return buildRenderConfig(layout, hiddenSections, styleOverrides);
}
