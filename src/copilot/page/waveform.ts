/** A lane's loudness over the last while, drawn straight onto a canvas: levels change too often for React. */
import type { CaptionSpeaker } from "#bridge";

const WAVEFORM_TICK_MS = 68;
const WAVEFORM_SMOOTHING = 0.82;
const WAVEFORM_INTRO_MS = 460;
const WAVEFORM_SILENCE_FLOOR = 0.045;
/** A silent line stays as it is, unless the theme or the window's width changes. */
const SILENT_REDRAW_MS = 1000;
const LANE_COLORS = { interviewer: "rgba(125,211,252,0.68)", candidate: "rgba(110,231,183,0.68)" };

const clamp01 = (value: number) => Math.min(1, Math.max(0, value));

const waveformHistoryLength = (width: number) => Math.max(180, Math.floor(1.6 * width));

/** The history with one more level, newest last, and as long as a strip of that width needs it. */
export function advanceHistory(history: readonly number[], rawLevel: number, width: number): number[] {
  const length = waveformHistoryLength(width);
  const level = WAVEFORM_SMOOTHING * (history.at(-1) ?? 0) + (1 - WAVEFORM_SMOOTHING) * rawLevel;
  return [...Array<number>(Math.max(0, length - history.length)).fill(0), ...history, level].slice(-length);
}

/** How far each column's bar reaches from the middle. The newest level is at the right edge. */
export function barHeights(history: readonly number[], width: number, height: number): number[] {
  if (history.length === 0) return [];
  const columns = Math.max(1, Math.floor(width));
  const tallest = Math.max(6, (height / 2 - Math.max(10, 0.24 * height)) * 0.58);
  const span = Math.min(history.length - 1, Math.max(1, Math.floor(0.92 * columns)));
  const levelAt = (index: number) => clamp01(history[Math.min(index, history.length - 1)]!);

  return Array.from({ length: columns }, (_, column) => {
    const position = history.length - 1 - span + (columns === 1 ? 1 : column / (columns - 1)) * span;
    const index = Math.floor(position);
    const level = levelAt(index) + (levelAt(index + 1) - levelAt(index)) * (position - index);
    const loudness = Math.max(0, level - WAVEFORM_SILENCE_FLOOR) / (1 - WAVEFORM_SILENCE_FLOOR);
    const ripple =
      loudness < 0.08 ? 1 : 1 + 0.03 * Math.sin(1.37 * position) + 0.02 * Math.cos(0.61 * position);
    return clamp01(loudness * ripple) ** 0.92 * tallest;
  });
}

function drawBaseline(
  drawing: CanvasRenderingContext2D,
  width: number,
  height: number,
  opened: number,
): void {
  const { color } = getComputedStyle(drawing.canvas);
  const eased = 1 - (1 - opened) ** 3;
  const thickness = 0.6 + 0.9 * (1 - eased);
  drawing.save();
  drawing.globalAlpha = 0.65;
  drawing.fillStyle = color;
  drawing.shadowColor = color;
  drawing.shadowBlur = 12 * (1 - eased);
  drawing.fillRect((width * (1 - eased)) / 2, (height - thickness) / 2, width * eased, thickness);
  drawing.restore();
}

/** Draws until what it returns is called. `level` is null while nothing is captured. */
export function drawLaneWaveforms(
  canvas: HTMLCanvasElement,
  speaker: CaptionSpeaker,
  level: () => number | null,
): () => void {
  const drawing = canvas.getContext("2d");
  const startedAt = performance.now();
  let size = { width: 0, height: 0 };
  let history: number[] = [];
  let advancedAt = 0;
  let isFlat = false;

  function draw(opened: number): void {
    const { width, height } = size;
    if (!drawing || !width || !height) return;
    const ratio = window.devicePixelRatio || 1;
    const pixels = { width: Math.floor(width * ratio), height: Math.floor(height * ratio) };
    if (canvas.width !== pixels.width || canvas.height !== pixels.height) Object.assign(canvas, pixels);
    drawing.setTransform(ratio, 0, 0, ratio, 0, 0);
    drawing.clearRect(0, 0, width, height);
    drawBaseline(drawing, width, height, opened);
    drawing.fillStyle = LANE_COLORS[speaker];
    isFlat = true;
    barHeights(history, width, height).forEach((reach, column) => {
      if (reach < 0.4) return;
      drawing.fillRect(column, height / 2 - reach, 1, 2 * reach);
      isFlat = false;
    });
  }

  function onFrame(now: number): void {
    const opened = clamp01((now - startedAt) / WAVEFORM_INTRO_MS);
    if (now - advancedAt > WAVEFORM_TICK_MS) {
      advancedAt = now;
      const rawLevel = level();
      history = rawLevel === null ? [] : advanceHistory(history, rawLevel, size.width);
    }
    draw(opened);
    if (opened < 1) askForFrame();
    else timer = setTimeout(goOn, advancedAt + WAVEFORM_TICK_MS - performance.now());
  }

  /** Each frame costs the whole window something, so none is asked for that would bring nothing new. */
  function goOn(): void {
    const isSilent = isFlat && (level() ?? 0) <= WAVEFORM_SILENCE_FLOOR;
    if (isSilent && performance.now() - advancedAt < SILENT_REDRAW_MS) {
      timer = setTimeout(goOn, WAVEFORM_TICK_MS);
    } else {
      askForFrame();
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  const askForFrame = () => {
    frame = requestAnimationFrame(onFrame);
  };
  askForFrame();
  const observer = new ResizeObserver(([entry]) => {
    if (entry) size = entry.contentRect;
  });
  observer.observe(canvas);
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
    observer.disconnect();
  };
}
