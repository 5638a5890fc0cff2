/** The person's shortcuts: kept on the device and in the settings file, and registered with the desktop. */
import type { CopilotShortcutId, CopilotShortcutSettings } from "#bridge";
import { takeTurns } from "#client/takeTurns";
import { failureText } from "#lib/backend/errors";
import {
  COPILOT_SHORTCUT_IDS,
  COPILOT_SHORTCUT_META,
  copilotShortcutsToBindings,
  DEFAULT_COPILOT_SHORTCUTS,
} from "#lib/copilotShortcuts";
import { deviceStorage, readStoredText, writeStoredJson } from "#lib/storage";
import { derive, onChange, patchStore, together } from "#lib/store";
import { parseJsonOrNull } from "#lib/values";
import type { CopilotContext } from "../context";
import { isCapturingSession, type SessionState, workspaceOpen } from "../session/sessionState";
import { resolveCopilotShortcuts, validateCopilotShortcuts } from "./accelerators";

export type Shortcuts = ReturnType<typeof createShortcuts>;

const COPILOT_SHORTCUTS_STORAGE_KEY = "copilot-shortcuts-v2";
const COPILOT_SHORTCUTS_LEGACY_STORAGE_KEY = "copilot-shortcuts-v1";
const REFUSAL_START = "Could not register: ";

function loadStoredCopilotShortcuts(): CopilotShortcutSettings {
  const read = (key: string) => readStoredText(key, deviceStorage());
  const text = read(COPILOT_SHORTCUTS_STORAGE_KEY) || read(COPILOT_SHORTCUTS_LEGACY_STORAGE_KEY);
  return resolveCopilotShortcuts(parseJsonOrNull(text ?? ""));
}

function storeCopilotShortcutsLocally(settings: CopilotShortcutSettings): void {
  writeStoredJson(COPILOT_SHORTCUTS_STORAGE_KEY, settings, deviceStorage());
}

/** Keys that another program held all along must not stand in the way of changing the others. */
function refusesOnly(refusal: string, settings: CopilotShortcutSettings): boolean {
  if (!refusal.startsWith(REFUSAL_START)) return false;
  const refused = refusal.slice(REFUSAL_START.length).split(", ");
  return refused.every((accelerator) => Object.values(settings).includes(accelerator));
}

/** What went wrong with a call; empty when nothing did. */
async function failureOf(
  call: Promise<{ ok: boolean; error?: string }> | undefined,
  fallback: string,
): Promise<string> {
  try {
    const reply = await call;
    return !reply || reply.ok ? "" : reply.error || fallback;
  } catch (error) {
    return failureText(error, fallback);
  }
}

/** A key that is registered with the desktop is gone for every other program. */
function usefulShortcuts({ phase }: Pick<SessionState, "phase">, hasOverlay: boolean): CopilotShortcutId[] {
  const isLive = isCapturingSession({ phase });
  const isOpen = workspaceOpen({ phase });
  const uses: Record<CopilotShortcutId, boolean> = {
    noteTake: isLive,
    helpMe: isOpen,
    toggleAnswerVariant: isOpen,
    processCaption: isLive,
    captureScreen: isOpen,
    pickCaptureRegion: isOpen,
    clearCaptures: isOpen,
    toggleCopilotAssist: true,
    toggleCodePanel: isOpen,
    assistantRegionSelection: hasOverlay,
    // The main process takes it while the overlay is on.
    lockUnlockCopilotAssist: true,
  };
  return COPILOT_SHORTCUT_IDS.filter((id) => uses[id]);
}

export function createShortcuts({ bridge, state, inputs }: CopilotContext<"shortcuts">) {
  const { shortcuts } = state;
  const useful = derive([state.session, inputs.answerOverlay], (session, { enabled }) =>
    usefulShortcuts(session, enabled),
  );
  /** The file and the registrations are changed by one step at a time. */
  const inTurn = takeTurns();

  const save = (settings: CopilotShortcutSettings) =>
    failureOf(bridge.saveCopilotShortcuts?.(settings), "Could not save the shortcuts.");
  const register = (settings: CopilotShortcutSettings, ids = COPILOT_SHORTCUT_IDS) =>
    failureOf(
      bridge.updateCopilotGlobalShortcuts?.(copilotShortcutsToBindings(settings, ids)),
      "Could not register global shortcuts.",
    );

  /** Registered keys never reach the page, so none are while new ones are listened for. */
  async function registerCurrent(): Promise<void> {
    const { settings, listeningFor } = shortcuts.get();
    await register(settings, listeningFor ? [] : useful.get());
  }

  function take(settings: CopilotShortcutSettings): void {
    storeCopilotShortcutsLocally(settings);
    patchStore(shortcuts, { settings });
  }

  /** Either all of the change happens, or the old shortcuts stay and the dialog says why. */
  async function applyCopilotShortcuts(settings: CopilotShortcutSettings, doneText: string): Promise<void> {
    const old = shortcuts.get().settings;
    const problem = validateCopilotShortcuts(settings) || (await save(settings));
    if (problem) return patchStore(shortcuts, { status: "", error: problem });

    // All of them, to learn now and not in the call whether another program holds one.
    const refusal = await register(settings);
    if (refusal && !refusesOnly(refusal, old)) {
      await save(old);
      await registerCurrent();
      return patchStore(shortcuts, { status: "", error: refusal });
    }
    take(settings);
    patchStore(shortcuts, { listeningFor: null, status: doneText, error: refusal });
    await registerCurrent();
  }

  async function loadFile(): Promise<void> {
    const reply = await bridge.loadCopilotShortcuts?.().catch(() => null);
    const settings = reply?.ok && reply.data ? resolveCopilotShortcuts(reply.data) : shortcuts.get().settings;
    if (validateCopilotShortcuts(settings)) return;
    take(settings);
    await save(settings);
    await registerCurrent();
  }

  function stopListening(status: string): void {
    if (!shortcuts.get().listeningFor) return;
    patchStore(shortcuts, { listeningFor: null, status, error: "" });
    void inTurn(registerCurrent);
  }

  const openDialog = () => patchStore(shortcuts, { dialogOpen: true, status: "", error: "" });
  const reloadSaved = () => patchStore(shortcuts, { settings: loadStoredCopilotShortcuts() });

  reloadSaved();
  void inTurn(loadFile);
  const unsubscribe = together(
    bridge.onCopilotOpenShortcuts?.(openDialog),
    onChange(useful, () => void inTurn(registerCurrent)),
  );

  return {
    openDialog,
    closeDialog(): void {
      stopListening("");
      patchStore(shortcuts, { dialogOpen: false });
    },
    listenFor(id: CopilotShortcutId): Promise<void> {
      const status = `Press a new key combination for “${COPILOT_SHORTCUT_META[id].label}” (Esc to cancel).`;
      patchStore(shortcuts, { listeningFor: id, status, error: "" });
      return inTurn(registerCurrent);
    },
    cancelListening: () => stopListening("Shortcut change cancelled."),
    /** Gives the keys to the action that is listened for. */
    assign: (accelerator: string) =>
      inTurn(async () => {
        const { settings, listeningFor: id } = shortcuts.get();
        if (id)
          await applyCopilotShortcuts(
            { ...settings, [id]: accelerator },
            `${COPILOT_SHORTCUT_META[id].label} updated.`,
          );
      }),
    resetDefaults: () =>
      inTurn(() => applyCopilotShortcuts(DEFAULT_COPILOT_SHORTCUTS, "Shortcuts reset to defaults.")),
    reloadSaved,
    stop(): void {
      unsubscribe();
      stopListening("");
      // Nobody is left to hear the others.
      void inTurn(() =>
        register(shortcuts.get().settings, ["toggleCopilotAssist", "lockUnlockCopilotAssist"]),
      );
    },
  };
}
