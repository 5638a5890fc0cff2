/** What the settings are given: state to follow, with what can be done to it. */
import type { UpdateProgress } from "#bridge";
import type { AuthSession } from "#lib/records/session";
import type { AppearanceMode, ColorTheme, NavLayout } from "#lib/records/settings";
import type { Readable } from "#lib/store";

export interface SettingsInputs {
  session: Readable<AuthSession | null>;
  signOut(): void;
  look: Look;
  /** Answers with the zone as the server now has it. */
  saveTimeZone(zone: string): Promise<string>;
  updates: Updates;
}

export interface Look
  extends Readable<{ mode: AppearanceMode; colorTheme: ColorTheme; navLayout: NavLayout; zoom: number }> {
  setAppearanceMode(mode: AppearanceMode): void;
  setColorTheme(theme: ColorTheme): void;
  setNavLayout(layout: NavLayout): void;
  applyWindowZoomFactor(factor: number): void;
}

export interface AppUpdate {
  /** Nothing newer was found since the application started. */
  isUpToDate: boolean;
  updateStatus: "idle" | "checking" | "available" | "downloading" | "downloaded" | "error";
  /** The release that was offered last. */
  updateInfo: { version: string } | null;
  downloadProgress: UpdateProgress | null;
  updateError: string | null;
}

export interface Updates extends Readable<AppUpdate & { statusText: string }> {
  check(): void;
  download(): void;
  install(): void;
}
