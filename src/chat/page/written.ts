/** What is written and not sent yet. The window keeps it, so a look elsewhere costs nobody a reply or a file. */
import type { PendingChatAttachment } from "../../lib/records/chat";
import type { Store } from "../../lib/store";
import { ownEntry } from "../../lib/values";

interface Writing {
  text: string;
  attachments: readonly PendingChatAttachment[];
  /** Under which it was sent before, without an answer. As it is, it goes out under the same again. */
  key?: string;
}

export interface Outgoing extends Writing {
  key: string;
  /** A reply that is posted in the channel too. */
  isCopied: boolean;
}

/** What stands in a composer, and what has left it without having arrived yet: the first of that is on its way. */
export interface Composed extends Writing {
  outgoing: readonly Outgoing[];
}

/** By the channel, or by the message whose thread it is for. */
export type Written = Readonly<Record<string, Composed>>;

const NOTHING: Composed = { text: "", attachments: [], outgoing: [] };

export const writtenAt = (written: Written, place: string | null) =>
  ownEntry(written, place ?? "") ?? NOTHING;

export function changeWritten(
  written: Store<Written>,
  place: string,
  change: (composed: Composed) => Partial<Composed>,
): void {
  written.set((all) => {
    const composed = writtenAt(all, place);
    return { ...all, [place]: { ...composed, ...change(composed) } };
  });
}

/** All that the person would have to write again if nothing of it arrived. */
export function unsent({ outgoing, ...composed }: Composed): Writing {
  const parts = [...outgoing, composed].filter(
    ({ text, attachments }) => text.trim() || attachments.length > 0,
  );
  const [first, ...more] = parts;
  if (first && more.length === 0) return { text: first.text, attachments: first.attachments, key: first.key };
  return {
    text: parts.flatMap(({ text }) => text.trim() || []).join("\n\n"),
    attachments: parts.flatMap(({ attachments }) => attachments),
    key: undefined,
  };
}

const previewsIn = (written: Written) =>
  Object.values(written).flatMap((composed) =>
    unsent(composed).attachments.flatMap(({ previewUrl }) => previewUrl ?? []),
  );

/** For every change: a picture that was sent or removed is let go of. */
export function releasePreviews(written: Written, before: Written): void {
  const kept = new Set(previewsIn(written));
  for (const url of previewsIn(before)) if (!kept.has(url)) URL.revokeObjectURL(url);
}
