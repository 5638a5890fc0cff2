/*
 * Draws a diagram from text and shows it with zoom buttons, or shows why it could not be drawn.
 * `MermaidDiagram` extracts the source and passes it to `useOutcome`, which draws it
 * asynchronously and returns null until a result for that source is there. A finished SVG element
 * goes to `Drawing`, which puts it into the page by hand.
 */
import { useEffect, useId, useLayoutEffect, useRef, useState } from "react";
import { DIAGRAM_ZOOMS, extractMermaidSource, zoomLabel } from "#lib/answers/diagrams";
import { fitMermaidSvg, renderDiagram } from "#lib/answers/drawDiagram";
import { classNames } from "../classNames";
import { Spinner } from "../status/Spinner";

interface MermaidDiagramProps {
  text: string;
  /** Sets its height. */
  className: string;
  /** The file that it comes from. */
  label?: string;
}

/** What came of a source: a drawing, or why there is none. */
interface Outcome {
  /**
   * The source this belongs to, by which an outdated result is recognised.
   */
  source: string;
  drawing?: SVGSVGElement;
  failure?: string;
}

/** Null while the source is being drawn. */
function useOutcome(source: string): Outcome | null {
  // `useId` puts punctuation around its value; only word characters are kept for the id of the
  // drawing.
  const instance = useId().replace(/\W/g, "");
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  useEffect(() => {
    if (!source) return;
    // Each run of the effect has its own flag. The cleanup lowers it when the source changes or
    // the component goes, so a slow drawing cannot replace a newer one.
    let isWanted = true;
    // Loaded on first use, which keeps the library out of the initial bundle. A failed import ends
    // up as a `failure` just like a failed drawing.
    void import("mermaid")
      .then(({ default: mermaid }) => renderDiagram(mermaid, `mmd-${instance}-${Date.now()}`, source))
      .then(
        (drawing) => ({ drawing }),
        (error) => ({ failure: (error instanceof Error && error.message) || "Could not render diagram" }),
      )
      .then((result) => isWanted && setOutcome({ source, ...result }));
    return () => {
      isWanted = false;
    };
  }, [source, instance]);
  // After a change of source the state still holds the old outcome for a while. Comparing here
  // hides it in that same render, without a reset.
  return outcome?.source === source ? outcome : null;
}

function Drawing({ drawing }: { drawing: SVGSVGElement }) {
  const stage = useRef<HTMLDivElement>(null);
  // Starts at 1 again after a new source, because the spinner takes the place of this component in
  // between.
  const [zoom, setZoom] = useState(1);
  useLayoutEffect(() => {
    // The drawing is a live DOM node, not markup, so it is moved in and replaces the one before
    // it.
    stage.current?.replaceChildren(drawing);
    fitMermaidSvg(drawing);
  }, [drawing]);

  return (
    <>
      <div className="flex h-10 shrink-0 items-center gap-0.5 border-line border-b pr-2 pl-4 text-xs">
        <span className="mr-auto truncate text-faint">Scroll to pan</span>
        {DIAGRAM_ZOOMS.map((factor) => (
          <button
            key={factor}
            type="button"
            aria-pressed={factor === zoom}
            onClick={() => setZoom(factor)}
            className="h-7 rounded-s px-2 text-muted tabular-nums hover:text-text aria-pressed:bg-accent-soft aria-pressed:text-accent-strong"
          >
            {zoomLabel(factor)}
          </button>
        ))}
      </div>
      <div className="min-h-0 flex-1 overflow-auto p-4">
        <div ref={stage} style={{ zoom }} className="w-max contain-paint" />
      </div>
    </>
  );
}

/** A diagram from its text. It is drawn for a dark ground, and brings that along. */
export function MermaidDiagram({ text, className, label }: MermaidDiagramProps) {
  // Empty when the text holds no diagram; then nothing is drawn and the hint is shown instead of
  // the spinner.
  const source = extractMermaidSource(text);
  const outcome = useOutcome(source);
  return (
    <div className={classNames("always-dark flex flex-col overflow-hidden bg-window text-s", className)}>
      {!source && (
        <p className="m-auto p-6 text-center text-muted">
          No diagram source in {label || "this file"}. Select <code>diagram.mmd</code> in the explorer or ask
          the copilot for a Mermaid architecture diagram.
        </p>
      )}
      {source && !outcome && (
        <p className="m-auto flex items-center gap-2 text-muted">
          <Spinner /> Rendering diagram…
        </p>
      )}
      {outcome?.drawing && <Drawing drawing={outcome.drawing} />}
      {outcome?.failure && (
        <pre className="min-h-0 flex-1 overflow-auto p-4 font-mono text-danger text-xs">
          {`Mermaid render failed: ${outcome.failure}\n\n--- source ---\n${source}`}
        </pre>
      )}
    </div>
  );
}
