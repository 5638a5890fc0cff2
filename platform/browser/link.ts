import { randomUUID } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";
import { pack, unpack } from "./wire";

/** What a page says to the main process. Only a call of the kind "invoke" is answered. */
export type FromPage = [kind: "send" | "invoke", id: number, channel: string, args: unknown[]];

/** What the main process says to a page: an event, or the end of a call. */
export type ToPage =
  | [kind: "event", channel: string, args: unknown[]]
  | [kind: "result" | "failure", id: number, value: unknown];

/** The main process's end of one page. */
export interface PageEnd {
  received(channel: string, args: unknown[]): void;
  invoked(channel: string, args: unknown[]): Promise<unknown>;
  /** The page stands still until this is answered. */
  askedSync(channel: string, args: unknown[]): Promise<unknown>;
}

export interface PageAddresses {
  socket: string;
  sync: string;
}

/** Answers requests below one name; `rest` is what stands behind it in the address. */
export type Route = (request: IncomingMessage, response: ServerResponse, rest: string) => Promise<void>;

export async function readBody(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return unpack(Buffer.concat(chunks));
}

/**
 * Joins the pages to the main process over the loopback device: a web socket carries bytes as they are and keeps their
 * order, and a page that must wait for an answer asks by a plain request. Whoever does not know the secret in the
 * address is turned away.
 */
export async function startLink() {
  const secret = randomUUID();
  const ends = new Map<string, PageEnd>();
  const sockets = new Map<string, WebSocket>();
  /** Messages for pages that are still on their way. */
  const waiting = new Map<string, Uint8Array[]>();
  const routes = new Map<string, Route>();

  /** The parts of an address, when it knows the secret. */
  function partsOf({ url = "" }: IncomingMessage): [name: string, rest: string] {
    const [, given, name, rest = ""] = url.split("/");
    return given === secret ? [name, rest] : ["", ""];
  }

  const server = createServer((request, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*");
    const [name, rest] = partsOf(request);
    const route = routes.get(name);
    if (!route) response.writeHead(404).end();
    else route(request, response, rest).catch(() => response.destroy());
  });

  /** A page that waits for the answer. */
  routes.set("sync", async (request, response, id) => {
    const [channel, args] = (await readBody(request)) as [string, unknown[]];
    response.end(pack(await ends.get(id)?.askedSync(channel, args)));
  });

  async function answer(socket: WebSocket, end: PageEnd, [kind, id, channel, args]: FromPage): Promise<void> {
    if (kind === "send") {
      end.received(channel, args);
      return;
    }
    const reply = await end.invoked(channel, args).then(
      (value): ToPage => ["result", id, value],
      (error): ToPage => ["failure", id, String(error)],
    );
    socket.send(pack(reply));
  }

  const socketServer = new WebSocketServer({
    noServer: true,
    maxPayload: 2 ** 31 - 1,
    perMessageDeflate: false,
  });
  server.on("upgrade", (request, connection, head) => {
    const [, id] = partsOf(request);
    const end = ends.get(id);
    if (!end) {
      connection.destroy();
      return;
    }
    socketServer.handleUpgrade(request, connection, head, (socket) => {
      sockets.set(id, socket);
      for (const message of waiting.get(id) ?? []) socket.send(message);
      waiting.delete(id);
      socket.on("message", (data: Buffer) => void answer(socket, end, unpack(data) as FromPage));
      socket.on("error", () => socket.terminate());
    });
  });

  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  server.unref();
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}/${secret}`;

  return {
    /** Serves requests below a name and returns their address. */
    serve(name: string, route: Route): string {
      routes.set(name, route);
      return `http://${host}/${name}`;
    },
    /** Opens a page's end; its script is given the addresses. */
    join(id: number, end: PageEnd): PageAddresses {
      ends.set(String(id), end);
      return { socket: `ws://${host}/socket/${id}`, sync: `http://${host}/sync/${id}` };
    },
    leave(id: number): void {
      for (const map of [ends, sockets, waiting]) map.delete(String(id));
    },
    /** What is sent from now on is for the page that comes. The old one may still say its last words. */
    pageLeft(id: number): void {
      sockets.delete(String(id));
    },
    send(id: number, message: ToPage): void {
      const key = String(id);
      if (!ends.has(key)) return;
      const packed = pack(message);
      const socket = sockets.get(key);
      if (socket) socket.send(packed);
      else waiting.set(key, [...(waiting.get(key) ?? []), packed]);
    },
  };
}

export type Link = Awaited<ReturnType<typeof startLink>>;
