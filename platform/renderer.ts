/*
 * Gives a bridge script its ipcRenderer and contextBridge and links them to the main process.
 * Messages go out through one WebSocket, and what comes back is either an event for the listeners
 * of a channel or the outcome of a call, matched by its number. Synchronous calls go around the
 * socket by a request that blocks the page. Last of all, input handling starts on the same
 * functions.
 */
import type { ContextBridge, IpcRenderer, IpcRendererEvent } from "electron";
import type { FromPage, PageAddresses, ToPage } from "./browser/link";
import { pack, unpack } from "./browser/wire";
import { followInput } from "./windows/pageInput";

/** What a bridge script gets as "electron". The platform puts it before a page's own code, with these addresses. */
declare const pageAddresses: PageAddresses;

type Listener = (event: IpcRendererEvent, ...args: never[]) => void;

const listeners = new Map<string, Listener[]>();
const calls = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
let lastCall = 0;

const socket = new WebSocket(pageAddresses.socket);
socket.binaryType = "arraybuffer";
const opened = new Promise((resolve) => socket.addEventListener("open", resolve, { once: true }));

function transmit(message: FromPage): void {
  // Packed at once: the caller may go on to change what it sent.
  const packed = pack(message);
  // Messages from before the opening wait on one promise, which runs its callbacks in the order
  // they were added, so they leave in the order they were sent.
  if (socket.readyState === WebSocket.OPEN) socket.send(packed);
  else void opened.then(() => socket.send(packed));
}

socket.addEventListener("message", ({ data }) => {
  const message = unpack(new Uint8Array(data)) as ToPage;
  if (message[0] === "event") {
    const [, channel, args] = message;
    const event = { sender: ipcRenderer, ports: [] } as unknown as IpcRendererEvent;
    for (const listener of [...(listeners.get(channel) ?? [])]) listener(event, ...(args as never[]));
    return;
  }
  const [kind, id, value] = message;
  const call = calls.get(id);
  calls.delete(id);
  if (kind === "result") call?.resolve(value);
  else call?.reject(new Error(value as string));
});

function invoke(channel: string, ...args: unknown[]): Promise<unknown> {
  return new Promise((resolve, reject) => {
    // Numbers start at 1, so the 0 that plain sends carry belongs to no waiting call.
    const id = ++lastCall;
    transmit(["invoke", id, channel, args]);
    // Entering the call after sending is early enough, since an answer arrives only in a later
    // task. If packing throws, the promise rejects and no entry is left behind.
    calls.set(id, {
      resolve,
      reject: (error) => reject(new Error(`Error invoking remote method '${channel}': ${error.message}`)),
    });
  });
}

function sendSync(channel: string, ...args: unknown[]): unknown {
  const request = new XMLHttpRequest();
  request.open("POST", pageAddresses.sync, false);
  // The only way to read bytes from a request that the page waits for: each as one character.
  request.overrideMimeType("text/plain; charset=x-user-defined");
  request.send(pack([channel, args]));
  // The charset turns bytes from 0x80 up into characters from 0xF780 up, so the mask brings 0xF7E9
  // back to 0xE9.
  return unpack(Uint8Array.from(request.responseText, (character) => character.charCodeAt(0) & 0xff));
}

function removeListener(channel: string, listener: Listener): void {
  const remaining = [...(listeners.get(channel) ?? [])];
  // Of a listener added twice, only the later entry goes.
  const at = remaining.lastIndexOf(listener);
  if (at >= 0) remaining.splice(at, 1);
  listeners.set(channel, remaining);
}

function on(channel: string, listener: Listener) {
  listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
  return ipcRenderer;
}

export const ipcRenderer = {
  invoke,
  sendSync,
  send: (channel: string, ...args: unknown[]) => transmit(["send", 0, channel, args]),
  on,
  removeListener,
} as unknown as IpcRenderer;

function freeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}

export const contextBridge = {
  exposeInMainWorld(name, offered) {
    // A property defined this way is neither writable nor configurable, so the page can't replace
    // it afterwards.
    Object.defineProperty(window, name, { value: freeze(offered), enumerable: true });
  },
} satisfies Partial<ContextBridge>;

followInput({ invoke, sendSync, send: ipcRenderer.send });
