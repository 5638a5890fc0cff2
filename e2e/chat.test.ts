import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { drawLogo } from "../server/sample/logos";
import { signIn, type TestWindow } from "../server/testing";
import { type Application, startApplication, until } from "./application";
import { openConversation } from "./chat";
import { type Line, openLine } from "./line";
import { shareApplication } from "./shareApplication";
import { choose, enterSample, fill, openView, press, see } from "./user";

// Mara owns the sample's group; Priya sits before a window of her own, at the same server. Theo writes from elsewhere.
const application = shareApplication({ sample: true });
let second: Application;
let line: Line;
let theo: TestWindow;
const mara = () => application.current.page;
const priya = () => second.page;

const signInPriya = () => enterSample({ ...application.current, page: priya() }, "priya.raman@example.com");

beforeAll(async () => {
  const { serverAddress, sampleOwner } = application.current;
  line = await openLine(serverAddress);
  second = await startApplication({ variables: { KESTROVA_SYNC_BACKEND_URL: line.address } });
  theo = await signIn(serverAddress, "theo.almeida@example.com", sampleOwner.password);
  await Promise.all([enterSample(application.current), signInPriya()]);
});
afterAll(async () => {
  await second?.stop();
  line?.close();
});

/** What Theo says in a channel, one message after the other. */
async function say(channel: string, ...texts: string[]): Promise<{ id: string; channelId: string }[]> {
  const { channels } = (await theo.ask("GET /api/chat/channels")).data;
  const { id } = channels.find(({ name }: { name: string }) => name === channel);
  const said = [];
  for (const body of texts)
    said.push((await theo.ask(`POST /api/chat/channels/${id}/messages`, { body })).data.message);
  return said;
}
const talk = (count: number) => Array.from({ length: count }, (_, index) => `Talk ${index + 1}.`);

async function send(page: Page, composer: string, text: string): Promise<void> {
  await page.waitForSelector('[aria-label="Send message"]:enabled');
  await fill(page, composer, text);
  await page.keyboard.press("Enter");
  await page.waitForFunction(
    (label) => !document.querySelector<HTMLTextAreaElement>(`[aria-label="${label}"]`)?.value,
    {},
    composer,
  );
}

const message = (text: string) => `::-p-xpath(//*[@aria-label="Messages"]//article[contains(., "${text}")])`;
const read = (page: Page, text: string) => page.waitForSelector(message(text));

async function actOn(page: Page, text: string, action: string): Promise<void> {
  await page.locator(message(text)).hover();
  await page.locator(`${message(text)} [aria-label="${action}"]`).click();
}

const seeUnread = (page: Page, count: string) =>
  page.waitForFunction(
    (count) =>
      (/(\d+) Unread messages/.exec(
        document.querySelector('[aria-label="Main navigation"]')?.textContent ?? "",
      )?.[1] ?? "none") === count,
    {},
    count,
  );

test("the notice of a first direct message opens it, and it stays read after a restart", async () => {
  await openView(mara(), "Chat");
  await read(mara(), "Good call.");
  await openConversation(mara(), "Priya Raman");
  await send(mara(), "Message Priya Raman", "Do you have a minute?");
  await seeUnread(priya(), "1");
  await until("the notice", async () => (await second.desktop.notifications()).length > 0);
  await second.desktop.clickNotification("New direct message");
  await read(priya(), "Do you have a minute?");
  await seeUnread(priya(), "none");

  await fill(priya(), "Message Mara Lindqvist", "Of course");
  await see(mara(), "Priya Raman is typing…");
  await send(mara(), "Message Priya Raman", "It is about the offer.");
  await read(priya(), "It is about the offer.");
  await priya().waitForSelector('button[aria-label="Notifications"]');

  // The last key is a moment ago, and the way to the tray leads out of the window.
  await fill(priya(), "Message Mara Lindqvist", "Of course I");
  await priya().evaluate(() => window.dispatchEvent(new Event("blur")));
  await second.restart();
  await signInPriya();
  await openView(priya(), "Profiles");
  // One that is new shows that the counts are there, and that the two before are not among them.
  await send(mara(), "Message Priya Raman", "Are you back?");
  await seeUnread(priya(), "1");
  await openView(priya(), "Chat");
  await read(priya(), "Are you back?");
  await priya().waitForSelector("textarea:focus");
  await priya().keyboard.type(" am");
  expect(await priya().$eval("textarea", ({ value }) => value)).toBe("Of course I am");
});

test("a thread has the same count on both sides; reactions, edits, pins and deletions reach the other", async () => {
  for (const page of [mara(), priya()]) await openConversation(page, "job-leads");
  await fill(mara(), "Message #job-leads", "Who takes this one? @pri");
  await mara().keyboard.press("Enter");
  await mara().keyboard.press("Enter");
  await priya().waitForSelector(".is-notified ::-p-text(@priya.raman)");

  await actOn(priya(), "Who takes", "Reply in thread");
  await priya().waitForSelector('[aria-label="Thread"] textarea:focus');
  await press(priya(), "Also send to job-leads");
  await send(priya(), "Reply…", "I do.");
  await mara().locator("button ::-p-text(1 reply)").click();
  await send(mara(), "Reply…", "Thank you.");
  for (const page of [mara(), priya()]) {
    await read(page, "Thank you.");
    await see(page, "2 replies");
    expect(await page.$$('[aria-label="Replies"] article')).toHaveLength(3);
  }

  await actOn(priya(), "Who takes", "Add reaction");
  await press(priya(), "🚀");
  await read(mara(), "🚀 1");
  await actOn(mara(), "Who takes", "More actions");
  await press(mara(), "Edit message");
  await fill(mara(), "Edit message", "Who takes the staff role?");
  await press(mara(), "Save");
  await read(priya(), "(edited)");
  await actOn(mara(), "Who takes", "More actions");
  await press(mara(), "Pin message");
  await see(priya(), "Pinned by Mara Lindqvist");
  await fill(priya(), "Reply…", "One more thing");
  await actOn(mara(), "Who takes", "More actions");
  await press(mara(), "Delete message");
  await press(mara(), "Delete");
  for (const gone of ['[aria-label="Thread"]', '[aria-label="Pinned messages"]'])
    await priya().waitForSelector(gone, { hidden: true });
  // Nobody can answer any more. The words are not lost, and whoever types on without looking sends nothing to everybody.
  await priya().keyboard.type(" to ask");
  await priya().keyboard.press("Enter");
  expect(await priya().$eval("textarea", ({ value }) => value)).toBe("One more thing");

  // Nor does whoever thinks about a reply, or has just sent one and begins the next.
  for (const reply of ["", "Not me."]) {
    const [asked] = await say("job-leads", "Who is on call?");
    await actOn(priya(), "Who is on call", "Reply in thread");
    await priya().waitForSelector('[aria-label="Thread"] textarea:focus');
    if (reply) await send(priya(), "Reply…", reply);
    await theo.ask(`DELETE /api/chat/messages/${asked!.id}`);
    await priya().waitForSelector('[aria-label="Thread"]', { hidden: true });
    await priya().keyboard.type("or not before noon");
    expect(await priya().$eval("textarea", ({ value }) => value)).toBe("One more thing");
  }
  await fill(priya(), "Message #job-leads", "");
});

test("a picture opens in the viewer, and any other file is downloaded", async () => {
  const files = { "mark.png": drawLogo("mark", 1).bytes, "notes.md": "# Notes" };
  const paths = Object.entries(files).map(([name, content]) => {
    writeFileSync(join(application.current.folder, name), content);
    return join(application.current.folder, name);
  });
  await (await mara().$('input[type="file"][multiple]'))?.uploadFile(...paths);
  await mara().waitForSelector('[aria-label="Remove notes.md"]');
  await press(mara(), "Send message");

  await priya().locator('button[aria-label="View mark.png"]').click();
  await priya().waitForFunction(
    () => document.querySelector<HTMLImageElement>('[role="dialog"] img')?.naturalWidth === 96,
  );
  await press(priya(), "Close");
  await priya().locator("article ::-p-text(notes.md)").click();
  const downloaded = join(second.folder, "Downloads", "notes.md");
  await until("the download", () => existsSync(downloaded) && readFileSync(downloaded, "utf8") === "# Notes");
});

test("the list follows new messages only while one is at its end, and Enter is left to an input method", async () => {
  const distanceFromEnd = () =>
    priya().$eval(
      '[aria-label="Messages"]',
      (list) => list.scrollHeight - list.scrollTop - list.clientHeight,
    );
  for (const page of [mara(), priya()]) {
    await openView(page, "Chat");
    await openConversation(page, "job-leads");
  }
  await send(
    mara(),
    "Message #job-leads",
    Array.from({ length: 60 }, (_, index) => `Lead ${index}`).join("\n"),
  );
  await read(priya(), "Lead 59");
  await until("the end", async () => (await distanceFromEnd()) < 2);
  await priya().$eval('[aria-label="Messages"]', (list) => {
    const scrolled = new Promise((done) => list.addEventListener("scroll", done, { once: true }));
    list.scrollTo({ top: 0, behavior: "instant" });
    return scrolled.then(() => {});
  });
  await send(mara(), "Message #job-leads", "One more");
  await read(priya(), "One more");
  // It is further down than she sees.
  await seeUnread(priya(), "1");

  await fill(priya(), "Message #job-leads", "にほん");
  await priya().$eval("textarea", (area) =>
    area.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true })),
  );
  expect(await priya().$eval('[aria-label="Messages"]', (list) => list.scrollTop)).toBe(0);
  await send(priya(), "Message #job-leads", "日本");
  await until("the end again", async () => (await distanceFromEnd()) < 2);
  await seeUnread(priya(), "none");
  await read(mara(), "日本");
  expect(await mara().$(message("にほん"))).toBeNull();
});

test("a private channel appears for whoever is invited, and goes with its messages when they are taken out", async () => {
  await press(mara(), "New channel");
  await fill(mara(), "Name", "salaries");
  await choose(mara(), "Channel visibility", "Private — invited members only");
  await mara().keyboard.press("Escape");
  await press(mara(), "Invite Priya Raman");
  await press(mara(), "Create channel");
  await mara().waitForSelector("h2 ::-p-text(salaries)");
  await send(mara(), "Message #salaries", "The range is confidential.");
  await openConversation(priya(), "salaries");
  await read(priya(), "The range is confidential.");
  await fill(priya(), "Message #salaries", "Between us, ");

  await press(mara(), "2 members in channel");
  await press(mara(), "Remove Priya Raman from channel");
  await press(mara(), "Remove");
  await see(mara(), "+ Priya Raman");
  await priya().waitForSelector('[aria-label="Channels"] ::-p-text(salaries)', { hidden: true });
  await read(priya(), "One more");
  // Half a sentence must not go on where everybody reads it.
  await see(priya(), "What you were writing is under Drafts.");
  await priya().keyboard.type("it is too low");
  await priya().keyboard.press("Enter");
  expect(await priya().$eval("textarea", ({ value }) => value)).toBe("");
  await priya().evaluate(() => window.dispatchEvent(new Event("blur")));
  expect(await priya().evaluate(() => JSON.stringify(localStorage))).not.toContain("confidential");
});

test("a message that could not be sent is kept, and what was said while the connection was lost comes with its return", async () => {
  await openConversation(mara(), "job-leads");
  await read(mara(), "One more");
  await application.current.stopServer();
  await fill(mara(), "Message #job-leads", "Is anybody there?");
  await mara().keyboard.press("Enter");
  await mara().waitForSelector('main [role="alert"]');
  await application.current.startServer();
  // Before Priya's stream has found the server again.
  await mara().keyboard.press("Enter");
  await read(mara(), "Is anybody there?");
  await read(priya(), "Is anybody there?");
  expect(await priya().$$(message("Is anybody there?"))).toHaveLength(1);
  await seeUnread(priya(), "none");
});

const isInSight = (page: Page, text: string) =>
  page.evaluate((text) => {
    const view = document.querySelector('[aria-label="Messages"]')?.getBoundingClientRect();
    return [...document.querySelectorAll('[aria-label="Messages"] article')].some((message) => {
      const { top, bottom } = message.getBoundingClientRect();
      return view && message.textContent?.includes(text) && top >= view.top && bottom <= view.bottom;
    });
  }, text);

test("a file that was chosen for one conversation never goes out in another", async () => {
  for (const page of [mara(), priya()]) await openView(page, "Chat");
  await openConversation(mara(), "Priya Raman");
  const path = join(application.current.folder, "offer.txt");
  writeFileSync(path, "Confidential");
  await (await mara().$('input[type="file"][multiple]'))?.uploadFile(path);
  await mara().waitForSelector('[aria-label="Remove offer.txt"]');
  await openConversation(mara(), "general");
  await mara().waitForSelector('[aria-label="Remove offer.txt"]', { hidden: true });
  await send(mara(), "Message #general", "Good morning.");
  await openConversation(priya(), "general");
  expect(await (await read(priya(), "Good morning."))?.evaluate((it) => it.textContent)).not.toContain(
    "offer",
  );
  await openView(mara(), "Profiles");
  await openView(mara(), "Chat");
  await openConversation(mara(), "Priya Raman");
  await press(mara(), "Remove offer.txt");
});

test("a notice leads to its message when the server is far and much was said since; so does an old pin", async () => {
  await openView(priya(), "Profiles");
  line.delay(400);
  const [first] = await say(
    "general",
    "Keep this.",
    ...talk(90),
    "@priya.raman The offer came.",
    ...talk(60),
  );
  await theo.ask(`POST /api/chat/channels/${first.channelId}/pins/${first.id}`);
  const mentions = async () =>
    (await second.desktop.notifications()).filter(({ title }) => title === "Mentioned in #general").length;
  await until("the notice", mentions);
  await second.desktop.clickNotification("Mentioned in #general");
  await until("the mention", () => isInSight(priya(), "The offer came."));
  await priya().waitForSelector("article.bg-accent-soft", { hidden: true });
  // What was loaded around it meanwhile is drawn with the next frame.
  await until("the mention in its place", () => isInSight(priya(), "The offer came."));

  await priya().locator('[aria-label="Pinned messages"] ::-p-text(Keep this.)').click();
  await until("the pinned message", () => isInSight(priya(), "Keep this."));
  await send(priya(), "Message #general", "Thank you all.");
  await until("the end", () => isInSight(priya(), "Thank you all."));

  await openView(priya(), "Profiles");
  const reply = { body: "@priya.raman Only here.", threadParentId: first.id };
  await theo.ask(`POST /api/chat/channels/${first.channelId}/messages`, reply);
  await until("the notice of a reply", async () => (await mentions()) === 2);
  await second.desktop.clickNotification("Mentioned in #general");
  await priya().waitForSelector('[aria-label="Replies"] ::-p-text(Only here.)');
});

test("whoever scrolls up reads to the beginning, and keeps place and thread when the line breaks", async () => {
  const list = '[aria-label="Messages"]';
  /** The lower edge of the newest message with this text; without a text, that of the first one in the list. */
  const placeOf = (text = "") =>
    priya().$$eval(
      `${list} article`,
      (all, text) => {
        const message = text ? all.findLast(({ textContent }) => textContent?.includes(text)) : all[0];
        return {
          text: /Talk \d+\./.exec(message?.textContent ?? "")?.[0] ?? "",
          bottom: message?.getBoundingClientRect().bottom,
        };
      },
      text,
    );
  const toTop = () => priya().$eval(list, (it) => it.scrollTo({ top: 0, behavior: "instant" }));
  await openView(priya(), "Chat");
  await openConversation(priya(), "general");
  await say("general", ...talk(100), "The last one.");
  await openConversation(priya(), "job-leads");
  await openConversation(priya(), "general");
  await until("the end", () => isInSight(priya(), "The last one."));
  // What the device knew of the channel gives way to the newest page.
  await until("the newest page", async () => (await placeOf()).text === "Talk 22.");
  line.delay(400);
  await toTop();
  const read = await placeOf();
  await until("older messages", async () => (await placeOf()).text !== read.text);
  expect((await placeOf(read.text)).bottom).toBeCloseTo(read.bottom!, 0);
  line.delay(0);
  await until("the beginning", async () => {
    await toTop();
    return priya().$(`${list} ::-p-text(This is the beginning of the channel.)`);
  });

  await actOn(priya(), "Our goals for this month", "Reply in thread");
  await fill(priya(), "Reply…", "Half a rep");
  const framesPass = () =>
    priya().evaluate(async () => {
      for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    });
  // The way to the message that was answered glides to its end.
  const reading = await until("a list that stands still", async () => {
    const place = await placeOf();
    await framesPass();
    return (await placeOf()).bottom === place.bottom && place;
  });
  line.cut();
  await say("general", "While you were away.");
  line.mend();
  await until("what was missed", async () => (await placeOf("While you were away.")).bottom);
  expect(await placeOf()).toEqual(reading);
  expect(await priya().$eval('[aria-label="Reply…"]', (field) => (field as HTMLTextAreaElement).value)).toBe(
    "Half a rep",
  );

  // She has not seen it, and goes: the mark stays until she has.
  await seeUnread(priya(), "1");
  await openView(priya(), "Profiles");
  await say("general", "@priya.raman Are you there?");
  await seeUnread(priya(), "2");
});
