/** What is written and not sent yet. The window keeps it, so a look elsewhere costs nobody a reply or a file. */
import type { PendingChatAttachment } from "../../lib/records/chat";
import type { Store } from "../../lib/store";
import { ownEntry } from "../../lib/values";

export interface Composed {
  text: string;
  attachments: readonly PendingChatAttachment[];
  /** Under which it was sent before, without an answer. As it is, it goes out under the same again. */
  key?: string;
}

/** By the channel, or by the message whose thread it is for. */
export type Written = Readonly<Record<string, Composed>>;

const NOTHING: Composed = { text: "", attachments: [] };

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

const previewsIn = (written: Written) =>
  Object.values(written).flatMap(({ attachments }) =>
    attachments.flatMap(({ previewUrl }) => previewUrl ?? []),
  );

/** For every change: a picture that was sent or removed is let go of. */
export function releasePreviews(written: Written, before: Written): void {
  const kept = new Set(previewsIn(written));
  for (const url of previewsIn(before)) if (!kept.has(url)) URL.revokeObjectURL(url);
}
