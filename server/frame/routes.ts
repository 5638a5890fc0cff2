import type { FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from "fastify";
import { asRecord, firstText } from "../../src/lib/values";
import type { Data, Member } from "../data";
import { type Caller, callerOf, memberOf } from "./identity";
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

export type Address = `${"GET" | "POST" | "PUT" | "PATCH" | "DELETE"} /${string}`;

export interface RouteOptions {
  /** The handler waits for something, so it puts what it changes into `write` itself. */
  waits?: true;
  /** Files or long lists travel in its body. */
  large?: true;
  /** A page of ours in the system's browser sends its form here. */
  form?: true;
}

const MIB = 1024 * 1024;
/** The largest that a stranger sends is the photo of a sign-up. */
const OPEN_BODY_LIMITS = { usual: MIB / 16, large: 3 * MIB };
/** Four files of 15 MiB travel as text in one chat message. */
const BODY_LIMITS = { usual: 2 * MIB, large: 100 * MIB };

/**
 * A handler answers with the JSON to send, or with the reply when it sent something else. All that it changes is one
 * write: it happens whole, and before the answer.
 */
type AddRoute<C> = (address: Address, handler: (call: C) => unknown, options?: RouteOptions) => void;

export interface Routes {
  /** For everyone, signed in or not. */
  open: AddRoute<Call>;
  /** For people who are signed in. */
  account: AddRoute<AccountCall>;
  /** For members of the workspace that the request is about. */
  member: AddRoute<MemberCall>;
}

export function openRoutes(
  app: FastifyInstance,
  data: Data,
  write: Store["write"],
  now: () => number,
): Routes {
  const open = (request: FastifyRequest, reply: FastifyReply): Call => ({
    params: request.params as Record<string, string>,
    query: request.query as Record<string, string>,
    body: asRecord(request.body),
    baseUrl: `${request.protocol}://${request.host}`,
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

  const routesFor =
    <C>(identify: (request: FastifyRequest, reply: FastifyReply) => C, limits = BODY_LIMITS): AddRoute<C> =>
    (address, handler, { waits, large, form } = {}) => {
      const [method, url] = address.split(" ") as [HTTPMethods, string];
      app.route({
        method,
        url,
        bodyLimit: large ? limits.large : limits.usual,
        config: { form },
        // Before the body is read: a stranger's hundred megabytes are not worth waiting for.
        onRequest: async (request, reply) => void identify(request, reply),
        handler: async (request, reply) => {
          const answer = () => handler(identify(request, reply));
          const result = await (waits || method === "GET" ? answer() : write(answer));
          return result ?? { ok: true };
        },
      });
    };

  return { open: routesFor(open, OPEN_BODY_LIMITS), account: routesFor(account), member: routesFor(member) };
}
