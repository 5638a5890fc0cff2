import { expect, test } from "vitest";
import { openSampleInterview } from "./calendar";
import { shareApplication } from "./shareApplication";
import { enterSample, openView, press } from "./user";

const application = shareApplication({ sample: true });

test("a saved session is reviewed from the calendar, which shows its interview again afterwards", async () => {
  const { page } = application.current;
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  await enterSample(application.current);
  await openView(page, "Interviews");
  await openSampleInterview(page, "(Initial Screen, Phone call, 60m)");
  const selection = () =>
    page
      .locator("footer ::-p-text(Selected:)")
      .map(({ textContent }) => textContent)
      .wait();
  const selected = await selection();
  await press(page, "Review session");
  await page.waitForSelector('[role="dialog"] li');
  await press(page, "Close session review");

  await openView(page, "Interviews");
  expect(await selection()).toBe(selected);
});
