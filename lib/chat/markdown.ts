/** The little markdown that chat messages know. All text is escaped first, so nothing typed can become markup. */
import { escapeHtml } from "../html";
import type { MentionCandidate } from "../records/chat";
import { replaceMentions } from "./mentions";

const element = (tag: string, className: string, content: string) =>
  `<${tag} class="${className}">${content}</${tag}>`;
const list = (tag: string) => (items: string[]) =>
  element(tag, "chat-md-list", items.map((item) => `<li>${item}</li>`).join(""));

/** Lines that begin alike and make one block. */
const BLOCKS = [
  {
    marker: /^>\s?/,
    draw: (lines: string[]) => element("blockquote", "chat-md-quote", lines.join("<br />")),
  },
  { marker: /^\d+\.\s/, draw: list("ol") },
  { marker: /^[-*]\s/, draw: list("ul") },
];

const isFence = (line: string) => line.trim().startsWith("```");

function renderBlocks(body: string, renderLine: (line: string) => string): string {
  const lines = body.split("\n");
  let position = 0;
  const takeWhile = (belongs: (line: string) => boolean) => {
    const start = position;
    while (position < lines.length && belongs(lines[position]!)) position++;
    return lines.slice(start, position);
  };

  let markup = "";
  while (position < lines.length) {
    const line = lines[position]!;
    const block = BLOCKS.find(({ marker }) => marker.test(line));
    if (block) {
      const { marker, draw } = block;
      markup += draw(
        takeWhile((next) => marker.test(next)).map((next) => renderLine(next.replace(marker, ""))),
      );
      continue;
    }
    position++;
    if (isFence(line)) {
      const code = takeWhile((next) => !isFence(next)).join("\n");
      markup += element("pre", "chat-md-pre", `<code>${escapeHtml(code)}</code>`);
      position++;
    } else if (line.trim()) {
      markup += element("p", "chat-md-paragraph", renderLine(line));
    }
  }
  return markup;
}

/** In this order: each also acts inside what the ones before have made. */
const INLINE_RULES: [written: RegExp, markup: string][] = [
  [/`([^`\n]+)`/g, element("code", "chat-md-code", "$1")],
  [/\*\*([^*\n]+)\*\*/g, "<strong>$1</strong>"],
  [/(?<!\*)\*([^*\n]+)\*(?!\*)/g, "<em>$1</em>"],
  [/~([^~\n]+)~/g, "<s>$1</s>"],
  [
    /\[([^\]\n]+)\]\((https?:\/\/[^\s)]+)\)/g,
    '<a class="chat-md-link" href="$2" target="_blank" rel="noopener noreferrer">$1</a>',
  ],
];

/** A link's address, or one in the running text; the marks at the end of such a one belong to the text around it. */
const ADDRESS = /\]\(https?:\/\/[^\s)]+\)|https?:\/\/[^\s`\]]*[^\s`\]*~.,;:!?)]/g;

function renderChatInlineMarkdown(escapedLine: string): string {
  // As entities the marks in an address are out of the rules' sight.
  const guarded = escapedLine.replace(ADDRESS, (address) =>
    address.replace(/[`*~]/g, (mark) => `&#${mark.charCodeAt(0)};`),
  );
  return INLINE_RULES.reduce((line, [written, markup]) => line.replace(written, markup), guarded).replace(
    /&#(42|96|126);/g,
    (_entity, code) => String.fromCharCode(Number(code)),
  );
}

type Candidates = readonly MentionCandidate[];

function renderMentions(escapedText: string, mentions: readonly string[], candidates: Candidates): string {
  return replaceMentions(escapedText, candidates, (mention, { clientId }) =>
    element("span", mentions.includes(clientId) ? "chat-mention is-notified" : "chat-mention", mention),
  );
}

function renderChatInlineText(text: string, mentions: readonly string[], candidates: Candidates): string {
  return renderChatInlineMarkdown(renderMentions(escapeHtml(text), mentions, candidates));
}

export function renderChatMarkdown(
  body: string | undefined,
  mentions: readonly string[],
  candidates: Candidates,
): string {
  return renderBlocks(body ?? "", (line) => renderChatInlineText(line, mentions, candidates));
}

/** Exactly those whom the shown message marks: nobody from a block of code. */
export function mentionedClientIds(body: string, candidates: Candidates): string[] {
  const found = new Set<string>();
  renderBlocks(body, (line) =>
    replaceMentions(line, candidates, (mention, { clientId }) => {
      found.add(clientId);
      return mention;
    }),
  );
  return [...found];
}
