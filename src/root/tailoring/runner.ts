/** The generation runner and the credit tracker of the open workspace. */
import { userFacingError } from "#lib/backend/errors";
import { jdInsightsOfResult, jdInsightsPatch, mergeJdInsights } from "#lib/jobs/posting/insights";
import { promptSelectionFor } from "#lib/profiles/prompts";
import type { GenerationResult } from "#lib/records/tailoring";
import { together } from "#lib/store";
import { firstText, trimmedText } from "#lib/values";
import { createTailorCreditsTracker } from "../../tailoring/credits/tracker";
import type { ChipRef } from "../../tailoring/generation/chips";
import { createGenerationRunner } from "../../tailoring/generation/runner";
import { dropExportFiles } from "../exports/exportFiles";
import { jobChangesSent, takeSavedJob, updateJobOnServer } from "../jobs/records/jobs";
import { showStoredResult } from "../jobs/records/results";
import { changeRows, findRow, resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { profiles } from "../profiles/profiles";
import { prompts } from "../prompts/prompts";
import { syncState } from "../session/connection";
import { showToast } from "../toast";
import { perWorkspace } from "../workspace/perWorkspace";
import { describeSaveFailure, persistApplicationResult, renderChoicesFor } from "./saving";
import { genProgress, tailorCredits } from "./tailoringState";

const FRAME_MS = 16;

export const tailoring = perWorkspace(() => {
  const { storage, now } = outside;
  const credits = createTailorCreditsTracker({
    credits: tailorCredits,
    target: syncState.get(),
    storage,
    now,
  });
  const runner = createGenerationRunner({
    genProgress,
    results: resultsByRowAndProfile,
    storage,
    // A hidden window draws no frames, and its tray still shows the progress.
    atNextFrame: (work) =>
      globalThis.document?.hidden === false ? requestAnimationFrame(work) : outside.after(FRAME_MS, work),
    choicesFor(profileId, mode) {
      const { gptPromptActivePresetId: promptId, gptPromptActivePresetIdByProfileId: promptIdByProfileId } =
        prompts.get();
      return {
        ...promptSelectionFor(profileId, { mode }, { promptId, promptIdByProfileId }),
        ...renderChoicesFor(profileId),
      };
    },
    getTailorCreditsRemaining: credits.fetchTailorCredits,
    settleTailorCredit: (key) =>
      credits
        .consumeTailorCredits(key)
        .catch(tell("The resume is ready, but your credits could not be updated")),
    onPrepareJobForGeneration: ({ id }) =>
      jobChangesSent(id).catch((cause) => {
        throw new Error("Could not sync this job to the server before generation.", { cause });
      }),
    onResultGenerated,
    onChipTaken: ({ rowId, profileId }) => showStoredResult(rowId, profileId),
    onRestoredFailure: ({ rowId }, error) =>
      tell(`The resume for ${firstText(findRow(rowId)?.jobTitle, "a job")} could not be tailored`)(error),
  });
  return { credits, runner, stop: together(credits.stop, runner.stop) };
});

const tell = (what: string) => (error: unknown) => {
  const reason = userFacingError(error, "Unknown error");
  if (reason) showToast(`${what}: ${reason}`, "error");
};

async function onResultGenerated(generated: ChipRef & { result: GenerationResult }): Promise<void> {
  const { rowId, profileId, result } = generated;
  takeJobFindings(rowId, result);
  void dropExportFiles(rowId, profileId);
  const persistError = trimmedText(result.persistError);
  if (persistError) {
    const name = profiles.get().find(({ id }) => id === profileId)?.name;
    showToast(`Generated for ${name} but could not save to the server: ${persistError}`, "error");
  }
  await persistApplicationResult(generated).catch((error) =>
    showToast(describeSaveFailure(error, "Generated") ?? "", "error"),
  );
}

/** Tailoring reads a posting that nobody has read yet. */
function takeJobFindings(rowId: string, result: GenerationResult): void {
  if (result.persisted && result.savedJob) {
    takeSavedJob(rowId, result.savedJob);
    return;
  }
  const row = findRow(rowId);
  const insights = jdInsightsOfResult(result);
  const merged = row && mergeJdInsights(row, insights);
  if (!row || !merged || merged === row) return;
  changeRows((held) => (held.id === rowId ? merged : held));
  // The next reading of the posting finds the same.
  updateJobOnServer(rowId, jdInsightsPatch(row, insights)).catch(() => {});
}
