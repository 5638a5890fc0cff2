import type { ChatMessage } from "../records/chat";
import { trimmedText } from "../values";

/** Without the half of an emoji at the cut. */
const cutAt = (text: string, length: number) => `${text.slice(0, length).replace(/[\ud800-\udbff]$/, "")}…`;

export function truncatePreview(text: string | undefined, most = 42): string {
  const trimmed = trimmedText(text);
  return trimmed.length <= most ? trimmed : cutAt(trimmed, most - 1);
}

/** A Persian message is one also where it begins with "@ann". */
const withMentionsApart = (text: string) =>
  text.replace(/^@\S+(?:\s+@\S+)*(?=\s+[\p{scx=Hebrew}\p{scx=Arabic}])/u, "\u2068$&\u2069");

export function pinPreviewText({ body, attachments }: Pick<ChatMessage, "body" | "attachments">): string {
  const text = withMentionsApart(trimmedText(body));
  return text.length > 120 ? cutAt(text, 117) : text || attachments?.[0]?.fileName || "Pinned message";
}
