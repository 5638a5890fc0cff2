import type { Point, Rectangle } from "electron";
import type { PickerLayout, PickerPeerState } from "./pickerMembers";

/**
 * The script of a picker page: the frozen desktop under a veil, and the rectangle that the user draws on it. All
 * windows of a pick show one selection, in coordinates of the whole desktop; each draws the part that it covers.
 */

const SMALLEST_SIDE = 16;

const layout: PickerLayout = JSON.parse(document.body.dataset.layout ?? "");
const { layers, viewport } = layout;
const picker = window.__regionSelect;
const canvas = document.querySelector("canvas")!;
const paper = canvas.getContext("2d")!;
const dock = document.getElementById("dock")!;
const colors = getComputedStyle(document.documentElement);
const color = (name: string) => colors.getPropertyValue(`--${name}`);

const screenshots = new Map<Rectangle, HTMLImageElement>();
let hasDrawn = false;
let selection: PickerPeerState = { down: false, hasSel: false, x0: 0, y0: 0, x1: 0, y1: 0 };

function selectedArea(): Rectangle {
  const { x0, y0, x1, y1 } = selection;
  return { x: Math.min(x0, x1), y: Math.min(y0, y1), width: Math.abs(x1 - x0), height: Math.abs(y1 - y0) };
}

function drawScreenshots(): void {
  for (const [{ x, y, width, height }, image] of screenshots) paper.drawImage(image, x, y, width, height);
}

/** An L at each corner, along the edges. */
function drawBrackets({ x, y, width, height }: Rectangle): void {
  for (const [cornerX, inwardX] of [
    [x, 18],
    [x + width, -18],
  ] as const) {
    for (const [cornerY, inwardY] of [
      [y, 18],
      [y + height, -18],
    ] as const) {
      paper.beginPath();
      paper.moveTo(cornerX + inwardX, cornerY);
      paper.lineTo(cornerX, cornerY);
      paper.lineTo(cornerX, cornerY + inwardY);
      paper.stroke();
    }
  }
}

/** The size, above the rectangle as long as the window has room there. */
function drawSize({ x, y, width, height }: Rectangle): void {
  const text = `${Math.round(width)} × ${Math.round(height)} (desktop DIP)`;
  paper.font = '600 13px "Sora", "Space Grotesk", system-ui, sans-serif';
  const boxWidth = paper.measureText(text).width + 22;
  const left = viewport.ox + Math.max(0, Math.min(x - viewport.ox, canvas.width - boxWidth - 6));
  const top = viewport.oy + Math.max(6, y - viewport.oy - 32);
  paper.fillStyle = color("window");
  paper.beginPath();
  paper.roundRect(left, top, boxWidth, 26, 8);
  paper.fill();
  paper.fillStyle = color("text");
  paper.textBaseline = "middle";
  paper.fillText(text, left + 11, top + 14);
}

function draw(): void {
  const { ox, oy } = viewport;
  const view = [ox, oy, canvas.width, canvas.height] as const;
  paper.setTransform(1, 0, 0, 1, -ox, -oy);
  paper.fillStyle = color("base");
  paper.fillRect(...view);
  drawScreenshots();
  paper.fillStyle = color("veil");
  paper.fillRect(...view);

  const area = selectedArea();
  if ((!selection.down && !selection.hasSel) || area.width < 2 || area.height < 2) return;
  const frame = [area.x, area.y, area.width, area.height] as const;
  paper.save();
  paper.beginPath();
  paper.rect(...frame);
  paper.clip();
  paper.clearRect(...frame);
  drawScreenshots();
  paper.restore();
  paper.strokeStyle = color("accent");
  paper.lineWidth = 2;
  paper.setLineDash([8, 6]);
  paper.strokeRect(...frame);
  paper.setLineDash([]);
  drawBrackets(area);
  drawSize(area);
}

function fitCanvas(): void {
  canvas.width = window.innerWidth;
  canvas.height = window.innerHeight;
  draw();
}

function show(next: PickerPeerState): void {
  hasDrawn = true;
  selection = next;
  dock.hidden = !selection.hasSel;
  draw();
}

function change(changes: Partial<PickerPeerState>): void {
  show({ ...selection, ...changes });
  picker.publishPickerState(selection);
}

const pointOf = ({ clientX, clientY }: MouseEvent): Point => ({
  x: viewport.ox + Math.trunc(clientX),
  y: viewport.oy + Math.trunc(clientY),
});

function takeDisplay({ x, y, width, height }: Rectangle): void {
  change({ down: false, hasSel: true, x0: x, y0: y, x1: x + width, y1: y + height });
}

function confirm(): void {
  const { ox: x, oy: y, width, height } = viewport;
  // Whoever has no pointer takes the whole display; a drag that was too small takes nothing.
  if (!hasDrawn) takeDisplay({ x, y, width, height });
  if (!selection.hasSel) return;
  const { anchorMinX, anchorMinY, unionW, unionH } = layout;
  picker.confirm({
    ...selectedArea(),
    referenceWidth: unionW,
    referenceHeight: unionH,
    anchorMinX,
    anchorMinY,
  });
}

canvas.addEventListener("pointerdown", (event) => {
  if (!event.isPrimary && event.button !== 0) return;
  // Moves beyond the window's edge arrive here too.
  canvas.setPointerCapture(event.pointerId);
  const { x, y } = pointOf(event);
  change({ down: true, hasSel: false, x0: x, y0: y, x1: x, y1: y });
});

canvas.addEventListener("pointermove", (event) => {
  if (!selection.down) return;
  const { x, y } = pointOf(event);
  change({ x1: x, y1: y });
});

canvas.addEventListener("pointerup", (event) => {
  if (!selection.down) return;
  const { x, y } = pointOf(event);
  const [width, height] = [Math.abs(x - selection.x0), Math.abs(y - selection.y0)];
  change({ down: false, hasSel: Math.min(width, height) >= SMALLEST_SIDE, x1: x, y1: y });
});

canvas.addEventListener("pointercancel", () => change({ down: false, hasSel: false }));

canvas.addEventListener("dblclick", (event) => {
  if (!layout.picksDisplays) return;
  const point = pointOf(event);
  const display = layers.findLast(
    ({ x, y, width, height }) =>
      point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height,
  );
  if (display) takeDisplay(display);
});

window.addEventListener("keydown", (event) => {
  if (event.key === "Escape") picker.cancel();
  // A button that has the focus answers these keys itself.
  else if ((event.key === "Enter" || event.key === " ") && !(event.target instanceof HTMLButtonElement)) {
    confirm();
  }
});

document.getElementById("chrome")!.hidden = !layout.showChrome;
document.getElementById("cancel")!.addEventListener("click", () => picker.cancel());
document.getElementById("confirm")!.addEventListener("click", confirm);
picker.subscribePickerState(show);
window.addEventListener("resize", fitCanvas);
fitCanvas();

window.showScreenshot = async (layer, address) => {
  const image = new Image();
  try {
    // Not decode(): that waits for a frame, and a window that is not shown yet may get none.
    await new Promise((onload, onerror) => Object.assign(image, { onload, onerror, src: address }));
    screenshots.set(layers[layer]!, image);
  } catch {
    // The display stays on the plain ground, and can be selected all the same.
  }
  fitCanvas();
};
