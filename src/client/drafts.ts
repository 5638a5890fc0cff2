/**
 * What is typed and not saved is a draft. It is on the device with each key press, and goes only when its person saves it
 * or gives it up: whatever becomes of the form, its view, the session or the window, the text is there again.
 */

import { type Edits, rebaseEdits } from "#lib/mergeEdits";
import {
  deviceStorage,
  readStoredJson,
  removeStored,
  scopedStorageKey,
  storedKeys,
  writeStoredJson,
} from "#lib/storage";
import { createStore, type Store } from "#lib/store";
import { asRecord, isSame } from "#lib/values";
import { getAuthSession } from "./backend/session";
import { publishToast } from "./ui/toastBus";

/** The fields of a form. For as long as they say what they were made from, nothing is kept. */
export interface Draft<Fields> extends Store<Fields> {
  /** What they were made from, for the save. */
  base(): Fields;
  /**
   * Given up, or made into something new: the fields are again what the form shows by itself. After the save of an edit,
   * with what was `saved`: what was typed meanwhile stays.
   */
  end(saved?: Fields): void;
  /**
   * The id under which to send what is made of the fields: `newId`, or the one that they were sent with before. Without an
   * answer, as after a quit, the server may have made it already. Once the fields change, they may be the next thing's.
   */
  sentAs(newId: string): string;
}

interface Kept extends Edits<object> {
  sentId?: string;
}

interface OpenDraft extends Draft<object> {
  /** Takes over what the form would show by itself by now. */
  follow(present: object): void;
}

const PREFIX = "form-draft";
const LONGEST_KEPT_MS = 90 * 24 * 60 * 60 * 1000;

/** One for each key: whoever opens a form again gets the same draft. */
const opened = new Map<string, OpenDraft>();
let isFullTold = false;

/** Of one person in one workspace; "" while nobody is signed in, and then nothing is kept. */
function keyOf(name: string): string {
  const session = getAuthSession();
  return session ? `${scopedStorageKey(PREFIX, session.clientId, session.orgId)}:${name}` : "";
}

const readKept = (key: string) => asRecord(readStoredJson(key, deviceStorage()));

function keep(key: string, { base, edited, sentId }: Kept): void {
  const storage = deviceStorage();
  if (!key || !storage) return;
  if (isSame(edited, base)) {
    removeStored(key, storage);
  } else if (!writeStoredJson(key, { base, edited, sentId, at: Date.now() }, storage) && !isFullTold) {
    isFullTold = true;
    publishToast({
      message: "The draft could not be saved: this device's storage is full.",
      variant: "error",
    });
  }
}

function createDraft(key: string, shown: object): OpenDraft {
  const fields = createStore(shown);
  let base = shown;
  let present = shown;
  const kept = readKept(key) as Partial<Kept>;
  let { sentId } = kept;

  /** The base goes first: whoever is told of the fields may ask for it. */
  function take(edits: Edits<object>): void {
    base = edits.base;
    keep(key, { ...edits, sentId });
    if (!isSame(edits.edited, fields.get())) fields.set(edits.edited);
  }
  function follow(next: object): void {
    present = next;
    take(rebaseEdits({ base, edited: fields.get() }, present));
  }

  if (kept.base && kept.edited) {
    ({ base } = kept);
    fields.set(kept.edited);
    follow(shown);
  }
  return {
    ...fields,
    set(next) {
      const before = fields.get();
      fields.set(next);
      if (!isSame(fields.get(), before)) sentId = undefined;
      keep(key, { base, edited: fields.get(), sentId });
    },
    base: () => base,
    end(saved) {
      // Whoever has given it up while the save ran doesn't want their old words over it.
      const isTyped = !isSame(fields.get(), base);
      if (saved) present = saved;
      sentId = undefined;
      take({ base: present, edited: saved && isTyped ? fields.get() : present });
    },
    sentAs(newId) {
      sentId ??= newId;
      keep(key, { base, edited: fields.get(), sentId });
      return sentId;
    },
    follow,
  };
}

/** `present` is what the form would show by itself. Others may have changed that since the writing began. */
export function openDraft<Fields extends object>(name: string, present: Fields): Draft<Fields> {
  const key = keyOf(name);
  const known = opened.get(key);
  const draft = known ?? createDraft(key, present);
  known?.follow(present);
  if (key) opened.set(key, draft);
  return draft as unknown as Draft<Fields>;
}

/** For whoever has to load more where something is laid over it. */
export function hasDraft(name: string): boolean {
  const key = keyOf(name);
  const draft = opened.get(key);
  return draft ? !isSame(draft.get(), draft.base()) : "edited" in readKept(key);
}

/** For what was deleted: no form leads to its drafts any more. Their names hold its id. */
export function removeDraftsOf(id: string): void {
  const storage = deviceStorage();
  for (const key of storedKeys(`${PREFIX}:`, storage)) {
    if (key.split(/[ :]/).includes(id)) removeStored(key, storage);
  }
}

/** For a window that starts: nothing is open in it, and what nobody has touched for a season is cleared away. */
export function beginDrafts(now: number): void {
  opened.clear();
  isFullTold = false;
  const storage = deviceStorage();
  for (const key of storedKeys(`${PREFIX}:`, storage)) {
    if (now - Number(readKept(key).at) > LONGEST_KEPT_MS) removeStored(key, storage);
  }
}
