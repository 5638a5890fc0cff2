import { setTimeout as wait } from "node:timers/promises";
import { startApplication } from "./application";
import { choose, fill, press, see } from "./user";

/**
 * `npm run frames` tells what the window works for each change in the jobs table, a hundred jobs and every column shown,
 * as a part of one frame. Only the work of the page's own thread counts, so that a busy machine changes little; a slow
 * one is slow.
 */
const FRAME_MS = 1000 / 60;
const ROUNDS = 15;

const application = await startApplication({ sample: true });
const { page, sampleOwner } = application;
const devtools = await page.createCDPSession();

/** The milliseconds that the page's thread has worked since it began. */
async function workOfPage(): Promise<number> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0);
}

/** Waits until the page has nothing left to do, and tells what it has worked. */
async function workWhenQuiet(): Promise<number> {
  for (let last = await workOfPage(), calm = 0; ; ) {
    await wait(50);
    const now = await workOfPage();
    calm = now - last < 1 ? calm + 1 : 0;
    if (calm === 5) return now;
    last = now;
  }
}

async function measure(
  change: string,
  act: (round: number) => Promise<unknown>,
  prepare?: (round: number) => Promise<unknown>,
): Promise<void> {
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await prepare?.(round);
    const before = await workWhenQuiet();
    await act(round);
    rounds.push((await workWhenQuiet()) - before);
  }
  const work = rounds.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
  console.log(
    `${(work / FRAME_MS).toFixed(1).padStart(6)} frames ${work.toFixed(1).padStart(6)} ms  ${change}`,
  );
}

try {
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  await see(page, "Welcome back");
  await fill(page, "Email", sampleOwner.email);
  await fill(page, "Password", sampleOwner.password);
  await page.keyboard.press("Enter");
  await page.locator("main button ::-p-text(Northlight Careers)").click();
  await press(page, "Jump into workspace");
  await page.locator('nav[aria-label="Main navigation"] ::-p-text(Kestrova)').click();
  await see(page, "1-20 of");

  const [loading] = await Promise.all([
    page.waitForResponse(
      (response) => response.url().includes("pageSize=100") && response.request().method() === "GET",
    ),
    choose(page, "Rows per page", "100"),
  ]);
  const { jobs } = await loading.json();
  await see(page, "1-100 of");

  await page.locator('::-p-aria([name="Search jobs… (Enter)"])').click();
  await measure("nothing: so much of each is the measuring itself", async () => {});
  await measure("a key in the search field", () => page.keyboard.press("a"));
  await page.locator('::-p-aria([name="Filter by company"])').click();
  await measure("a key in a column's filter", () => page.keyboard.press("a"));
  await press(page, "Select row 2 for batch actions");
  await press(page, "Select row 1 for batch actions");
  await measure("a job ticked, or no longer", () => page.keyboard.press("Space"));
  // As another window of the same person would.
  await measure("a change that comes from elsewhere", (round) =>
    fetch(`${new URL(loading.url()).origin}/api/jobs/${jobs[round].id}`, {
      method: "PATCH",
      headers: { ...loading.request().headers(), "Content-Type": "application/json" },
      body: JSON.stringify({ patch: { tags: ["Seen"] } }),
    }),
  );
  await measure(
    "a filter, or all jobs again",
    () => page.keyboard.press("Enter"),
    async (round) => {
      await page.locator('::-p-aria([name="Filter by applied status"])').click();
      await page.keyboard.type(round % 2 === 0 ? "Applied" : "All");
    },
  );
} finally {
  await application.stop();
}
