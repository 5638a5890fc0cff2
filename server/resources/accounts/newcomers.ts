import type { FastifyRequest } from "fastify";

/** A family or a small office that signs up together. */
const FREE_SIGN_UPS = 3;
const REMEMBERED_MS = 24 * 60 * 60 * 1000;

/** Where the request comes from. A proxy in front, on this machine, tells it last in its list. */
function originOf({ socket, headers }: FastifyRequest): string {
  const peer = (socket.remoteAddress ?? "").replace(/^::ffff:/, "");
  const isProxied = peer === "::1" || peer.startsWith("127.");
  const named = isProxied ? String(headers["x-forwarded-for"] ?? "").split(",") : [];
  const address = named.at(-1)?.trim() || peer;
  // One connection has all addresses that begin with the same four groups.
  return address.includes(":") ? address.split(":", 4).join(":") : address;
}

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
