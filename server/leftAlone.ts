import type { Server } from "node:http";

const QUIET_MS = 60_000;

/**
 * For a server whose starter has gone without a word. The application may still have to save what its user did last, and
 * another start may have found the server: it ends once a whole minute has passed without a request or an open feed.
 */
export function stopWhenLeftAlone(http: Server, stop: () => void): void {
  let wasAsked = false;
  http.on("request", () => {
    wasAsked = true;
  });
  const watch = setInterval(() => {
    http.getConnections((_, count) => {
      if (count === 0 && !wasAsked) {
        clearInterval(watch);
        stop();
      }
      wasAsked = false;
    });
  }, QUIET_MS);
}
