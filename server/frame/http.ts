import { randomUUID } from "node:crypto";
import type { ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { pipeline, Readable } from "node:stream";
import { promisify } from "node:util";
import { createGzip, gzip } from "node:zlib";
import cors from "@fastify/cors";
import fastify, { type FastifyError, type FastifyInstance, type FastifyRequest } from "fastify";
import type { HealthApi } from "#lib/api/health";
import { LONGEST_REQUEST_MS } from "#lib/backend/timeLimits";
import { storageFault } from "./faults";
import { limitJson } from "./limits";
import { originOf } from "./origin";
import { sendPage } from "./page";
import { Refusal, refuse } from "./refusals";

/** What is read of a request that no route has asked more for. */
const BODY_LIMIT = 64 * 1024;
/** What is under way when the server stops has so long to end. */
const FAREWELL_MS = 5000;
/** A packet carries as much, however small the answer is. */
const SHORT_TEXT_CHARS = 1024;

const pack = promisify<string | Buffer, Buffer>(gzip);

/** As a browser names it; a weight of 0 means that it is not wanted. */
const TAKES_GZIP = /\bgzip\b(?! *; *q=0(\.0*)? *(,|$))/i;

/** The page is loaded from a local file or from the development server of this machine. */
const PAGE_ORIGINS = ["file://", /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/];

/** Whether the name means this machine, seen from itself. */
export const isLoopback = (host: string) => /^(localhost|127(\.\d+){3}|::1|\[::1\])$/i.test(host);

/** The address that a public host stands for. A name alone says neither scheme nor port. */
export const publicUrlOf = (host: string) => new URL(host.includes("://") ? host : `http://${host}`);

/** The web server without its routes: who may call it, what it reads, and how it says no. */
export async function openHttp(
  { host, publicHosts }: { host: string; publicHosts: string[] },
  reportFault: (text: string) => void,
): Promise<FastifyInstance> {
  const app = fastify({
    bodyLimit: BODY_LIMIT,
    requestTimeout: LONGEST_REQUEST_MS,
    exposeHeadRoutes: false,
    genReqId: () => randomUUID(),
    routerOptions: {
      maxParamLength: 500,
      querystringParser: (text) => Object.fromEntries(new URLSearchParams(text)),
    },
  });

  // Browsers keep answers on the disk, where resumes would outlast the sign-out.
  app.addHook("onRequest", async (_request, reply) => void reply.header("Cache-Control", "no-store"));

  await app.register(cors, {
    delegator({ headers }, done) {
      // Any web page can open a frame that has this origin.
      const isOurs = /\bElectron\//.test(headers["user-agent"] ?? "");
      done(null, {
        origin: isOurs ? ["null", ...PAGE_ORIGINS] : PAGE_ORIGINS,
        methods: ["GET", "POST", "PUT", "PATCH", "DELETE"],
        allowedHeaders: ["Accept", "Authorization", "Content-Type", "X-Client-Id", "X-Organization-Id"],
        exposedHeaders: ["Content-Disposition", "Retry-After"],
        maxAge: 86400,
      });
    },
  });

  if (isLoopback(host)) refuseForeignHosts(app, publicHosts);
  readBodies(app);
  answerFailures(app, reportFault);
  packTexts(app);
  endConnections(app);
  oneAfterTheOther(app);
  app.get("/health", (): HealthApi["GET /health"]["reply"] => ({ ok: true, server: "Kestrova" }));
  return app;
}

/** A web page can have its own name point to this machine, and would then read our answers as its own. */
function refuseForeignHosts(app: FastifyInstance, publicHosts: string[]): void {
  const known = new Set(publicHosts.map((host) => publicUrlOf(host).hostname));
  app.addHook("onRequest", async ({ hostname }) => {
    if (isLoopback(hostname) || known.has(hostname.toLowerCase())) return;
    throw refuse(403, "This server does not answer under that name. Its setting --public-host adds one.");
  });
}

/** A person looks at the answer in a browser. */
const takesForm = ({ routeOptions }: FastifyRequest) =>
  (routeOptions.config as { form?: true }).form === true;

function readBodies(app: FastifyInstance): void {
  // Some calls announce JSON and send nothing.
  const parseJson = app.getDefaultJsonParser("remove", "remove");
  app.addContentTypeParser<string>("application/json", { parseAs: "string" }, (request, text, done) => {
    if (!text.trim()) return done(null, {});
    parseJson(request, text, done);
  });
  // What nobody has read would keep the connection from the next request, which behind a proxy is somebody else's.
  app.server.on("request", (request, response) => response.once("close", () => request.unpipe().resume()));
  app.addHook("preParsing", async ({ headers }, _reply, body) => {
    if (!/json/i.test(headers["content-type"] ?? "")) return body;
    const limited = limitJson();
    // A request that is refused at once is read by nobody, and may end early all the same.
    limited.on("error", () => {});
    body.on("error", (error) => limited.destroy(error));
    return body.pipe(limited);
  });

  app.addContentTypeParser<string>(
    "application/x-www-form-urlencoded",
    { parseAs: "string" },
    (request, text, done) => {
      // Any web page can send a form here.
      if (takesForm(request)) done(null, Object.fromEntries(new URLSearchParams(text)));
      else done(refuse(415, "This address takes no form."));
    },
  );
}

function answerFailures(app: FastifyInstance, reportFault: (text: string) => void): void {
  app.setNotFoundHandler(() => {
    throw refuse("ROUTE_NOT_FOUND");
  });

  app.setErrorHandler<FastifyError | Refusal>((error, request, reply) => {
    // The rest of a body that is too long is thrown away. To close the connection on it would often lose the answer.
    reply.removeHeader("Connection");
    if (error instanceof Refusal) {
      const { status, message, code, details, retryAfterMs } = error;
      if (retryAfterMs) reply.header("Retry-After", Math.ceil(retryAfterMs / 1000));
      if (takesForm(request)) return sendPage(reply.code(status), message);
      return reply.code(status).send({ error: message, code, details });
    }
    if (error.statusCode && error.statusCode < 500) {
      return reply.code(error.statusCode).send({ error: error.message });
    }
    // Somebody has left before their answer began: no fault.
    if (error.code !== "ERR_STREAM_PREMATURE_CLOSE") {
      reportFault(
        `${request.method} ${request.routeOptions.url ?? ""} failed (ref: ${request.id})\n${error.stack}`,
      );
    }
    const fault = storageFault(error);
    if (fault) return reply.code(507).send({ error: fault, requestId: request.id });
    return reply
      .code(500)
      .send({ error: "Internal server error", code: "SYSTEM_UNHANDLED", requestId: request.id });
  });
}

/** Over a slow line, a search takes a quarter of the time. Event streams don't come by here, or their news would wait. */
function packTexts(app: FastifyInstance): void {
  app.addHook<unknown>("onSend", async (request, reply, payload) => {
    const isText = /^(application\/json|text\/)/.test(String(reply.getHeader("Content-Type")));
    if (!isText || isLoopback(originOf(request))) return payload;
    reply.header("Vary", ["Accept-Encoding", reply.getHeader("Vary") ?? []].flat().join(", "));
    const isShort = typeof payload === "string" && payload.length < SHORT_TEXT_CHARS;
    if (isShort || !TAKES_GZIP.test(String(request.headers["accept-encoding"]))) return payload;
    reply.header("Content-Encoding", "gzip").removeHeader("Content-Length");
    // A reader who leaves ends the writing, too.
    if (payload instanceof Readable) return pipeline(payload, createGzip(), () => {});
    return pack(payload as string | Buffer);
  });
}

/**
 * Nobody keeps the server from closing. Browsers open connections ahead of need: one that never carried a request does not
 * count as idle.
 */
function endConnections(app: FastifyInstance): void {
  const unused = new Set<Socket>();
  app.server.on("connection", (socket) => {
    unused.add(socket);
    socket.once("close", () => unused.delete(socket));
  });
  app.server.on("request", ({ socket }) => unused.delete(socket));
  let isClosing = false;
  app.addHook("preClose", async () => {
    isClosing = true;
    for (const socket of unused) socket.destroy();
    // What was answered is on the disk already. A body that never ends, or a reader who never reads, must not keep us here.
    setTimeout(() => app.server.closeAllConnections(), FAREWELL_MS).unref();
  });
  // What is still being answered then leaves its connection idle, and a browser would keep that open for a minute.
  app.addHook("onResponse", async () => {
    if (isClosing) setImmediate(() => app.server.closeIdleConnections());
  });
}

/**
 * Of a request that came while another one was being answered, nobody hears when its connection ends: it waits. No browser
 * and no proxy sends a third.
 */
function oneAfterTheOther(app: FastifyInstance): void {
  const unanswered = new WeakMap<Socket, Set<ServerResponse>>();
  app.addHook("onRequest", async ({ raw: { socket } }, { raw }) => {
    const answers = unanswered.get(socket) ?? new Set();
    const [before] = answers;
    if (answers.size === 2) socket.destroy();
    else {
      unanswered.set(socket, answers.add(raw));
      raw.once("close", () => answers.delete(raw));
      if (before) await new Promise((resolve) => before.once("close", resolve));
    }
    if (socket.destroyed) throw refuse(400, "One request after the other.");
  });
}
