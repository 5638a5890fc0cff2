import { openConversation } from "../chat";
import type { Scenes } from "../scenes";
import { choose, fill, openView, press, see } from "../user";
import { seePdf } from "./chips";

export const chatScenes: Scenes = {
  async chat(page) {
    await openView(page, "Chat");
    await page.locator("::-p-text(Good call.)").hover();
  },
  async "chat-thread"(page) {
    await page.locator("button ::-p-text(3 replies)").click();
    await see(page, "Is it system design again?");
  },
  async "chat-files"(page) {
    await press(page, "Close thread");
    await openConversation(page, "resume-reviews");
    await seePdf(page, "View Resume checklist.pdf");
    await fill(page, "Message #resume-reviews", "The second one, it has a result. @");
    await page.waitForSelector('[aria-label="People to mention"]');
  },
  async "chat-viewer"(page) {
    await page.locator('button[aria-label="View Resume checklist.pdf"]').click();
    await seePdf(page, "Resume checklist.pdf");
  },
  async "chat-members"(page) {
    await press(page, "Close");
    await openConversation(page, "offers");
    await press(page, "3 members in channel");
    await see(page, "People in this channel (3)");
  },
  async "chat-new-channel"(page) {
    await press(page, "New channel");
    await fill(page, "Name", "interview-prep");
    await choose(page, "Channel visibility", "Private — invited members only");
    await press(page, "Invite Priya Raman");
  },
  async "chat-direct"(page) {
    await press(page, "Cancel");
    await openConversation(page, "Theo Almeida");
    await see(page, "Share it with me");
  },
  async "chat-observed"(page) {
    await openConversation(page, "portal-help");
    await see(page, "You are viewing as owner");
  },
  async "chat-threads"(page) {
    await press(page, "Threads");
    await see(page, "3 replies");
  },
  async "chat-drafts"(page) {
    await page.locator("nav ::-p-text(Drafts)").click();
    await see(page, "The second one");
  },
  async "chat-people"(page) {
    await press(page, "Directories");
    await see(page, "people in your organization");
  },
};
