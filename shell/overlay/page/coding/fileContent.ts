import type { OverlayCodingFile } from "#bridge";
import { isDiagramFile, isMarkdownPreviewFile } from "#lib/answers/codeFiles";
import { splitMarkdownMermaidParts } from "#lib/answers/diagrams";
import { safeMarkdown } from "#lib/answers/safeMarkup";
import { byId, div, element, fill, whenChanged } from "../dom";
import { renderMermaidPreview } from "./diagramViewer";

let drawnPath = "";

function renderCodeEditor(content: string): HTMLElement {
  const numbers = content.split("\n").map((_line, index) => index + 1);
  return div("editor", element("pre", "gutter", numbers.join("\n")), element("pre", "code", content));
}

function renderMarkdownPreview({ path, content }: OverlayCodingFile): HTMLElement {
  const parts = splitMarkdownMermaidParts(content.trim()).map(({ kind, text }, position) =>
    kind === "diagram"
      ? renderMermaidPreview(text, `${path}:md:${position}`)
      : div("prose", safeMarkdown(text)),
  );
  return parts.length > 0 ? div("document", ...parts) : div("code-hint", "Empty document");
}

function viewOf(file: OverlayCodingFile): HTMLElement {
  if (isDiagramFile(file)) return renderMermaidPreview(file.content, file.path);
  return isMarkdownPreviewFile(file) ? renderMarkdownPreview(file) : renderCodeEditor(file.content);
}

/** Who reads a file keeps their place when it is changed. */
export const renderFileContent = whenChanged((file: OverlayCodingFile) => {
  const area = byId("file");
  const place =
    file.path === drawnPath ? { top: area.scrollTop, left: area.scrollLeft } : { top: 0, left: 0 };
  drawnPath = file.path;
  fill(area, viewOf(file));
  area.scrollTo(place);
});
