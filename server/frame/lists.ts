import type { FastifyReply } from "fastify";
import { openLine } from "./limits";
import { letOthersIn } from "./pieces";

/** Each keeps an entry or two in memory until it is read. The next one waits. */
const MOST_UNREAD = 40;

/** Its connection may have ended already. */
const whenOver = ({ raw }: FastifyReply, end: () => void) =>
  void (raw.destroyed ? end() : raw.once("close", end));

/** Requests that look through all that a group has: one person's wait for each other, and others come in between. */
export function openLists() {
  const waitForReaders = openLine({ atOnce: Number.POSITIVE_INFINITY, each: MOST_UNREAD });
  const waitToLook = openLine({ atOnce: Number.POSITIVE_INFINITY, each: 1 });
  const looking = new WeakMap<FastifyReply, () => void>();

  /** Once the answer begins, what it looked for is known, however slowly it is read. */
  function stopLooking(reply: FastifyReply): void {
    looking.get(reply)?.();
    looking.delete(reply);
  }

  async function startLooking(person: string, reply: FastifyReply): Promise<void> {
    whenOver(reply, await waitForReaders(person, reply.raw));
    const end = await waitToLook(person, reply.raw);
    const beganAt = performance.now();
    looking.set(reply, () => setImmediate(() => void letOthersIn(performance.now() - beganAt).then(end)));
    whenOver(reply, () => stopLooking(reply));
  }

  return { startLooking, stopLooking };
}
