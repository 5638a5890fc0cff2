import type { FastifyReply } from "fastify";
import { counted } from "../../../src/lib/counted";
import { refuse } from "../../frame/refusals";

const FREE_TRIES = 5;
const FIRST_PAUSE_MS = 30 * 1000;
const LONGEST_PAUSE_MS = 15 * 60 * 1000;
const REMEMBERED_MS = 24 * 60 * 60 * 1000;

/** After a few wrong passwords for one account, each further try waits twice as long as the one before. */
export function openGuesses(now: () => number) {
  /** In the order of their last try. */
  const tries = new Map<string, { count: number; lastAt: number }>();

  function forgetOld(): void {
    for (const [name, { lastAt }] of tries) {
      if (now() - lastAt < REMEMBERED_MS) return;
      tries.delete(name);
    }
  }

  return {
    /** Counted before the password is checked, or a hundred tries at once would all be the first. */
    count(name: string, reply: FastifyReply): void {
      forgetOld();
      const { count, lastAt } = tries.get(name) ?? { count: 0, lastAt: 0 };
      const pause = Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** (count - FREE_TRIES));
      const seconds = Math.ceil((lastAt + pause - now()) / 1000);
      if (count >= FREE_TRIES && seconds > 0) {
        reply.header("Retry-After", seconds);
        const wait = seconds < 60 ? counted(seconds, "second") : counted(Math.ceil(seconds / 60), "minute");
        throw refuse(429, `Too many wrong passwords. Try again in ${wait}.`);
      }
      tries.delete(name);
      tries.set(name, { count: count + 1, lastAt: now() });
    },
    forgive: (name: string) => void tries.delete(name),
  };
}
