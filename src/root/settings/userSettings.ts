/** The settings that follow the account to every device: what they are, and how they get to the server and back. */

import { callServer, type Reply } from "#client/backend/callServer";
import { isValidUserSettings } from "#client/backend/signIn";
import type { Based } from "#lib/api/kinds";
import { withErrorText } from "#lib/backend/errors";
import type { AnswerDisplaySettings, UserSettings } from "#lib/records/settings";

async function readSettings(
  failure: string,
  ask: () => Promise<Reply<"GET /api/auth/settings">>,
): Promise<UserSettings> {
  return withErrorText(failure, async () => {
    const { ok, settings } = await ask();
    if (ok !== true || !isValidUserSettings(settings)) throw new Error(failure);
    return settings;
  });
}

export const loadUserSettings = (serverUrl: string): Promise<UserSettings> =>
  readSettings("Could not load user settings.", () => callServer({ serverUrl }, "GET /api/auth/settings"));

/** Answers with all settings as the server now has them. */
export const saveUserSettings = (
  serverUrl: string,
  patch: Partial<UserSettings> & Based<Partial<UserSettings>>,
): Promise<UserSettings> =>
  readSettings("Could not save user settings.", () =>
    callServer({ serverUrl }, "PATCH /api/auth/settings", { body: patch }),
  );

/** The answer overlay of somebody who never changed it. */
export const DEFAULT_ANSWER_DISPLAY: Readonly<AnswerDisplaySettings> = {
  enabled: false,
  draggable: false,
  opacity: 1,
  width: 960,
  minHeight: 300,
  bounds: null,
};
