import type { FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from "fastify";
import type { Ids, Part, Unchecked, Unparsed } from "#lib/api/kinds";
import { asRecord, firstText, trimmedText } from "#lib/values";
import type { Data, Member } from "../data";
import { openBodies } from "./bodies";
import { type Entries, sendAnswer } from "./entries";
import { type Caller, callerOf, memberOf, prolongSession } from "./identity";
import { type Most, openTurns, requireMost } from "./limits";
import { openLists } from "./lists";
import { openOnce } from "./once";
import { refuse } from "./refusals";
import type { Store } from "./store";

export interface Call {
  params: Record<string, string>;
  query: Record<string, string>;
  body: Record<string, unknown>;
  /** This server's address as the caller knows it. */
  baseUrl: string;
  reply: FastifyReply;
}

export interface AccountCall extends Call, Caller {
  /** The workspace that the address names as `:orgId`, else the header, else the session; "" when none does. */
  orgId: string;
}

export interface MemberCall extends AccountCall {
  member: Member;
}

export interface RouteOptions {
  /** The handler waits for something, so it puts what it changes into `write` itself. */
  waits?: true;
  /** A POST that only lists something, asks a model or passes a word on. Sent again, it does so again. */
  storesNothing?: true;
  /** Files or long lists travel in its body. */
  large?: true;
  /** People get in by it, as they delete things, also when the server's disk is full. */
  vital?: true;
  /** A page of ours in the system's browser sends its form here. */
  form?: true;
  /** What is far beyond any window's request: the entries of a list, or the characters of a text, by its field. */
  most?: Most;
  /** How many of these requests one person may have under way. */
  atOnce?: number;
  /** It looks through all that a group has. One person's wait for each other, and others come in between. */
  inTurn?: true;
}

const MIB = 1024 * 1024;
/** The largest that a stranger sends is the photo of a sign-up. */
const OPEN_BODY_LIMITS = { usual: MIB / 16, large: 3 * MIB };
/** Four files of 15 MiB travel as text in one chat message. */
const BODY_LIMITS = { usual: 2 * MIB, large: 100 * MIB };

/** Of one person, in all. Several windows behind one proxy have fewer, and each may hold an answer that is never read. */
const MOST_AT_ONCE = 200;

/** What a handler is given: the ids of its address, and all else unread, for anybody may have sent it. */
type RowCall<C, RowAddress, Row> = Omit<C, "params" | "query" | "body"> & {
  params: Ids<RowAddress & string>;
  query: { readonly [Name in keyof Part<Row, "query">]?: string };
  body: Unchecked<Part<Row, "body">>;
};

/** The promised JSON, or the reply when something else was sent. */
type Answer<Row> =
  Part<Row, "reply"> extends Unparsed ? FastifyReply : Part<Row, "reply"> | Entries<Part<Row, "reply">>;

type Handlers<Table, C> = {
  [RowAddress in keyof Table]: (
    call: RowCall<C, RowAddress, Table[RowAddress]>,
  ) => Answer<Table[RowAddress]> | Promise<Answer<Table[RowAddress]>>;
};

/**
 * A handler for each row of a resource's table in `lib/api/`. All that a handler changes is one write: it happens
 * whole, and before the answer.
 */
type AddRoutes<C> = <Table>(
  handlers: Handlers<Table, C>,
  options?: { readonly [RowAddress in keyof Table]?: RouteOptions },
) => void;

export interface Routes {
  /** For everyone, signed in or not. */
  open: AddRoutes<Call>;
  /** For people who are signed in. */
  account: AddRoutes<AccountCall>;
  /** For members of the workspace that the request is about. */
  member: AddRoutes<MemberCall>;
}

/** Whether it says which press it comes from. Other answers than a member's can hold tokens, and are kept nowhere. */
const isPress = (call: Call): call is MemberCall =>
  "member" in call && trimmedText(call.body.requestKey) !== "";

/** Any web site can send a form here. Browsers say where it comes from, and only the person may fill in ours. */
function requireOwnPage({ headers }: FastifyRequest): void {
  const origin = headers["sec-fetch-site"] ?? "same-origin";
  if (origin !== "same-origin") throw refuse(403, "Answer on the page that Kestrova has opened.");
}

export function openRoutes(
  app: FastifyInstance,
  data: Data,
  { write, load }: Pick<Store, "write" | "load">,
  now: () => number,
  publicUrl?: string,
): Routes {
  const takeTurn = openTurns();
  const once = openOnce(app, data, write, now);
  const waitForRoom = openBodies(BODY_LIMITS.large, now);
  const { startLooking, stopLooking } = openLists();
  const open = (request: FastifyRequest, reply: FastifyReply): Call => ({
    params: request.params as Record<string, string>,
    query: request.query as Record<string, string>,
    body: asRecord(request.body),
    baseUrl: publicUrl ?? `${request.protocol}://${request.host}`,
    reply,
  });
  const account = (request: FastifyRequest, reply: FastifyReply): AccountCall => {
    const call = open(request, reply);
    const caller = callerOf(data, request.headers.authorization, now());
    const header = request.headers["x-organization-id"];
    return { ...call, ...caller, orgId: firstText(call.params.orgId, header, caller.session.orgId) };
  };
  const member = (request: FastifyRequest, reply: FastifyReply): MemberCall => {
    const call = account(request, reply);
    return { ...call, member: memberOf(data, call.orgId, call.account.id) };
  };

  /** Before the body is read: a stranger's hundred megabytes are not worth waiting for. */
  async function admit(
    { headers, raw }: FastifyRequest,
    { account, session, member, reply }: Call & Partial<MemberCall>,
    kind: string,
    atOnce = Number.POSITIVE_INFINITY,
  ): Promise<void> {
    if (!account || !session) return;
    prolongSession(data, write, session, now());
    const isOver = new Promise<void>((resolve) => reply.raw.once("close", resolve));
    void isOver.then(takeTurn(account.id, "", MOST_AT_ONCE));
    void isOver.then(takeTurn(account.id, kind, atOnce));
    // One that doesn't say how long it is counts as the longest. What is longer still is refused when it is read.
    const length = headers["transfer-encoding"] ? BODY_LIMITS.large : Number(headers["content-length"] ?? 0);
    if (length > BODY_LIMITS.usual) {
      const expected = Math.min(length, BODY_LIMITS.large);
      void isOver.then(await waitForRoom(account.id, raw, reply.raw, expected));
    }
    if (member) await load(member.orgId);
  }

  const routesFor = <C extends Call>(
    identify: (request: FastifyRequest, reply: FastifyReply) => C,
    limits = BODY_LIMITS,
  ): AddRoutes<C> => {
    const add = (address: string, handler: (call: C) => unknown, options: RouteOptions = {}) => {
      const { waits, storesNothing, large, vital, form, most, atOnce, inTurn } = options;
      const [method, url] = address.split(" ") as [HTTPMethods, string];
      app.route({
        method,
        url,
        bodyLimit: large ? limits.large : limits.usual,
        config: { form },
        onSend: async (_request, reply) => stopLooking(reply),
        onRequest: async (request, reply) => {
          if (form) requireOwnPage(request);
          await admit(request, identify(request, reply), address, atOnce);
        },
        handler: async (request, reply) => {
          if (most) requireMost(request.body, most);
          let call = identify(request, reply);
          if (inTurn) {
            await startLooking((call as Partial<AccountCall>).account?.id ?? "", reply);
            // What they may do can have changed while they waited.
            call = identify(request, reply);
          }
          const work = () => handler(call);
          const perform = () => {
            if (storesNothing || method === "GET") return work();
            if (method === "POST" && isPress(call)) return once(call, work, waits);
            return waits ? work() : write(work, vital || method === "DELETE");
          };
          const answer = (await perform()) ?? { ok: true };
          return answer === reply ? reply : sendAnswer(reply, answer);
        },
      });
    };
    return (handlers, options) => {
      const rows = Object.entries(handlers) as [keyof typeof handlers & string, (call: C) => unknown][];
      for (const [address, handler] of rows) add(address, handler, options?.[address]);
    };
  };

  return { open: routesFor(open, OPEN_BODY_LIMITS), account: routesFor(account), member: routesFor(member) };
}
