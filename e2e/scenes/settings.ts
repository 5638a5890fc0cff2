import type { Scenes } from "../scenes";
import { press } from "../user";

export const settingsScenes: Scenes = {
  async settings(page) {
    await press(page, "Open profile for Mara Lindqvist");
  },
  "settings-account": (page) => press(page, "Account"),
  "settings-service": (page) => press(page, "Service"),
  async "workspace-top-bar"(page) {
    await press(page, "General");
    await page.locator("::-p-text(Top Bar)").click();
    await press(page, "Close");
  },
};
