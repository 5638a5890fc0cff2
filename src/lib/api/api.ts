import type { InterviewApi } from "./interviews";
import type { ProfileApi, ProfileShareApi } from "./profiles";
import type { AccountSettingsApi, SettingsApi } from "./settings";

/** All that the window can ask the server: one table for each resource. */
export interface Api extends InterviewApi, ProfileApi, ProfileShareApi, SettingsApi, AccountSettingsApi {}
