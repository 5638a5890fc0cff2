import type { Chromium } from "./browser/chromium";
import type { Link } from "./browser/link";

/** What exists once the application is ready. Nothing that needs it is called earlier. */
interface Runtime {
  chromium: Chromium;
  link: Link;
}

let current: Runtime | null = null;

export function setRuntime(runtime: Runtime): void {
  current = runtime;
}

export function getRuntime(): Runtime {
  if (!current) throw new Error("This needs the application to be ready.");
  return current;
}
