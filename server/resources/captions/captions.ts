import type { IncomingMessage } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import { failureText } from "#lib/backend/errors";
import { CAPTION_STREAM_PATH } from "#lib/captionStrategy";
import { asList, asRecord, distinctTexts, parseJsonOrNull, trimmedText } from "#lib/values";
import { originOf } from "../../frame/origin";
import type { Server } from "../../frame/server";
import { basicRecogniser } from "./basic";
import { endWhenSilent } from "./heartbeat";
import type { Recognition, RecognitionRequest } from "./recogniser";
import { sonioxRecogniser } from "./soniox";

// The socket carries no token. So nothing can be read or stored through it, and all that it may cost is bounded.
const LARGEST_FRAME_BYTES = 64 * 1024;
const START_TIMEOUT_MS = 5000;
/** The oldest makes room for the next. */
const MOST_SILENT_SOCKETS = 100;
/** Two lanes, on two devices, with room for those that are being replaced. */
const MOST_STREAMS_OF_CLIENT = 6;
/** A window renews its stream before that. */
const STREAM_LIFE_MS = 59 * 60_000;
const HEARTBEAT_MS = 20_000;
const MOST_LANGUAGES = 20;

const CLOSE = { done: 1000, again: 1001, refused: 1008, failed: 1011 };

function readRequest(start: Record<string, unknown>): RecognitionRequest {
  const hints = distinctTexts([...asList(start.languageHints), start.language]);
  const languageHints = hints
    .filter((code) => /^[a-z]{2,3}(?:-\w{2,8})?$/i.test(code))
    .slice(0, MOST_LANGUAGES);
  return {
    languageHints: languageHints.length > 0 ? languageHints : ["en"],
    tellsSpeakersApart: start.streamRole !== "candidate",
    referenceId: trimmedText(start.clientReferenceId).slice(0, 100),
  };
}

interface Stream {
  clientId: string;
  /** Where its sound comes from. */
  origin: string;
  /** Makes room for another. */
  giveWay(): void;
}

/** Live captions: a socket for each lane, with sound going in and words coming out. */
export function captionSocket({ http, settings, data, live, now, print, onStop }: Server): void {
  const { soniox, basicModel } = settings.captions;
  const recogniser = soniox ? sonioxRecogniser(soniox) : basicRecogniser(basicModel);
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_FRAME_BYTES });
  /** Those that have started, in the order in which they came. */
  const streams = new Map<WebSocket, Stream>();

  /** Anybody can start a stream in somebody's name, but only they have a window open where they are. */
  const hasWindow = ({ clientId, origin }: Omit<Stream, "giveWay">) =>
    live.readers().some((reader) => reader.clientId === clientId && reader.origin === origin);

  function requireRoom(clientId: string, origin: string): void {
    const isSignedIn = data.sessions.list({ clientId }).some(({ expiresAt }) => expiresAt > now());
    if (!isSignedIn) throw new Error("Sign in to use live captions.");
    const findRoom = (taken: Stream[], most: number, refusal: string) => {
      if (taken.length < most) return;
      const foreign = hasWindow({ clientId, origin }) && taken.find((stream) => !hasWindow(stream));
      if (!foreign) throw new Error(refusal);
      foreign.giveWay();
    };
    findRoom(
      [...streams.values()].filter((stream) => stream.clientId === clientId),
      MOST_STREAMS_OF_CLIENT,
      "This account has too many live caption streams open. Pause one of its sessions first.",
    );
    findRoom(
      [...streams.values()],
      recogniser.mostStreams ?? Number.POSITIVE_INFINITY,
      "The sync server is captioning all the calls that it can.",
    );
  }

  function serve(socket: WebSocket, request: IncomingMessage): void {
    let phase: "new" | "starting" | "open" | "over" = "new";
    let recognition: Recognition | undefined;
    let timer = setTimeout(
      () => fail(CLOSE.refused, "The captions were not started in time."),
      START_TIMEOUT_MS,
    );
    const send = (message: object) => socket.send(JSON.stringify(message));

    function release(): void {
      if (phase === "over") return;
      phase = "over";
      clearTimeout(timer);
      streams.delete(socket);
      recognition?.end();
    }

    function fail(code: number, message: string): void {
      if (phase === "over") return;
      release();
      send({ type: "caption.error", message });
      socket.close(code);
    }

    function start(message: Record<string, unknown>): void {
      const [clientId, origin] = [trimmedText(message.clientId), originOf(request)];
      requireRoom(clientId, origin);
      recognition = recogniser.start(readRequest(message), {
        onReady() {
          if (phase !== "starting") return;
          phase = "open";
          send({
            type: "caption.session.open",
            expiresAt: now() + STREAM_LIFE_MS,
            notice: recogniser.notice,
          });
        },
        onResult(tokens, finished) {
          if (phase !== "open") return;
          send({ type: "soniox.result", tokens, finished });
          if (!finished) return;
          release();
          socket.close(CLOSE.done, "finished");
        },
        onFailure(text, isFinal) {
          if (!isFinal) return fail(CLOSE.failed, text);
          if (phase === "over") return;
          print(`Live captions ended: ${text}`);
          release();
          // A window comes back after any other end.
          send({ type: "caption.error", message: text, isFinal });
          socket.close(CLOSE.done, "finished");
        },
      });
      phase = "starting";
      const giveWay = () => fail(CLOSE.again, "The captions made room for somebody else's call.");
      streams.set(socket, { clientId, origin, giveWay });
      clearTimeout(timer);
      timer = setTimeout(
        () => fail(CLOSE.again, "The caption stream has reached its time limit."),
        STREAM_LIFE_MS,
      );
    }

    socket.on("message", (frame: Buffer, isBinary) => {
      if (isBinary) return phase === "open" && recognition?.hear(frame);
      const message = asRecord(parseJsonOrNull(String(frame)));
      if (message.type === "caption.stop" && phase !== "new") {
        release();
        // The window closes next, with a reason of its own that it wants to hear back.
        timer = setTimeout(() => socket.close(CLOSE.done, "finished"), START_TIMEOUT_MS).unref();
      } else if (phase === "new") {
        try {
          if (message.type !== "caption.start")
            throw new Error("A caption stream begins with caption.start.");
          start(message);
        } catch (error) {
          fail(CLOSE.refused, failureText(error, "The captions could not be started."));
        }
      }
    });
    // An oversized or broken frame; the socket closes by itself.
    socket.on("error", release);
    socket.on("close", release);
    // A window that went to sleep or lost its network would keep its stream, and the recogniser's, for an hour.
    endWhenSilent(socket, HEARTBEAT_MS);
  }

  http.on("upgrade", (request, connection, head) => {
    const turnAway = (status: string) => {
      connection.on("error", () => {});
      connection.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`, () => connection.destroy());
    };
    if (request.url?.split("?")[0] !== CAPTION_STREAM_PATH) return turnAway("404 Not Found");
    // Every web page names its origin, and the relay in the main process never does.
    if (request.headers.origin !== undefined) return turnAway("403 Forbidden");
    const silent = [...sockets.clients].filter((socket) => !streams.has(socket));
    if (silent.length >= MOST_SILENT_SOCKETS) silent[0]!.terminate();
    sockets.handleUpgrade(request, connection, head, serve);
  });
  onStop(() => {
    sockets.close();
    for (const socket of sockets.clients) socket.terminate();
  });
}
