import type { InterviewApi } from "./interviews";
import type { ProfileApi, ProfileShareApi } from "./profiles";

/** All that the window can ask the server: one table for each resource. */
export interface Api extends InterviewApi, ProfileApi, ProfileShareApi {}
