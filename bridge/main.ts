import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent, WebContents } from "electron";
import type { IpcResult, OneWayMember, RequestMember, SubscriptionMember, ValueMember } from "./kinds";

/**
 * What a page sent. The types of the table are the page's promise, not a fact: a handler tests each value before
 * it uses it.
 */
type Unchecked<Sent extends unknown[]> = { [Position in keyof Sent]: unknown };

/** Answers a request as it is. */
export function handle<Args extends unknown[], Sent extends unknown[], Reply, Result>(
  ipcMain: Pick<IpcMain, "handle">,
  member: RequestMember<Args, Sent, Reply, Result>,
  answer: (event: IpcMainInvokeEvent, ...sent: Unchecked<Sent>) => Reply | Promise<Reply>,
): void {
  ipcMain.handle(member.channel, (event, ...sent) => answer(event, ...(sent as Unchecked<Sent>)));
}

/** The text of a failure that has one. */
export function failureText(failure: unknown, fallback: string): string {
  return failure instanceof Error && failure.message ? failure.message : fallback;
}

/** What the work behind a reply may return: its data, or nothing where the reply carries none. */
// biome-ignore lint/suspicious/noConfusingVoidType: work without a result returns nothing at all.
type Outcome<Data> = Data | (undefined extends Data ? void : never);

/** The reply for some work. What it throws becomes the `error`, and `fallback` where the failure says nothing. */
export async function resultOf<Data>(
  fallback: string,
  work: () => Outcome<Data> | Promise<Outcome<Data>>,
): Promise<IpcResult<Data>> {
  try {
    const data = await work();
    return data === undefined ? { ok: true } : { ok: true, data: data as Data };
  } catch (failure) {
    return { ok: false, error: failureText(failure, fallback) };
  }
}

/** Answers a request with the result of `work`, for which it does not matter which page asks. */
export function handleResult<Args extends unknown[], Sent extends unknown[], Data, Result>(
  ipcMain: Pick<IpcMain, "handle">,
  member: RequestMember<Args, Sent, IpcResult<Data>, Result>,
  fallback: string,
  work: (...sent: Unchecked<Sent>) => Outcome<Data> | Promise<Outcome<Data>>,
): void {
  handle(ipcMain, member, (_event, ...sent) => resultOf<Data>(fallback, () => work(...sent)));
}

/** Hears what a page sends without waiting for a reply. */
export function on<Args extends unknown[]>(
  ipcMain: Pick<IpcMain, "on">,
  member: OneWayMember<Args>,
  listener: (event: IpcMainEvent, ...sent: Unchecked<Args>) => void,
): void {
  ipcMain.on(member.channel, (event, ...sent) => listener(event, ...(sent as Unchecked<Args>)));
}

/** Gives the value that a page reads while it loads. */
export function provide<Value>(
  ipcMain: Pick<IpcMain, "on">,
  member: ValueMember<Value>,
  read: () => Value,
): void {
  ipcMain.on(member.channel, (event) => {
    event.returnValue = read();
  });
}

/** Sends an event to the subscribers in one page. */
export function send<Payload extends unknown[], Heard extends unknown[], Topic extends unknown[]>(
  page: Pick<WebContents, "send">,
  member: SubscriptionMember<Payload, Heard, Topic>,
  ...payload: Payload
): void {
  page.send(member.channel, ...payload);
}
