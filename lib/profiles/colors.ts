/** The colours offered for a profile; a new one starts with the first. */
export const PROFILE_COLOR_SWATCHES = [
  "#22c55e",
  "#06b6d4",
  "#f59e0b",
  "#ef4444",
  "#8b5cf6",
  "#14b8a6",
  "#f97316",
  "#3b82f6",
] as const;

/** Shown for a profile without a valid colour. */
export const DEFAULT_PROFILE_COLOR = "#06b6d4";

/** The class of a name drawn in its profile's colour; goes with `profileAccentStyle`. */
export const PROFILE_NAME_TINTED_CLASS = "profile-name-tinted";

type MaybeColor = string | null | undefined;
type StyleVariables = { [name: `--${string}`]: string };

export function normalizeProfileColor(color: MaybeColor): string {
  const trimmed = (color ?? "").trim();
  return /^#(?:[0-9a-f]{3}|[0-9a-f]{6})$/i.test(trimmed) ? trimmed : DEFAULT_PROFILE_COLOR;
}

export function profileColorHash(text: string): number {
  let hash = 0;
  for (let position = 0; position < text.length; position++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(position)) | 0;
  }
  return Math.abs(hash);
}

/** The colour of a profile that was given none; always the same for the same profile. */
export function profileColorFor(id: string, name: string): string {
  return PROFILE_COLOR_SWATCHES[profileColorHash(`${id}:${name}`) % PROFILE_COLOR_SWATCHES.length]!;
}

/** It tells profiles apart, also where a person has chosen all other colours. */
export function profileBackgroundStyle(color: MaybeColor) {
  return { backgroundColor: normalizeProfileColor(color), forcedColorAdjust: "none" } as const;
}

/** A tile in the profile's colour, and letters that can be read on it, be it white or black. */
export function profileTileStyle(color: MaybeColor) {
  const ground = profileBackgroundStyle(color);
  return { ...ground, color: `oklch(from ${ground.backgroundColor} clamp(0.13, (0.57 - l) * 1000, 1) 0 0)` };
}

export function profileAccentStyle(color: MaybeColor): StyleVariables {
  return { "--profile-accent": normalizeProfileColor(color) };
}

export function profileChipStyle(color: MaybeColor) {
  const mix = `color-mix(in oklab, ${normalizeProfileColor(color)}`;
  return {
    borderColor: `${mix} 46%, var(--edge))`,
    background: `${mix} 16%, transparent)`,
    color: `oklch(from ${mix} 74%, var(--text)) clamp(var(--darkest-text), l, var(--lightest-text)) c h)`,
  };
}

/** A calendar hold's block; the two digits after the colour are its opacity. */
export function calendarHoldStripeStyle(
  color: MaybeColor,
): StyleVariables & { background: string; borderColor?: string } {
  const stripe = (color ?? "").trim();
  if (!stripe) return { background: "color-mix(in oklab, var(--accent) 14%, var(--panel))" };
  return {
    "--reservation-stripe-color": stripe,
    background: `${stripe}22`,
    borderColor: `${stripe}88`,
  };
}
