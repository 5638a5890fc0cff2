import type { FastifyInstance, FastifyReply } from "fastify";
import { trimmedText } from "#lib/values";
import type { Data, Member } from "../data";
import type { Store } from "./store";

const HOUR_MS = 60 * 60 * 1000;
const KEPT_MS = 24 * HOUR_MS;
const LONGEST_KEY = 100;

interface Asked {
  member: Member;
  body: Record<string, unknown>;
  reply: FastifyReply;
}

/**
 * When a connection ends before the answer, the browser sends the request again by itself, and the person may press again.
 * Both come with the key of the first, and get its answer in place of a second deed.
 */
export function openOnce(app: FastifyInstance, data: Data, write: Store["write"], now: () => number) {
  const underWay = new Map<string, Promise<unknown>>();
  const removeOld = () => data.answers.remove({ answeredAt: { before: now() - KEPT_MS } });
  // They can hold a resume that was deleted since, and nobody may ever send anything again.
  const removing = setInterval(() => {
    try {
      write(removeOld, true);
    } catch {
      // In an hour again.
    }
  }, HOUR_MS);
  app.addHook("preClose", async () => clearInterval(removing));

  /** `answer` waits for something, or is one write. */
  return async ({ member, body, reply }: Asked, answer: () => unknown, waits?: true): Promise<unknown> => {
    const keep = (result: unknown) => {
      removeOld();
      data.answers.put({ id, answer: result, answeredAt: now() });
      return result;
    };
    const key = trimmedText(body.requestKey).slice(0, LONGEST_KEY);
    const id = [member.orgId, member.clientId, reply.request.url, key].join(" ");
    // What fails is done anew: the work of a model ends with the connection of whoever asked.
    while (underWay.has(id)) await underWay.get(id)?.catch(() => {});
    const earlier = data.answers.find({ id });
    if (earlier) return earlier.answer;
    if (!waits) return write(() => keep(answer()));

    const work = Promise.resolve(answer());
    underWay.set(id, work);
    try {
      const result = await work;
      // What is done already is answered on a full disk, too. A stream has been read by now.
      return result === reply ? result : write(() => keep(result), true);
    } finally {
      underWay.delete(id);
    }
  };
}
