/** Draws a diagram in a page. Mermaid is large, so each page hands in its own way to load it late. */
import type mermaid from "mermaid";
import { safeDrawing } from "./safeMarkup";

export type DiagramRenderer = Pick<typeof mermaid, "initialize" | "render">;

let initialized: DiagramRenderer | null = null;

function initMermaidOnce(renderer: DiagramRenderer): void {
  if (initialized === renderer) return;
  initialized = renderer;
  renderer.initialize({
    startOnLoad: false,
    theme: "dark",
    securityLevel: "strict",
    fontFamily: '"Segoe UI", system-ui, sans-serif',
  });
}

/** Fails with the renderer's reason when the text is no diagram. */
export async function renderDiagram(renderer: DiagramRenderer, id: string, source: string) {
  initMermaidOnce(renderer);
  const { svg } = await renderer.render(id, source);
  const drawing = safeDrawing(svg).querySelector("svg");
  if (!drawing) throw new Error("Could not render diagram");
  return drawing;
}

/** Shadows and strokes reach a little beyond what is measured. */
const MARGIN = 6;

/** Gives a drawing that stands in the page its natural size, so that what holds it scrolls over it. */
export function fitMermaidSvg(svg: SVGSVGElement): void {
  const measured = svg.getBBox();
  // Out of sight nothing is measured; then the renderer's own figures hold.
  const box = measured.width > 0 && measured.height > 0 ? measured : svg.viewBox.baseVal;
  const [width, height] = [box.width, box.height].map((length) => Math.ceil(length) + 2 * MARGIN);
  svg.removeAttribute("preserveAspectRatio");
  svg.setAttribute("viewBox", `${box.x - MARGIN} ${box.y - MARGIN} ${width} ${height}`);
  svg.setAttribute("width", String(width));
  svg.setAttribute("height", String(height));
  Object.assign(svg.style, {
    display: "block",
    maxWidth: "none",
    width: `${width}px`,
    height: `${height}px`,
  });
}
