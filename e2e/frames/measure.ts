import { setTimeout as wait } from "node:timers/promises";
import { type Application, type ApplicationOptions, startApplication } from "../application";
import { enterSample } from "../user";

export const FRAME_MS = 1000 / 60;
const ROUNDS = 15;
const EVENTS = 60;
const EVENT_GAP_MS = 100;

/** The open sample workspace, and what tells the work that a change costs its window. */
export interface Bench extends Application {
  /** Prints the middle of several rounds. What `prepare` does before each is not counted. */
  measure(
    change: string,
    act: (round: number) => Promise<unknown>,
    prepare?: (round: number) => Promise<unknown>,
  ): Promise<void>;
  /** For a page that is never quiet, as in a call or a drag: prints what each of many changes adds to its work. */
  measureLive(change: string, act: (round: number) => unknown): Promise<void>;
}

function report(change: string, work: number): void {
  console.log(
    `${(work / FRAME_MS).toFixed(1).padStart(6)} frames ${work.toFixed(1).padStart(6)} ms  ${change}`,
  );
}

/** Only the work of the page's own thread counts, so that a busy machine changes little; a slow one is slow. */
export async function onBench(
  work: (bench: Bench) => Promise<void>,
  options?: ApplicationOptions,
): Promise<void> {
  const application = await startApplication({ sample: true, ...options });
  const { page } = application;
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
    report(change, rounds.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]);
  }

  async function workOver(act: (round: number) => unknown): Promise<number> {
    const before = await workOfPage();
    for (let round = 0; round < EVENTS; round += 1) await Promise.all([act(round), wait(EVENT_GAP_MS)]);
    return ((await workOfPage()) - before) / EVENTS;
  }

  async function measureLive(change: string, act: (round: number) => unknown): Promise<void> {
    const idle = await workOver(() => {});
    report(change, (await workOver(act)) - idle);
  }

  try {
    await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
    await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
    await enterSample(application);
    await work({ ...application, measure, measureLive });
  } finally {
    await application.stop();
  }
}
