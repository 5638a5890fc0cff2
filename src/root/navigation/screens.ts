/*
 * Ties each view to the component that draws it and, for some, to the store behind its mark. The
 * imports run inside `load`, so a view's module is not requested from here until `load` is called.
 * The record type demands an entry for every `WorkspaceView`.
 */
import type { ComponentType } from "react";
import type { WorkspaceView } from "#lib/records/settings";
import type { Readable } from "#lib/store";
import { chatBadge } from "../chat/chat";
import { copilotBadge } from "../copilot/badge";
import { tailoringBadge } from "../tailoring/tailoringState";
import type { ViewBadge } from "./views";

export interface Screen {
  /** Fetches what draws the view, when it is first shown. */
  load(): Promise<ComponentType>;
  /**
   * A store rather than a value, so the mark can change while the navigation stays mounted. Null
   * in it means no mark for now.
   */
  badge?: Readable<ViewBadge | null>;
}

/** Apart from the table of views, which the views' own operations read. */
export const screens: Record<WorkspaceView, Screen> = {
  profiles: { load: async () => (await import("../profiles/ProfilesView")).ProfilesView },
  jobs: { load: async () => (await import("../jobs/JobsView")).JobsView, badge: tailoringBadge },
  projects: { load: async () => (await import("../projects/ProjectsView")).ProjectsView },
  chat: { load: async () => (await import("../chat/ChatView")).ChatView, badge: chatBadge },
  copilot: { load: async () => (await import("../copilot/CopilotView")).CopilotView, badge: copilotBadge },
  analytics: { load: async () => (await import("../analytics/AnalyticsView")).AnalyticsView },
  interviews: { load: async () => (await import("../interviews/InterviewsView")).InterviewsView },
};
