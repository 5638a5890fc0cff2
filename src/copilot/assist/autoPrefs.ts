import { deviceStorage, readStoredText, writeStoredText } from "#lib/storage";
import { patchStore, type Store } from "#lib/store";
import { type AssistState, initialAssist } from "./assistState";

const AUTO_NOTES_PREF_KEY = "copilot-auto-notes";
const AUTO_REPLY_PREF_KEY = "copilot-auto-reply";

function readBooleanPref(key: string, fallback: boolean): boolean {
  const stored = readStoredText(key, deviceStorage());
  return stored === "true" || (stored !== "false" && fallback);
}

function writeBooleanPref(key: string, value: boolean): void {
  writeStoredText(key, String(value), deviceStorage());
}

/** The two switches that the device remembers. */
export function createAutoPrefs(store: Store<AssistState>) {
  function switchFor(field: "autoNotesEnabled" | "autoReplyEnabled", key: string): () => void {
    patchStore(store, { [field]: readBooleanPref(key, initialAssist[field]) });
    return () => {
      patchStore(store, { [field]: !store.get()[field] });
      writeBooleanPref(key, store.get()[field]);
    };
  }
  return {
    toggleAutoNotes: switchFor("autoNotesEnabled", AUTO_NOTES_PREF_KEY),
    toggleAutoReply: switchFor("autoReplyEnabled", AUTO_REPLY_PREF_KEY),
  };
}
