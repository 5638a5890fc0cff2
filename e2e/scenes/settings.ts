/*
 * Opens the notifications, then the settings and their sections. Each scene starts where the last
 * one stopped.
 */
import type { Scenes } from "../scenes";
import { press } from "../user";

export const settingsScenes: Scenes = {
  inbox: (page) => page.locator('button[aria-label^="Notifications"]').click(),
  async settings(page) {
    // The notifications are still open from the scene before.
    await page.keyboard.press("Escape");
    await press(page, "Open profile for Mara Lindqvist");
  },
  "settings-look": (page) => page.locator("::-p-text(Interface Language)").hover(),
  "settings-account": (page) => press(page, "Account"),
  "settings-service": (page) => press(page, "Service"),
  // Ends with the settings closed, so the workspace itself is pictured.
  async "workspace-top-bar"(page) {
    await press(page, "General");
    await page.locator("::-p-text(Top Bar)").click();
    await press(page, "Close");
  },
};
