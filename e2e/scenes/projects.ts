import type { Page } from "puppeteer-core";
import type { Scenes } from "../scenes";
import { fill, openView, press, see } from "../user";

const openChat = (page: Page, title: string) =>
  page.locator(`[aria-label="Project list"] ::-p-text(${title})`).click();

export const projectsScenes: Scenes = {
  async projects(page) {
    await openView(page, "Projects");
    await page.waitForSelector('ul[aria-label="Chats"]');
  },
  async "projects-chat"(page) {
    await openChat(page, "How is on-call shared?");
    await page.waitForSelector('[aria-label="Cited sources"]');
    await fill(page, "Message this project…", "What should I ask in the next round?");
  },
  async "projects-sources"(page) {
    await press(page, "Sources");
    await see(page, "Interview captions (1)");
  },
  async "projects-edit"(page) {
    await page.locator('[aria-label="Interview captions (1)"] [aria-label="Edit material"]').click();
    await see(page, "Edit entry");
  },
  async "projects-journal"(page) {
    await press(page, "Cancel");
    await press(page, "Journal by day");
    await page.locator("summary ::-p-text(Project instructions)").click();
  },
  async "projects-share"(page) {
    await press(page, "Share");
    await page.waitForSelector('li[aria-label="Priya Raman"]');
  },
  async "projects-new"(page) {
    await press(page, "Close");
    await page.locator("header button::-p-text(New project)").click();
    await fill(page, "Project name", "Move to Lisbon");
    await press(page, "Plane");
  },
  async "projects-shared"(page) {
    await press(page, "Cancel");
    await openChat(page, "The first 90 days");
    await see(page, "Shared with you");
  },
};
