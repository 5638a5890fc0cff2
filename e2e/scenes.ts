import type { Page } from "puppeteer-core";
import type { Application } from "./application";
import { analyticsScenes } from "./scenes/analytics";
import { assistantScenes } from "./scenes/assistant";
import { calendarScenes } from "./scenes/calendar";
import { chatScenes } from "./scenes/chat";
import { chipsScenes } from "./scenes/chips";
import { copilotScenes } from "./scenes/copilot";
import { entranceScenes } from "./scenes/entrance";
import { fillingScenes } from "./scenes/filling";
import { jobsScenes } from "./scenes/jobs";
import { profilesScenes } from "./scenes/profiles";
import { projectsScenes } from "./scenes/projects";
import { settingsScenes } from "./scenes/settings";

/** For a scene that another width of the window moves or sets in motion: it brings the page to rest again. */
type Settle = () => Promise<void>;

/** Each entry brings the page to what its name says; they run in their order, in one window. */
export type Scenes = Record<
  string,
  (page: Page, owner: Application["sampleOwner"], application: Application) => Promise<void> | Promise<Settle>
>;

/**
 * Everything that can be seen in the sample workspace, room by room. The entrance leads into the workspace; every other
 * room begins there, in whatever view, and leaves no dialog open.
 */
export const rooms: Record<string, Scenes> = {
  entrance: entranceScenes,
  profiles: profilesScenes,
  jobs: jobsScenes,
  filling: fillingScenes,
  chips: chipsScenes,
  calendar: calendarScenes,
  chat: chatScenes,
  projects: projectsScenes,
  copilot: copilotScenes,
  assistant: assistantScenes,
  analytics: analyticsScenes,
  // Last, for it moves the navigation.
  settings: settingsScenes,
};
