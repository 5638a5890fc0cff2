import { startHeldModel } from "../../server/ai/resume/heldModel";
import { until } from "../application";
import { choose, fill, openView, press, see } from "../user";
import { onBench } from "./measure";

const RUNNING = 20;

/** A hundred jobs, twenty of them being filled. Each piece of the model's answer moves one chip on. */
export async function measureTailoring(): Promise<void> {
  const model = await startHeldModel();
  try {
    await onBench(
      async ({ page, measure }) => {
        await openView(page, "Kestrova");
        await choose(page, "Rows per page", "100");
        await see(page, "1-100 of");
        await fill(page, "Preset ATS threshold", "100");
        const staged =
          '::-p-xpath(//tbody/tr[.//*[starts-with(@aria-label, "Staged")]]//input[@type="checkbox"])';
        for (const box of (await page.$$(staged)).slice(0, RUNNING)) await box.click();
        await press(page, "Fill empty chips");
        await until("the model to be asked", () => model.waiting() === 3);
        const busy = await page.$$('[aria-label="Cancel generation"]');

        await page.evaluate(() => {
          const cells = new Set<Element | null | undefined>();
          new MutationObserver((changes) => {
            for (const { target } of changes) cells.add(target.parentElement?.closest("td"));
            document.body.dataset.cellsDrawn = String(cells.size);
          }).observe(document.querySelector("tbody")!, {
            subtree: true,
            childList: true,
            characterData: true,
            attributes: true,
          });
          window.addEventListener("count-anew", () => cells.clear());
        });
        await measure(`a progress event, with ${busy.length} chips at work`, async (round) => {
          await page.evaluate(() => window.dispatchEvent(new Event("count-anew")));
          // A model that names a section again takes the progress back to it.
          model.say(round === 0 ? '{"experience":[{},' : round % 2 ? '{},{}],"experience":[{},' : "{},{},");
        });
        console.log(
          `  cells changed by the last one: ${await page.evaluate(() => document.body.dataset.cellsDrawn)}`,
        );
      },
      { serverArgs: model.serverArgs },
    );
  } finally {
    model.stop();
  }
}
