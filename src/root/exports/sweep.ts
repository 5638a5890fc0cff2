/** Keeps the chips that are in sight ready to be downloaded or dragged. */
import { userFacingError } from "#lib/backend/errors";
import { makeProgressKey } from "#lib/jobs/rows";
import { resumeHasContent } from "#lib/resume/content";
import { isDocumentBackedResult } from "#lib/resume/results";
import { derive, onChange, together } from "#lib/store";
import { isChipFilled, resolveRowProfileId } from "../../tailoring/generation/chips";
import { pageRows } from "../jobs/list/shown";
import { dropEntries, resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { shownView } from "../navigation/navigation";
import { profileSelection, profiles } from "../profiles/profiles";
import { findResult } from "../tailoring/saving";
import { ensureExportFile, exportBlobs, exportFaults, isCurrentFile } from "./exportFiles";
import { exportSettings } from "./exportSettings";

const shownChips = derive([pageRows, profileSelection, profiles], (rows, { selectedProfileIds }, known) =>
  rows.flatMap((row) => {
    const profileId = resolveRowProfileId(row, selectedProfileIds, known);
    return profileId ? { rowId: row.id, profileId, key: makeProgressKey(row.id, profileId) } : [];
  }),
);

/** The rows that have their resume. Tailoring would replace it, and one's own PDF too. */
export const rowGenerateLocked = derive([shownChips, resultsByRowAndProfile], (chips, results) =>
  Object.fromEntries(chips.filter((chip) => isChipFilled(results, chip)).map(({ rowId }) => [rowId, true])),
);

const LONGEST_WAIT_MS = 300;

/** A document takes some frames to render, which must not be those in which somebody types or scrolls. */
function whenIdle(): Promise<unknown> | undefined {
  if (!globalThis.requestIdleCallback) return undefined;
  return new Promise((resolve) => requestIdleCallback(resolve, { timeout: LONGEST_WAIT_MS }));
}

export function followExportFiles(): () => void {
  /** The one that may go on. */
  let latestSweep: object | null = null;

  async function syncExportFilesForPage(): Promise<void> {
    const sweep = {};
    latestSweep = sweep;
    // One change is often several of the state.
    await Promise.resolve();
    for (const { rowId, profileId, key } of shownChips.get()) {
      if (latestSweep !== sweep || shownView.get() !== "jobs") return;
      const result = findResult(rowId, profileId);
      if (key in exportBlobs.get() || !resumeHasContent(result) || isDocumentBackedResult(result)) continue;
      await whenIdle();
      if (latestSweep !== sweep) return;
      // The chip alone says why its file cannot be made: a page may have a hundred of them.
      const fault = await ensureExportFile(rowId, profileId).then(
        () => "",
        (error) => userFacingError(error) ?? "",
      );
      if (fault !== (exportFaults.get()[key] ?? "")) exportFaults.set((all) => ({ ...all, [key]: fault }));
    }
  }

  const look = () => {
    dropEntries(exportBlobs, (key) => !isCurrentFile(key, exportBlobs.get()[key]?.name ?? ""));
    void syncExportFilesForPage();
  };
  look();
  return together(
    ...[shownChips, resultsByRowAndProfile, exportSettings, shownView].map((source) =>
      source.subscribe(look),
    ),
    // A file that was dropped is written anew.
    onChange(
      exportBlobs,
      (files, before) =>
        Object.keys(files).length < Object.keys(before).length && void syncExportFilesForPage(),
    ),
    () => {
      latestSweep = null;
    },
  );
}
