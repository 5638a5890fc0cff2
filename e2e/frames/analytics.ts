import type { Page } from "puppeteer-core";
import { boardAtRest, gripOf, middleOf } from "../analytics";
import { openView, slideEnds } from "../user";
import type { Bench } from "./measure";

/** The longest time without a frame. */
async function longestGap(page: Page): Promise<number> {
  const size = await page.evaluate(() => ({ width: innerWidth, height: innerHeight }));
  const gaps = await page.evaluateHandle(() => {
    const seen = { longest: 0, last: performance.now() };
    requestAnimationFrame(function step(now) {
      seen.longest = Math.max(seen.longest, now - seen.last);
      seen.last = now;
      requestAnimationFrame(step);
    });
    return seen;
  });
  for (let step = 1; step <= 40; step += 1)
    await page.setViewport({ ...size, width: size.width - 10 * step });
  await boardAtRest(page);
  const { longest } = await gaps.jsonValue();
  await page.setViewport(null);
  await boardAtRest(page);
  return longest;
}

/** The first board of the sample, while a widget is dragged: over its own place, then over others, which make way. */
export async function measureAnalytics({ page, measure, measureLive }: Bench): Promise<void> {
  await measure(
    "the board is opened",
    () => openView(page, "Analytics"),
    () => openView(page, "Chat"),
  );
  await slideEnds(page);
  await boardAtRest(page);
  console.log(
    `${(await longestGap(page)).toFixed(0).padStart(6)} ms  longest gap while the window's edge is dragged`,
  );
  // By its text: asking for a role makes the browser keep a tree for screen readers, which would be measured too.
  await page.locator("::-p-text(Customize layout)").click();
  await boardAtRest(page);
  const from = await middleOf(page, gripOf("Jobs submitted"));
  const to = await middleOf(page, gripOf("Apply conversion"));
  const watched = await page.evaluateHandle(() => {
    const charts = [
      ...document.querySelectorAll(".recharts-wrapper, .analytics-widget svg:has([data-location])"),
    ];
    const redrawn = new Set<Element>();
    const all = { subtree: true, childList: true, attributes: true, characterData: true };
    for (const chart of charts) new MutationObserver(() => redrawn.add(chart)).observe(chart, all);
    return { charts, redrawn };
  });

  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + 8, from.y);
  await measureLive("one step of a drag", (round) => page.mouse.move(from.x + 10 + (round % 20), from.y));
  await measureLive("one step of a drag at which other widgets make way", (round) =>
    page.mouse.move(round % 2 === 0 ? to.x : from.x, from.y),
  );
  await page.mouse.up();
  await boardAtRest(page);
  console.log(
    await watched.evaluate(({ charts, redrawn }) => {
      const count = charts.filter((chart) => redrawn.has(chart) || !chart.isConnected).length;
      return `${String(count).padStart(6)} of ${charts.length} charts were drawn again`;
    }),
  );
}
