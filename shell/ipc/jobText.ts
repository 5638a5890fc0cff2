import type { IpcMain } from "electron";
import { handleResult } from "../../bridge/main";
import { bridgeMembers } from "../../bridge/members";
import { fetchJobPageTextSmart } from "../jobBoardFetch/jobBoardFetch";

/** Reads a job posting for the editor, so that its text need not be pasted. */
export function registerJobText({ ipcMain }: { ipcMain: Pick<IpcMain, "handle"> }): void {
  handleResult(ipcMain, bridgeMembers.fetchJobText, "Could not read the job posting.", (url) =>
    fetchJobPageTextSmart(url),
  );
}
