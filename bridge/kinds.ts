/**
 * The five kinds of member a bridge can have, and the words in which a table of them is written.
 * A member carries its own types: what the page passes, what is sent, what the main process answers,
 * and what the page gets.
 */

/** The reply of most channels. `error` is a text for the person at the screen. */
export interface IpcResult<Data = undefined> {
  ok: boolean;
  data?: Data;
  error?: string;
}

/** Asks the main process and waits for the one reply. */
export interface RequestMember<Args extends unknown[], Sent extends unknown[], Reply, Result> {
  kind: "request";
  channel: string;
  pack: (args: Args) => Sent;
  unpack: (reply: Reply) => Result;
}

/**
 * Calls the page back for the events on the channel. `hear` gives what the callback gets, or null to drop the
 * event. A `Topic`, passed before the callback, tells which events the page means.
 */
export interface SubscriptionMember<
  Payload extends unknown[],
  Heard extends unknown[],
  Topic extends unknown[],
> {
  kind: "subscription";
  channel: string;
  hear: (payload: Payload, topic: Topic) => Heard | null;
}

/** Sends and expects no reply. */
export interface OneWayMember<Args extends unknown[]> {
  kind: "one-way";
  channel: string;
  pack: (args: Args) => unknown[];
}

/** Read once, while the page waits, when the bridge is built. `read` gets undefined when the request failed. */
export interface ValueMember<Value> {
  kind: "value";
  channel: string;
  read: (answer: unknown) => Value;
}

/** Computed in the window, without a message. */
export interface LocalMember<Operation> {
  kind: "local";
  run: Operation;
}

export type Unsubscribe = () => void;

/** What the page sees of one member. */
export type PageSide<Member> =
  Member extends RequestMember<infer Args, infer _Sent, infer _Reply, infer Result>
    ? (...args: Args) => Promise<Result>
    : Member extends SubscriptionMember<infer _Payload, infer Heard, infer Topic>
      ? (...args: [...topic: Topic, callback: (...heard: Heard) => void]) => Unsubscribe
      : Member extends OneWayMember<infer Args>
        ? (...args: Args) => void
        : Member extends ValueMember<infer Value>
          ? Value
          : Member extends LocalMember<infer Operation>
            ? Operation
            : never;

/** The object that a table of members becomes in the page. */
export type PageBridge<Members> = { readonly [Name in keyof Members]: PageSide<Members[Name]> };

const asGiven = <T>(value: T): T => value;

/** The caller gets the reply as it is and inspects it. */
export const reply = <Args extends unknown[], Reply>(
  channel: string,
): RequestMember<Args, Args, Reply, Reply> => ({ kind: "request", channel, pack: asGiven, unpack: asGiven });

/** A failed reply raises its error, or `failure` when it names none; of a good one the caller gets what `read` takes. */
export const checked = <Args extends unknown[], Reply extends IpcResult<unknown>, Result>(
  channel: string,
  failure: string,
  read: (result: Reply) => Result,
): RequestMember<Args, Args, Reply, Result> => ({
  kind: "request",
  channel,
  pack: asGiven,
  unpack: (result) => {
    if (result?.ok !== true) throw new Error(result?.error || failure);
    return read(result);
  },
});

/** Checked, for the reply's data; `empty` stands in where a good reply carries none. */
export const data = <Args extends unknown[], Data>(channel: string, failure = "", empty?: Data) =>
  checked<Args, IpcResult<Data>, Data>(
    channel,
    failure,
    (result) => (result.data === undefined ? empty : result.data) as Data,
  );

/** Checked, for work that has no result: true when it is done. */
export const done = <Args extends unknown[]>(channel: string, failure: string) =>
  checked<Args, IpcResult, true>(channel, failure, () => true);

/** The same member, sending something else than the page passes. */
export const sending = <Args extends unknown[], Sent extends unknown[], Reply, Result>(
  pack: (...args: Args) => Sent,
  member: RequestMember<Sent, Sent, Reply, Result>,
): RequestMember<Args, Sent, Reply, Result> => ({ ...member, pack: (args) => pack(...args) });

/** The same member, sending an empty record when the page passes none. */
export const orEmpty = <Args extends [object], Reply, Result>(
  member: RequestMember<Args, Args, Reply, Result>,
): RequestMember<Partial<Args>, [Partial<Args[0]>], Reply, Result> => ({
  ...member,
  pack: ([fields]) => [fields ?? {}],
});

/** An event that says all by coming. */
export const signal = (channel: string): SubscriptionMember<[], [], []> => ({
  kind: "subscription",
  channel,
  hear: () => [],
});

/** An event whose payload goes to the callback as it came. */
export const event = <Payload>(
  channel: string,
): SubscriptionMember<[payload: Payload], [payload: Payload], []> => ({
  kind: "subscription",
  channel,
  hear: ([payload]) => [payload],
});

/** An event whose payload is read first; null drops it. */
export const eventRead = <Payload, Value, Topic extends unknown[] = []>(
  channel: string,
  read: (payload: Payload | undefined, ...topic: Topic) => [value: Value] | null,
): SubscriptionMember<[payload: Payload], [value: Value], Topic> => ({
  kind: "subscription",
  channel,
  hear: ([payload], topic) => read(payload, ...topic),
});

export const oneWay = <Args extends unknown[]>(channel: string): OneWayMember<Args> => ({
  kind: "one-way",
  channel,
  pack: asGiven,
});

export const value = <Value>(channel: string, read: (answer: unknown) => Value): ValueMember<Value> => ({
  kind: "value",
  channel,
  read,
});

export const local = <Operation>(run: Operation): LocalMember<Operation> => ({ kind: "local", run });
