import type { FastifyRequest } from "fastify";
import { originOf } from "../../frame/origin";

/** A family or a small office that signs up together. */
const FREE_SIGN_UPS = 3;
const REMEMBERED_MS = 24 * 60 * 60 * 1000;

/** How many accounts have come from one place lately: people who sign up one after another may be a program. */
export function openNewcomers(now: () => number) {
  /** When each was made, by origin. */
  const signUps = new Map<string, number[]>();
  const recentOf = (origin: string) => (signUps.get(origin) ?? []).filter((at) => now() - at < REMEMBERED_MS);
  return {
    areMany: (request: FastifyRequest) => recentOf(originOf(request)).length >= FREE_SIGN_UPS,
    count(request: FastifyRequest): void {
      for (const origin of signUps.keys()) if (recentOf(origin).length === 0) signUps.delete(origin);
      const origin = originOf(request);
      signUps.set(origin, [...recentOf(origin), now()]);
    },
  };
}
