import { expect, test } from "vitest";
import { until } from "./application";
import { ANSWER, ask, askAloud, followQuestions, seeIn } from "./assistant";
import { endInterview, fillPreparation, startLive } from "./copilot";
import { overlayPage } from "./overlay";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { enterSample, openView, press, see } from "./user";

/** The assistant as `npm start` alone gives it: basic captions, and the built-in writer. */
const sound = shareSound();
const application = shareApplication({ sample: true, variables: sound.variables });

let answer = "";

test("on a fresh machine the assistant is prepared from the person's own words", async () => {
  const { page } = application.current;
  await enterSample(application.current);
  await fillPreparation(page);
  await press(page, "Prepare Agent");
  await see(page, "Tell me about yourself.");
  await see(page, "Led the migration of forty services to Kubernetes");
  await press(page, "Done");
});

test("a spoken question is answered once, in the overlay and the panel, while the jobs are shown", async () => {
  const { page } = application.current;
  const timesAsked = followQuestions(application.current);
  await press(page, "Auto reply");
  await startLive(page);
  await press(page, "Toggle external answer overlay");
  const overlay = await overlayPage(application.current);
  await openView(page, "Kestrova");

  await askAloud(sound, overlay);
  // On a busy machine the sound has gaps and is misheard, so any line of the resume counts.
  await overlay.waitForFunction(() =>
    /Built|Led|Mentored/.test(document.querySelector("#answer")?.textContent ?? ""),
  );
  await openView(page, "Co-pilot");
  expect(await timesAsked()).toBe(1);
  answer = await page.$eval(`${ANSWER} .answer-structured > :last-child`, ({ textContent }) => textContent);
  expect(answer).toMatch(/Built the payments API|Led the migration|Mentored five engineers/);
  await seeIn(overlay, "#answer", answer);
  await seeIn(page, '[aria-label="Interview context"]', "The interviewer is on");
});

test("a task that needs a model says so, and the last answer stays", async () => {
  const { page } = application.current;
  await ask(page, "Write a function that reverses a list");
  await seeIn(page, ANSWER, "Writing code or a design needs an AI model");
  await seeIn(await overlayPage(application.current), "body", "needs an AI model");
  await seeIn(page, ANSWER, answer);
});

test("its memory outlasts a restart, and not the end of the interview", async () => {
  // In the middle of the call, so it asks.
  await Promise.all([application.current.restart(), press(application.current.page, "Leave the call")]);
  await enterSample(application.current);
  const { page } = application.current;
  await openView(page, "Co-pilot");
  await seeIn(page, ANSWER, answer);

  const resetting = page.waitForRequest(
    (request) => request.method() === "POST" && request.url().endsWith("/reset"),
  );
  await endInterview(page);
  const reset = await resetting;
  await until("the server to forget", async () => {
    const snapshot = await fetch(new URL("snapshot", reset.url()), { headers: reset.headers() });
    return (await snapshot.json()).data.isPrepared === false;
  });
});
