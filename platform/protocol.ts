import { openAsBlob } from "node:fs";
import { stat } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import type { Net, Protocol } from "electron";
import type { CDPSession, Protocol as DevTools } from "puppeteer-core";

type Handler = Parameters<Protocol["handle"]>[1];

const handlers = new Map<string, Handler>();

export const protocol = {
  // Pages see these addresses only through the handlers below, which need no privileges.
  registerSchemesAsPrivileged: () => {},
  handle: (scheme, handler) => void handlers.set(scheme, handler),
  unhandle: (scheme) => void handlers.delete(scheme),
  isProtocolHandled: (scheme) => handlers.has(scheme),
} satisfies Partial<Protocol>;

export const net = {
  async fetch(input, options) {
    const address = input instanceof Request ? input.url : String(input);
    if (!address.startsWith("file:")) return fetch(input, options);
    const path = fileURLToPath(address);
    const found = await stat(path).catch(() => null);
    if (!found?.isFile()) throw new Error("net::ERR_FILE_NOT_FOUND");
    return new Response(await openAsBlob(path));
  },
} satisfies Partial<Net>;

export const handledAddresses = () => [...handlers.keys()].map((scheme) => `${scheme}://*`);

/**
 * The browser takes an answer only whole, so a long range ends early: a player asks for the rest, and a recording of an
 * hour is not read into memory.
 */
const LONGEST_RANGE = 4 * 1024 * 1024;

async function readStart(response: Response, limit: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  if (response.body) {
    for await (const chunk of response.body) {
      chunks.push(chunk);
      size += chunk.byteLength;
      if (size >= limit) break;
    }
  }
  return Buffer.concat(chunks).subarray(0, limit);
}

/** Answers a page's request for an address that the application serves; false when it serves none such. */
export async function serveRequest(
  session: CDPSession,
  { requestId, request }: DevTools.Fetch.RequestPausedEvent,
): Promise<boolean> {
  const handler = handlers.get(request.url.split(":")[0]);
  if (!handler) return false;
  let response: Response;
  try {
    response = await handler(new Request(request.url, { method: request.method, headers: request.headers }));
  } catch {
    await session.send("Fetch.failRequest", { requestId, errorReason: "Failed" });
    return true;
  }
  const headers = new Headers(response.headers);
  const isPart = response.status === 206;
  const body = await readStart(response, isPart ? LONGEST_RANGE : Number.POSITIVE_INFINITY);
  if (isPart) {
    const [, start, size] = headers.get("content-range")?.match(/^bytes (\d+)-\d+\/(.+)$/) ?? [];
    headers.set("content-range", `bytes ${start}-${Number(start) + body.length - 1}/${size}`);
  }
  headers.set("content-length", String(body.length));
  headers.set("access-control-allow-origin", "*");
  await session.send("Fetch.fulfillRequest", {
    requestId,
    responseCode: response.status,
    responseHeaders: [...headers].map(([name, value]) => ({ name, value })),
    body: body.toString("base64"),
  });
  return true;
}
