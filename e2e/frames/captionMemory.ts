import { setTimeout as wait } from "node:timers/promises";
import type { LiveBench } from "./copilot";

/** Half an hour at 160 words a minute, with one result of the recogniser for every word. */
const LINES_IN_HALF_HOUR = 400;
const WORDS = "and then we moved the ledger to its own service in step".split(" ");
const LINES_IN_TURN = 4;

/** What the page holds after each half hour of a two-hour call, whose words come as fast as it takes them. */
export async function measureCaptionMemory({ page, hear }: LiveBench): Promise<void> {
  const devtools = await page.createCDPSession();
  let said = 0;
  let letters = 0;

  async function takeTurn(): Promise<void> {
    const lane = (said / LINES_IN_TURN) % 2;
    for (const last = said + LINES_IN_TURN; said < last; ) {
      for (let count = 1; count < WORDS.length; count += 1)
        hear(lane, WORDS.slice(0, count).join(" "), false);
      const line = `${WORDS.join(" ")} ${++said}.`;
      letters += line.length;
      hear(lane, line, true);
    }
    const newest = '[aria-label="Captions"] > div > div:last-child > div:last-child';
    while (
      !(await page.evaluate(`document.querySelector('${newest}')?.textContent.endsWith("step ${said}.")`))
    ) {
      await wait(20);
    }
  }

  for (const halfHours of [0.1, 1, 2, 3, 4]) {
    while (said < halfHours * LINES_IN_HALF_HOUR) await takeTurn();
    await devtools.send("HeapProfiler.collectGarbage");
    const { usedSize } = await devtools.send("Runtime.getHeapUsage");
    const { nodes } = await devtools.send("Memory.getDOMCounters");
    const held = `${(usedSize / 2 ** 20).toFixed(1).padStart(6)} MB of heap, ${nodes} nodes`;
    console.log(
      `${held} after ${halfHours * 30} minutes of words: ${said} lines, ${Math.round(letters / 1024)} KB of text`,
    );
  }
}
