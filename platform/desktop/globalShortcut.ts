import type { GlobalShortcut } from "electron";
import type { PageKey } from "../windows/pageInput";
import { createKeyGrabs } from "../windows/x11/keyGrabs";

const callbacks = new Map<string, () => void>();

const modifierNames: Record<string, string> = {
  ctrl: "control",
  commandorcontrol: process.platform === "darwin" ? "meta" : "control",
  cmdorctrl: process.platform === "darwin" ? "meta" : "control",
  command: "meta",
  cmd: "meta",
  super: "meta",
  option: "alt",
};

const keyNames: Record<string, string> = { enter: "return", esc: "escape", plus: "+" };

/** One spelling for each combination: the modifiers in order of their names, then the key. */
function canonicalAccelerator(accelerator: string): string {
  const parts = accelerator.toLowerCase().split(/\+(?!$)/);
  const key = parts.pop() ?? "";
  return [...parts.map((part) => modifierNames[part] ?? part).sort(), keyNames[key] ?? key].join("+");
}

function acceleratorOf({ code, key, control, alt, shift, meta }: PageKey): string {
  const modifiers = Object.entries({ control, alt, shift, meta })
    .filter(([, isDown]) => isDown)
    .map(([name]) => name);
  // Letters and digits go by their place: with Shift, or on another layout, their text differs.
  const place = code.match(/^(?:Key|Digit|Arrow)(.+)$/)?.[1];
  return canonicalAccelerator([...modifiers, place ?? (code === "Space" ? "Space" : key)].join("+"));
}

/** Runs what is registered for the combination; false when nothing is. */
export function pressShortcut(accelerator: string): boolean {
  const callback = callbacks.get(canonicalAccelerator(accelerator));
  callback?.();
  return Boolean(callback);
}

/** A key in one of the application's windows; true when it was a shortcut's. */
export const pressKey = (key: PageKey): boolean =>
  key.type === "keyDown" ? pressShortcut(acceleratorOf(key)) : callbacks.has(acceleratorOf(key));

export const registeredShortcuts = () => [...callbacks.keys()];

const grabs = createKeyGrabs(pressShortcut);

function unregister(accelerator: string): void {
  const canonical = canonicalAccelerator(accelerator);
  if (callbacks.delete(canonical)) grabs.release(canonical);
}

/** On X11 the keys are taken from the whole desktop; elsewhere they work while one of our windows has the focus. */
export const globalShortcut = {
  register(accelerator, callback) {
    const canonical = canonicalAccelerator(accelerator);
    if (callbacks.has(canonical)) return false;
    callbacks.set(canonical, callback);
    grabs.take(canonical);
    return true;
  },
  isRegistered: (accelerator) => callbacks.has(canonicalAccelerator(accelerator)),
  unregister,
  unregisterAll: () => registeredShortcuts().forEach(unregister),
} satisfies Partial<GlobalShortcut>;
