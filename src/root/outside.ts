import type { KestrovaBridge } from "#bridge";
import { desktopBridge } from "#client/backend/environment";
import { deviceStorage, type KeyValueStorage } from "#lib/storage";

/** All that the root reaches beyond its own state: the device, the desktop, the time. */
export interface Outside {
  storage: KeyValueStorage | null;
  /** Any member may be missing: the page also runs in a plain browser. */
  bridge: Partial<KestrovaBridge>;
  now(): number;
  /** Does the work after so many milliseconds. Returns what calls it off. */
  after(ms: number, work: () => void): () => void;
  /** Starts the window anew. */
  reload(): void;
}

/** Operations look here when they run; `start` puts something else in its place for a test. */
export const outside: Outside = {
  storage: deviceStorage(),
  bridge: desktopBridge(),
  now: Date.now,
  after(ms, work) {
    const timer = setTimeout(work, ms);
    return () => clearTimeout(timer);
  },
  reload: () => window.location.reload(),
};
