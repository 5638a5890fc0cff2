import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { ReadableStream } from "node:stream/web";
import type { Protocol } from "electron";
import type { CDPSession, Protocol as DevTools } from "puppeteer-core";
import type { Route } from "../browser/link";
import { getRuntime } from "../runtime";

type Handler = Parameters<Protocol["handle"]>[1];

const schemeOf = (address: string) => address.split(":")[0];

const handlers = new Map<string, Handler>();

export const protocol = {
  // Pages see these addresses only through the handlers below, which need no privileges.
  registerSchemesAsPrivileged: () => {},
  handle: (scheme, handler) => void handlers.set(scheme, handler),
} satisfies Partial<Protocol>;

export const handledAddresses = () => [...handlers.keys()].map((scheme) => `${scheme}://*`);

/** Answers a page's request through the application's handler, as its response runs in. */
const serve: Route = async ({ method, headers }, response, rest) => {
  const address = decodeURIComponent(rest);
  const handler = handlers.get(schemeOf(address));
  if (!handler) throw new Error(`Nothing serves ${address}`);
  const answer = await handler(new Request(address, { method, headers: headers as Record<string, string> }));
  response.writeHead(answer.status, Object.fromEntries(answer.headers));
  if (answer.body) await pipeline(Readable.fromWeb(answer.body as ReadableStream), response);
  else response.end();
};

let servedAt = "";

/**
 * Sends a page that asks for one of the application's own addresses on to the loopback device, where an answer of any
 * length can run in; false when the address is none of them.
 */
export async function redirectToHandler(
  session: CDPSession,
  { requestId, request }: DevTools.Fetch.RequestPausedEvent,
): Promise<boolean> {
  if (!handlers.has(schemeOf(request.url))) return false;
  servedAt ||= getRuntime().link.serve("served", serve);
  const responseHeaders = [
    { name: "Location", value: `${servedAt}/${encodeURIComponent(request.url)}` },
    { name: "Access-Control-Allow-Origin", value: "*" },
  ];
  await session.send("Fetch.fulfillRequest", { requestId, responseCode: 302, responseHeaders });
  return true;
}
