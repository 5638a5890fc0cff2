import type { Page } from "puppeteer-core";
import type { Scenes } from "../scenes";
import { choose, fill, openView, press, see } from "../user";

const chipOf = (state: string) => `.result-chip[data-state="${state}"]`;
const TAILORED = `${chipOf("ready")}:not(:has(.result-chip-source--preset))`;

export async function seePdf(page: Page, title: string): Promise<void> {
  await page.waitForSelector(`[aria-label="${title}"] canvas`);
}

export const chipsScenes: Scenes = {
  async chips(page) {
    await openView(page, "Kestrova");
    await page.waitForSelector(TAILORED);
    // The files are written one after the other.
    const unwritten = `${chipOf("building")}, ${chipOf("saved")}:not(:has([aria-label*="-asset-"]))`;
    await page.waitForSelector(unwritten, { hidden: true });
  },
  async "chips-on-server"(page) {
    // An uploaded PDF is fetched only when somebody opens it.
    await choose(page, "Rows per page", "100");
    await see(page, "1-100 of");
    // Only the rows in sight are drawn.
    await page.waitForFunction(
      (wanted) => {
        const chip = document.querySelector(wanted);
        if (chip) chip.scrollIntoView({ block: "center", inline: "nearest" });
        else document.querySelector(".job-table-area")?.scrollBy({ top: 200 });
        return chip;
      },
      {},
      `${chipOf("saved")}:has([aria-label*="-asset-"])`,
    );
  },
  async "chips-score"(page) {
    await choose(page, "Rows per page", "20");
    await see(page, "1-20 of");
    await page.$eval(".job-table-area", (table) => table.scrollTo({ top: 0 }));
    await page.locator(`${TAILORED} [aria-label^="ATS score"]`).hover();
    await see(page, "ATS Score");
  },
  async "chips-review"(page) {
    await page.locator(`${TAILORED} [aria-label^="Review"][aria-label$=".pdf"]`).click();
    await seePdf(page, "Resume preview");
  },
  "chips-save-preset": (page) => press(page, "Save resume to preset library"),
  async "chips-letter"(page) {
    await press(page, "Cancel");
    await press(page, "Cover Letter");
    await seePdf(page, "Cover letter preview");
  },
  async "chips-edit"(page) {
    await press(page, "Edit resume and cover letter");
    await see(page, "Edit chip");
  },
  async "chips-chat"(page) {
    await press(page, "Cancel");
    await press(page, "Close review");
    await page.locator(`${TAILORED} [aria-label="Chat about this job"]`).click();
    await press(page, "Why should we hire you?");
    await page.waitForSelector('[aria-label="Copy assistant response"]');
  },
  async "preset-picker"(page) {
    await press(page, "Close chat");
    await press(page, "Staged - choose a preset resume");
    await seePdf(page, "PDF preview");
  },
  async "preset-picker-score"(page) {
    await page.locator('[role="dialog"] [aria-label^="ATS score"]').hover();
    await see(page, "ATS Score");
  },
  async prompts(page) {
    await press(page, "Close preset picker");
    await press(page, "Prompt");
    await page.waitForSelector("textarea:enabled");
  },
  async "prompts-segments"(page) {
    await press(page, "Add prompt");
    await fill(page, "Prompt name", "Platform roles");
    await press(page, "DevOps");
    await press(page, "Backend");
    await press(page, "Resume prompt writing rules");
  },
  "prompts-lock": (page) => press(page, "Lock prompts"),
  async style(page) {
    await page.keyboard.press("Escape");
    await press(page, "Style");
    await seePdf(page, "Resume style preview");
  },
  "style-sections": (page) => press(page, "Visible sections"),
  "style-type": (page) => press(page, "Typography"),
  "style-color": (page) => press(page, "Accent color"),
  "style-spacing": (page) => press(page, "Margins & spacing"),
  async presets(page) {
    await press(page, "Runs");
    await openView(page, "Profiles");
    // Another room may have left a profile open.
    await (await page.$("main [data-profile]"))?.click();
    await press(page, "Presets");
    await see(page, "presets in library");
  },
  async "presets-preview"(page) {
    await press(page, "View General.pdf");
    await seePdf(page, "PDF preview");
  },
  async "presets-count"(page) {
    await press(page, "Close preset preview");
    await press(page, "All profiles");
    await see(page, "2 presets");
  },
};
