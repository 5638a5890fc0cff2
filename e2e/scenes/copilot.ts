import type { CDPSession } from "puppeteer-core";
import { endInterview, openInterview, pauseLive, startLive } from "../copilot";
import { holdSharing, plugInDevices, refuseSharing, speakInto } from "../pluggedDevices";
import type { Scenes } from "../scenes";
import { fill, openView, press, see, slideEnds } from "../user";
import { seePdf } from "./chips";

/** Holds the preparation back for as long as its picture takes. */
let network: CDPSession;

export const copilotScenes: Scenes = {
  async "copilot-saved"(page) {
    await openView(page, "Co-pilot");
    await press(page, "Copilot Saved Recordings");
    await page.waitForSelector('table[aria-label="Saved sessions"]');
  },
  async "copilot-review"(page) {
    await page.locator('table[aria-label="Saved sessions"] tbody tr:last-child').click();
    await see(page, "Can you hear me all right?");
  },
  async "copilot-delete"(page) {
    await press(page, "Close session review");
    await page.locator('[aria-label^="Delete session from"]').click();
  },
  async "copilot-no-match"(page) {
    await press(page, "Cancel");
    await fill(page, "Filter by role", "Astronaut");
    await page.keyboard.press("Enter");
    await see(page, "No sessions match your filters.");
  },
  async "copilot-manual"(page) {
    await openView(page, "Interviews");
    await press(page, "New interview");
    await fill(page, "Job title", "Founding Engineer");
    await page.locator('[role="dialog"] [type="submit"]').click();
    await press(page, "Week");
    await page.locator('[data-day] [aria-label*="Founding Engineer"]').click();
    await press(page, "Jump to interview");
    await (await page.locator("::-p-text(No Kestrova application linked)").waitHandle()).scrollIntoView();
    await slideEnds(page);
  },
  async "copilot-form"(page) {
    await openInterview(page);
    await seePdf(page, "Resume PDF preview");
    await press(page, "Recording Off");
  },
  async "copilot-form-materials"(page) {
    await page.$eval('textarea[aria-label="Personal notes"]', (field) => field.scrollIntoView());
  },
  async "copilot-preparing"(page) {
    network = await page.createCDPSession();
    await network.send("Fetch.enable", { patterns: [{ urlPattern: "*/assistant/preprocess" }] });
    await press(page, "Prepare Agent");
    await see(page, "Starting…");
  },
  async "copilot-must-know"(page) {
    await network.send("Fetch.disable");
    await network.detach();
    await see(page, "Five common questions");
  },
  async "copilot-ready"(page) {
    await press(page, "Done");
  },
  async "copilot-shortcuts"(page) {
    await press(page, "Configure copilot keyboard shortcuts");
    await page.locator('button[aria-description="Help me"]').click();
    await page.keyboard.press("KeyK");
    await see(page, "must include at least one modifier");
  },
  async "copilot-source-picker"(page) {
    await press(page, "Done");
    // No source was chosen on this machine yet, so the main process asks for one.
    await page.evaluate(() => void navigator.mediaDevices.getDisplayMedia({ audio: true }).catch(() => {}));
    await page.waitForSelector('[role="dialog"] button img');
  },
  async "copilot-start"(page) {
    await press(page, "Cancel");
    await plugInDevices(page);
    await press(page, "Start live");
    await page.waitForSelector('[role="dialog"] [type="submit"]:enabled');
  },
  async "copilot-connecting"(page) {
    await holdSharing(page);
    await press(page, "Start Session");
    await page.waitForSelector('[aria-label="Live Transcript"] canvas');
  },
  async "copilot-error"(page) {
    await refuseSharing(page, "Could not start audio source");
    await see(page, "Co-pilot error");
  },
  async "copilot-live"(page) {
    await press(page, "Dismiss");
    await startLive(page);
    await speakInto(page, "call", "Why do you want to work here?");
    await speakInto(page, "microphone", "I like to work with other people.");
    await speakInto(page, "call", "What was the hardest problem in your last job?");
    await press(page, "Capture");
    await page.waitForSelector('[aria-label="Remove capture"]');
  },
  async "copilot-paused"(page) {
    await press(page, "Remove capture");
    await page.keyboard.down("Control");
    await page.keyboard.press("Space");
    await page.keyboard.up("Control");
    await pauseLive(page);
  },
  async "copilot-ended"(page) {
    await endInterview(page);
  },
  async "copilot-recording"(page) {
    await page.locator('[aria-label^="Open session from"]').click();
    await page.waitForSelector("video");
  },
  async "copilot-draft"(page) {
    await press(page, "Close session review");
    await press(page, "New Copilot Session");
  },
};
