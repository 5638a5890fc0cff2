/** What tailoring does by itself while a workspace is open. */
import { derive, onChange, together } from "#lib/store";
import { deleteExportFilesOf } from "../exports/exportFiles";
import { followExportFiles } from "../exports/sweep";
import { jobsLoad } from "../jobs/list/shown";
import { outside } from "../outside";
import { followPresetPicker } from "../presets/picker";
import { profiles } from "../profiles/profiles";
import { appDataHydrated } from "../workspace/phase";
import { followAutoFill } from "./autoFill";
import { followResults } from "./results";
import { tailoring } from "./runner";
import { genProgress, isTailoring, removedJobs } from "./tailoringState";

/** Of the chips that have begun. */
const trayProgress = derive([genProgress], (all) => {
  const begun = Object.values(all).filter(({ progress }) => progress > 0);
  return Math.round(begun.reduce((sum, { progress }) => sum + progress, 0) / Math.max(1, begun.length));
});

/** For whoever has closed the window meanwhile: the tray shows the work, and can stop it. */
function followTray(stopAll: () => void): () => void {
  const { setTrayBuilding, setTrayProgress, setTrayTooltip, setTrayBatchRunning, onBatchStop } =
    outside.bridge;
  const show = (isBusy: boolean) => {
    void setTrayBuilding?.(isBusy);
    void setTrayBatchRunning?.(isBusy);
    void setTrayTooltip?.(isBusy ? "Kestrova: Generating..." : "Kestrova");
  };
  if (isTailoring.get()) show(true);
  return together(
    onChange(isTailoring, show),
    onChange(trayProgress, (percent) => void setTrayProgress?.(percent)),
    onBatchStop?.(stopAll),
    () => show(false),
  );
}

export function followOpenWorkspace(): () => void {
  const { runner, credits } = tailoring();
  return together(
    followResults(),
    followExportFiles(),
    followAutoFill(),
    followPresetPicker(),
    followTray(runner.cancelAll),
    onChange(
      jobsLoad,
      ({ remoteBusy, remoteError }, before) =>
        before.remoteBusy && !remoteBusy && !remoteError && void credits.refresh(),
    ),
    removedJobs.subscribe((rowIds) => {
      for (const rowId of rowIds) runner.cancelGenerationForRow(rowId);
      void deleteExportFilesOf(rowIds);
    }),
    onChange(profiles, (known, before) => {
      // While the workspace is loaded anew there are none.
      const gone = before.filter(({ id }) => appDataHydrated.get() && !known.some((one) => one.id === id));
      if (gone.length > 0) void deleteExportFilesOf(gone.map(({ id }) => id));
    }),
  );
}
