export interface WindowBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface AnswerDisplaySettings {
  enabled: boolean;
  draggable: boolean;
  opacity: number;
  width: number;
  minHeight: number;
  bounds: WindowBounds | null;
}

export type NavLayout = "top" | "left";
export type AppearanceMode = "dark" | "light" | "system";
export const COLOR_THEMES = ["win11", "cyan", "violet", "rose", "green", "amber"] as const;
export type ColorTheme = (typeof COLOR_THEMES)[number];

/** The user's settings as the server keeps them; only the first three are required. */
export interface UserSettings {
  navLayout: NavLayout;
  navCollapsed: boolean;
  windowZoomFactor: number;
  appearanceMode?: AppearanceMode;
  colorTheme?: ColorTheme;
  calendarTimezone?: string;
  copilotAnswerDisplay?: Partial<AnswerDisplaySettings>;
}

export const WORKSPACE_VIEWS = [
  "profiles",
  "jobs",
  "interviews",
  "analytics",
  "copilot",
  "projects",
  "chat",
] as const;
export type WorkspaceView = (typeof WORKSPACE_VIEWS)[number];
