/*
 * Walks through the jobs table: selecting rows, filtering them, saving the filter as a feed, and
 * opening rows old and new. Most scenes first close or clear what their predecessor left open, so
 * they depend on running in this order.
 */
import type { Scenes } from "../scenes";
import { choose, fill, openView, press, see } from "../user";

export const jobsScenes: Scenes = {
  async jobs(page) {
    await openView(page, "Kestrova");
    await page.waitForSelector('table[aria-label="Jobs"] tbody tr[data-tooltip]');
  },
  async "jobs-selection"(page) {
    await press(page, "Select row 2 for batch actions");
    await press(page, "Select row 3 for batch actions");
  },
  async "jobs-rules"(page) {
    // The 2 in the label counts the rows that the scene before ticked; ticking a third there would
    // leave this button unfound.
    await press(page, "Clear selection (2)");
    await press(page, "Rules");
    await press(page, "Add rule");
    await choose(page, "Filter field", "Location");
    await choose(page, "Location value", "EU");
    await press(page, "Add group");
    await press(page, "Add rule");
    await fill(page, "Tech stack value", "TypeScript, Go");
    // Each rule asks for another list, under a veil while that takes its time.
    await page.waitForFunction(() => !document.body.textContent?.includes("Loading jobs"));
  },
  async "jobs-feed"(page) {
    await page.keyboard.press("Escape");
    await press(page, "Save as feed");
  },
  async "jobs-editor"(page) {
    await page.keyboard.press("Escape");
    await press(page, "All jobs");
    await page.locator("tbody ::-p-text(Applied AI Engineer)").click();
    await see(page, "Save row");
  },
  async "jobs-shared"(page) {
    // The editor of the scene before is still open over the table.
    await press(page, "Cancel");
    await page.locator("tbody ::-p-text(Lead Mobile Engineer)").click();
    await see(page, "Save tags");
  },
  async "jobs-new"(page) {
    await press(page, "Cancel");
    await press(page, "Add job row");
  },
  "jobs-again": (page) => press(page, "Cancel"),
};
