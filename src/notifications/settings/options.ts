import type { AppearanceMode, ColorTheme } from "#lib/records/settings";

export const APPEARANCE_MODE_OPTIONS: readonly { id: AppearanceMode; label: string; helper: string }[] = [
  { id: "dark", label: "Dark", helper: "Focused contrast with cinematic glow." },
  { id: "light", label: "Light", helper: "Paper-like look with soft shadows." },
  { id: "system", label: "System", helper: "Follows your device preference." },
];

/** `sample` is the gradient of the theme's swatch. */
export const COLOR_THEME_OPTIONS: readonly { id: ColorTheme; label: string; sample: string }[] = [
  { id: "win11", label: "Win 11", sample: "linear-gradient(135deg, #7dd3fc, #3b82f6, #4f46e5)" },
  { id: "cyan", label: "Sea", sample: "linear-gradient(135deg, #22d3ee, #14b8a6)" },
  { id: "violet", label: "Orchid", sample: "linear-gradient(135deg, #a78bfa, #9333ea)" },
  { id: "rose", label: "Blossom", sample: "linear-gradient(135deg, #fb7185, #dc2626)" },
  { id: "green", label: "Grass", sample: "linear-gradient(135deg, #34d399, #14b8a6)" },
  { id: "amber", label: "Sand", sample: "linear-gradient(135deg, #fbbf24, #f97316)" },
];
