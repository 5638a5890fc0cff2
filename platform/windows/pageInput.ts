/** A key as `before-input-event` tells it. */
export interface PageKey {
  type: "keyDown" | "keyUp";
  key: string;
  code: string;
  isAutoRepeat: boolean;
  shift: boolean;
  control: boolean;
  alt: boolean;
  meta: boolean;
}

/** Channels that belong to the platform; no handler of the application sees them. */
export const pageChannels = {
  /** Asked before the page sees a key; answers whether it is swallowed. */
  key: "platform:key",
  pointer: "platform:pointer",
  /** The page came into sight. */
  shown: "platform:shown",
  /** Asked before a screen is captured; answers whether that is allowed. */
  capture: "platform:capture",
  /** Asked before the page leaves for a document of its own making; answers whether that is refused. */
  navigation: "platform:navigation",
} as const;

interface Transport {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  sendSync(channel: string, ...args: unknown[]): unknown;
  send(channel: string, ...args: unknown[]): void;
}

/** Plain typing must not wait for the main process; only what can be a shortcut is asked about. */
function mayBeShortcut({ key, code, ctrlKey, altKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  if (["Control", "Alt", "Meta", "Shift"].includes(key)) return false;
  return ctrlKey || altKey || metaKey || /^F\d+$/.test(key) || (shiftKey && code === "Space");
}

/** Keys of the browser around the page, which a window of an application does not have. */
function isBrowserKey({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey ? /^[dfghjlnoprstuw+\-=0-9]$/i.test(key) : /^F([1357]|1[01])$/.test(key);
}

/** Gives the main process its say on keys, navigations and screen captures, and tells it where the pointer is. */
export function followInput({ invoke, sendSync, send }: Transport): void {
  const dropBrowserKey = (event: KeyboardEvent) => void (isBrowserKey(event) && event.preventDefault());

  function askAboutKey(event: KeyboardEvent): void {
    // Added anew for each key, so that it runs after every listener of the page.
    window.removeEventListener("keydown", dropBrowserKey);
    window.addEventListener("keydown", dropBrowserKey);
    if (!mayBeShortcut(event)) return;
    const key: PageKey = {
      type: event.type === "keydown" ? "keyDown" : "keyUp",
      key: event.key,
      code: event.code,
      isAutoRepeat: event.repeat,
      shift: event.shiftKey,
      control: event.ctrlKey,
      alt: event.altKey,
      meta: event.metaKey,
    };
    if (!sendSync(pageChannels.key, key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  window.addEventListener("keydown", askAboutKey, { capture: true });
  window.addEventListener("keyup", askAboutKey, { capture: true });
  window.addEventListener("contextmenu", (event) => event.preventDefault());

  document.addEventListener("visibilitychange", () => document.hidden || send(pageChannels.shown));

  // Nothing is requested for such a document, so the main process would not hear of it.
  navigation.addEventListener("navigate", (event) => {
    const { url } = event.destination;
    const isLeaving = url.startsWith("blob:") && event.downloadRequest === null;
    if (isLeaving && sendSync(pageChannels.navigation, url)) event.preventDefault();
  });

  let told = 0;
  window.addEventListener(
    "pointermove",
    ({ screenX: x, screenY: y, timeStamp }) => {
      if (timeStamp - told < 16) return;
      told = timeStamp;
      send(pageChannels.pointer, { x, y });
    },
    { capture: true, passive: true },
  );

  const devices = navigator.mediaDevices;
  const capture = devices?.getDisplayMedia.bind(devices);
  if (!capture) return;
  devices.getDisplayMedia = async (options) => {
    if (await invoke(pageChannels.capture)) return capture(options);
    throw new DOMException("Permission denied", "NotAllowedError");
  };
}
