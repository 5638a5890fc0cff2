import type { FastifyReply } from "fastify";
import { counted } from "#lib/counted";
import { originOf } from "../../frame/origin";
import { refuse } from "../../frame/refusals";

/** Of one account, from one place. */
const FREE_TRIES = 5;
/** Of one account, from all places together: by the pauses, one place gets to a hundred in a day. */
const FREE_TRIES_IN_ALL = 1000;
const FIRST_PAUSE_MS = 30 * 1000;
const LONGEST_PAUSE_MS = 15 * 60 * 1000;
const DAY_MS = 24 * 60 * 60 * 1000;
/** More than a day's guessing comes to; the oldest go first. */
const MOST_REMEMBERED = 200_000;

/**
 * After a few wrong passwords for one account, each further try waits twice as long as the one before. That holds for the
 * place that they come from, or whoever knows somebody's address could keep them out. For the same reason, what is tried
 * from elsewhere counts no more where the person has signed in before.
 */
export function openGuesses(now: () => number) {
  /** In the order of their first try. */
  const tries = new Map<string, { count: number; firstAt: number; lastAt: number }>();
  /** Where each account's right password has come from. */
  const homes = new Set<string>();

  function forgetOld(): void {
    for (const [key, { firstAt }] of tries) {
      if (tries.size <= MOST_REMEMBERED && now() - firstAt < DAY_MS) return;
      tries.delete(key);
    }
  }

  function secondsLeft(key: string, free: number): number {
    const { count, lastAt } = tries.get(key) ?? { count: 0, lastAt: 0 };
    const pause = Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** (count - free));
    return count < free ? 0 : Math.ceil((lastAt + pause - now()) / 1000);
  }

  const keysOf = (name: string, { request }: FastifyReply) => [`${name} ${originOf(request)}`, name] as const;

  return {
    /** Whether the right password has come from there before. */
    isAtHome: (name: string, reply: FastifyReply) => homes.has(keysOf(name, reply)[0]),
    /** Counted before the password is checked, or a hundred tries at once would all be the first. */
    count(name: string, reply: FastifyReply): void {
      forgetOld();
      const [here, anywhere] = keysOf(name, reply);
      const secondsForAll = homes.has(here) ? 0 : secondsLeft(anywhere, FREE_TRIES_IN_ALL);
      const seconds = Math.max(secondsLeft(here, FREE_TRIES), secondsForAll);
      if (seconds > 0) {
        reply.header("Retry-After", seconds);
        const wait = seconds < 60 ? counted(seconds, "second") : counted(Math.ceil(seconds / 60), "minute");
        throw refuse(429, `Too many wrong passwords. Try again in ${wait}.`);
      }
      for (const key of [here, anywhere]) {
        const { count, firstAt } = tries.get(key) ?? { count: 0, firstAt: now() };
        tries.set(key, { count: count + 1, firstAt, lastAt: now() });
      }
    },
    /** The password was right. */
    forgive(name: string, reply: FastifyReply): void {
      const [here, anywhere] = keysOf(name, reply);
      for (const key of [here, anywhere]) tries.delete(key);
      homes.add(here);
    },
  };
}
