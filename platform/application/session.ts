import type { Session } from "electron";
import { getRuntime } from "../runtime";

type CaptureHandler = NonNullable<Parameters<Session["setDisplayMediaRequestHandler"]>[0]>;
type PermissionCheck = NonNullable<Parameters<Session["setPermissionCheckHandler"]>[0]>;
type PermissionRequest = NonNullable<Parameters<Session["setPermissionRequestHandler"]>[0]>;

/** The browser's names for what an application decides about. */
const permissionNames: Record<string, string[]> = {
  media: ["camera", "microphone"],
  notifications: ["notifications"],
  geolocation: ["geolocation"],
  "clipboard-read": ["clipboard-read"],
  "clipboard-sanitized-write": ["clipboard-write"],
};

let answerPermission: PermissionRequest = (_page, _permission, answer) => answer(true);
let answerCapture: CaptureHandler = (_request, answer) => answer(null);

/** Asks the application whether a page may capture a screen at all, and then which one. */
export function mayCapture(): Promise<boolean> {
  return new Promise((resolve) => {
    const choose = () => answerCapture({} as never, (streams) => resolve(Boolean(streams?.video)));
    const answer = (isGranted: boolean) => (isGranted ? choose() : resolve(false));
    answerPermission({} as never, "display-capture", answer, {} as never);
  });
}

/** All windows share this one. */
export const defaultSession = {
  // The browser follows the system's proxy by itself and never uses it for this machine's own addresses.
  setProxy: async () => {},
  // Which one that is, nobody can ask it.
  resolveProxy: async () => "DIRECT",
  // Nobody can ask the browser for it. It writes when it sees fit, and when it closes.
  flushStorageData: () => {},
  // For all but captures the browser is told once what holds, and has nothing left to ask.
  setPermissionRequestHandler: (handler) => {
    if (handler) answerPermission = handler;
  },
  setPermissionCheckHandler(check) {
    if (!check) return;
    for (const [permission, names] of Object.entries(permissionNames)) {
      const isGranted = check(null, permission as Parameters<PermissionCheck>[1], "", {} as never);
      for (const name of names) {
        void getRuntime()
          .chromium.session.send("Browser.setPermission", {
            permission: { name },
            setting: isGranted ? "granted" : "denied",
          })
          .catch(() => {});
      }
    }
  },
  setDisplayMediaRequestHandler: (handler) => {
    if (handler) answerCapture = handler;
  },
} satisfies Partial<Session> as unknown as Session;

export const session = { defaultSession, fromPartition: () => defaultSession } satisfies Partial<
  typeof import("electron").session
>;
