/** The settings that follow the account to every device: what they are, and how they get to the server and back. */
import { withErrorText } from "../../lib/backend/errors";
import { requestJsonData } from "../../lib/backend/request";
import { isValidUserSettings } from "../../lib/backend/requests/account";
import { normalizeServerUrl } from "../../lib/backend/serverUrl";
import type {
  AnswerDisplaySettings,
  AppearanceMode,
  ColorTheme,
  UserSettings,
} from "../../lib/records/settings";
import { asText, isFiniteNumber } from "../../lib/values";

interface SettingsReply {
  ok: boolean;
  settings: unknown;
  error: unknown;
}

function callSettings(
  serverUrl: string,
  failure: string,
  patch?: Partial<UserSettings>,
): Promise<UserSettings> {
  return withErrorText(failure, async () => {
    const url = `${normalizeServerUrl(serverUrl)}/api/auth/settings`;
    const request = patch && { method: "PATCH", body: JSON.stringify(patch) };
    const { ok, settings, error } = await requestJsonData<SettingsReply>(url, request);
    if (ok !== true || !isValidUserSettings(settings)) throw new Error(asText(error) || failure);
    return settings;
  });
}

export function loadUserSettings(serverUrl: string): Promise<UserSettings> {
  return callSettings(serverUrl, "Could not load user settings.");
}

/** Answers with all settings as the server now has them. */
export function saveUserSettings(serverUrl: string, patch: Partial<UserSettings>): Promise<UserSettings> {
  return callSettings(serverUrl, "Could not save user settings.", patch);
}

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

export const MIN_WINDOW_ZOOM = 0.7;
export const MAX_WINDOW_ZOOM = 1.4;
export const DEFAULT_WINDOW_ZOOM = 0.8;

export function clampWindowZoomFactor(factor: number): number {
  if (!isFiniteNumber(factor)) return DEFAULT_WINDOW_ZOOM;
  return Math.min(MAX_WINDOW_ZOOM, Math.max(MIN_WINDOW_ZOOM, factor));
}

export function formatZoomPercent(factor: number): string {
  return `${Math.round(clampWindowZoomFactor(factor) * 100)}%`;
}

/** The answer overlay of somebody who never changed it. */
export const DEFAULT_ANSWER_DISPLAY: Readonly<AnswerDisplaySettings> = {
  enabled: false,
  draggable: false,
  opacity: 1,
  width: 960,
  minHeight: 300,
  bounds: null,
};
