import { borrowSession, pointAt } from "../calendar";
import { openView, see } from "../user";
import type { Bench } from "./measure";

const STORED = 2000;
const IN_A_WEEK = 150;
const DAY_MS = 86_400_000;

/** The calendar with 2,000 interviews more, 150 in each week: the shown one, the next, and those before. */
export async function measureCalendar({ page, measure }: Bench): Promise<void> {
  const ask = await borrowSession(page, () => openView(page, "Interviews"));
  await see(page, "Mock interview with Theo");
  const sunday = Date.parse(
    await page.$eval("[data-day]", (column) => column.getAttribute("data-day") ?? ""),
  );
  const { profiles } = (await ask("GET /api/workspace/profiles")).state;
  const own = profiles.filter(
    ({ profileAccess }: { profileAccess?: string }) => profileAccess !== "collaborator",
  );
  for (let index = 0; index < STORED; index += 1) {
    const [week, inWeek] = [1 - Math.floor(index / IN_A_WEEK), index % IN_A_WEEK];
    const start = sunday + (week * 7 + (inWeek % 7)) * DAY_MS + (16 + Math.floor(inWeek / 7)) * 1_800_000;
    await ask("POST /api/interviews", {
      profileId: own[index % own.length].id,
      title: `Engineer ${index}`,
      companyName: "Lumen Pay",
      scheduleIso: new Date(start).toISOString(),
      durationMinutes: [60, 45, 60, 30, 90][index % 5],
    });
  }
  // The window is not told of what is sent with its own session.
  await page.reload();
  await page.locator("main button ::-p-text(Northlight Careers)").click();
  // By its text: asking for a role makes the browser keep a tree for screen readers, which would be measured too.
  await page.locator("::-p-text(Jump into workspace)").click();
  await openView(page, "Interviews");
  await page.waitForFunction(
    (count) => document.querySelectorAll("[data-day] button").length >= count,
    {},
    IN_A_WEEK,
  );

  const block = await page.locator(`[data-day] [aria-label*="Engineer ${IN_A_WEEK + 31} "]`).waitHandle();
  await block.hover();
  await page.mouse.down();
  const steps = await Promise.all([0, 1, 2, 3].map((step) => pointAt(page, 2 + (step % 3), 12 + step / 4)));
  await measure("one step of a drag, 150 interviews shown", (round) =>
    page.mouse.move(steps[round % 4].x, steps[round % 4].y),
  );
  await page.keyboard.press("Escape");
  await page.mouse.up();
  await page.mouse.move(0, 0);

  await measure(
    "turning the week, 150 interviews in each",
    () => page.keyboard.press("Enter"),
    (round) => page.focus(`[aria-label="${round % 2 === 0 ? "Next" : "Previous"} week"]`),
  );
}
