import type { FastifyReply } from "fastify";

/** Often enough that a connection that broke unnoticed is found within the minute. */
const HEARTBEAT_MS = 20_000;
/** A reader that falls this far behind is cut off; a feed comes back and starts from a fresh snapshot. */
export const BACKLOG_BYTES = 16 * 1024 * 1024;

export interface EventStream {
  send(message: object): void;
  /** The reader takes an "error" as the end and never comes back: for answers, not for the feed. */
  fail(message: string, more?: object): void;
  onClose(work: () => void): void;
  /** The bytes that wait for the reader. */
  backlog(): number;
  close(): void;
  /** Without waiting for the reader. */
  cutOff(): void;
}

/** Server-sent events. The window's reader knows line feeds alone. `mayGoOn` is asked at every heartbeat. */
export function openEventStream(reply: FastifyReply, mayGoOn = () => true): EventStream {
  reply.hijack();
  const { raw } = reply;
  for (const [name, value] of Object.entries(reply.getHeaders())) if (value) raw.setHeader(name, value);
  raw.writeHead(200, {
    "Content-Type": "text/event-stream",
    // Else nginx keeps all back until four kilobytes are together.
    "X-Accel-Buffering": "no",
  });

  const write = (event: string, data: object) => {
    if (raw.writableEnded || raw.destroyed) return;
    raw.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
    if (raw.writableLength > BACKLOG_BYTES) raw.destroy();
  };
  const heartbeat = setInterval(() => (mayGoOn() ? write("heartbeat", {}) : raw.end()), HEARTBEAT_MS);
  raw.on("close", () => clearInterval(heartbeat));

  return {
    send: (message) => write("message", message),
    fail: (message, more) => write("error", { message, ...more }),
    onClose: (work) => raw.on("close", work),
    backlog: () => raw.writableLength,
    close: () => raw.end(),
    cutOff: () => raw.destroy(),
  };
}
