import WebSocket from "ws";
import { failureText } from "#bridge/main";
import { asRecord, firstText } from "#lib/values";
import { CAPTION_STOP_MESSAGE } from "./captionProtocol";
import { type ResolveProxy, SystemRoute } from "./systemRoute";

const OPEN_TIMEOUT_MS = 20_000;
const PING_MS = 1000;
/** A connection can die without a word. It is over when so many of our pings had no answer. */
const MOST_UNANSWERED_PINGS = 15;
/** A ping waits behind the sound that was sent before it, wherever on the way that waits: after two seconds it is late. */
const MOST_PINGS_UNDER_WAY = 2;
/** For the server's answer to a close. */
const CLOSE_TIMEOUT_MS = 2500;
/** With more than this unsent, audio waits in the lane's queue, where the oldest of it is given up. */
const LIVE_SOCKET_BUFFER_HIGH_WATER = 48 * 1024;

const NOT_READY_TEXT = "Realtime caption connection closed before ready.";

export interface ConnectionListener {
  /** Comes before `opened` settles, and before any other message. */
  onOpen(message: Record<string, unknown>): void;
  onMessage(message: unknown): void;
  /** With `isFinal`, another connection would be refused too. */
  onError(message: string, isFinal?: boolean): void;
  onDrain(): void;
  /** Not told of a connection that was closed from here, or that has failed before it was open. */
  onClose(code: number, reason: string): void;
}

export type CaptionConnection = ReturnType<typeof openCaptionConnection>;

/** One socket to the server's caption stream. `opened` always settles, whatever the server does or leaves undone. */
export function openCaptionConnection(
  url: string,
  startMessage: string,
  resolveProxy: ResolveProxy,
  listener: ConnectionListener,
) {
  const socket = new WebSocket(url, { agent: new SystemRoute(url.replace(/^ws/, "http"), resolveProxy) });
  let phase: "connecting" | "open" | "over" = "connecting";
  let settle: { resolve(message: Record<string, unknown>): void; reject(error: Error): void };
  const opened = new Promise<Record<string, unknown>>((resolve, reject) => {
    settle = { resolve, reject };
  });
  const closed = new Promise<void>((resolve) => socket.once("close", () => resolve()));
  const openTimer = setTimeout(() => fail("The server did not start the captions in time."), OPEN_TIMEOUT_MS);

  function end(reason: string): void {
    phase = "over";
    clearTimeout(openTimer);
    settle.reject(new Error(reason));
  }

  function fail(message: string, isFinal = false): void {
    if (phase === "over") return;
    if (phase === "connecting") {
      end(message);
      socket.terminate();
    }
    listener.onError(message, isFinal);
  }

  function hear(message: unknown): void {
    const { type, ...fields } = asRecord(message);
    if (type === "caption.error" || type === "soniox.error") {
      const message = firstText(fields.message, fields.error_message, "Realtime transcription error.");
      fail(message, fields.isFinal === true);
    } else if (type !== "caption.session.open") {
      listener.onMessage(message);
    } else if (phase === "connecting") {
      phase = "open";
      clearTimeout(openTimer);
      listener.onOpen(asRecord(message));
      settle.resolve(fields);
    }
  }

  let unansweredPings = 0;
  const pings = setInterval(() => {
    if (phase !== "open") return;
    unansweredPings += 1;
    if (unansweredPings <= MOST_UNANSWERED_PINGS) return socket.ping();
    listener.onError("The server no longer answers");
    socket.terminate();
  }, PING_MS);
  socket.on("pong", () => {
    unansweredPings -= 1;
    listener.onDrain();
  });
  socket.once("close", () => clearInterval(pings));
  socket.on("open", () => socket.send(startMessage));
  socket.on("error", ({ message }) =>
    fail(`Realtime transcription connection failed${message && ` (${message})`}.`),
  );
  socket.on("message", (data) => {
    if (phase === "over") return;
    try {
      hear(JSON.parse(String(data)));
    } catch (error) {
      listener.onError(failureText(error, "Failed to parse realtime transcription event."));
    }
  });
  socket.on("close", (code, reason) => {
    if (phase === "over") return;
    end(String(reason) || NOT_READY_TEXT);
    listener.onClose(code, String(reason));
  });

  return {
    opened,
    isOver: () => phase === "over",
    /** False while the audio has to wait: the server has not confirmed the stream yet, or the line is full. */
    send(audio: Uint8Array): boolean {
      const isFull =
        socket.bufferedAmount > LIVE_SOCKET_BUFFER_HIGH_WATER || unansweredPings > MOST_PINGS_UNDER_WAY;
      if (phase !== "open" || isFull) return false;
      socket.send(audio, listener.onDrain);
      return true;
    },
    async closeSessionTransportSocket(reason: string): Promise<void> {
      end(NOT_READY_TEXT);
      if (socket.readyState === WebSocket.OPEN) {
        socket.send(CAPTION_STOP_MESSAGE);
        socket.close(1000, reason);
      } else {
        socket.terminate();
      }
      const timer = setTimeout(() => socket.terminate(), CLOSE_TIMEOUT_MS);
      await closed;
      clearTimeout(timer);
    },
  };
}
