import { memo } from "react";
import { isDiagramFile, isMarkdownPreviewFile } from "#lib/answers/codeFiles";
import { findDiagramSource, hasHeading, looksLikeDesignText } from "#lib/answers/diagrams";
import type { CodingFile } from "#lib/coding/codingRecords";
import { fileBaseName } from "#lib/coding/paths";
import { CopilotMarkdown } from "../../kit/markdown/CopilotMarkdown";
import { MermaidDiagram } from "../../kit/markdown/MermaidDiagram";

interface CodeFilePreviewProps {
  file: CodingFile | null;
  /** Shown while no file is. */
  fallback: string;
}

const PANE_CLASS = "min-h-0 flex-1 overflow-auto -outline-offset-2";

function Diagram({ text, path }: { text: string; path?: string }) {
  return (
    <>
      <p className="shrink-0 truncate px-4 pt-2 font-semibold">
        Architecture diagram{path && ` · ${fileBaseName(path)}`}
      </p>
      <MermaidDiagram text={text} label={path} className="min-h-0 flex-1" />
    </>
  );
}

function Document(markdown: Parameters<typeof CopilotMarkdown>[0]) {
  return (
    <div className={PANE_CLASS}>
      <CopilotMarkdown {...markdown} className="px-6 pt-3 pb-6" />
    </div>
  );
}

function Code({ text }: { text: string }) {
  const numbers = text.split("\n").map((_line, index) => index + 1);
  return (
    <div className={PANE_CLASS}>
      <div className="flex w-max min-w-full py-2 font-mono text-xs leading-5">
        <pre aria-hidden className="sticky left-0 min-w-12 select-none bg-window pr-4 text-right text-faint">
          {numbers.join("\n")}
        </pre>
        <pre className="pr-4">{text}</pre>
      </div>
    </div>
  );
}

function Draft({ text }: { text: string }) {
  if (!text.trim()) {
    return (
      <p className="m-auto p-6 text-center text-muted">
        Select a file in the explorer to preview code from this live coding session.
      </p>
    );
  }
  if (!looksLikeDesignText(text)) return <Code text={text} />;
  const diagram = hasHeading(text) ? "" : findDiagramSource(text);
  return diagram ? (
    <Diagram text={diagram} />
  ) : (
    <Document text={text} emptyLabel="Empty design document." variant="design" />
  );
}

/** Another file begins at its top. */
export const CodeFilePreview = memo(function CodeFilePreview({ file, fallback }: CodeFilePreviewProps) {
  if (!file) return <Draft text={fallback} />;
  const { path, language, content } = file;
  if (isDiagramFile(file)) return <Diagram key={path} text={content} path={path} />;
  if (!isMarkdownPreviewFile(file)) return <Code key={path} text={content} />;
  const isDesignDocument = /\.md$/i.test(path) || /^markdown$/i.test(language);
  return (
    <Document
      key={path}
      text={content}
      emptyLabel="Empty file."
      variant={isDesignDocument ? "design" : "default"}
    />
  );
});
