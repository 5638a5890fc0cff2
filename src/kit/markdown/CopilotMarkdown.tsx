/*
 * Turns markdown into a column of prose and diagrams. The trimmed text is split into parts, and
 * each part goes either to `Prose`, which puts ready-made nodes into its own element, or to
 * `MermaidDiagram`. Clicks on links inside the prose are caught on that element and handed to
 * `openExternalLink`.
 */
import { type MouseEvent, memo, useLayoutEffect, useRef } from "react";
import { openExternalLink } from "#client/externalLinks";
import { publishToast } from "#client/ui/toastBus";
import { splitMarkdownMermaidParts } from "#lib/answers/diagrams";
import { safeMarkdown } from "#lib/answers/safeMarkup";
import { failureText } from "#lib/backend/errors";
import { classNames } from "../classNames";
import { MermaidDiagram } from "./MermaidDiagram";
import "./markdown.css";

interface CopilotMarkdownProps {
  text: string;
  className?: string;
  emptyLabel?: string;
  /** "design" is for a document that fills its pane. */
  variant?: "default" | "design";
}

function openInBrowser(event: MouseEvent): void {
  // The press may land on something inside the link, such as bold text, so the search goes upwards
  // from there.
  const link = (event.target as Element).closest<HTMLAnchorElement>("a[href]");
  if (!link) return;
  event.preventDefault();
  openExternalLink(link.href).catch((error) =>
    publishToast({ message: failureText(error, "Could not open the link."), variant: "error" }),
  );
}

function Prose({ text }: { text: string }) {
  const element = useRef<HTMLDivElement>(null);
  // React renders this element without children, so it never touches the nodes put in here. A
  // layout effect fills it before the browser paints, which avoids an empty flash.
  useLayoutEffect(() => element.current?.replaceChildren(safeMarkdown(text)), [text]);
  return <div ref={element} className="markdown-prose" onClickCapture={openInBrowser} />;
}

/** What a model wrote in markdown, with its diagrams. Import it from here: it is too heavy for the kit's index. */
export const CopilotMarkdown = memo(function CopilotMarkdown({
  text,
  className,
  emptyLabel = "Nothing to preview yet.",
  variant = "default",
}: CopilotMarkdownProps) {
  if (!text.trim()) return <p className={classNames("text-muted", className)}>{emptyLabel}</p>;
  return (
    <div data-variant={variant} className={classNames("markdown min-w-0 space-y-3", className)}>
      {splitMarkdownMermaidParts(text.trim()).map(({ kind, text }, position) => {
        // With the kind in the key, a part that turns from prose into a diagram is mounted anew,
        // while parts before it keep their state as text is appended.
        const key = `${kind}-${position}`;
        return kind === "markdown" ? (
          <Prose key={key} text={text} />
        ) : (
          <MermaidDiagram
            key={key}
            text={text}
            className="max-h-[70vh] min-h-[min(420px,50vh)] rounded-m border border-line"
          />
        );
      })}
    </div>
  );
});
