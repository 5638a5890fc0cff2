import type { Page } from "puppeteer-core";
import type { Application } from "./application";
import { choose, fill, press, see } from "./user";

/**
 * Everything that can be seen in the sample workspace. Each entry brings the page to what its name says; they run in this
 * order, in one window.
 */
export const scenes: Record<string, (page: Page, owner: Application["sampleOwner"]) => Promise<void>> = {
  "sign-in": (page) => see(page, "Welcome back"),
  "sign-up": (page) => press(page, "Sign up"),
  async groups(page, { email, password }) {
    await press(page, "Sign in");
    await fill(page, "Email", email);
    await fill(page, "Password", password);
    await page.keyboard.press("Enter");
    await see(page, "Pick a group");
  },
  async "group-manager"(page) {
    await press(page, "Group options - needs attention");
    await press(page, "Manage");
    await see(page, "Members & profiles");
  },
  async "group-members"(page) {
    await page.locator("::-p-text(Members & profiles)").hover();
    await press(page, "Approve");
    await see(page, "Join request approved.");
  },
  "group-roles": (page) => press(page, "Show permissions"),
  async invitations(page) {
    await press(page, "Back to all groups");
    await page.locator("main button ::-p-text(Sunday Job Club)").click();
    await press(page, "Send join request");
    await see(page, "Request pending");
    await press(page, "My invitations");
    await see(page, "1 pending");
  },
  async group(page) {
    await press(page, "Back to all groups");
    await page.locator("main button ::-p-text(Northlight Careers)").click();
  },
  async workspace(page) {
    await press(page, "Jump into workspace");
    await page.waitForSelector('nav[aria-label="Main navigation"]');
  },
  async profile(page) {
    await page.locator("main [data-profile]").click();
    await see(page, "Skills & focus");
  },
  "profile-experience": (page) => press(page, "Experience"),
  async "profile-sharing"(page) {
    await press(page, "Sharing & access");
    await see(page, "People with access");
  },
  async jobs(page) {
    await page.locator('nav[aria-label="Main navigation"] ::-p-text(Kestrova)').click();
    await page.waitForSelector('table[aria-label="Jobs"] tbody tr[data-tooltip]');
  },
  async "jobs-selection"(page) {
    await press(page, "Select row 2 for batch actions");
    await press(page, "Select row 3 for batch actions");
  },
  async "jobs-rules"(page) {
    await press(page, "Clear selection (2)");
    await press(page, "Rules");
    await press(page, "Add rule");
    await choose(page, "Filter field", "Location");
    await choose(page, "Location value", "EU");
    await press(page, "Add group");
    await press(page, "Add rule");
    await fill(page, "Tech stack value", "TypeScript, Go");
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
    await press(page, "Cancel");
    await page.locator("tbody ::-p-text(Lead Mobile Engineer)").click();
    await see(page, "Save tags");
  },
  async "jobs-new"(page) {
    await press(page, "Cancel");
    await press(page, "Add job row");
  },
  async settings(page) {
    await press(page, "Cancel");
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
