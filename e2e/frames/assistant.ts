import type { ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { startTestService } from "../../server/testService";
import { until } from "../application";
import { ANSWER, ask, seeIn } from "../assistant";
import { overlayPage } from "../overlay";
import { press } from "../user";
import { onLiveBench } from "./copilot";

const PIECE = "we moved the ledger. ";
const PREPARED = JSON.stringify({ mustKnowItems: [{ question: "Who are you?", answer: "An engineer." }] });

function send(response: ServerResponse, content: string, isLast = false): void {
  const choice = { index: 0, delta: { role: "assistant", content }, finish_reason: isLast ? "stop" : null };
  response.write(`data: ${JSON.stringify({ id: "paced", choices: [choice] })}\n\n`);
  if (isLast) response.end("data: [DONE]\n\n");
}

/** A model that prepares at once, and writes a reply only as fast as the bench lets it. */
async function startPacedModel() {
  const replies: ServerResponse[] = [];
  const { url, stop } = await startTestService(async (request, response) => {
    const isReply = (await text(request)).includes("interview_reply");
    response.writeHead(200, { "Content-Type": "text/event-stream" });
    send(response, isReply ? '{"reply_message":"' : PREPARED, !isReply);
    if (isReply) replies.push(response);
  });
  return { replies, url: `${url}/v1`, stop };
}

/** A live call with 2,000 captions and the overlay on, in which an answer grows to 240 words. */
export async function measureAssistant(): Promise<void> {
  const { replies, url, stop } = await startPacedModel();
  await onLiveBench(
    async (bench) => {
      const { page, fillTranscript, measureLive } = bench;
      await press(page, "Auto notes on");
      await fillTranscript(2000);
      await press(page, "Toggle external answer overlay");
      const overlay = await overlayPage(bench);
      await ask(page, "What did you do?");
      const reply = await until("the question to reach the model", () => replies[0]);
      await measureLive("a piece of a streamed answer, after 2000 lines, with the overlay on", () =>
        send(reply, PIECE),
      );
      await Promise.all([seeIn(page, ANSWER, PIECE.repeat(2)), seeIn(overlay, "#answer", PIECE.trim())]);
      send(reply, '"}', true);
    },
    { serverArgs: ["--ai-url", url, "--ai-model", "paced"] },
  ).finally(stop);
}
