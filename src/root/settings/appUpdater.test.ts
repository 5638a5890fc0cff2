import { expect, onTestFinished, test, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { testStorage } from "#lib/testStorage";
import { openQuestion } from "../question";
import { start } from "../start";
import { beforeLeaving } from "../workspace/leaving";
import {
  appUpdate,
  handleCheckForUpdates,
  handleDownloadUpdate,
  handleInstallUpdate,
  profileBadgeCount,
  updateStatusText,
} from "./appUpdater";

/** A main process that can be made to speak: `tell("onUpdateAvailable", …)`. */
function openBridge(replies: Partial<KestrovaBridge>) {
  const listeners: Record<string, (...heard: unknown[]) => void> = {};
  const bridge = new Proxy(replies, {
    get: (known, name: keyof KestrovaBridge) =>
      known[name] ??
      (name.startsWith("on")
        ? (listener: () => void) => {
            listeners[name] = listener;
            return () => delete listeners[name];
          }
        : undefined),
  });
  const stop = start({ storage: testStorage(), bridge });
  const tell = (event: keyof KestrovaBridge, ...heard: unknown[]) => listeners[event](...heard);
  return { tell, stop, listeners };
}

test("a release is followed from the first look for it until it is ready", async () => {
  const downloadUpdate = vi.fn(async () => ({ success: true as const }));
  const { tell, stop, listeners } = openBridge({ downloadUpdate });
  const shown = () => [updateStatusText(appUpdate.get()), profileBadgeCount.get()];
  expect(shown()).toEqual(["Not checked since the start", 0]);

  tell("onCheckingForUpdate");
  expect(shown()).toEqual(["Checking…", 0]);
  tell("onUpdateAvailable", { version: "4.0.0" });
  expect(shown()).toEqual(["v4.0.0 available", 1]);
  const request = handleDownloadUpdate();
  expect(shown()).toEqual(["Downloading …", 0]);
  tell("onDownloadProgress", { percent: 41.7 });
  await request;
  expect(shown()).toEqual(["Downloading 42%", 0]);
  tell("onUpdateDownloaded", { version: "4.0.0" });
  expect(shown()).toEqual(["v4.0.0 ready", 1]);

  stop();
  expect(listeners).toEqual({});
});

test("during a call, the application neither updates itself nor quits before the person says so", async () => {
  const installUpdate = vi.fn(async () => {});
  const answerQuit = vi.fn(async () => {});
  const { tell, stop } = openBridge({ installUpdate, answerQuit });
  const question = { title: "Leave the call?", text: "", confirmLabel: "Leave" };
  onTestFinished(
    beforeLeaving(
      () => null,
      () => question,
    ),
  );
  for (const isSure of [false, true]) {
    const installed = handleInstallUpdate();
    openQuestion.get()?.answer(isSure);
    await installed;
    tell("onQuitChosen");
    openQuestion.get()?.answer(isSure);
  }
  await vi.waitFor(() => expect(answerQuit.mock.calls).toEqual([[false], [true]]));
  expect(installUpdate).toBeCalledTimes(1);
  stop();
});

test.each([
  ["is refused", async () => ({ error: "No release feed is configured." }), "No release feed is configured."],
  ["finds nobody who looks", async () => ({}), "Updates are available in the installed app only."],
])("a check that %s says why until the next one", async (_, checkForUpdates, updateError) => {
  const { tell, stop } = openBridge({ checkForUpdates });
  await handleCheckForUpdates();
  expect(appUpdate.get()).toMatchObject({ updateStatus: "error", updateError });
  tell("onCheckingForUpdate");
  expect(appUpdate.get().updateError).toBeNull();
  tell("onUpdateNotAvailable");
  expect(updateStatusText(appUpdate.get())).toBe("Up to date");
  stop();
});
