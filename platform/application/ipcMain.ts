import { EventEmitter } from "node:events";
import type { IpcMain, WebContents } from "electron";

type Handler = Parameters<IpcMain["handle"]>[1];

const handlers = new Map<string, Handler>();

export const ipcMain = Object.assign(new EventEmitter(), {
  handle(channel: string, handler: Handler) {
    if (handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`);
    handlers.set(channel, handler);
  },
} satisfies Partial<IpcMain>) as unknown as IpcMain;

const eventFrom = (sender: WebContents) => ({
  sender,
  processId: sender.id,
  frameId: 0,
  reply: (channel: string, ...args: unknown[]) => sender.send(channel, ...args),
});

export async function answerCall(sender: WebContents, channel: string, args: unknown[]): Promise<unknown> {
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`No handler registered for '${channel}'`);
  return handler(eventFrom(sender) as never, ...args);
}

export function hearMessage(sender: WebContents, channel: string, args: unknown[]): void {
  ipcMain.emit(channel, eventFrom(sender), ...args);
}

/** The page waits until a listener sets the event's `returnValue`. */
export function answerSync(sender: WebContents, channel: string, args: unknown[]): Promise<unknown> {
  return new Promise((resolve) => {
    const event = Object.defineProperty(eventFrom(sender), "returnValue", { set: resolve });
    if (!ipcMain.emit(channel, event, ...args)) resolve(null);
  });
}
