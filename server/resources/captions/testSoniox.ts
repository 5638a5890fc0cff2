import { once } from "node:events";
import type { IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";

export interface TestStream {
  socket: WebSocket;
  request: IncomingMessage;
  /** Texts, and the audio as it came. */
  received: (string | Buffer)[];
  say(answer: object): void;
}

const fail = (error_code: number, error_message: string) => (stream: TestStream) =>
  stream.say({ error_code, error_message });

/** How a stream ends that could go on. */
export const BREAKS = {
  "the service's own 503": fail(503, "Cannot continue request (code 4). Please restart the request."),
  "a 408": fail(408, "Request timeout."),
  "a cut connection": ({ socket }) => socket.terminate(),
  "a line that swallows everything": ({ socket }) => socket.pause(),
} satisfies Record<string, (stream: TestStream) => void>;

/** Stands where the speech service would, and says what the test tells it to. */
export async function startTestSoniox() {
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  const streams: TestStream[] = [];
  server.on("connection", (socket, request) => {
    const received: TestStream["received"] = [];
    socket.on("message", (frame: Buffer, isBinary) => received.push(isBinary ? frame : String(frame)));
    streams.push({ socket, request, received, say: (answer) => socket.send(JSON.stringify(answer)) });
  });
  await once(server, "listening");
  const stop = () => {
    for (const { socket } of streams) socket.terminate();
    server.close();
  };
  return { url: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`, streams, stop };
}
