/** A spoken answer is plain text whose layout carries meaning: each line is a beat of its own, and some form lists. */
import { escapeHtml } from "../html";

export type AnswerBlock =
  { type: "paragraph"; text: string } | { type: "bullets" | "numbered"; items: string[] };

/** Stands where an answer will be; it is never shown as one. */
export const ANSWER_PLACEHOLDER = "Generate a reply to see suggestion text.";

const LIST_LINE_RE = /^[-*•]\s+/;
const NUMBERED_LINE_RE = /^\d{1,2}[.)]\s+/;

const isExplicitListLine = (line: string) => LIST_LINE_RE.test(line) || NUMBERED_LINE_RE.test(line);
const normalizeListLine = (line: string) => line.replace(LIST_LINE_RE, "").replace(NUMBERED_LINE_RE, "");

/** One line is no list. */
function blockOfListLines(lines: string[]): AnswerBlock {
  const items = lines.map(normalizeListLine);
  if (items.length === 1) return { type: "paragraph", text: items[0]! };
  return { type: lines.every((line) => NUMBERED_LINE_RE.test(line)) ? "numbered" : "bullets", items };
}

export function parseAnswerBlocks(text: string): AnswerBlock[] {
  const blocks: AnswerBlock[] = [];
  let listLines: string[] = [];
  // The blank line that is added ends the last list.
  for (const line of `${text}\n`.split("\n").map((line) => line.trim())) {
    if (isExplicitListLine(line)) {
      listLines.push(line);
      continue;
    }
    if (listLines.length > 0) blocks.push(blockOfListLines(listLines));
    listLines = [];
    if (line) blocks.push({ type: "paragraph", text: line });
  }
  return blocks;
}

function formatAnswerBlocksHtml(blocks: AnswerBlock[]): string {
  const formatted = blocks.map((block, index) => {
    if (block.type === "paragraph") {
      return `<p class="answer-struct-p${index === 0 ? " answer-struct-lead" : ""}">${escapeHtml(block.text)}</p>`;
    }
    const list = block.type === "bullets" ? "ul" : "ol";
    const items = block.items.map((item) => `<li class="answer-struct-li">${escapeHtml(item)}</li>`);
    return `<${list} class="answer-struct-${list}">${items.join("")}</${list}>`;
  });
  return formatted.join("");
}

export function formatCopilotAnswerHtml(text: string): string {
  const blocks = parseAnswerBlocks(text);
  const html = formatAnswerBlocksHtml(blocks);
  const needsFrame = blocks.length > 1 || blocks.some(({ type }) => type !== "paragraph");
  return needsFrame ? `<div class="answer-structured">${html}</div>` : html;
}
