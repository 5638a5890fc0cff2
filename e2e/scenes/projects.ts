/*
 * Goes through the projects view: a chat with sources, files pasted into the composer, the
 * project's materials and journal, sharing, and a new project. Dialogs stay open from one scene to
 * the next, so several scenes begin by closing one.
 */
import type { Page } from "puppeteer-core";
import { textPdf } from "../../server/sample/pdf";
import type { Scenes } from "../scenes";
import { fill, openView, press, see } from "../user";

/**
 * Looks inside the project list alone, as the title may also stand elsewhere on the page.
 */
const openChat = (page: Page, title: string) =>
  page.locator(`[aria-label="Project list"] ::-p-text(${title})`).click();

/** Into the composer; it is done when the file has been read. */
async function paste(page: Page, name: string, bytes: Buffer): Promise<void> {
  // Arguments reach the page as JSON, which has no byte arrays. The bytes therefore travel as
  // plain numbers and become a `Uint8Array` again over there.
  await page.$eval(
    "textarea",
    (field, name, bytes) => {
      const clipboardData = new DataTransfer();
      clipboardData.items.add(new File([new Uint8Array(bytes)], name));
      // A paste made by script has no clipboard of its own, so the event carries the file. It has
      // to bubble to reach a listener above the field.
      field.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    },
    name,
    [...bytes],
  );
  // The name stands in a quoted selector, so it must not hold a double quote.
  await page.waitForSelector(`[aria-label="Remove ${name}"]:enabled`);
}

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
  async "projects-files"(page) {
    const { bytes } = textPdf("", [
      { text: "Our offer", size: 28, isBold: true },
      { text: "The relocation allowance is 4,200 euros.", size: 18 },
    ]);
    await paste(page, "offer.pdf", bytes);
    await fill(page, "Message this project…", "Is there a relocation allowance?");
    await page.keyboard.press("Enter");
    // Waits until the sent message shows its file, before the next files go into the composer.
    await page.waitForSelector('[aria-label="Open offer.pdf"]');
    await paste(page, "questions.txt", Buffer.from("Who decides on the roadmap?"));
    // The same bytes under another name. These last two files are not sent, so the picture shows
    // them waiting in the composer.
    await paste(page, "offer, signed.pdf", bytes);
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
