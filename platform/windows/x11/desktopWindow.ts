import { setTimeout as wait } from "node:timers/promises";
import { connectDisplay, words, type X11Display } from "./connection";

/** What Chromium leaves to the window manager: frames, staying on top, the task bar, and who gets keyboard and mouse. */

const [CHANGE_PROPERTY, SEND_EVENT, CLIENT_MESSAGE] = [18, 25, 33];
const [SHAPE_RECTANGLES, SHAPE_MASK, SHAPE_OF_INPUT] = [1, 2, 2];
/** What a program asks in its own name, a window manager may refuse. */
const AS_THE_USER = 2;
const TO_WINDOW_MANAGER = 0x180000;

/** On a busy machine the first window is long in coming. */
const LONGEST_SEARCH_MS = 5000;

async function findByTitle({ root, read }: X11Display, title: string): Promise<number | null> {
  if ((await read(root, "_NET_SUPPORTING_WM_CHECK")).length === 0) return null;
  for (const end = Date.now() + LONGEST_SEARCH_MS; Date.now() < end; ) {
    const list = await read(root, "_NET_CLIENT_LIST");
    for (let at = 0; at < list.length; at += 4) {
      const window = list.readUInt32LE(at);
      if (String(await read(window, "_NET_WM_NAME")) === title) return window;
    }
    await wait(10);
  }
  return null;
}

/** The window that has the keyboard; 0 when none has, or nobody tells. */
export async function activeDesktopWindow(): Promise<number> {
  const display = await connectDisplay();
  const active = await display?.read(display.root, "_NET_ACTIVE_WINDOW");
  return active?.length ? active.readUInt32LE(0) : 0;
}

/** The window with this title as the window manager knows it; null where nobody manages windows. */
export async function findDesktopWindow(title: string) {
  const display = await connectDisplay();
  const id = display && (await findByTitle(display, title));
  if (!display || !id) return null;
  const { root, atom, extension, send } = display;

  /** For properties that are their own type. */
  const setHints = async (name: string, ...values: number[]) => {
    const hints = await atom(name);
    send(CHANGE_PROPERTY, 0, words(id, hints, hints, 32, values.length, ...values));
  };
  const tellManager = async (window: number, message: string, ...four: number[]) => {
    const event = [CLIENT_MESSAGE | (32 << 8), window, await atom(message), ...four, 0];
    send(SEND_EVENT, 0, words(root, TO_WINDOW_MANAGER, ...event));
  };

  return {
    id,
    removeFrame: () => setHints("_MOTIF_WM_HINTS", 2, 0, 0, 0, 0),
    setFocusable: (isFocusable: boolean) => setHints("WM_HINTS", 1, Number(isFocusable), 0, 0, 0, 0, 0, 0, 0),
    /** Hands the keyboard to the other window, if this one has it. */
    async passFocusTo(other: number): Promise<void> {
      if (other && (await activeDesktopWindow()) === id)
        await tellManager(other, "_NET_ACTIVE_WINDOW", AS_THE_USER, 0, 0, 0);
    },
    raise: () => tellManager(id, "_NET_RESTACK_WINDOW", AS_THE_USER, 0, 0, 0),
    setState: async (state: "ABOVE" | "SKIP_TASKBAR", isOn: boolean) =>
      tellManager(id, "_NET_WM_STATE", Number(isOn), await atom(`_NET_WM_STATE_${state}`), 0, 1),
    /** The mouse meets a window only within its shape for input: none of its own is all of it, no rectangles nothing. */
    async setTakesMouse(takes: boolean): Promise<void> {
      const shape = await extension("SHAPE");
      if (!shape) return;
      if (takes) send(shape, SHAPE_MASK, words(SHAPE_OF_INPUT << 8, id, 0, 0));
      else send(shape, SHAPE_RECTANGLES, words(SHAPE_OF_INPUT << 8, id, 0));
    },
  };
}

export type DesktopWindow = NonNullable<Awaited<ReturnType<typeof findDesktopWindow>>>;
