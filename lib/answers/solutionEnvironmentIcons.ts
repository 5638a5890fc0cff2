import {
  detectSolutionEnvironment,
  type SolutionEnvironment,
  type SolutionOutline,
} from "./solutionEnvironment";

const tile = (color: string, radius = 3) =>
  `<rect x="1" y="1" width="22" height="22" rx="${radius}" fill="${color}"/>`;
const disc = (color: string, radius: number) => `<circle cx="12" cy="12" r="${radius}" fill="${color}"/>`;
const shape = (color: string, outline: string) =>
  `<path fill="${color}" fill-rule="evenodd" d="${outline}"/>`;
const line = (color: string, width: number, course: string) =>
  `<path fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" d="${course}"/>`;
const box = (color: string, x: number, y: number) =>
  `<rect x="${x}" y="${y}" width="7" height="5" rx="1" fill="${color}"/>`;

const SNAKE =
  "M11 2h2a4 4 0 0 1 4 4v3a2.5 2.5 0 0 1-2.5 2.5h-5A3.5 3.5 0 0 0 6 15v2a4 4 0 0 1-4-4v-2a4 4 0 0 1 4-4h6v-.8H7V6a4 4 0 0 1 4-4zM9.5 3.6a.9.9 0 1 0 .01 0z";
const HEXAGON_RING = "M12 1.5l9.1 5.25v10.5L12 22.5l-9.1-5.25V6.75zM12 6l-5.2 3v6l5.2 3 5.2-3V9z";
const LETTER_S = "M19.5 12.2c-1.2-1.7-4.7-1.4-4.7.8 0 2.8 5 1.5 5 4.4 0 2.3-3.9 2.7-5.3.6";

/** On a square of 24. The colours are those by which each is known, the same in every theme. */
const DRAWINGS: Readonly<Record<SolutionEnvironment, string>> = {
  python: `${shape("#3776AB", SNAKE)}<g transform="rotate(180 12 12)">${shape("#FFD43B", SNAKE)}</g>`,
  javascript: tile("#F7DF1E") + line("#000", 1.7, `M11.3 11.3v5.7c0 2.7-3 2.9-4 1.2${LETTER_S}`),
  typescript: tile("#3178C6") + line("#fff", 1.7, `M6 11.3h6M9 11.3v8${LETTER_S}`),
  java:
    line("#5382A1", 1.6, "M12.5 2c1 2.5-3.5 3.5-2.5 7.5M15 5c-2 1.5-1 2.5-1.7 4.5") +
    line("#ED8B00", 1.7, "M5 12h12v2a5 5 0 0 1-5 5h-2a5 5 0 0 1-5-5zM17 13h1a2 2 0 0 1 0 4h-2M4 22h15"),
  go: shape("#00ADD8", "M1 7h8l-3.5 8zM23 7h-8l3.5 8zM12 6l5 12H7z"),
  rust: disc("#662C1A", 11) + disc("#DEA584", 8) + shape("#662C1A", "M12 6.5l4.7 8.5H7.3z"),
  ruby: shape("#CC342D", HEXAGON_RING),
  dotnet: tile("#512BD4") + line("#fff", 2, "M6.5 17V7.5L12 14l5.5-6.5V17"),
  nodejs: shape("#339933", HEXAGON_RING),
  springboot: disc("#6DB33F", 10) + shape("#fff", "M12 6a4.2 4.2 0 0 1 2 7.9V18h-4v-4.1A4.2 4.2 0 0 1 12 6z"),
  "system-design": [
    tile("#1a3a52", 4),
    line("#cccccc", 1.2, "M7 9.5V12h10V9.5M12 12v2.5"),
    box("#75beff", 3.5, 4.5),
    box("#75beff", 13.5, 4.5),
    box("#4ec9b0", 8.5, 14.5),
  ].join(""),
  generic: line(
    "#858585",
    1.75,
    "M14 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V8zM14 2v6h6M10 12.5 8 15l2 2.5M14 12.5l2 2.5-2 2.5",
  ),
};

function solutionEnvironmentIconSvg(environment: SolutionEnvironment, active: boolean): string {
  const [size, opacity] = active ? [22, 1] : [20, 0.92];
  return `<svg width="${size}" height="${size}" viewBox="0 0 24 24" opacity="${opacity}" aria-hidden="true">${DRAWINGS[environment]}</svg>`;
}

/** Markup of our own: nothing of the solution is in it. */
export function solutionEnvironmentIconHtml(solution: SolutionOutline, active: boolean): string {
  return solutionEnvironmentIconSvg(detectSolutionEnvironment(solution), active);
}
