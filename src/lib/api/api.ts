import type { InterviewApi } from "./interviews";

/** All that the window can ask the server: one table for each resource. */
export interface Api extends InterviewApi {}
