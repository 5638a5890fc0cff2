import type { IncomingMessage } from "node:http";

/** Where a request comes from. A proxy in front, on this machine, tells it last in its list. */
export function originOf({ socket, headers }: Pick<IncomingMessage, "socket" | "headers">): string {
  const peer = (socket.remoteAddress ?? "").replace(/^::ffff:/, "");
  const isProxied = peer === "::1" || peer.startsWith("127.");
  const named = isProxied ? String(headers["x-forwarded-for"] ?? "").split(",") : [];
  const address = named.at(-1)?.trim() || peer;
  // One connection has all addresses that begin with the same four groups.
  return address.includes(":") ? address.split(":", 4).join(":") : address;
}
