import type { Page } from "puppeteer-core";
import type { ReplyAnalysisWire } from "#lib/records/assistant";
import { ANSWER, ask, seeIn } from "../assistant";
import { endInterview, openInterview, prepareAgent } from "../copilot";
import type { Scenes } from "../scenes";
import { press } from "../user";

const SPOKEN =
  "I would keep a bucket of tokens for each client, and refill it when the client next asks.\n\nThat makes every check constant time, and idle clients cost nothing.";
const BEFORE = "def allow(bucket):\n    bucket.tokens -= 1\n    return bucket.tokens >= 0";
const AFTER = BEFORE.replace("    bucket.tokens -= 1", "    bucket.refill(now())\n    bucket.tokens -= 1");

const file = (content: string) => ({ path: "limiter.py", language: "python", content });

/** The sample's server has no model, so the next reply is played to the page. Without an analysis it goes on streaming. */
function playReply(page: Page, analysis?: Partial<ReplyAnalysisWire>): Promise<void> {
  const snapshot = { isPrepared: true, messages: [{ role: "candidate", text: SPOKEN }] };
  const event = analysis
    ? { type: "result", data: { analysis, snapshot } }
    : { type: "progress", data: { replyPreview: SPOKEN } };
  return page.evaluate(
    (block, ends) => {
      const { fetch } = window;
      window.fetch = async (address, options) => {
        if (!String(address).endsWith("/generate-reply")) return fetch(address, options);
        window.fetch = fetch;
        const start = (stream: ReadableStreamDefaultController) => {
          stream.enqueue(new TextEncoder().encode(block));
          if (ends) stream.close();
          else options?.signal?.addEventListener("abort", () => stream.close());
        };
        return new Response(new ReadableStream({ start }));
      };
    },
    `event: message\ndata: ${JSON.stringify(event)}\n\n`,
    analysis !== undefined,
  );
}

export const assistantScenes: Scenes = {
  async "assistant-answer"(page) {
    await openInterview(page);
    await prepareAgent(page);
    await ask(page, "Walk me through a recent project you owned end to end.");
    await page.waitForSelector(`${ANSWER} .answer-structured`);
  },
  async "assistant-needs-model"(page) {
    await ask(page, "Write a rate limiter in Python.");
    await seeIn(page, ANSWER, "needs an AI model");
    await page.focus('[aria-label="Prompt"] textarea');
  },
  async "assistant-coding"(page) {
    await playReply(page, { coding_files: [file(BEFORE)], coding_session_scope: "new_solution" });
    await ask(page, "Write a rate limiter in Python.");
    await seeIn(page, ANSWER, "bucket of tokens");
    const files = [{ ...file(AFTER), before: BEFORE, after: AFTER, unified_diff: "" }];
    await playReply(page, {
      question: "How is the bucket refilled?",
      coding_files: [file(AFTER)],
      coding_follow_up_diff: { commit_message: "Refill on demand", files },
    });
    await ask(page, "How is the bucket refilled?");
    await page.waitForSelector('[aria-label="Prompt"] textarea:enabled');
    await press(page, "Open coding and diagrams pane (new content)");
    await seeIn(page, '[aria-label="Diff"]', "Refill on demand");
  },
  async "assistant-streaming"(page) {
    await press(page, "Close live coding workspace");
    await playReply(page);
    await ask(page, "What does that cost?");
    await seeIn(page, `${ANSWER} [data-answer-scroller]`, "cost nothing");
  },
  "assistant-ended": endInterview,
};
