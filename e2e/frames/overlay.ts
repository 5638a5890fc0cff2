/*
 * Measures how long the first words of an answer take from the main window to the overlay. A test
 * model gives every round an opening of its own, and both pages note the time at which they first
 * meet it. The model has to run before the application starts, which gets its arguments and
 * variables from it.
 */
import { startTestModel } from "../../server/ai/testModel";
import { ask } from "../assistant";
import { fillPreparation, prepareAgent } from "../copilot";
import { overlayPage } from "../overlay";
import { press } from "../user";
import { type Bench, FRAME_MS, onBench } from "./measure";

const ROUNDS = 15;

/** Time on the clock, through three processes: unlike the other figures it grows on a busy machine. */
async function timeFirstWords(bench: Bench, answerWith: (opening: string) => void): Promise<void> {
  const { page } = bench;
  await fillPreparation(page);
  await prepareAgent(page);
  await press(page, "Toggle external answer overlay");
  const overlay = await overlayPage(bench);
  const delays: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // The closing x keeps the rounds apart: "R1" would also be found in "R10x", but "R1x" is not.
    const opening = `R${round}x`;
    answerWith(opening);
    // The words have reached the window when it reads them from the stream.
    const arrived = await page.evaluateHandle((opening) => {
      // The page's own decoder is wrapped until the opening comes by, and then put back, so that
      // wrappers do not pile up over the rounds.
      const { decode } = TextDecoder.prototype;
      const time = new Promise<number>((resolve) => {
        TextDecoder.prototype.decode = function (...input) {
          const text = decode.apply(this, input);
          if (!text.includes(opening)) return text;
          TextDecoder.prototype.decode = decode;
          resolve(Date.now());
          return text;
        };
      });
      // The promise travels inside an object because evaluateHandle would wait for a bare one, and
      // the question that fulfils it is asked only later.
      return { time };
    }, opening);
    const shown = await overlay.evaluateHandle((opening) => {
      const time = new Promise<number>((resolve) => {
        const watch = new MutationObserver(
          () => document.body.textContent.includes(opening) && resolve(Date.now()),
        );
        watch.observe(document.body, { childList: true, subtree: true });
      });
      return { time };
    }, opening);
    await ask(page, `What about point ${round}?`);
    // Date.now is used on both sides since performance.now counts from a different origin in each
    // page.
    delays.push((await shown.evaluate(({ time }) => time)) - (await arrived.evaluate(({ time }) => time)));
    await overlay.waitForSelector(".chip.ready");
  }
  const delay = delays.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)];
  const figures = `${(delay / FRAME_MS).toFixed(1).padStart(6)} frames ${delay.toFixed(1).padStart(6)} ms`;
  console.log(`${figures}  an answer's first words, from the window to the overlay`);
}

export async function measureOverlay(): Promise<void> {
  const { mock, serverArgs, serverVariables } = await startTestModel();
  const answerWith = (opening: string) => {
    const content = JSON.stringify({
      reply_message: `${opening} is where I would begin, and then I would measure.`,
    });
    // The earlier answers are cleared first, or the catch-all for the preparation could still
    // match.
    mock.clearFixtures().onMessage(/just said/, { content }, { latency: 40, chunkSize: 24 });
  };
  mock.onMessage(/./, {
    content: JSON.stringify({ mustKnowItems: [{ question: "Why us?", answer: "The work." }] }),
  });
  await onBench((bench) => timeFirstWords(bench, answerWith), { serverArgs, serverVariables }).finally(() =>
    mock.stop(),
  );
}
