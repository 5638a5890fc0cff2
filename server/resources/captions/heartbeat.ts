import type { WebSocket } from "ws";

/** Of a connection that is gone without a word, the system tells a quarter of an hour later. */
export function endWhenSilent(socket: WebSocket, intervalMs: number): void {
  let hasAnswered = true;
  const hear = () => {
    hasAnswered = true;
  };
  socket.on("pong", hear);
  // On a slow line the answer to a ping waits behind the sound.
  socket.on("message", hear);
  const heartbeat = setInterval(() => {
    if (!hasAnswered) return socket.terminate();
    hasAnswered = false;
    socket.ping();
  }, intervalMs);
  socket.once("close", () => clearInterval(heartbeat));
}
