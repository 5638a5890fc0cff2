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
