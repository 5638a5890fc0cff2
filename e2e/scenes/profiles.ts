/*
 * Opens the first profile on the page, then two of its sections, which the later scenes can reach
 * because that profile stays open.
 */
import type { Scenes } from "../scenes";
import { openView, press, see } from "../user";

export const profilesScenes: Scenes = {
  async profile(page) {
    await openView(page, "Profiles");
    await page.locator("main [data-profile]").click();
    await see(page, "Skills & focus");
  },
  "profile-experience": (page) => press(page, "Experience"),
  async "profile-sharing"(page) {
    await press(page, "Sharing & access");
    await see(page, "People with access");
  },
};
