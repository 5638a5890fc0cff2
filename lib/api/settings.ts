import type { UserSettings } from "../records/settings";
import type { Based } from "./kinds";

/** As some window once stored it: each field is checked by whoever takes it over. */
export type AppStateSnapshot = Record<string, unknown>;

/** How somebody works in one workspace, and the settings that follow their account everywhere. */
export interface SettingsApi {
  "GET /api/app-state/settings": {
    query: { includePrompts?: 1; includePromptBodies?: 0 };
    reply: { state: AppStateSnapshot };
  };
  "PUT /api/app-state": {
    query: { response?: "minimal" };
    body: { state: object } & Based<{ state: object }>;
  };
}

export interface AccountSettingsApi {
  "GET /api/auth/settings": { reply: { ok: true; settings: UserSettings } };
  "PATCH /api/auth/settings": {
    body: Partial<UserSettings> & Based<Partial<UserSettings>>;
    reply: { ok: true; settings: UserSettings };
  };
}
