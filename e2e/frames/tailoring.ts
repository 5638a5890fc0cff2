/*
 * Measures what progress events cost the jobs table while many of its rows are being filled. The
 * model is held: it answers only when the bench lets it say something, so each round is one piece
 * of an answer. A set that lives in the page collects the cells that change meanwhile.
 */
import type { Page } from "puppeteer-core";
import { startHeldModel } from "../../server/ai/resume/heldModel";
import { until } from "../application";
import { choose, fill, openView, press, see } from "../user";
import { type Bench, onBench } from "./measure";

const AT_WORK = 20;

type HeldModel = Awaited<ReturnType<typeof startHeldModel>>;

export async function measureTailoring(): Promise<void> {
  const model = await startHeldModel();
  await onBench((bench) => measureProgress(bench, model), { serverArgs: model.serverArgs }).finally(
    model.stop,
  );
}

/** A hundred jobs, twenty of them being filled. Each piece of the model's answer moves the first chip. */
async function measureProgress({ page, measure }: Bench, model: HeldModel): Promise<void> {
  await openView(page, "Kestrova");
  await choose(page, "Filter by ATS tier", "Staged");
  await choose(page, "Rows per page", "100");
  await see(page, "1-100 of");
  await fill(page, "Preset ATS threshold", "100");
  for (let row = 1; row <= AT_WORK; row++) await press(page, `Select row ${row} for batch actions`);
  await see(page, `Clear selection (${AT_WORK})`);
  await page.$eval("tbody tr", (first) => first.scrollIntoView({ block: "end" }));
  await press(page, "Fill empty chips");
  // Three requests wait at the model although twenty rows are chosen. From then on nothing moves
  // until the model speaks.
  await until("the model to be asked", () => model.waiting() === 3);

  const changedCells = await watchCells(page);
  await measure("nothing, while chips are at work", async () => {});
  // The pieces join into one text: after rounds 0 to 2 it reads
  // {"experience":[{},{},{}],"experience":[ and so the progress goes up and back. The set is
  // emptied before each round, which leaves the cells of round 14 for the line printed below.
  await measure(
    `a progress event, with ${AT_WORK} chips at work`,
    // A model that begins a section again takes the progress back to it.
    async (round) => model.say(round === 0 ? '{"experience":[' : round % 2 ? "{},{}," : '{}],"experience":['),
    () => changedCells.evaluate((cells) => cells.clear()),
  );
  console.log(`  cells that the last one changed: ${await changedCells.evaluate((cells) => cells.size)}`);
}

function watchCells(page: Page) {
  return page.evaluateHandle(() => {
    const cells = new Set<unknown>();
    const all = { subtree: true, childList: true, characterData: true, attributes: true };
    new MutationObserver((changes) => {
      // The search starts at the parent because a changed text node has no closest of its own.
      for (const { target } of changes) cells.add(target.parentElement?.closest("td"));
    }).observe(document.querySelector("tbody")!, all);
    return cells;
  });
}
