/** The settings that follow the account to every device: what they are, and how they get to the server and back. */
import { withErrorText } from "../../lib/backend/errors";
import { requestJsonData } from "../../lib/backend/request";
import { isValidUserSettings } from "../../lib/backend/requests/account";
import { normalizeServerUrl } from "../../lib/backend/serverUrl";
import type { AnswerDisplaySettings, UserSettings } from "../../lib/records/settings";
import { asText } from "../../lib/values";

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

/** The answer overlay of somebody who never changed it. */
export const DEFAULT_ANSWER_DISPLAY: Readonly<AnswerDisplaySettings> = {
  enabled: false,
  draggable: false,
  opacity: 1,
  width: 960,
  minHeight: 300,
  bounds: null,
};
