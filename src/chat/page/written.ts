/** What is written and not sent yet. The window keeps it, so a look elsewhere costs nobody a reply or a file. */
import type { PendingChatAttachment } from "#lib/records/chat";
import type { Store } from "#lib/store";
import { ownEntry } from "#lib/values";

interface Writing {
  text: string;
  attachments: readonly PendingChatAttachment[];
  /** Under which it was sent before, without an answer. As it is, it goes out under the same again. */
  key?: string;
  first?: FirstOfSeveral;
}

/** What a text of several messages begins with. It was sent by itself before, and may have arrived. */
export interface FirstOfSeveral {
  key: string;
  chars: number;
  files: number;
}

export interface Outgoing extends Writing {
  key: string;
  /** A reply that is posted in the channel too. */
  isCopied: boolean;
}

/** What stands in a composer, and what has left it without having arrived yet: the first of that is on its way. */
export interface Composed extends Writing {
  /** Files that it had when the window went, by their names. */
  missingFiles?: readonly string[];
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

const isWritten = ({ text, attachments }: Writing) => text.trim() !== "" || attachments.length > 0;

/** What the device can keep of the files. */
export const fileNamesOf = (composed: Composed): string[] => [
  ...(composed.missingFiles ?? []),
  ...unsent(composed).attachments.map(({ fileName }) => fileName),
];

/** All that the person would have to write again if nothing of it arrived. */
export function unsent({ outgoing, ...composed }: Composed): Writing {
  const parts = [...outgoing, composed].filter(isWritten);
  const [tried, ...more] = parts;
  if (tried && more.length === 0) {
    const { text, attachments, key, first } = tried;
    return { text, attachments, key, first };
  }
  return {
    text: parts.flatMap(({ text }) => text.trim() || []).join("\n\n"),
    attachments: parts.flatMap(({ attachments }) => attachments),
    key: undefined,
    first: tried?.key
      ? { key: tried.key, chars: tried.text.trim().length, files: tried.attachments.length }
      : undefined,
  };
}

/** The messages that it goes out as: what was sent by itself before goes by itself again. */
export function messagesIn({ text, attachments, key, first }: Writing): Writing[] {
  if (!first) return isWritten({ text, attachments }) ? [{ text, attachments, key }] : [];
  const whole = text.trim();
  return [
    { text: whole.slice(0, first.chars), attachments: attachments.slice(0, first.files), key: first.key },
    { text: whole.slice(first.chars), attachments: attachments.slice(first.files) },
  ].filter(isWritten);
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
