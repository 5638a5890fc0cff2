/** Colours that follow from what a chip, badge or column says, tuned to the theme around them. */
import { canonicalSegment, type EngineeringSegment } from "#lib/jobs/posting/catalogue";

export interface ChipColors {
  borderColor: string;
  background: string;
  color: string;
}

export const TAG_COLORS = [
  "#38bdf8",
  "#f59e0b",
  "#10b981",
  "#fb7185",
  "#a78bfa",
  "#f97316",
  "#14b8a6",
  "#eab308",
] as const;

const SEGMENT_COLOR = "#a78bfa";
const REQUIREMENT_COLOR = "#fbbf24";

export function mix(color: string, percent: number, into: string): string {
  return `color-mix(in oklab, ${color} ${percent}%, ${into})`;
}

/** A text in a colour of its own, toned towards the theme's, and as light or dark as reads well on its panels. */
export function tintedText(color: string, percent: number): string {
  return `oklch(from ${mix(color, percent, "var(--text)")} clamp(var(--darkest-text), l, var(--lightest-text)) c h)`;
}

export const SEGMENT_HEADER_LABEL_STYLE = { color: tintedText(SEGMENT_COLOR, 72) };
export const REQUIREMENTS_HEADER_LABEL_STYLE = { color: tintedText(REQUIREMENT_COLOR, 72) };

export const REQUIREMENT_CHIP_STYLE: ChipColors = {
  borderColor: mix(REQUIREMENT_COLOR, 40, "var(--edge)"),
  background: mix(REQUIREMENT_COLOR, 14, "transparent"),
  color: tintedText(REQUIREMENT_COLOR, 82),
};

const segmentColors: Record<EngineeringSegment, string> = {
  "Full Stack": "#818cf8",
  Frontend: "#38bdf8",
  Backend: "#34d399",
  DevOps: "#fb923c",
  "Machine Learning": "#c084fc",
  "Applied AI": "#e879f9",
  Salesforce: "#0891b2",
  Management: "#fbbf24",
  "Data Engineering": "#2dd4bf",
  Mobile: "#f472b6",
  "QA / Testing": "#a3e635",
  Security: "#f87171",
  Other: "#94a3b8",
};

export function segmentChipStyle(segment: string): ChipColors {
  const color = segmentColors[canonicalSegment(segment) ?? "Other"];
  return {
    borderColor: mix(color, 42, "var(--edge)"),
    background: mix(color, 15, "transparent"),
    color: tintedText(color, 80),
  };
}

function hashOf(characters: Iterable<string>): number {
  let hash = 0;
  for (const character of characters) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}

const tagHash = (text: string) => hashOf(text.trim().toLowerCase());

export function tagColor(text: string): string {
  return TAG_COLORS[tagHash(text) % TAG_COLORS.length]!;
}

export function tagChipStyle(text: string): ChipColors {
  const color = tagColor(text);
  return {
    borderColor: mix(color, 52, "var(--edge)"),
    background: mix(color, 24, "var(--surface)"),
    color: "var(--text)",
  };
}

/** The background behind the initial that stands in for a missing logo. */
export function companyInitialColor(name: string): string {
  const key = name.trim().toLowerCase();
  return key ? `hsl(${hashOf(key.split("")) % 360} 46% 40%)` : "hsl(215 16% 46%)";
}
