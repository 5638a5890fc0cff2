import { once } from "node:events";
import { readFileSync } from "node:fs";
import { connect, type Socket } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";

/** What Chromium can't do on a desktop, a few requests of the X11 protocol do. This is the line to the display. */

const usesX11 = process.platform === "linux" && Boolean(process.env.DISPLAY);

const [INTERN_ATOM, GET_PROPERTY, QUERY_EXTENSION] = [16, 20, 98];

const padded = (size: number) => (size + 3) & ~3;

/** Numbers of four bytes, as most of the protocol has them. */
export const words = (...values: number[]) => Buffer.from(Uint32Array.from(values).buffer);

function padText(text: string | Buffer): Buffer {
  const bytes = Buffer.from(text as string);
  return Buffer.concat([bytes, Buffer.alloc(padded(bytes.length) - bytes.length)]);
}

/** The secret that lets the user's own programs in; none where the display asks for none. */
function readCookie(display: string): Buffer {
  let file: Buffer;
  try {
    file = readFileSync(process.env.XAUTHORITY || join(homedir(), ".Xauthority"));
  } catch {
    return Buffer.alloc(0);
  }
  for (let at = 2; at < file.length; at += 2) {
    const fields: Buffer[] = [];
    while (fields.length < 4) {
      const size = file.readUInt16BE(at);
      fields.push(file.subarray(at + 2, at + 2 + size));
      at += 2 + size;
    }
    const [, number, kind, cookie] = fields;
    if (String(kind) === "MIT-MAGIC-COOKIE-1" && ["", display].includes(String(number))) return cookie;
  }
  return Buffer.alloc(0);
}

/** Reads exactly so many bytes. */
async function take(socket: Socket, size: number): Promise<Buffer> {
  for (;;) {
    const bytes = size === 0 ? Buffer.alloc(0) : socket.read(size);
    if (bytes) return bytes;
    await once(socket, "readable");
  }
}

async function openDisplay() {
  const [, host, display] = process.env.DISPLAY?.match(/^(.*):(\d+)/) ?? [];
  if (!display) throw new Error("There is no X11 display.");
  const socket =
    host && host !== "unix" ? connect(6000 + Number(display), host) : connect(`/tmp/.X11-unix/X${display}`);
  await once(socket, "connect");
  socket.unref();

  const cookie = readCookie(display);
  const kind = cookie.length > 0 ? "MIT-MAGIC-COOKIE-1" : "";
  const greeting = Uint16Array.of(0x6c, 11, 0, kind.length, cookie.length, 0);
  socket.write(Buffer.concat([Buffer.from(greeting.buffer), padText(kind), padText(cookie)]));
  const start = await take(socket, 8);
  const setup = await take(socket, start.readUInt16LE(6) * 4);
  if (start[0] !== 1) throw new Error("The X11 display refuses us.");
  const firstScreen = 32 + padded(setup.readUInt16LE(16)) + setup[21] * 8;

  /** Requests are numbered as they are sent; an answer or an error names the one that it belongs to. */
  let sequence = 0;
  const questions = new Map<number, (reply: Buffer | null) => void>();
  const listeners = new Set<(event: Buffer) => void>();

  function send(code: number, detail: number, body: Buffer): void {
    const head = Buffer.from([code, detail, 0, 0]);
    head.writeUInt16LE(1 + body.length / 4, 2);
    sequence = (sequence + 1) & 0xffff;
    socket.write(Buffer.concat([head, body]));
  }

  /** Null when the display refuses. */
  function ask(code: number, body: Buffer): Promise<Buffer | null> {
    send(code, 0, body);
    return new Promise((resolve) => questions.set(sequence, resolve));
  }

  async function listen(): Promise<never> {
    for (;;) {
      const head = await take(socket, 32);
      if (head[0] > 1) {
        for (const listener of listeners) listener(head);
        continue;
      }
      const reply =
        head[0] === 1 ? Buffer.concat([head, await take(socket, head.readUInt32LE(4) * 4)]) : null;
      questions.get(head.readUInt16LE(2))?.(reply);
      questions.delete(head.readUInt16LE(2));
    }
  }
  // When the display goes, the browser goes with it, and the application ends.
  socket.on("error", () => {});
  listen().catch(() => {});

  /** Asks for the number that goes with a name, once for each name. */
  function numbering(code: number, readNumber: (reply: Buffer) => number) {
    const known = new Map<string, Promise<number>>();
    return (name: string): Promise<number> => {
      const asked =
        known.get(name) ??
        ask(code, Buffer.concat([words(name.length), padText(name)])).then((reply) =>
          reply ? readNumber(reply) : 0,
        );
      known.set(name, asked);
      return asked;
    };
  }
  const atom = numbering(INTERN_ATOM, (reply) => reply.readUInt32LE(8));

  return {
    root: setup.readUInt32LE(firstScreen),
    /** Of all displays together, in the device's pixels. */
    width: setup.readUInt16LE(firstScreen + 20),
    keycodes: { first: setup[26], last: setup[27] },
    send,
    ask,
    atom,
    /** The code of an extension's requests; 0 where the display lacks it. */
    extension: numbering(QUERY_EXTENSION, (reply) => reply[9]),
    onEvent: (listener: (event: Buffer) => void) => void listeners.add(listener),
    async read(window: number, property: string): Promise<Buffer> {
      const reply = await ask(GET_PROPERTY, words(window, await atom(property), 0, 0, 1024));
      return reply?.subarray(32, 32 + reply.readUInt32LE(16) * (reply[1] / 8)) ?? Buffer.alloc(0);
    },
  };
}

export type X11Display = Awaited<ReturnType<typeof openDisplay>>;

let display: Promise<X11Display | null> | undefined;

/** Null where there is none, or it refuses us. */
export function connectDisplay(): Promise<X11Display | null> {
  display ??= usesX11 ? openDisplay().catch(() => null) : Promise.resolve(null);
  return display;
}
