/** What the composer's buttons and its list of people do to the text. */
import { CHAT_MENTION_QUERY_PATTERN, dottedName, mentionHandle } from "#lib/chat/mentions";
import { chatDisplayName } from "#lib/people/displayNames";
import { CHAT_MAX_MESSAGE_CHARS, type MentionCandidate } from "#lib/records/chat";

const MOST_SUGGESTIONS = 8;

export interface Edit {
  nextValue: string;
  nextSelectionStart: number;
  nextSelectionEnd: number;
}

export function insertAtSelection(value: string, start: number, end: number, text: string): Edit {
  const caret = start + text.length;
  return {
    nextValue: value.slice(0, start) + text + value.slice(end),
    nextSelectionStart: caret,
    nextSelectionEnd: caret,
  };
}

/** Several failed messages may come back as one text that is too long: then it can only get shorter. */
export function withinLimit(text: string, before: string): string {
  if (before.length <= CHAT_MAX_MESSAGE_CHARS) return text.slice(0, CHAT_MAX_MESSAGE_CHARS);
  return text.length < before.length ? text : before;
}

const eachLine = (mark: (line: string, index: number) => string) => (text: string) =>
  text.split("\n").map(mark).join("\n");
const withoutListMarker = (line: string) => line.replace(/^(?:\d+\.|[-*])\s/, "");

const INLINE_MARKS = { bold: "**", italic: "*", strike: "~", code: "`" };
const BLOCK_FORMATS = {
  "ordered-list": {
    sample: "List item",
    mark: eachLine((line, index) => `${index + 1}. ${withoutListMarker(line)}`),
  },
  "bullet-list": { sample: "List item", mark: eachLine((line) => `- ${withoutListMarker(line)}`) },
  quote: { sample: "Quoted text", mark: eachLine((line) => `> ${line}`) },
  "code-block": { sample: "code", mark: (text: string) => `\`\`\`\n${text}\n\`\`\`` },
};

export type ComposerFormat = keyof typeof INLINE_MARKS | keyof typeof BLOCK_FORMATS | "link";

const isInline = (format: ComposerFormat): format is keyof typeof INLINE_MARKS => format in INLINE_MARKS;

export function applyComposerFormat(value: string, start: number, end: number, format: ComposerFormat): Edit {
  const selected = value.slice(start, end);
  /** The middle one is selected afterwards. */
  const insert = (before: string, middle: string, after: string): Edit => ({
    nextValue: insertAtSelection(value, start, end, before + middle + after).nextValue,
    nextSelectionStart: start + before.length,
    nextSelectionEnd: start + before.length + middle.length,
  });
  if (format === "link") return insert(`[${selected || "link text"}](`, "https://", ")");
  if (isInline(format)) return insert(INLINE_MARKS[format], selected || "text", INLINE_MARKS[format]);
  const { sample, mark } = BLOCK_FORMATS[format];
  const newLine = start > 0 && value[start - 1] !== "\n" ? "\n" : "";
  return insertAtSelection(value, start, end, newLine + mark(selected || sample));
}

/**
 * Who is looked for behind the "@" at the end of the text; undefined when nobody is. Japanese, Chinese and Thai go on
 * without a space: what finds nobody there is no name but the sentence itself.
 */
export function searchMention(text: string, candidates: readonly MentionCandidate[]) {
  const query = CHAT_MENTION_QUERY_PATTERN.exec(text)?.[1]?.toLowerCase();
  if (query === undefined) return undefined;
  const names = (person: MentionCandidate) => [
    mentionHandle(person),
    chatDisplayName(person),
    dottedName(person.fullName),
  ];
  const found = candidates.filter((person) =>
    names(person).some((name) => name.toLowerCase().includes(query)),
  );
  if (found.length === 0 && /\P{ASCII}/u.test(query)) return undefined;
  return { query, suggestions: found.slice(0, MOST_SUGGESTIONS) };
}

/** Without a person the begun mention is taken away. */
export function completeMention(text: string, person?: MentionCandidate): string {
  return text.replace(CHAT_MENTION_QUERY_PATTERN, () => (person ? `@${mentionHandle(person)} ` : ""));
}
