/** Colours that follow from what a chip, badge or column says, tuned to the theme around them. */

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

function mix(color: string, percent: number, into: string): string {
  return `color-mix(in oklab, ${color} ${percent}%, ${into})`;
}

export const SEGMENT_HEADER_LABEL_STYLE = { color: mix(SEGMENT_COLOR, 72, "var(--text)") };
export const REQUIREMENTS_HEADER_LABEL_STYLE = { color: mix(REQUIREMENT_COLOR, 72, "var(--text)") };

export const REQUIREMENT_CHIP_STYLE: ChipColors = {
  borderColor: mix(REQUIREMENT_COLOR, 40, "var(--edge)"),
  background: mix(REQUIREMENT_COLOR, 14, "transparent"),
  color: mix(REQUIREMENT_COLOR, 82, "var(--text)"),
};

function hashOf(characters: Iterable<string>): number {
  let hash = 0;
  for (const character of characters) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}

export function tagColor(text: string): string {
  return TAG_COLORS[hashOf(text.trim().toLowerCase()) % TAG_COLORS.length];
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
