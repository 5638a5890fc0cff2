/*
 * Leads one page from the signed-out start into a workspace, a screen at a time. A scene does not
 * set itself up: it goes on from the page that the one before it left. The order of the keys is
 * therefore the order of the walk, and moving a scene breaks those after it.
 */
import type { Scenes } from "../scenes";
import { fill, press, see } from "../user";

export const entranceScenes: Scenes = {
  "sign-in": (page) => see(page, "Welcome back"),
  "sign-up": (page) => press(page, "Sign up"),
  // The form of the sign-up scene is still open, so it goes back to signing in first. Email and
  // password come from the caller.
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
    // A locator scrolls its element into view before it hovers.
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
};
