import { setTimeout as wait } from "node:timers/promises";
import { startTestSoniox, type TestStream } from "../../server/resources/captions/testSoniox";
import { type ApplicationOptions, until } from "../application";
import { openInterview, prepareAgent, startLive } from "../copilot";
import { plugInDevices } from "../pluggedDevices";
import { type Bench, onBench } from "./measure";

const SENTENCE = "and then we moved the ledger to its own service without a minute of downtime";

/** A live interview in which the bench says what was heard. */
export interface LiveBench extends Bench {
  /** One result of the recogniser, on the interviewer's lane (0) or the candidate's (1). */
  hear(lane: number, text: string, isFinal: boolean): void;
  /** Both sides take turns, two lines each, until the transcript has so many. */
  fillTranscript(lines: number): Promise<void>;
}

export async function onLiveBench(
  work: (bench: LiveBench) => Promise<void>,
  options: ApplicationOptions = {},
): Promise<void> {
  const soniox = await startTestSoniox();
  const run = async (bench: Bench) => {
    const { page } = bench;
    await openInterview(page);
    await prepareAgent(page);
    await plugInDevices(page);
    await startLive(page);
    const isInterviewer = ({ received }: TestStream) =>
      JSON.parse(String(received[0])).enable_speaker_diarization;
    await until(
      "both lanes",
      () => soniox.streams.filter(({ received }) => received.length > 0).length === 2,
    );
    const lanes = soniox.streams.toSorted((a, b) => Number(isInterviewer(b)) - Number(isInterviewer(a)));
    const hear: LiveBench["hear"] = (lane, text, is_final) =>
      lanes[lane].say({ tokens: [{ text, is_final }] });

    let heard = 0;
    async function fillTranscript(lines: number): Promise<void> {
      for (; heard < lines; heard += 2) {
        const lane = (heard / 2) % 2;
        hear(lane, `${SENTENCE}.`, true);
        hear(lane, `That was step ${heard}.`, true);
        // The two lanes are two connections: one's lines would overtake the other's.
        await wait(10);
      }
      await page.waitForFunction(
        (last) => document.querySelector('[aria-label="Captions"]')?.textContent?.includes(last),
        { polling: 500, timeout: 300_000 },
        `step ${heard - 2}.`,
      );
      // The last batch leaves for the server.
      await wait(3000);
    }

    await work({ ...bench, hear, fillTranscript });
  };
  try {
    await onBench(run, {
      ...options,
      serverArgs: ["--soniox-url", soniox.url, ...(options.serverArgs ?? [])],
      serverVariables: { KESTROVA_SERVER_SONIOX_KEY: "imitation", ...options.serverVariables },
    });
  } finally {
    soniox.stop();
  }
}

export async function measureCaptions({
  hear,
  fillTranscript,
  measureLive,
  desktop,
  page,
}: LiveBench): Promise<void> {
  const words = SENTENCE.split(" ");
  const growLine = (round: number) => hear(0, words.slice(0, 1 + (round % words.length)).join(" "), false);
  const finishLine = (round: number) => hear(round % 2, `${SENTENCE}.`, true);

  // Notes are taken at each change of the speaker: a request and its answer, which are told apart below.
  const switchNotes = () => page.locator('[aria-label^="Auto notes"]').click();
  await switchNotes();
  for (const lines of [20, 2000]) {
    await fillTranscript(lines);
    await measureLive(`a word is added to a caption, after ${lines} lines`, growLine);
    await measureLive(`a caption is finished and the speaker changes, after ${lines} lines`, finishLine);
  }
  await desktop.pressShortcut("Control+Shift+O");
  await measureLive("a word is added, with the overlay on", growLine);
  await switchNotes();
  await measureLive(
    "the speaker changes, with the overlay on, and notes are asked for and shown",
    finishLine,
  );
}
