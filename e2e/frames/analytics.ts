import { boardAtRest, gripOf, middleOf } from "../analytics";
import { openView, slideEnds } from "../user";
import type { Bench } from "./measure";

/** The first board of the sample, while a widget is dragged: over its own place, then over others, which make way. */
export async function measureAnalytics({ page, measureLive }: Bench): Promise<void> {
  await openView(page, "Analytics");
  await slideEnds(page);
  await boardAtRest(page);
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
