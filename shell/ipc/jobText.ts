import type { IpcMain, Net } from "electron";
import { handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { fetchJobPageTextSmart } from "../jobBoardFetch/jobBoardFetch";
import { openWeb } from "../jobBoardFetch/pages";

export interface JobTextDependencies {
  ipcMain: Pick<IpcMain, "handle">;
  /** It goes through the proxy that the system names, as the page does; Node's own way out doesn't. */
  net: Pick<Net, "fetch">;
}

/** Reads a job posting for the editor, so that its text need not be pasted. */
export function registerJobText({ ipcMain, net }: JobTextDependencies): void {
  const web = {
    ...openWeb,
    // What sites stored with the page is nothing of theirs to know here.
    fetch: ((address: string, options) =>
      net.fetch(address, { ...options, credentials: "omit" })) as typeof fetch,
  };
  handleResult(ipcMain, bridgeMembers.fetchJobText, "Could not read the job posting.", (url) =>
    fetchJobPageTextSmart(url, web),
  );
}
