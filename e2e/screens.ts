import { mkdirSync, rmSync } from "node:fs";
import type { Page } from "puppeteer-core";
import { startApplication } from "./application";
import { drawGalleries } from "./galleries";
import { fill, press, see } from "./user";

/**
 * `npm run screens` writes a picture of everything that can be seen to `screens/`, wide and narrow, dark and light.
 * Each entry brings the page to what its name says; they run in this order, in one window.
 */
const scenes: Record<string, (page: Page) => Promise<void>> = {
  "sign-in": (page) => see(page, "Welcome back"),
  "sign-up": (page) => press(page, "Sign up"),
  async groups(page) {
    const { email, password } = application.sampleOwner;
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
  settings: (page) => press(page, "Open profile for Mara Lindqvist"),
  "settings-account": (page) => press(page, "Account"),
  "settings-service": (page) => press(page, "Service"),
  async "workspace-top-bar"(page) {
    await press(page, "General");
    await page.locator("::-p-text(Top Bar)").click();
    await press(page, "Close");
  },
};

const widths = {
  wide: { width: 1500, height: 960 },
  // As little room as the smallest window leaves at the greatest zoom.
  narrow: { width: 680, height: 820 },
};
const modes = ["dark", "light"];

async function setMode(page: Page, mode: string): Promise<void> {
  await page.evaluate((mode) => {
    document.documentElement.dataset.themeMode = mode;
  }, mode);
}

const application = await startApplication({ sample: true });
try {
  const { page } = application;
  // A picture in the middle of a change of colours shows neither.
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  rmSync("screens", { recursive: true, force: true });
  mkdirSync("screens");
  for (const [name, open] of Object.entries(scenes)) {
    await open(page);
    for (const [width, viewport] of Object.entries(widths)) {
      await page.setViewport(viewport);
      for (const mode of modes) {
        await setMode(page, mode);
        await page.screenshot({ path: `screens/${name}-${width}-${mode}.png` });
      }
    }
  }
} finally {
  await application.stop();
}
await drawGalleries("screens");
