import { failureText } from "#bridge/main";
import { DIAGRAM_ZOOMS, extractMermaidSource, zoomLabel } from "#lib/answers/diagrams";
import { type DiagramRenderer, fitMermaidSvg, renderDiagram } from "#lib/answers/drawDiagram";
import { button, div, element, fill, span } from "../dom";
import { engageToolRail } from "../modes";

/** What lets a script run under the page's content policy; it can be read only while the page's own script starts. */
const nonce = document.currentScript?.nonce;

let renderer: Promise<DiagramRenderer> | undefined;
let renderCounter = 0;
/** A zoom holds until the diagram's text changes. */
const zooms = new Map<string, { source: string; zoom: number }>();

/** From the application's own file, when the first diagram is shown. */
function loadRenderer(): Promise<DiagramRenderer> {
  renderer ??= new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement("script"), {
      nonce,
      src: document.documentElement.dataset.diagramRenderer,
      onload: () => resolve((window as unknown as { mermaid: DiagramRenderer }).mermaid),
      onerror: () => reject(new Error("Mermaid library unavailable")),
    });
    document.head.append(script);
  });
  return renderer;
}

async function draw(stage: HTMLElement, source: string): Promise<void> {
  try {
    renderCounter += 1;
    const id = `cw-mmd-${Date.now()}-${renderCounter}`;
    const drawing = await renderDiagram(await loadRenderer(), id, source);
    fill(stage, drawing);
    fitMermaidSvg(drawing);
  } catch (error) {
    fill(stage, element("pre", "diagram-error", failureText(error, "Could not render diagram")));
  }
}

export function renderMermaidPreview(text: string, zoomKey: string): HTMLElement {
  const source = extractMermaidSource(text);
  if (!source) return div("code-hint", "Empty diagram");
  const toolbar = div("diagram-toolbar");
  const stage = div("diagram-stage", span("muted", "Rendering diagram…"));

  function setZoom(zoom: number): void {
    zooms.set(zoomKey, { source, zoom });
    stage.style.zoom = String(zoom);
    const zoomButton = (factor: number) => {
      const onClick = () => {
        engageToolRail();
        setZoom(factor);
      };
      return button("pill", { isOn: factor === zoom, onClick }, zoomLabel(factor));
    };
    fill(toolbar, span("muted clipped", "Scroll to pan"), ...DIAGRAM_ZOOMS.map(zoomButton));
  }

  const known = zooms.get(zoomKey);
  setZoom(known?.source === source ? known.zoom : 1);
  void draw(stage, source);
  return div("diagram", toolbar, div("diagram-viewport", stage));
}
