import type { IncomingMessage } from "node:http";
import { LONGEST_REQUEST_MS } from "#lib/backend/timeLimits";
import { type Line, openLine } from "./limits";

/** Until then, a body's pace says little. */
const FAIR_START_MS = 20_000;
const LOOK_INTERVAL_MS = 1000;

/**
 * Large bodies come in while there is room for them in memory. A request keeps what it has brought while a model answers, so
 * it is the bytes that are counted.
 */
export function openBodies(longest: number, now: () => number) {
  const waitForRoom = openLine({ atOnce: 8 * longest, each: 2 * longest });
  const coming = new Map<IncomingMessage, { length: number; beganAt: number; readBefore: number }>();

  /** One that won't be there in time anyway, however slow its line, makes room for whoever waits. */
  function dropHopeless(): void {
    for (const [request, { length, beganAt, readBefore }] of coming) {
      const passedMs = now() - beganAt;
      const pace = (request.socket.bytesRead - readBefore) / passedMs;
      const isHopeless = passedMs >= FAIR_START_MS && pace * LONGEST_REQUEST_MS < length;
      if (isHopeless && !request.complete) return void request.socket.destroy();
    }
  }

  return async (person: string, request: IncomingMessage, asker: Parameters<Line>[1], length: number) => {
    const looking = setInterval(dropHopeless, LOOK_INTERVAL_MS);
    const end = await waitForRoom(person, asker, length).finally(() => clearInterval(looking));
    coming.set(request, { length, beganAt: now(), readBefore: request.socket.bytesRead });
    return () => {
      coming.delete(request);
      end();
    };
  };
}
