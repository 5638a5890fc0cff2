/** The Co-pilot's keys, heard in whichever program they are pressed: so only those are taken that do something now. */
import type { App, GlobalShortcut } from "electron";
import type { CopilotShortcutSettings, IpcResult, ShortcutBinding } from "#bridge";
import {
  copilotShortcutsToBindings,
  DEFAULT_COPILOT_SHORTCUTS,
  forEachShortcut,
  SHORTCUT_GLOBAL_KEYS,
} from "#lib/copilotShortcuts";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { readStoredShortcuts } from "../ipc/files/settingsFiles";

export interface CopilotShortcutsDependencies {
  app: Pick<App, "getPath">;
  globalShortcut: Pick<GlobalShortcut, "register" | "unregister">;
  /** Tells the workspace which action's keys were pressed. */
  pressed: (key: string) => void;
}

export type CopilotShortcuts = ReturnType<typeof createCopilotShortcuts>;

function loadCopilotShortcutsFromDisk(app: CopilotShortcutsDependencies["app"]): CopilotShortcutSettings {
  const stored: Record<string, unknown> = readStoredShortcuts(app);
  return forEachShortcut((id) => firstText(stored[id], DEFAULT_COPILOT_SHORTCUTS[id]));
}

function readBindings(list: unknown[]): ShortcutBinding[] {
  return list
    .map(asRecord)
    .map(({ accelerator, key }) => ({ accelerator: trimmedText(accelerator), key: trimmedText(key) }))
    .filter(({ accelerator, key }) => accelerator && key);
}

const isLock = ({ key }: ShortcutBinding) => key === SHORTCUT_GLOBAL_KEYS.lockUnlockCopilotAssist;
const showsOverlay = ({ key }: ShortcutBinding) => key === SHORTCUT_GLOBAL_KEYS.toggleCopilotAssist;

export function createCopilotShortcuts({ app, globalShortcut, pressed }: CopilotShortcutsDependencies) {
  let bindings: ShortcutBinding[] = [];
  const registeredAccelerators = new Set<ShortcutBinding>();
  /** Set while the overlay is on: only then are the lock's keys taken from other programs. */
  let toggleLock: (() => void) | null = null;

  /** False when another program holds the keys, or the system does not know them. */
  function register(binding: ShortcutBinding): boolean {
    if (registeredAccelerators.has(binding) || (isLock(binding) && !toggleLock)) return true;
    const run = () => (isLock(binding) ? toggleLock?.() : pressed(binding.key));
    try {
      if (globalShortcut.register(binding.accelerator, run)) registeredAccelerators.add(binding);
    } catch {
      // Told as a refusal.
    }
    return registeredAccelerators.has(binding);
  }

  function unregister(binding: ShortcutBinding): void {
    if (registeredAccelerators.delete(binding)) globalShortcut.unregister(binding.accelerator);
  }

  const unregisterRegistered = () => registeredAccelerators.forEach(unregister);

  return {
    /**
     * Replaces all shortcuts by those of the list. Without one no workspace is open, and only the overlay can be shown.
     * What is granted stays in force.
     */
    registerCopilotGlobalShortcuts(list?: unknown): IpcResult {
      unregisterRegistered();
      bindings = Array.isArray(list)
        ? readBindings(list)
        : copilotShortcutsToBindings(loadCopilotShortcutsFromDisk(app)).filter(
            (binding) => showsOverlay(binding) || isLock(binding),
          );
      const refused = bindings.filter((binding) => !register(binding)).map(({ accelerator }) => accelerator);
      return refused.length > 0
        ? { ok: false, error: `Could not register: ${refused.join(", ")}` }
        : { ok: true };
    },
    registerAssistLockShortcut(toggle: () => void): void {
      toggleLock = toggle;
      bindings.filter(isLock).forEach(register);
    },
    unregisterAssistLockShortcut(): void {
      toggleLock = null;
      bindings.filter(isLock).forEach(unregister);
    },
  };
}
