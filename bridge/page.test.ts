import { describe, expect, it, vi } from "vitest";
import { bridgeMembers } from "./members";
import { buildPageBridge, type PageTransport } from "./page";

/** The main process as seen from the page: fixed replies, a record of what was sent, and events at will. */
function openBridge(replies: Record<string, unknown> = {}) {
  const listeners = new Map<string, Set<(event: unknown, ...payload: unknown[]) => void>>();
  const sent: unknown[][] = [];
  const transport: PageTransport = {
    invoke: async (...message) => {
      sent.push(message);
      return replies[message[0]];
    },
    send: (...message) => void sent.push(message),
    sendSync: (channel) => {
      if (!(channel in replies)) throw new Error("nobody answers");
      return replies[channel];
    },
    on: (channel, listener) => listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener)),
    removeListener: (channel, listener) => listeners.get(channel)?.delete(listener),
  };
  const emit = (channel: string, ...payload: unknown[]) => {
    for (const listener of [...(listeners.get(channel) ?? [])]) listener({ sender: "hidden" }, ...payload);
  };
  return { bridge: buildPageBridge(bridgeMembers, transport), emit, sent };
}

describe("requests", () => {
  it("sends what the handler expects", async () => {
    const { bridge, sent } = openBridge({
      "system:open-external": { ok: true },
      "pick-screen-region": { ok: true },
    });
    await bridge.openExternal("https://example.com");
    await bridge.pickScreenRegion();
    await bridge.saveBootstrapSyncConfig().catch(() => {});
    bridge.startDrag("/tmp/a.pdf", "Resume.pdf");
    expect(sent).toEqual([
      ["system:open-external", { url: "https://example.com" }],
      ["pick-screen-region", null],
      ["appData:saveBootstrapSync", {}],
      ["ondragstart", "/tmp/a.pdf", "Resume.pdf"],
    ]);
  });

  it.each([
    ["the reply's error", { ok: false, error: "Disk full" }, "Disk full"],
    ["the default text", { ok: false, error: "" }, "Failed to delete file"],
    ["the default text without a reply", undefined, "Failed to delete file"],
  ])("fails with %s", async (_name, reply, text) => {
    await expect(openBridge({ "file:delete": reply }).bridge.deleteFile("/a")).rejects.toThrow(
      new Error(text),
    );
  });

  it("fails with an empty text where no default is given", async () => {
    await expect(openBridge({ "job:fetchText": { ok: false } }).bridge.fetchJobText("x")).rejects.toThrow(
      new Error(""),
    );
  });

  it("fills in for replies without data, and keeps null where it is the answer", async () => {
    const ok = { ok: true };
    const { bridge } = openBridge({
      "file:delete": ok,
      "dialog:show-save-file": ok,
      "dialog:pick-directory": ok,
      "list-screen-displays": ok,
      "copilot:answer-display:get-bounds": { ok: true, data: null },
      "system:get-notification-support": { ok: true, supported: 1, permission: "default" },
    });
    expect(await bridge.deleteFile("/a")).toBe(true);
    expect(await bridge.showSaveFileDialog()).toEqual({ cancelled: true, filePath: "" });
    expect(await bridge.pickDirectory()).toBeNull();
    expect(await bridge.listScreenDisplays()).toEqual([]);
    expect(await bridge.copilotAnswerDisplayGetBounds()).toBeNull();
    expect(await bridge.getNotificationSupport()).toEqual({ supported: true, permission: "denied" });
  });

  it("hands a failed reply to callers that inspect it themselves", async () => {
    const failed = { ok: false, error: "Disk full" };
    expect(await openBridge({ "save-blob": failed }).bridge.saveBlob(new ArrayBuffer(0), "/a")).toBe(failed);
  });
});

describe("subscriptions", () => {
  it("gives callbacks the payload they are promised, never the event itself", () => {
    const { bridge, emit } = openBridge();
    const heard: unknown[][] = [];
    const note = (...args: unknown[]) => void heard.push(args);
    bridge.onBatchStop(note);
    bridge.onWindowMaximizedChanged(note);
    bridge.onSystemNotificationClick(note);
    bridge.onCopilotAutoPrefToggle(note);
    bridge.onTranscodeProgress("mine", note);

    emit("batch:stop", {});
    emit("window:maximized-changed", { isMaximized: "yes" });
    emit("system:notification-click");
    emit("copilot:auto-pref:toggle", { key: "" });
    emit("copilot:auto-pref:toggle", { key: "auto-notes" });
    emit("media:transcode-progress", { requestId: "other" });
    emit("media:transcode-progress", { requestId: "mine" });
    expect(heard).toEqual([[], [false], [{}], ["auto-notes"], [{ requestId: "mine" }]]);
  });

  it("removes one subscription and leaves the others", () => {
    const { bridge, emit } = openBridge();
    const [first, second] = [vi.fn(), vi.fn()];
    const stop = bridge.onBatchStop(first);
    bridge.onBatchStop(second);
    emit("batch:stop");
    stop();
    emit("batch:stop");
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 2]);
  });
});

describe("values", () => {
  it.each([
    ["the stored connection", { clientId: "c1", serverUrl: 5 }, { clientId: "c1", serverUrl: "" }],
    ["nothing from a broken answer", null, { clientId: "", serverUrl: "" }],
  ])("reads %s once, at load", (_name, answer, expected) => {
    expect(openBridge({ "appData:getBootstrapSync": answer }).bridge.bootstrapSyncConfig).toEqual(expected);
  });

  it("starts the page when nobody answers", () => {
    expect(openBridge().bridge.bootstrapSyncConfig).toEqual({ clientId: "", serverUrl: "" });
  });

  it.each([
    ["C:\\a b\\x.webm", "local-media://file/C%3A%2Fa%20b%2Fx.webm"],
    ["  ", ""],
  ])("addresses the local file %j", (path, url) => {
    expect(openBridge().bridge.getLocalMediaUrl(path)).toBe(url);
  });
});
