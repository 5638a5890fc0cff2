import { EventEmitter } from "node:events";
import { expect, onTestFinished, test, vi } from "vitest";
import { bridgeMembers } from "#bridge/members";
import { buildPageBridge, type PageTransport } from "#bridge/page";
import { registerQuitHold } from "./liveSession";

/** An application whose page holds it: `seen` tells in order what was asked of the page, and of the end. */
function startHeld(platform: NodeJS.Platform) {
  vi.stubGlobal("process", { ...process, platform });
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });
  const seen: string[] = [];
  const handlers = new Map<string, (event: object, ...sent: unknown[]) => unknown>();
  const page = Object.assign(new EventEmitter(), { send: (channel: string) => seen.push(channel) });
  const app = Object.assign(new EventEmitter(), {
    quit() {
      const event = { isRefused: false, preventDefault: () => Object.assign(event, { isRefused: true }) };
      app.emit("before-quit", event);
      if (!event.isRefused) seen.push("quit");
    },
  });
  const chooseQuit = registerQuitHold({
    app: app as never,
    ipcMain: { handle: handlers.set.bind(handlers) },
    getMainWindow: () => null,
  });
  const transport: Pick<PageTransport, "invoke"> = {
    invoke: async (channel, ...sent) => handlers.get(channel)?.({ sender: page }, ...sent),
  };
  const bridge = buildPageBridge(bridgeMembers, transport as PageTransport);
  void bridge.holdQuitting(true);
  return { app, page, bridge, seen, chooseQuit };
}

const ASKED = "app:quit-chosen";
const WAITED_FOR = "app:quit-waiting";

test("whoever quits during a call is asked, each time until they are sure; then the call is put away first", async () => {
  const { bridge, seen, chooseQuit } = startHeld("linux");
  chooseQuit();
  await bridge.answerQuit(false);
  chooseQuit();
  expect(seen).toEqual([ASKED, ASKED]);
  await bridge.answerQuit(true);
  await bridge.holdQuitting(false);
  expect(seen.slice(2)).toEqual([WAITED_FOR, "quit"]);
});

test("a page that hangs keeps nobody: choosing to quit again goes on without its answer", () => {
  const { seen, chooseQuit } = startHeld("linux");
  chooseQuit();
  chooseQuit();
  vi.advanceTimersByTime(30_000);
  expect(seen).toEqual([ASKED, WAITED_FOR, "quit"]);
});

test.each<[NodeJS.Platform, string]>([
  ["linux", WAITED_FOR],
  ["darwin", ASKED],
])("on %s the system's own end is told as %s", (platform, told) => {
  const { app, seen } = startHeld(platform);
  app.quit();
  expect(seen).toEqual([told]);
});
