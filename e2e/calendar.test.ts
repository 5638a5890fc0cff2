import type { KeyInput, Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { call, type Json, openWindow, type TestWindow } from "../server/testing";
import { until } from "./application";
import { connectGoogle, drag, GOOGLE_ADDRESS, pointAt, startSampleGoogle } from "./calendar";
import { shareApplication } from "./shareApplication";
import { choose, enterSample, fill, isWithinReach, openView, press, see, slideEnds } from "./user";

const google = await startSampleGoogle();
afterAll(google.stop);
const application = shareApplication({ sample: true, serverVariables: google.serverVariables });

/** Mara is at the window. Theo may register interviews for her profiles; of Priya's she may only see them. */
let page: Page;
let theo: TestWindow;
let priya: TestWindow;

beforeAll(async () => {
  const { serverAddress, sampleOwner } = application.current;
  const signIn = async (email: string) => {
    const { body } = await call(serverAddress, "POST /api/auth/login", { ...sampleOwner, email });
    const person = openWindow(serverAddress, body);
    await person.enter(person.groups.find(({ name }) => name === "Northlight Careers")?.id ?? "");
    return person;
  };
  [theo, priya] = [await signIn("theo.almeida@example.com"), await signIn("priya.raman@example.com")];
  page = application.current.page;
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  await enterSample(application.current);
});

const block = (day: number, label: string) => `[data-day]:nth-of-type(${day + 1}) [aria-label^="${label}"]`;
/** For a text that takes another's place: `see` notices new elements only. */
const read = (text: string) =>
  page.waitForFunction((wanted) => document.body.textContent?.includes(wanted), {}, text);
const gone = (selector: string) => page.waitForSelector(selector, { hidden: true });
const shownDay = (day: number) =>
  page.$$eval("[data-day]", (days, index) => days[index].getAttribute("data-day"), day);
const isSaved = () => gone("[aria-modal]");

async function register(person: TestWindow, fields: object): Promise<Json> {
  const { profiles } = (await person.ask("GET /api/workspace/profiles")).state;
  const { id: profileId } = profiles.find(({ profileAccess }: Json) => profileAccess !== "collaborator");
  return (await person.ask("POST /api/interviews", { profileId, ...fields })).interview;
}

/** Waits until the server has the interview like this. */
function stored(test: (interview: Json) => boolean): Promise<Json> {
  return until("the interview on the server", async () =>
    (await theo.ask("GET /api/workspace/interviews")).state.interviews.find(test),
  );
}

/** A week that the sample has left empty. */
async function showFreeWeek(weeksAhead: number): Promise<void> {
  await openView(page, "Interviews");
  await press(page, "Today");
  for (let week = 0; week < weeksAhead; week += 1) await press(page, "Next week");
}

test("a notice of the sample names its interview and leads to it", async () => {
  await page.locator('[aria-label^="Notifications"]').click();
  const notice = page.locator("[role=dialog] ::-p-text(Interview: )");
  const title = await notice.map(({ textContent }) => textContent?.match(/^Interview: (.+) at /)?.[1]).wait();
  await notice.click();
  await read(`Selected: ${title}`);
  await page.waitForSelector(`[data-day] [aria-label*="${title}"]`);
});

test("an interview is registered from its job, dragged, drawn out, and given one next round", async () => {
  const { profiles } = (await theo.ask("GET /api/workspace/profiles")).state;
  const job = {
    id: "tide-job",
    jobTitle: "Tide Engineer",
    companyName: "Tide",
    jobDescription: "Go, and lighthouses.",
  };
  await theo.ask("POST /api/jobs", { job });
  const { id: profileId } = profiles.find(({ name }: Json) => name === "Backend, payments");
  await theo.ask("PUT /api/jobs/applications", {
    jobId: job.id,
    profileId,
    result: { resumeJson: { name: "Ada" } },
  });
  const pressInRow = (label: string) =>
    page.locator(`::-p-xpath(//tr[contains(., "Tide Engineer")]//button[@aria-label="${label}"])`).click();

  await openView(page, "Kestrova");
  await pressInRow("Register interview");
  await see(page, "Job title and resume were copied from the Live Runs row.");
  await slideEnds(page);
  // One Enter too many registers nothing that nobody has filled in.
  await page.keyboard.press("Enter");
  await choose(page, "Select interview time", "18:00");
  await fill(page, "Meeting link", "https://meet.example/tide");
  await press(page, "Register");
  await read("Interview registered: Tide Engineer");
  const first = await stored(({ rowId }) => rowId === job.id);
  expect(first).toMatchObject({ companyName: "Tide", profileId });

  await openView(page, "Kestrova");
  await pressInRow("Open interview calendar");
  await read("Selected: Tide Engineer");
  await slideEnds(page);
  // Only its description holds this word.
  await fill(page, "Search interviews", "lighthouses");
  await page.waitForFunction(() => {
    const blocks = document.querySelectorAll("[data-day] button");
    return blocks.length === 1 && blocks[0].textContent?.includes("Tide");
  });

  const day = await page.$$eval("[data-day]", (days) => days.findIndex((one) => one.querySelector("button")));
  await drag(page, await pointAt(page, day, 18.25), await pointAt(page, 2, 12.25));
  await page.locator(block(2, "12:00 Tide Engineer")).hover();
  await drag(page, await pointAt(page, 2, 12.9), await pointAt(page, 2, 13.65));
  await page.waitForSelector(`${block(2, "12:00 Tide Engineer")}[aria-label$="105m)"]`);
  const moved = await stored(({ id, durationMinutes }) => id === first.id && durationMinutes === 105);
  expect(new Date(moved.scheduleIso).toLocaleString("sv", { timeZone: "Europe/Stockholm" })).toBe(
    `${await shownDay(2)} 12:00:00`,
  );
  expect(await page.$("[role=dialog]")).toBeNull();

  await page.locator(block(2, "12:00 Tide")).click();
  await press(page, "Edit interview");
  await fill(page, "Meeting link", "");
  await press(page, "Save changes");
  await isSaved();
  await stored(
    ({ id, meetingLink, durationMinutes }) => id === first.id && !meetingLink && durationMinutes === 105,
  );

  // Theo is quicker with the next round: her save fails, and she loses nothing of what she typed.
  await page.locator(block(2, "12:00 Tide")).click();
  await press(page, "Register next round");
  await fill(page, "Notes", "Bring the ledger story.");
  const { interview: his } = await theo.ask("POST /api/interviews", {
    profileId,
    parentInterviewId: first.id,
    scheduleIso: first.scheduleIso,
  });
  await press(page, "Register");
  await read("Next round already registered.");
  await theo.ask(`DELETE /api/interviews/${his.id}`);
  await press(page, "Register");
  await read("Interview registered: Tide Engineer (next round)");
  await page.waitForSelector(block(2, "12:00 Tide Engineer"));
  await read("• R2 •");
  expect(await stored(({ parentInterviewId }) => parentInterviewId === first.id)).toMatchObject({
    roundNumber: 2,
    meetingNotes: "Bring the ledger story.",
  });

  // The company, the link and the notes stay behind when another interview is registered.
  await press(page, "New interview");
  expect(
    await page.$$eval("[role=dialog] :is(input, textarea)", (fields) =>
      fields.map((field) => (field as HTMLInputElement).value).join(""),
    ),
  ).toBe("");
  await press(page, "Cancel");
});

test("free time is held by drawing over it, and let go again", async () => {
  await showFreeWeek(4);
  await drag(page, await pointAt(page, 3, 11.5), await pointAt(page, 3, 10));
  // The arrows go on from the time that is chosen, and a time is found as people type it.
  for (const [keys, time] of [
    [["ArrowDown"], "10:15"],
    [["ArrowUp"], "10:00"],
    [[..."9:30"], "09:30"],
    [[..."10:00"], "10:00"],
  ] as [KeyInput[], string][]) {
    await page.focus('[aria-label="Select hold time"]');
    for (const key of ["ArrowDown", ...keys, "Enter"] as const) await page.keyboard.press(key);
    expect(await page.$eval('[aria-label="Select hold time"]', (field) => field.textContent)).toBe(time);
  }
  await fill(page, "Label", "Prepare");
  await page.keyboard.press("Enter");
  await page.locator(`${block(3, "10:00 Prepare")}[aria-label$="(calendar hold, 90m)"]`).click();
  await read("0 interviews, 1 hold");
  // Whoever uses the keyboard is back at the block after its form.
  await press(page, "Edit hold");
  await press(page, "Cancel");
  await page.waitForSelector(`${block(3, "10:00 Prepare")}:focus`);
  await page.keyboard.press("Enter");
  await press(page, "Remove hold");
  await gone(block(3, "10:00 Prepare"));
});

test("the days of a month are one stop of the Tab key, and the arrows go on from there", async () => {
  const { page } = application.current;
  const focusedDay = () => page.$eval(":focus", (day) => day.closest('[aria-label="Days"]') && day.ariaLabel);
  await press(page, "Next month");
  await page.focus('[aria-label="Days"] [tabindex="0"]');
  for (const key of ["ArrowRight", "ArrowDown", "Enter"] as const) await page.keyboard.press(key);
  expect(await focusedDay()).toMatch(/\/09$/);
  await page.keyboard.press("Tab");
  expect(await focusedDay()).toBeNull();
});

test("whoever opens a form with a double click can type at once", async () => {
  await page.locator("::-p-aria([name='New hold'])").click({ count: 2 });
  await page.keyboard.type("Think");
  expect(
    await page.$eval("[role=dialog] [data-autofocus]", (label) => (label as HTMLInputElement).value),
  ).toBe("Think");
  await page.keyboard.press("Escape");
});

test("after a save that took long, the keyboard goes on where the form was opened", async () => {
  await page.emulateNetworkConditions({ latency: 1000, download: -1, upload: -1 });
  await page.focus("::-p-aria([name='New hold'])");
  await page.keyboard.press("Enter");
  await fill(page, "Label", "Think");
  await page.keyboard.press("Enter");
  await read("Syncing your schedule with the backend.");
  await isSaved();
  await gone("[aria-busy=true]");
  await page.emulateNetworkConditions(null);
  await page.waitForFunction(() => document.activeElement?.textContent === "New hold");
});

test("what a teammate does arrives, and who may only look cannot move it", async () => {
  await showFreeWeek(4);
  const { id } = await register(priya, {
    title: "Data round",
    scheduleIso: `${await shownDay(1)}T11:00:00Z`,
  });
  const onDay = (day: number) => `[data-day]:nth-of-type(${day + 1}) [aria-label*="Data round"]`;
  const point = await (await page.locator(onDay(1)).waitHandle()).clickablePoint();
  await drag(page, point, await pointAt(page, 4, 15));
  await page.locator(onDay(1)).click();
  await see(page, "Round 1 (initial)");
  expect(await page.$('[aria-label="Edit interview"], [aria-label="Remove interview"]')).toBeNull();

  await priya.ask(`PATCH /api/interviews/${id}`, { scheduleIso: `${await shownDay(5)}T11:00:00Z` });
  await page.waitForSelector(onDay(5));
  await priya.ask(`DELETE /api/interviews/${id}`);
  await gone(`${onDay(5)}, [role=dialog]`);
});

test("on a day with a clock change, times stay right, also in another zone's column", async () => {
  // Stockholm's clocks go from 02:00 to 03:00 on the last Sunday of March; Tokyo's never change.
  const endOfMarch = new Date(Date.UTC(new Date().getFullYear() + 1, 2, 31));
  const sunday = `${endOfMarch.getUTCFullYear()}-03-${31 - endOfMarch.getUTCDay()}`;
  const { id } = await register(theo, { title: "Early call", scheduleIso: `${sunday}T08:00:00Z` });
  await page.locator("::-p-text(Early call, for)").filter(isWithinReach).click();
  await read("Selected: Early call");
  // Passing notices lie over the toolbar.
  await gone('[aria-label="Activity notifications"] li');
  await press(page, "Add or remove calendar time zones");
  await press(page, "Add calendar time zone");
  await page.locator("[role=option] ::-p-text(Tokyo)").click();
  await press(page, "Close time zone panel");
  const inTokyo = await page.$$eval('[aria-label="Hours in Asia/Tokyo"] li', (hours) =>
    hours.map((hour) => hour.textContent),
  );
  expect([inTokyo[1], inTokyo[3], inTokyo[10]]).toEqual(["09:00", "10:00", "17:00"]);

  await page.waitForSelector(block(0, "10:00 Early call"));
  // Held at the grid's edge, the drag scrolls it up to the hours before the change.
  const from = await pointAt(page, 0, 10.25);
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x, (await pointAt(page, 0, 8.25)).y, { steps: 4 });
  await until("the top of the day", async () => (await pointAt(page, 0, 1.5)).y > from.y);
  await page.mouse.move(from.x, (await pointAt(page, 0, 1.25)).y);
  await page.mouse.up();
  await page.waitForSelector(block(0, "01:00 Early call"));
  await stored((interview) => interview.id === id && interview.scheduleIso === `${sunday}T00:00:00.000Z`);
});

test("a Google account is linked, shows its events and its mail, and is let go", async () => {
  const { desktop } = application.current;
  await showFreeWeek(0);
  await connectGoogle(application.current);
  await see(page, "Team check-in");
  await see(page, "Careers fair");
  await press(page, `Hide ${GOOGLE_ADDRESS} on agenda`);
  await gone("::-p-text(Team check-in)");
  await press(page, `Show ${GOOGLE_ADDRESS} on agenda`);

  await press(page, `Unread mail for ${GOOGLE_ADDRESS}`);
  await read("Threads 1–7 of 7");
  await choose(page, "Messages per page", "5");
  await read("Page 1 of 2");
  await press(page, "Next page");
  await page.locator("::-p-text(Travel details)").click();
  await until("the thread's address", async () =>
    (await desktop.handedOver()).some(({ value }) =>
      value.endsWith("?authuser=mara%40mail.example#inbox/thread-6"),
    ),
  );
  await press(page, "Mark Travel details for your visit as read");
  await read("6 unread messages · Threads 6–6 of 6");
  await press(page, "Close inbox");

  await press(page, `Disconnect ${GOOGLE_ADDRESS}`);
  await see(page, "Connect Gmail and Google Calendar");
  await gone("::-p-text(Team check-in)");
  expect(google.refreshTokens.size).toBe(0);
});

test("a reminder comes while the jobs are shown, and leads to its interview", {
  timeout: 120_000,
}, async () => {
  const { desktop } = application.current;
  await openView(page, "Kestrova");
  // Due in a moment: one that is due already when it is registered gets no reminder.
  const scheduleIso = new Date(Date.now() + 603_000).toISOString();
  await register(theo, { title: "Platform call", companyName: "Acme", scheduleIso });
  await page.locator("::-p-text(Platform call at Acme starts in about)").setTimeout(90_000).wait();
  await until("the desktop's notice", async () =>
    (await desktop.notifications()).some(({ title }) => title === "Interview reminder"),
  );
  await desktop.clickNotification("Interview reminder");
  await read("Selected: Platform call");
});
