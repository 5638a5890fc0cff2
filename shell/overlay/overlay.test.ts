import { EventEmitter } from "node:events";
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { Rectangle } from "electron";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { bridgeMembers } from "#bridge/members";
import { buildPageBridge, type PageTransport } from "#bridge/page";
import { copilotShortcutsToBindings, DEFAULT_COPILOT_SHORTCUTS } from "#lib/copilotShortcuts";
import { type AiIpcDependencies, registerAiIpcHandlers } from "../ipc/registerAiIpc";
import { dataFile, inHome } from "../ipc/testApplication";
import { overlayMembers } from "./overlayMembers";
import { interviewerBadge, noteRows, statusOf } from "./page/labels";
import { FIRST_PAYLOAD, mergePayload } from "./payload";

/** As much of a window as the overlay asks for. */
class PlayedWindow extends EventEmitter {
  bounds: Rectangle;
  visible = false;
  destroyed = false;
  ignoresMouse = false;
  heard: [channel: string, ...payload: unknown[]][] = [];
  webContents = Object.assign(new EventEmitter(), {
    send: (channel: string, ...payload: unknown[]) => this.heard.push([channel, ...payload]),
    isDestroyed: () => this.destroyed,
    setWindowOpenHandler() {},
  });

  constructor({ x, y, width, height }: Rectangle) {
    super();
    this.bounds = { x, y, width, height };
    const idle = ["setAlwaysOnTop", "moveTop", "setMovable", "setFocusable", "focus", "loadURL"];
    Object.assign(this, Object.fromEntries(idle.map((name) => [name, () => {}])));
  }

  last = (event: string) => this.heard.findLast(([channel]) => channel.endsWith(`:${event}`))?.[1];
  getBounds = () => this.bounds;
  setBounds = (bounds: Rectangle) => Object.assign(this, { bounds });
  setIgnoreMouseEvents = (ignoresMouse: boolean) => Object.assign(this, { ignoresMouse });
  show = () => Object.assign(this, { visible: true });
  showInactive = this.show;
  hide = () => Object.assign(this, { visible: false });
  destroy = () => Object.assign(this, { destroyed: true }).emit("closed");
  isVisible = () => this.visible;
  isDestroyed = () => this.destroyed;
}

/** The real channels on a desktop of two displays, the workspace on the left one. */
function startDesktop(heldByOthers: string[] = []) {
  vi.useFakeTimers();
  writeFileSync(inHome("overlay.page.cjs"), "");
  const displays = [0, 1920].map((x) => ({ workArea: { x, y: 0, width: 1920, height: 1040 } }));
  const workspace = new PlayedWindow(displays[0].workArea);
  const windows = [workspace];
  const cursor = { x: 0, y: 0 };
  const keys = new Map<string, () => void>();
  const handlers = new Map<string, (event: unknown, ...sent: unknown[]) => unknown>();
  const overlay = registerAiIpcHandlers({
    app: { getPath: (name: string) => inHome(name) },
    BrowserWindow: class extends PlayedWindow {
      static getAllWindows = () => windows;
      position = windows.push(this);
    },
    globalShortcut: {
      register: (keysOf: string, run: () => void) =>
        !heldByOthers.includes(keysOf) && Boolean(keys.set(keysOf, run)),
      unregister: (keysOf: string) => keys.delete(keysOf),
    },
    ipcMain: { handle: handlers.set.bind(handlers), on() {} },
    screen: {
      getAllDisplays: () => displays,
      getDisplayMatching: ({ x }: Rectangle) => displays[x < 1920 ? 0 : 1],
      getCursorScreenPoint: () => ({ ...cursor }),
    },
    scriptFolder: inHome(),
    getMainWindow: () => workspace,
  } as unknown as AiIpcDependencies);
  onTestFinished(() => {
    overlay.dispose();
    vi.useRealTimers();
  });
  const transport = {
    invoke: async (channel, ...sent) => handlers.get(channel)?.({}, ...sent),
  } as PageTransport;
  const page = buildPageBridge(overlayMembers, transport);
  return {
    overlay,
    page,
    bridge: buildPageBridge(bridgeMembers, transport),
    workspace,
    keys,
    pointAt(x: number, y: number) {
      Object.assign(cursor, { x, y });
      vi.advanceTimersByTime(16);
    },
    async switchOn() {
      await page.setEnabled({ enabled: true });
      const window = windows.at(-1)!;
      window.webContents.emit("did-finish-load");
      return window;
    },
  };
}

describe("the overlay's window", () => {
  test("opens low in the middle, and a later one starts where it stopped, on the workspace's display", async () => {
    const { bridge, page, switchOn, workspace } = startDesktop();
    await bridge.copilotAnswerDisplayUpdate({ answer: "Kept" });
    const first = await switchOn();
    expect(first.bounds).toEqual({ x: 376, y: 488, width: 1168, height: 520 });
    await page.setBounds({ x: 2500, y: 100 });
    await page.setEnabled({ enabled: false });
    expect(workspace.last("bounds-changed")).toMatchObject({ x: 2500, y: 100 });
    expect(await page.setBounds({ x: 0, y: 0 })).toBe(false);

    await bridge.copilotAnswerDisplayUpdate({ captures: [{ id: "a", dataUrl: "", capturedAt: 0 }] });
    const second = await switchOn();
    // The first one's end, told late, is not the second's.
    first.emit("closed");
    expect(await bridge.copilotAnswerDisplayGetBounds()).toEqual({
      x: 752,
      y: 100,
      width: 1168,
      height: 572,
    });
    expect(second.last("update")).toMatchObject({ answer: "Kept", captures: [{ id: "a" }] });
  });

  test.each([
    [{ width: 1000, height: 400 }, [1000, 400], [1000, 300]],
    [{ width: 300 }, [420, 520], [480, 390]],
    [{ w: 1000, h: 2000 }, [1000, 900], [1168, 520]],
    [{ x: 5, y: 5 }, [1168, 520], [1168, 520]],
  ])("asked for %j it measures %j, and its style %j", async (request, size, styled) => {
    const { bridge, page, switchOn } = startDesktop();
    await switchOn();
    await page.setBounds(request);
    const { bounds, style } = await bridge.copilotAnswerDisplayGetStatus();
    expect([bounds?.width, bounds?.height]).toEqual(size);
    expect([style?.width, style?.minHeight]).toEqual(styled);
  });

  test("follows its style within limits", async () => {
    const { page, switchOn } = startDesktop();
    const window = await switchOn();
    expect(await page.updateStyle({ fontSize: 30, width: 2400, minHeight: 300 })).toMatchObject({
      fontSize: 18,
    });
    expect(window.bounds).toMatchObject({ width: 1900, height: 480 });
    expect(await page.updateStyle({ fontSize: Number.NaN })).toMatchObject({ fontSize: 18 });
  });

  test("takes the mouse over its tool rail alone, until it is unlocked", async () => {
    const { keys, overlay, pointAt, switchOn } = startDesktop();
    overlay.registerStoredShortcuts();
    const window = await switchOn();
    const ignoresAt = (x: number) => {
      pointAt(x, 600);
      return window.ignoresMouse;
    };
    expect([1497, 1498, 1543, 1544].map(ignoresAt)).toEqual([true, false, false, true]);
    keys.get("Control+Shift+D")?.();
    expect([ignoresAt(500), window.last("draggable")]).toEqual([false, true]);
  });

  test("is dragged across displays, keeps its size meanwhile, and tells its place once", async () => {
    const { page, pointAt, switchOn, workspace } = startDesktop();
    const window = await switchOn();
    pointAt(900, 500);
    await page.setDragActive({ active: true, startX: 900, startY: 500 });
    pointAt(9000, 100);
    expect(await page.updateStyle({ width: 600 })).toMatchObject({ width: 1168 });
    await page.setBounds({ width: 600 });
    vi.advanceTimersByTime(1000);
    expect(workspace.last("bounds-changed")).toBeUndefined();
    await page.setDragActive({ active: false });
    pointAt(0, 0);
    expect(window.bounds).toEqual({ x: 2672, y: 88, width: 1168, height: 520 });
    expect(workspace.last("bounds-changed")).toEqual(window.bounds);
  });

  test("stays out of a region pick, whatever is said meanwhile", async () => {
    const { bridge, overlay, switchOn } = startDesktop();
    const window = await switchOn();
    const restore = overlay.suspendForRegionPick();
    await bridge.copilotAnswerDisplayUpdate({ caption: "Still talking" });
    expect(window.visible).toBe(false);
    restore();
    expect(window.visible).toBe(true);
  });

  test("passes on to the workspace only what that understands", async () => {
    const { page, workspace } = startDesktop();
    await expect(page.toggleAutoPref({ key: "auto" as never })).rejects.toThrow("Unknown auto pref key.");
    await expect(page.removeCapture({ id: " " })).rejects.toThrow("Missing capture id.");
    await page.toggleAutoPref({ key: " auto-notes " as never });
    await page.setCodingActivePath({ path: " " });
    expect(workspace.heard.map(([, payload]) => payload)).toEqual([{ key: "auto-notes" }, { path: null }]);
  });
});

describe("the global shortcuts", () => {
  test.each([
    ['{ "toggleCopilotAssist": " Alt+O ", "noteTake": "Alt+N" }', "Alt+O"],
    ['{ "toggleCopilotAssist": "  " }', "Control+Shift+O"],
    ["{ broken", "Control+Shift+O"],
  ])("before a workspace is open, the file %s only has %s taken", (text, accelerator) => {
    const file = dataFile("copilot-shortcuts-sidecar.json");
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, text);
    const { keys, overlay, workspace } = startDesktop();
    overlay.registerStoredShortcuts();
    keys.get(accelerator)?.();
    expect(workspace.heard.map(([, payload]) => payload)).toEqual([{ key: "toggle-copilot-assist" }]);
    expect(keys.size).toBe(1);
  });

  test("are replaced whole, with the lock's; a refusal is told and the others hold", async () => {
    const { bridge, keys, overlay, switchOn, workspace } = startDesktop(["Alt+H"]);
    overlay.registerStoredShortcuts();
    await switchOn();
    const chosen = { helpMe: "Alt+H", noteTake: "Control+Shift+D", lockUnlockCopilotAssist: "Alt+L" };
    const bindings = copilotShortcutsToBindings({ ...DEFAULT_COPILOT_SHORTCUTS, ...chosen });
    expect(await bridge.updateCopilotGlobalShortcuts(bindings)).toEqual({
      ok: false,
      error: "Could not register: Alt+H",
    });
    expect(["Shift+Space", "Control+Shift+H", "Alt+L"].map((held) => keys.has(held))).toEqual([
      false,
      false,
      true,
    ]);
    keys.get("Control+Shift+D")?.();
    expect(workspace.last("global-shortcut")).toEqual({ key: "note-take" });
    expect(await bridge.updateCopilotGlobalShortcuts([])).toEqual({ ok: true });
    expect(keys.size).toBe(0);
  });
});

test("an update empties some of what it leaves out, and keeps the rest", () => {
  const keywords = ["", "Big O", 3, ..."abcdefgh"];
  const full = { question: "Q", answer: "A", previousAnswer: "P", alternate: { answer: "B" }, keywords };
  const stored = mergePayload(FIRST_PAYLOAD, full);
  expect(stored.alternate).toEqual({ question: "", answer: "B" });
  expect(
    mergePayload(stored, { answer: 5, previousAnswer: undefined, autoNotesEnabled: undefined }),
  ).toMatchObject({
    question: "",
    answer: "A",
    previousAnswer: "",
    alternate: null,
    autoNotesEnabled: false,
    keywords: ["Big O", "3", ..."abcdef"],
  });
});

describe("the page's labels", () => {
  test.each([
    ["1", "Dana", "#22d3ee"],
    ["", "Dana", "#818cf8"],
    ["2", "Interviewer 2", "#818cf8"],
    ["4", "Interviewer 4", "#22d3ee"],
    ["abc", "Interviewer 1", "#22d3ee"],
  ])("the voice %j is %s", (voice, label, color) => {
    expect(interviewerBadge(voice, "Dana")).toMatchObject({ label, color });
  });

  test("notes that are being taken leave the old ones in place, and a refusal comes first", () => {
    const payload = { statusLabel: "LIVE", contextSections: [{ label: "Notes", text: "Old", color: "" }] };
    const taking = { ...payload, isContextAnalyzing: true };
    expect([statusOf(payload).look, noteRows(payload)?.[0].text]).toEqual(["listening", "Old"]);
    expect([statusOf(taking).label, noteRows(taking)?.[0].text]).toEqual(["Taking notes", "Old"]);
    expect(noteRows({ isContextAnalyzing: true })?.[0].text).toBe("Analyzing conversation…");
    expect(statusOf({ ...taking, statusLabel: "Generating" }).label).toBe("Generating");
    expect(statusOf({ ...taking, statusDetail: "Not now." }).label).toBe("Not now.");
    expect(noteRows({})).toBeNull();
  });
});
