import type { Session } from "electron";
import { getRuntime } from "./runtime";

type CaptureHandler = NonNullable<Parameters<Session["setDisplayMediaRequestHandler"]>[0]>;
type PermissionCheck = NonNullable<Parameters<Session["setPermissionCheckHandler"]>[0]>;

/** The browser's names for what an application decides about. */
const permissionNames: Record<string, string[]> = {
  media: ["camera", "microphone"],
  notifications: ["notifications"],
  geolocation: ["geolocation"],
  "clipboard-read": ["clipboard-read"],
  "clipboard-sanitized-write": ["clipboard-write"],
};

let answerCapture: CaptureHandler | null = null;

/** Asks the application whether a page may capture a screen. */
export function mayCapture(): Promise<boolean> {
  return new Promise((resolve) => {
    if (!answerCapture) resolve(false);
    else answerCapture({} as never, (streams) => resolve(Boolean(streams?.video)));
  });
}

/** All windows share this one. */
export const defaultSession = {
  // The browser follows the system's proxy by itself and never uses it for this machine's own addresses.
  setProxy: async () => {},
  // The browser is told once what holds, so it has nothing left to ask.
  setPermissionRequestHandler: () => {},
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
    answerCapture = handler;
  },
} satisfies Partial<Session> as unknown as Session;

export const session = { defaultSession, fromPartition: () => defaultSession } satisfies Partial<
  typeof import("electron").session
>;
