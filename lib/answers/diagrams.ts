/** Finding the text of Mermaid diagrams in what a model wrote. */

export const DIAGRAM_ZOOMS = [0.25, 0.5, 1, 2, 4] as const;

export const zoomLabel = (zoom: number) => `${Math.round(zoom * 100)}%`;

const DIAGRAM_WORD = /\b(flowchart|sequenceDiagram|classDiagram|erDiagram|graph\s+(TD|LR|BT|RL))\b/i;

/** The diagram without a fence around it. */
export function extractMermaidSource(text: string): string {
  const fenced = text.trim().match(/^```(?:mermaid)?([\s\S]*?)```$/im);
  // A byte-order mark counts as white space.
  return (fenced?.[1] ?? text).trim();
}

export interface MarkdownPart {
  kind: "markdown" | "diagram";
  text: string;
}

/** A document's prose and its diagrams, in turn. A fence that is never closed is no diagram. */
export function splitMarkdownMermaidParts(text: string): MarkdownPart[] {
  return text
    .split(/```mermaid[^\n`]*\n([\s\S]*?)```/i)
    .map((text, position): MarkdownPart => ({ kind: position % 2 === 0 ? "markdown" : "diagram", text }))
    .filter((part) => part.text.trim());
}

/** The first diagram in a text, or the text itself when it reads like one; else "". */
export function findDiagramSource(text: string): string {
  const block = splitMarkdownMermaidParts(text).find(({ kind }) => kind === "diagram");
  if (block) return extractMermaidSource(block.text);
  return DIAGRAM_WORD.test(text) ? extractMermaidSource(text) : "";
}

export const hasHeading = (text: string) => /^#{1,6}\s/m.test(text);

export function looksLikeDesignText(text: string): boolean {
  const hasList = /^[ \t]*([-*]|\d+\.)\s/m.test(text);
  return hasHeading(text) || hasList || DIAGRAM_WORD.test(text) || /```mermaid|\bC4Context\b/i.test(text);
}
