import type { FastifyReply } from "fastify";
import { type EventStream, openEventStream } from "../../frame/eventStream";
import { Refusal } from "../../frame/refusals";

const UNREAD_BYTES = 64 * 1024;

/**
 * Sends progress and then the result. The stream opens with its first event, so that what fails before it is an
 * ordinary refusal, with the status and the code by which the window decides to ask again.
 */
export async function streamAnswer<Progress extends object>(
  reply: FastifyReply,
  work: (report: (progress: Progress) => void) => Promise<object>,
): Promise<FastifyReply> {
  let stream: EventStream | undefined;
  let lastReport = "";
  const send = (type: string, data: object) => {
    stream ??= openEventStream(reply);
    stream.send({ type, data });
  };
  const report = (progress: Progress) => {
    // Each preview has the whole text so far. A long answer would pile them up until the stream is cut off.
    if ("replyPreview" in progress && stream && stream.backlog() > UNREAD_BYTES) return;
    const previous = lastReport;
    lastReport = JSON.stringify(progress);
    if (lastReport !== previous) send("progress", progress);
  };

  try {
    send("result", await work(report));
  } catch (error) {
    if (!stream || !(error instanceof Refusal)) throw error;
    const { message, status, code, retryAfterMs } = error;
    // By these last words the window knows that asking again is worth it.
    const last = status >= 500 ? " The stream ended without a result." : "";
    stream.fail(message + last, { status, code, retryAfterMs });
  } finally {
    stream?.close();
  }
  return reply;
}
