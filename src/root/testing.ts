import { onTestFinished, vi } from "vitest";
import { clearAuthSession } from "#client/backend/session";
import type { Address } from "#lib/api/kinds";
import type { AuthSession } from "#lib/records/session";
import type { Readable } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import type { ServerOptions } from "../../server/app";
import { signUp, startTestServer, type TestWindow } from "../../server/testing";
import type { Outside } from "./outside";
import { handleLoginSuccess } from "./session/signIn";
import { start } from "./start";
import { enterWorkspace } from "./workspace/load";
import { appDataHydrated } from "./workspace/phase";

/** A clock that moves only when it is told to, and then does what has come due, in order. */
export function createClock() {
  let time = Date.now();
  const timers = new Set<{ at: number; work: () => void }>();
  return {
    now: () => time,
    after(ms: number, work: () => void) {
      const timer = { at: time + ms, work };
      timers.add(timer);
      return () => void timers.delete(timer);
    },
    pass(ms: number) {
      const end = time + ms;
      const next = () => [...timers].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at)[0];
      for (let timer = next(); timer; timer = next()) {
        timers.delete(timer);
        time = Math.max(time, timer.at);
        timer.work();
      }
      time = end;
    },
  };
}

/** The network between the window and its server: it tells what passed, and can fail. */
function watchNetwork() {
  const { fetch } = globalThis;
  let sent: string[] = [];
  let failure: (address: string, url: string) => Response | "cut" | undefined = () => undefined;
  let keepBack: (address: string) => Promise<void> | undefined = () => undefined;
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    const address = `${init?.method ?? "GET"} ${new URL(url).pathname}`;
    sent.push(address);
    const failed = failure(address, url);
    if (failed === "cut") throw new TypeError("fetch failed");
    const reply = failed ?? (await fetch(url, init));
    await keepBack(address);
    return reply;
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  return {
    forget() {
      sent = [];
    },
    count: (address: Address) => sent.filter((one) => one === address).length,
    fail(how: typeof failure = () => "cut") {
      failure = how;
    },
    mend() {
      failure = () => undefined;
    },
    /** The server does what it is asked for next at this address, and its answer never comes. */
    lose(lost: Address) {
      keepBack = (address) => {
        if (address !== lost) return undefined;
        keepBack = () => undefined;
        return Promise.reject(new TypeError("fetch failed"));
      };
    },
    /** Waits for the next answer to this call, and keeps it back until it is let go. */
    hold: (held: Address) =>
      new Promise<() => void>((came) => {
        keepBack = (address) => {
          if (address !== held) return undefined;
          keepBack = () => undefined;
          return new Promise((letGo) => came(letGo));
        };
      }),
  };
}

/** Settles once the state is as wanted. */
export function until<State>(source: Readable<State>, test: (state: State) => boolean): Promise<State> {
  return new Promise((resolve) => {
    const look = () => {
      if (!test(source.get())) return;
      end();
      resolve(source.get());
    };
    const end = source.subscribe(look);
    look();
  });
}

/** The state of a window, at a server of the test's own. */
export async function openRoot(surroundings: Partial<Outside> = {}, serverOptions?: Partial<ServerOptions>) {
  const server = await startTestServer(serverOptions);
  const network = watchNetwork();
  const clock = createClock();
  const reload = vi.fn();
  const open = () => start({ storage: testStorage(), bridge: {}, reload, ...clock, ...surroundings });
  let stop = open();
  onTestFinished(() => {
    stop();
    clearAuthSession();
  });

  const signIn = (person: TestWindow, changes: Partial<AuthSession> = {}) => {
    const { clientId, token: accessToken, orgId, groups } = person;
    handleLoginSuccess({
      username: "someone",
      email: "someone@example.com",
      fullName: "Someone",
      clientId,
      serverUrl: server.url,
      accessToken,
      orgId,
      groups,
      expiresAt: null,
      hasAvatar: false,
      avatarUpdatedAt: null,
      ...changes,
    });
  };
  const enter = async () => {
    enterWorkspace();
    await until(appDataHydrated, Boolean);
  };
  /** The same window, as if it were opened on another device. */
  const openElsewhere = () => {
    stop();
    clearAuthSession();
    stop = open();
  };
  return {
    url: server.url,
    clock,
    network,
    reload,
    signUp: (name: string) => signUp(server.url, name),
    signIn,
    enter,
    openElsewhere,
  };
}
