/*
 * Gives IPC tests a running application without Electron. It registers the system handlers into
 * plain maps, then builds the page's bridge on a transport that looks channels up in those maps,
 * so a call goes through both sides as in the real program. Files live in a temporary home that is
 * made before each test and removed after it.
 */
import { EventEmitter } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, vi } from "vitest";
import { bridgeMembers, credentialMembers } from "#bridge/members";
import { buildPageBridge, type PageTransport } from "#bridge/page";
import { registerSystemIpcHandlers, type SystemIpcDependencies } from "./registerSystemIpc";

/** The user's folders, empty at the start of each test that imports this module. */
let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), "kestrova-ipc-"));
});
afterEach(() => rmSync(home, { recursive: true, force: true }));

/**
 * The home exists only once beforeEach has run, so call this inside a test or hook; while tests
 * are still being collected, join would throw on undefined.
 */
export const inHome = (...names: string[]) => join(home, ...names);
export const dataFile = (name: string) => inHome("userData", "kestrova", name);
export const bytes = (text: string) => new TextEncoder().encode(text);
export const textOf = (path: string) => readFileSync(path, "utf8");

/** One run of the application: the real handlers behind the real bridge, on a desktop that the test plays. */
export function startApplication(desktop: object = {}) {
  const handlers = new Map<string, (event: unknown, ...sent: unknown[]) => unknown>();
  const listeners = new Map<string, (event: { returnValue?: unknown }, ...sent: unknown[]) => void>();
  const heard = new Map<string, (event: unknown, ...payload: unknown[]) => void>();
  // Serves as the sender of each request and, being an emitter, lets a test fire the events of a
  // page. What handlers send to it reaches the listeners of the bridge.
  const page = Object.assign(new EventEmitter(), {
    startDrag: vi.fn(),
    send: (channel: string, ...payload: unknown[]) => heard.get(channel)?.({}, ...payload),
  });
  // Registering a channel twice replaces the first handler here, where Electron would throw. The
  // test's own desktop is spread last and so wins over these defaults.
  registerSystemIpcHandlers({
    ipcMain: { handle: handlers.set.bind(handlers), on: listeners.set.bind(listeners) },
    app: { getPath: (name: string) => inHome(name) },
    getAssetPath: (name: string) => `/assets/${name}`,
    getMainWindow: () => null,
    ...desktop,
  } as unknown as SystemIpcDependencies);

  const transport: PageTransport = {
    // A channel without a handler resolves to undefined instead of failing.
    invoke: async (channel, ...sent) => handlers.get(channel)?.({ sender: page }, ...sent),
    send: (channel, ...sent) => listeners.get(channel)?.({ sender: page } as never, ...sent),
    // The answer is read as soon as the listener returns, so a listener must set returnValue
    // synchronously.
    sendSync: (channel) => {
      const event: { returnValue?: unknown } = {};
      listeners.get(channel)?.(event);
      return event.returnValue;
    },
    // One listener is kept for a channel; a later one takes its place.
    on: (channel, listener) => heard.set(channel, listener),
    removeListener: () => {},
  };
  return {
    bridge: buildPageBridge(bridgeMembers, transport),
    credentials: buildPageBridge(credentialMembers, transport),
    /** A page that loads anew. */
    reload: () => buildPageBridge(bridgeMembers, transport),
    page,
  };
}
