/*
 * Takes interviews in the Co-pilot from preparation through live captions and video recording to
 * review, export and deletion. The tests share one application, one sound source and the recording
 * folder, and they build on each other: a later one may resume a call, count files or start from
 * an agent that an earlier one left. They therefore need their written order. Speech goes in
 * through the shared sound, and the results are checked both on the page and in the files on disk.
 */
import { execFileSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { until } from "./application";
import { openSampleInterview } from "./calendar";
import { endInterview, openInterview, pauseLive, prepareAgent, seeCaptioned, startLive } from "./copilot";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { choose, enterSample, openView, press, see } from "./user";

/**
 * Comes before the application, which is started with the variables that this provides.
 */
const sound = shareSound();
const application = shareApplication({ sample: true, variables: sound.variables });

/**
 * Filled by the first test from the form. The listing below reads it at each call, so it can't be
 * used before that.
 */
let folder = "";
const recordings = () =>
  readdirSync(folder)
    .filter((name) => name.endsWith(".webm"))
    .sort();

/**
 * The word becomes a case-sensitive pattern that one finished caption must match, so it has to
 * stand in the sentence as written. The sentence may be spoken several times until it does.
 */
const say = (voice: "call" | "microphone", sentence: string, word: string) =>
  seeCaptioned(application.current.page, new RegExp(word), () => sound.speak(voice, sentence));

/** On a busy machine the encoder takes its time over the first picture. */
const isBeingWritten = () =>
  until("the first piece of the recording", () => recordings().some((name) => name.startsWith(".stream-")));

/**
 * Drags from (100, 100) to (700, 500), which gives a width of 600 and a height of 400.
 */
async function drawRegion(): Promise<void> {
  const { browser } = application.current;
  const picker = (await (
    await browser.waitForTarget((target) => target.url().startsWith("data:text/html"))
  ).page())!;
  // A drag that comes before the picker reacts to the mouse leaves the dock hidden, so the whole
  // drag is repeated until the dock shows.
  await until("the region to be drawn", async () => {
    await picker.mouse.move(100, 100);
    await picker.mouse.down();
    await picker.mouse.move(700, 500, { steps: 2 });
    await picker.mouse.up();
    return picker.evaluate(() => document.getElementById("dock")?.hidden === false);
  });
  await picker.keyboard.down("Enter");
}

/**
 * Looks up the application's current state at each step, because a page taken before the restart
 * belongs to the run that has ended.
 */
async function restart(): Promise<void> {
  await application.current.restart();
  await enterSample(application.current);
  await openView(application.current.page, "Co-pilot");
}

test("an interview is prepared on a fresh machine and recorded; a pause saves the recording", async () => {
  const { page } = application.current;
  await enterSample(application.current);
  await openInterview(page);
  await page.waitForSelector('[aria-label="Resume PDF preview"] canvas');
  folder = await page.$eval(
    '::-p-aria([name="Recording folder"][role="textbox"])',
    (field) => (field as HTMLInputElement).value,
  );
  await press(page, "Recording Off");
  await press(page, "Select Recording Region");
  await drawRegion();
  await see(page, "Last selected: X 100, Y 100, W 600, H 400");
  await prepareAgent(page);
  await startLive(page);
  await see(page, "REC");
  await say("call", "What is your favorite language?", "language");
  await isBeingWritten();
  await pauseLive(page);

  // A piece still being written starts with a dot and sorts before "interview-", so a leftover
  // would land in the first name and fail the pattern below.
  const [name, ...others] = recordings();
  expect([name, others]).toEqual([expect.stringMatching(/^interview-.+-mixed\.webm$/), []]);
  const streams = execFileSync("ffprobe", [
    "-v",
    "error",
    "-show_entries",
    "stream=codec_type",
    "-of",
    "csv=p=0",
    join(folder, name),
  ]);
  // ffprobe prints one line per stream. Sorting makes their order in the file irrelevant, while a
  // missing or additional track still fails.
  expect(String(streams).trim().split("\n").sort()).toEqual(["audio", "video"]);
});

test("quitting in the middle of the call asks and saves it first, and the interview goes on after the restart", async () => {
  // Kept from before the restart, since the question about leaving has to be answered in the old
  // window.
  const call = application.current;
  await startLive(call.page, "Resume live");
  await call.desktop.clickTrayMenu("Quit");
  await press(call.page, "Cancel");
  await say("microphone", "I like to work with other people.", "people");
  await isBeingWritten();
  // Both run together: the restart can't finish until the question that quitting raises is
  // answered, so awaiting it alone would hang.
  await Promise.all([restart(), press(call.page, "Leave the call")]);
  // One file is from the pause in the first test, the other from this quit. A leftover piece would
  // break the count or the pattern.
  expect(recordings()).toEqual(Array(2).fill(expect.stringMatching(/^interview-/)));

  const { page } = application.current;
  await startLive(page);
  await see(page, "Captions are saving without video recording.");
  await say("call", "Thank you for your time today.", "today");
  await endInterview(page);
});

test("after another restart each stretch is there with its own recording and captions, which can be exported", async () => {
  await restart();
  const { page, desktop } = application.current;
  // Queries the table anew at each call, so that filtering and deleting show in the result.
  const rows = () => page.$$('table[aria-label="Saved sessions"] tbody tr');
  await see(page, "of 5");
  await choose(page, "Filter by media type", "Recording");
  // The total still counts all five sessions while the filter leaves two rows, one for each
  // recording.
  await see(page, "5 total saved");
  expect(await rows()).toHaveLength(2);

  await (await rows())[1].click();
  await page.waitForFunction(() => (document.querySelector("video")?.videoWidth ?? 0) > 0);
  // A video whose length isn't known yet reports an infinite or NaN duration, so a finite one is
  // required, with playback at the start. Without a video element the defaults give 0, and the
  // wait goes on.
  await page.waitForFunction(() => {
    const { duration = 0, currentTime = 0 } = document.querySelector("video") ?? {};
    return Number.isFinite(duration) && duration > 1 && currentTime === 0;
  });
  await page.locator('[role="dialog"] ::-p-text(language)').click();
  await page.waitForSelector('[role="dialog"] li[aria-current]');

  const path = join(application.current.folder, "captions.txt");
  // The answer is set up before the press that brings up the dialog.
  await desktop.answerDialog({ button: 0, path });
  await press(page, "Export .txt");
  await page.waitForFunction(() => document.body.textContent?.includes("Captions exported as plain text."));
  expect(readFileSync(path, "utf8")).toMatch(/^\[00:\d\d\] Interviewer: .*language/m);
  // The candidate's sentence was spoken in the other stretch, so its absence shows that the export
  // holds this one's captions alone.
  expect(readFileSync(path, "utf8")).not.toContain("Candidate");
  await press(page, "Close session review");

  await (await (await rows())[1].$('[aria-label^="Delete session"]'))!.click();
  await press(page, "Delete");
  await until("the session to go", async () => (await rows()).length === 1);
  // Deleting the session removes its row, while both video files stay in the folder.
  expect(recordings()).toHaveLength(2);
});

test("a shortcut is changed without the old ones firing, and works from another program", async () => {
  const { page, desktop } = application.current;
  await openInterview(page);
  await prepareAgent(page);
  await press(page, "Configure copilot keyboard shortcuts");
  await page.locator('button[aria-description="Screen capture"]').click();
  // Waits until none is registered, or the keys pressed next could still set off an old shortcut.
  await until("the old shortcuts to be released", async () => (await desktop.shortcuts()).length === 0);
  await page.keyboard.down("Alt");
  await page.keyboard.press("KeyG");
  await page.keyboard.up("Alt");
  await page.waitForFunction(() => document.body.textContent?.includes("Screen capture updated."));
  await press(page, "Done");
  expect(await desktop.shortcuts()).not.toContain("Control+Shift+S");

  await desktop.pressShortcut("Alt+G");
  // This button serves as the sign that the shortcut took a capture, and pressing it clears that
  // away again.
  await press(page, "Remove capture");
  await see(page, "Capture adds images for reply · Alt+G");
  const file = join(application.current.folder, "data", "kestrova", "copilot-shortcuts-sidecar.json");
  expect(JSON.parse(readFileSync(file, "utf8")).captureScreen).toBe("Alt+G");
});

test("an earlier round is reviewed over the running call, which goes on", async () => {
  const { page } = application.current;
  // Goes on from the agent prepared in the test before, and leaves the call running for the next
  // one.
  await startLive(page);
  await openView(page, "Interviews");
  await openSampleInterview(page, "(Initial Screen, Phone call, 60m)");
  await press(page, "Review session");
  await page.waitForSelector('[role="dialog"] li');
  await press(page, "Close session review");
  // A new caption after the review has closed shows that the call is still listening.
  await say("call", "What is your favorite language?", "language");
});

test("opening another interview during a call asks first, and takes nothing of this one along", async () => {
  const { page } = application.current;
  await openView(page, "Interviews");
  await press(page, "Today");
  await openSampleInterview(page, "Live Coding");
  await press(page, "Jump to interview");
  await press(page, "Leave the call");
  await prepareAgent(page);
  // This hint stands in an empty transcript, so no caption has come over from the call that was
  // left.
  await see(page, "Start the session to see interviewer and candidate lines appear here.");
  await endInterview(page);
  await see(page, "of 5");
});

test("from the first key on the call starts and is not ended; after the device's sleep another file begins, also in the review", async () => {
  const { page } = application.current;
  await openInterview(page);
  await press(page, "Recording Off");
  await press(page, "Select Recording Region");
  await drawRegion();
  await see(page, "Last selected");

  // The label is passed as an argument because the function runs in the page, where variables of
  // the test don't exist.
  const focused = (label: string) =>
    page.waitForFunction((label) => document.activeElement?.textContent === label, {}, label);
  const prepare = await page.waitForSelector('form[aria-label="Interview preparation"] footer button');
  // Puts the focus on the button and presses Enter there. From here to the running call no step
  // sets the focus, so each Enter waits until it has moved by itself.
  await prepare!.press("Enter");
  await see(page, "Five common questions");
  await focused("Done");
  await page.keyboard.press("Enter");
  await focused("Start live");
  await page.keyboard.press("Enter");
  const startSession = "::-p-aria([name='Start Session'][role='button'])";
  // Waits without clicking, since Enter on a disabled button would do nothing.
  await page
    .locator(startSession)
    .filter((button) => !button.matches(":disabled"))
    .wait();
  await page.keyboard.press("Enter");
  await see(page, "REC");
  await focused("Pause");

  // Counts finished files only, as a piece of the new recording may already be there.
  const before = recordings().filter((name) => !name.startsWith(".")).length;
  await isBeingWritten();
  await say("call", "What is your favorite language?", "language");
  // Asleep for a minute: time goes on for the captions, and not for the recorder.
  await page.evaluate(() => {
    // The original function is held here, so that the replacement adds 60,000 ms to the real time
    // instead of calling itself.
    const { now } = Date;
    Date.now = () => now() + 60_000;
  });
  await see(page, "The recording goes on in another file.");
  await see(page, "REC");
  await isBeingWritten();
  await say("microphone", "I like to work with other people.", "people");
  await pauseLive(page);
  // One file was closed by the jump in time and one by the pause: with 2 before, there are now 4.
  expect(recordings()).toHaveLength(before + 2);
  await endInterview(page);

  await page.locator('table[aria-label="Saved sessions"] tbody tr').click();
  await see(page, "File 1 of 2");
  // This caption was spoken after the jump, so choosing it has to switch the player to the second
  // file.
  await page.locator('[role="dialog"] ::-p-text(people)').click();
  await see(page, "File 2 of 2");
  await page.locator('[role="dialog"] ::-p-text(language)').click();
  // The first file ends, and the second follows by itself.
  await see(page, "File 1 of 2");
  await see(page, "File 2 of 2");
});
