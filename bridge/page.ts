import type {
  LocalMember,
  OneWayMember,
  PageBridge,
  RequestMember,
  SubscriptionMember,
  ValueMember,
} from "./kinds";

type Listener = (event: unknown, ...payload: unknown[]) => void;

/** The page's end of the channels, as the desktop shell offers it to the preload script. */
export interface PageTransport {
  invoke(channel: string, ...sent: unknown[]): Promise<unknown>;
  send(channel: string, ...sent: unknown[]): void;
  sendSync(channel: string): unknown;
  on(channel: string, listener: Listener): unknown;
  removeListener(channel: string, listener: Listener): unknown;
}

/** Any member, its types forgotten: the walk below only hands on what the member's own functions make. */
type AnyMember =
  | RequestMember<never, unknown[], never, unknown>
  | SubscriptionMember<never, unknown[], never>
  | OneWayMember<never>
  | ValueMember<unknown>
  | LocalMember<unknown>;

function readAtLoad(member: ValueMember<unknown>, transport: PageTransport): unknown {
  try {
    return member.read(transport.sendSync(member.channel));
  } catch {
    // The page must start without an answer too.
    return member.read(undefined);
  }
}

function buildMember(member: AnyMember, transport: PageTransport): unknown {
  switch (member.kind) {
    case "request":
      return async (...args: unknown[]) =>
        member.unpack((await transport.invoke(member.channel, ...member.pack(args as never))) as never);
    case "subscription":
      return (...args: unknown[]) => {
        const topic = args.slice(0, -1);
        const callback = args.at(-1) as (...heard: unknown[]) => void;
        const listener: Listener = (_event, ...payload) => {
          const heard = member.hear(payload as never, topic as never);
          if (heard) callback(...heard);
        };
        transport.on(member.channel, listener);
        return () => void transport.removeListener(member.channel, listener);
      };
    case "one-way":
      return (...args: unknown[]) => transport.send(member.channel, ...member.pack(args as never));
    case "value":
      return readAtLoad(member, transport);
    case "local":
      return member.run;
  }
}

/** Makes the object that the page calls from a table of members. */
export function buildPageBridge<Members extends Record<string, AnyMember>>(
  members: Members,
  transport: PageTransport,
): PageBridge<Members> {
  return Object.fromEntries(
    Object.entries(members).map(([name, member]) => [name, buildMember(member, transport)]),
  ) as PageBridge<Members>;
}
