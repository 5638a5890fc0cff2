import { once } from "node:events";
import { readFileSync } from "node:fs";
import { connect, type Socket } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

/**
 * What Chromium leaves to the window manager: frames, staying on top and the place in the task bar. A few requests of
 * the X11 protocol say it.
 */

type State = "ABOVE" | "SKIP_TASKBAR";

const padded = (size: number) => (size + 3) & ~3;

/** Numbers of four bytes, as most of the protocol has them. */
const words = (...values: number[]) => Buffer.from(Uint32Array.from(values).buffer);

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
  const root = setup.readUInt32LE(32 + padded(setup.readUInt16LE(16)) + setup[21] * 8);

  function send(code: number, detail: number, body: Buffer): void {
    const head = Buffer.from([code, detail, 0, 0]);
    head.writeUInt16LE(1 + body.length / 4, 2);
    socket.write(Buffer.concat([head, body]));
  }

  // One question after another: each answer belongs to the last one.
  let last: Promise<unknown> = Promise.resolve();
  function ask(code: number, body: Buffer): Promise<Buffer | null> {
    const answer = last.then(async () => {
      send(code, 0, body);
      for (;;) {
        const reply = await take(socket, 32);
        if (reply[0] === 1) return Buffer.concat([reply, await take(socket, reply.readUInt32LE(4) * 4)]);
        // An error ends the question; all else are events that we did not ask for.
        if (reply[0] === 0) return null;
      }
    });
    last = answer.catch(() => {});
    return answer;
  }

  const atoms = new Map<string, Promise<number>>();
  function atom(name: string): Promise<number> {
    const known = atoms.get(name);
    if (known) return known;
    const size = Buffer.from(Uint16Array.of(name.length, 0).buffer);
    const asked = ask(16, Buffer.concat([size, padText(name)])).then((reply) => reply?.readUInt32LE(8) ?? 0);
    atoms.set(name, asked);
    return asked;
  }

  async function read(window: number, property: string): Promise<Buffer> {
    const reply = await ask(20, words(window, await atom(property), 0, 0, 1024));
    if (!reply) return Buffer.alloc(0);
    return reply.subarray(32, 32 + reply.readUInt32LE(16) * (reply[1] / 8));
  }

  return { root, atom, read, send };
}

let display: ReturnType<typeof openDisplay> | null = null;

/** The window with this title as the window manager knows it; null where nobody manages windows. */
export async function findDesktopWindow(title: string) {
  display ??= openDisplay();
  const { root, atom, read, send } = await display;
  if ((await read(root, "_NET_SUPPORTING_WM_CHECK")).length === 0) return null;
  let id = 0;
  for (let attempt = 0; attempt < 50 && id === 0; attempt++) {
    const list = await read(root, "_NET_CLIENT_LIST");
    for (let at = 0; at < list.length; at += 4) {
      const window = list.readUInt32LE(at);
      if (String(await read(window, "_NET_WM_NAME")) === title) id = window;
    }
    if (id === 0) await wait(10);
  }
  if (id === 0) return null;

  return {
    async removeFrame(): Promise<void> {
      const hints = await atom("_MOTIF_WM_HINTS");
      send(18, 0, words(id, hints, hints, 32, 5, 2, 0, 0, 0, 0));
    },
    async setState(state: State, isOn: boolean): Promise<void> {
      const message = await atom("_NET_WM_STATE");
      const event = words(
        33 | (32 << 8),
        id,
        message,
        Number(isOn),
        await atom(`_NET_WM_STATE_${state}`),
        0,
        1,
        0,
      );
      // To whoever manages the root window's children.
      send(25, 0, Buffer.concat([words(root, 0x180000), event]));
    },
  };
}

export type DesktopWindow = NonNullable<Awaited<ReturnType<typeof findDesktopWindow>>>;
