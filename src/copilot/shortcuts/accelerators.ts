/** Key combinations as texts ("Control+Shift+K"): read, checked, shown, and matched with key presses. */
import type { CopilotShortcutId, CopilotShortcutSettings } from "#bridge";
import {
  COPILOT_SHORTCUT_IDS,
  COPILOT_SHORTCUT_META,
  DEFAULT_COPILOT_SHORTCUTS,
  LEGACY_GLOBAL_SHORTCUT_KEYS,
  SHORTCUT_GLOBAL_KEYS,
} from "#lib/copilotShortcuts";
import { asRecord, firstText, ownEntry } from "#lib/values";

const MODIFIERS = ["Control", "Alt", "Shift"] as const;
type Modifier = (typeof MODIFIERS)[number];
type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

const MODIFIER_ALIASES: Readonly<Record<string, Modifier>> = {
  Control: "Control",
  Ctrl: "Control",
  Command: "Control",
  Cmd: "Control",
  CommandOrControl: "Control",
  CmdOrCtrl: "Control",
  Alt: "Alt",
  Option: "Alt",
  Shift: "Shift",
};

const SHOWN_NAMES: Readonly<Record<string, string>> = {
  Control: "Ctrl",
  CommandOrControl: "Ctrl",
  CmdOrCtrl: "Ctrl",
  Command: "Cmd",
  Option: "Alt",
};

/** The keys that an accelerator calls otherwise than the page does. */
const KEY_NAMES: Readonly<Record<string, string>> = {
  " ": "Space",
  "+": "Plus",
  ArrowUp: "Up",
  ArrowDown: "Down",
  ArrowLeft: "Left",
  ArrowRight: "Right",
};

const partsOf = (accelerator: string) =>
  accelerator
    .split("+")
    .map((part) => part.trim())
    .filter(Boolean);

function parseAccelerator(accelerator: string): { modifiers: Modifier[]; key: string } | null {
  const parts = partsOf(accelerator);
  const key = parts.findLast((part) => !ownEntry(MODIFIER_ALIASES, part));
  const modifiers = MODIFIERS.filter((modifier) => parts.some((part) => MODIFIER_ALIASES[part] === modifier));
  return key ? { modifiers, key } : null;
}

function canonicalAccelerator(accelerator: string): string {
  const parsed = parseAccelerator(accelerator);
  return parsed ? [...parsed.modifiers, parsed.key].join("+") : accelerator;
}

/** All actions, from whatever was stored. The key for notes may stand there as `analyzeContext`. */
export function resolveCopilotShortcuts(value: unknown): CopilotShortcutSettings {
  const stored = asRecord(value);
  const settings = { ...DEFAULT_COPILOT_SHORTCUTS };
  for (const id of COPILOT_SHORTCUT_IDS) {
    const text = firstText(stored[id], id === "noteTake" && stored.analyzeContext);
    if (text) settings[id] = canonicalAccelerator(text);
  }
  return settings;
}

/** The first problem; null when there is none. */
export function validateCopilotShortcuts(settings: CopilotShortcutSettings): string | null {
  const taken = new Set<string>();
  for (const id of COPILOT_SHORTCUT_IDS) {
    const { label } = COPILOT_SHORTCUT_META[id];
    const parsed = parseAccelerator(settings[id]);
    if (!parsed) return `Invalid shortcut for ${label}: ${settings[id]}`;
    if (parsed.modifiers.length === 0)
      return `${label} must include at least one modifier (Ctrl, Alt, or Shift).`;
    const canonical = canonicalAccelerator(settings[id]);
    if (taken.has(canonical))
      return `Each shortcut must be unique (${label} conflicts with another binding).`;
    taken.add(canonical);
  }
  return null;
}

function heldModifiers({ ctrlKey, metaKey, altKey, shiftKey }: KeyPress): Modifier[] {
  const held = { Control: ctrlKey || metaKey, Alt: altKey, Shift: shiftKey };
  return MODIFIERS.filter((modifier) => held[modifier]);
}

function keyName({ key, code }: KeyPress): string {
  // Desktops register Latin letters and digits alone. Persian, Russian and Greek keyboards have them on the same keys.
  const [, latin] = /^(?:Key|Digit)([A-Z\d])$/.exec(code) ?? [];
  if (latin && /^(?!\p{ASCII})[\p{L}\p{Nd}]$/u.test(key)) return latin;
  return ownEntry(KEY_NAMES, key) ?? (key.length === 1 ? key.toUpperCase() : key);
}

/** Null for Escape, and while only modifiers are down. */
export function acceleratorFromKeyEvent(press: KeyPress): string | null {
  if (!press.key || ["Escape", "Meta", ...MODIFIERS].includes(press.key)) return null;
  return [...heldModifiers(press), keyName(press)].join("+");
}

export function formatAcceleratorLabel(accelerator: string): string {
  return partsOf(accelerator)
    .map((part) => ownEntry(SHOWN_NAMES, part) ?? part)
    .join("+");
}

/** "Press {noteTake}", with the person's own keys. */
export function withOwnKeys(text: string, settings: CopilotShortcutSettings): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, id) => {
    const accelerator = ownEntry<string>(settings, id);
    return accelerator ? formatAcceleratorLabel(accelerator) : placeholder;
  });
}

export function keyEventMatchesAccelerator(press: KeyPress, accelerator: string): boolean {
  const parsed = parseAccelerator(accelerator);
  // Filling in a form sends key events without a key.
  if (!parsed || !press.key || parsed.modifiers.join() !== heldModifiers(press).join()) return false;
  const key = parsed.key.length === 1 ? parsed.key.toUpperCase() : parsed.key;
  const code = key === "Plus" ? "Equal" : key.length === 1 ? `Key${key}` : key;
  return key === keyName(press) || key === press.key || code === press.code;
}

export function shortcutActionForKeyEvent(
  press: KeyPress,
  settings: CopilotShortcutSettings,
): CopilotShortcutId | null {
  return COPILOT_SHORTCUT_IDS.find((id) => keyEventMatchesAccelerator(press, settings[id])) ?? null;
}

export function shortcutActionForGlobalKey(text: string): CopilotShortcutId | null {
  const key = text.trim().toLowerCase();
  return (
    ownEntry(LEGACY_GLOBAL_SHORTCUT_KEYS, key) ??
    COPILOT_SHORTCUT_IDS.find((id) => SHORTCUT_GLOBAL_KEYS[id] === key) ??
    null
  );
}
