import { connectDisplay, words, type X11Display } from "./connection";

const [GRAB_KEY, UNGRAB_KEY, GET_KEYBOARD_MAPPING] = [33, 34, 101];
const [KEY_PRESS, KEY_RELEASE] = [2, 3];
/** Keyboard and pointer go on working while the key is down. */
const UNFROZEN = 1;

const MODIFIER_BITS: Record<string, number> = { shift: 1, control: 4, alt: 8, meta: 64 };
const ALL_MODIFIERS = Object.values(MODIFIER_BITS).reduce((all, bit) => all | bit);
/** Caps Lock and Num Lock count as modifiers, so each combination is taken with and without them. */
const LOCK_STATES = [0, 2, 16, 18];

const NAMED_KEYSYMS: Record<string, number> = {
  space: 0x20,
  backspace: 0xff08,
  tab: 0xff09,
  return: 0xff0d,
  escape: 0xff1b,
  home: 0xff50,
  left: 0xff51,
  up: 0xff52,
  right: 0xff53,
  down: 0xff54,
  pageup: 0xff55,
  pagedown: 0xff56,
  end: 0xff57,
  insert: 0xff63,
  delete: 0xffff,
};

function keysymOf(key: string): number | undefined {
  if (/^f\d+$/.test(key)) return 0xffbd + Number(key.slice(1));
  return key.length === 1 ? key.charCodeAt(0) : NAMED_KEYSYMS[key];
}

/** The key that writes the symbol, alone or with Shift, on the keyboard as it is laid out now. */
async function keycodeOf({ ask, keycodes }: X11Display, keysym: number | undefined) {
  const count = keycodes.last - keycodes.first + 1;
  const mapping = await ask(GET_KEYBOARD_MAPPING, words(keycodes.first | (count << 8)));
  for (const level of mapping ? [0, 1] : []) {
    for (let key = 0; key < count; key++) {
      if (mapping?.readUInt32LE(32 + 4 * (key * mapping[1] + level)) === keysym) return keycodes.first + key;
    }
  }
  return null;
}

/** Takes combinations such as "control+shift+h" from the whole desktop. Without X11 it does nothing. */
export function createKeyGrabs(pressed: (combination: string) => void) {
  const grabs = new Map<string, { keycode: number; modifiers: number }>();
  let ready: Promise<X11Display | null> | undefined;
  let releasedAt = -1;

  function hear(event: Buffer): void {
    const time = event.readUInt32LE(4);
    if (event[0] === KEY_RELEASE) releasedAt = time;
    // A key that is held comes up and goes down again in the same instant.
    if (event[0] !== KEY_PRESS || time === releasedAt) return;
    const state = event.readUInt16LE(28) & ALL_MODIFIERS;
    const found = [...grabs].find(
      ([, { keycode, modifiers }]) => keycode === event[1] && modifiers === state,
    );
    if (found) pressed(found[0]);
  }

  /** One change after the other. */
  function change(work: (display: X11Display) => unknown): void {
    ready ??= connectDisplay().then((display) => {
      display?.onEvent(hear);
      return display;
    });
    ready = ready.then(async (display) => {
      if (display) await work(display);
      return display;
    });
  }

  return {
    take: (combination: string) =>
      change(async (display) => {
        const names = combination.split(/\+(?!$)/);
        const keycode = await keycodeOf(display, keysymOf(names.pop() ?? ""));
        if (keycode === null) return;
        const modifiers = names.reduce((bits, name) => bits | (MODIFIER_BITS[name] ?? 0), 0);
        grabs.set(combination, { keycode, modifiers });
        for (const locks of LOCK_STATES) {
          const keys = modifiers | locks | (keycode << 16) | (UNFROZEN << 24);
          display.send(GRAB_KEY, 0, words(display.root, keys, UNFROZEN));
        }
      }),
    release: (combination: string) =>
      change(({ root, send }) => {
        const grab = grabs.get(combination);
        grabs.delete(combination);
        if (!grab) return;
        for (const locks of LOCK_STATES) send(UNGRAB_KEY, grab.keycode, words(root, grab.modifiers | locks));
      }),
  };
}
