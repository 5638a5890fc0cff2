import type { CaptionEvent, CaptionStreamSession } from "../../bridge";
import { failureText } from "../../bridge/main";
import { isConcurrentLimitError, trimCaptionAudioChunks } from "../../src/lib/captionStrategy";
import { isFiniteNumber } from "../../src/lib/values";
import { type CaptionConnection, openCaptionConnection } from "./captionConnection";
import { relayCaptionEvent } from "./captionFilter";
import { buildCaptionStartMessage, type CaptionLaneRequest, toCaptionBackendWsUrl } from "./captionProtocol";

const MINUTE = 60_000;
/** The recogniser ends a stream after this, so it is replaced a little before. */
const REALTIME_PROVIDER_SESSION_MS = 59 * MINUTE;
const REALTIME_RENEW_BUFFER_MS = 2 * MINUTE;
/** A session that somebody forgot must not be paid for all night. */
const REALTIME_MAX_SESSION_MS = 120 * MINUTE;
const RECONNECT_ATTEMPTS = 3;
const RECONNECT_STEP_MS = 900;

const CLOSED_TEXT = "Realtime caption session has already been closed.";
const FINAL_REASONS = ["capture-stopped", "session-duration-limit"];

interface SessionInputs {
  id: string;
  request: CaptionLaneRequest;
  /** To the page that started the session. */
  tell(event: CaptionEvent): void;
  onFinalized(): void;
}

export type RealtimeCaptionSession = ReturnType<typeof createRealtimeCaptionSession>;

/** One lane in the relay. It outlives its connections: renewed before the recogniser's limit, made again when lost. */
export function createRealtimeCaptionSession({ id, request, tell, onFinalized }: SessionInputs) {
  const url = toCaptionBackendWsUrl(request.serverUrl);
  const overallExpiresAt = Date.now() + REALTIME_MAX_SESSION_MS;
  let providerExpiresAt = Date.now() + REALTIME_PROVIDER_SESSION_MS;
  let connection: CaptionConnection | undefined;
  /** One queue for a full line and for the time between two connections, so that the audio stays in order. */
  let queue: Uint8Array[] = [];
  let renewalInFlight = false;
  let reconnectInFlight = false;
  let closed = false;
  let finalized = false;
  let renewalTimer: NodeJS.Timeout | undefined;
  const overallExpiryTimer = setTimeout(() => void stop("session-duration-limit"), REALTIME_MAX_SESSION_MS);

  const tellError = (message: string) => tell({ type: "caption.error", message });

  /** What the server says of them, where it does. */
  const expiries = (said: Record<string, unknown> = {}): CaptionStreamSession => ({
    sessionId: id,
    expiresAt: isFiniteNumber(said.expiresAt) ? said.expiresAt : providerExpiresAt,
    overallExpiresAt: isFiniteNumber(said.overallExpiresAt) ? said.overallExpiresAt : overallExpiresAt,
  });

  function markClosed(): void {
    closed = true;
    clearTimeout(renewalTimer);
    clearTimeout(overallExpiryTimer);
  }

  function finalize(code: number, reason: string): void {
    if (finalized) return;
    finalized = true;
    markClosed();
    onFinalized();
    tell({ type: "caption.session.closed", code, reason });
  }

  async function stop(reason: string): Promise<void> {
    markClosed();
    await connection?.close(reason);
    finalize(1000, reason);
  }

  function flushAudio(): void {
    while (queue.length > 0 && connection?.send(queue[0])) queue.shift();
  }

  function appendAudio(chunk: Uint8Array): void {
    const isLost = connection?.isOver() && !renewalInFlight && !reconnectInFlight;
    if (closed || isLost) return;
    queue = trimCaptionAudioChunks([...queue, chunk]).chunks;
    flushAudio();
  }

  function handleClose(code: number, reason: string): void {
    const isExpected = closed || code === 1000 || FINAL_REASONS.includes(reason);
    if (isExpected) finalize(code, reason);
    // It stays, for the page to ask for a new connection.
    else tell({ type: "caption.session.closed", code, reason: reason || "realtime-connection-lost" });
  }

  /** `announce` makes the event by which the page learns that the server has confirmed the stream. */
  async function connect(announce: (said: Record<string, unknown>) => CaptionEvent) {
    clearTimeout(renewalTimer);
    providerExpiresAt = Date.now() + REALTIME_PROVIDER_SESSION_MS;
    connection = openCaptionConnection(url, buildCaptionStartMessage(request, id), {
      onOpen(said) {
        flushAudio();
        renewalTimer = setTimeout(renewInTime, providerExpiresAt - Date.now() - REALTIME_RENEW_BUFFER_MS);
        tell(announce(said));
      },
      onMessage(message) {
        const event = relayCaptionEvent(message, request.languageHints);
        if (event && !closed) tell(event as CaptionEvent);
      },
      onError(message) {
        if (closed) return;
        if (isConcurrentLimitError(message)) closed = true;
        tellError(message);
      },
      onDrain: flushAudio,
      onClose: handleClose,
    });
    return expiries(await connection.opened);
  }

  async function start(): Promise<CaptionStreamSession> {
    try {
      return await connect((said) => ({ ...said, type: "caption.session.open" }));
    } catch (error) {
      finalize(1011, failureText(error, "Failed to start realtime caption session."));
      throw error;
    }
  }

  /** The old stream goes first: the recogniser counts those that are open. */
  async function replaceConnection(): Promise<CaptionStreamSession> {
    const previousExpiresAt = providerExpiresAt;
    const old = connection;
    await old?.close("session-renewal");
    if (closed) throw new Error(CLOSED_TEXT);
    // A renewal and a reconnect met, and the other was first.
    if (connection && connection !== old) return expiries(await connection.opened);
    const ids = { previousSessionId: id, newSessionId: id };
    return connect((said) => ({
      type: "caption.session.renewed",
      ...ids,
      previousExpiresAt,
      ...expiries(said),
    }));
  }

  async function reconnect(): Promise<CaptionStreamSession> {
    if (closed) throw new Error(CLOSED_TEXT);
    if (reconnectInFlight) return expiries();
    reconnectInFlight = true;
    try {
      for (let attempt = 1; !closed; attempt++) {
        try {
          await replaceConnection();
          return expiries();
        } catch (error) {
          if (attempt < RECONNECT_ATTEMPTS) {
            await new Promise((resolve) => setTimeout(resolve, RECONNECT_STEP_MS * attempt));
            continue;
          }
          tellError(failureText(error, "Realtime transcription reconnect failed."));
          break;
        }
      }
      throw new Error("Realtime caption reconnect failed.");
    } finally {
      reconnectInFlight = false;
    }
  }

  async function renew(): Promise<CaptionStreamSession> {
    if (closed) throw new Error(CLOSED_TEXT);
    if (renewalInFlight) return expiries();
    renewalInFlight = true;
    try {
      return await replaceConnection();
    } finally {
      renewalInFlight = false;
    }
  }

  function renewInTime(): void {
    renew().catch((error) =>
      reconnect().catch(() => {
        if (!closed) tellError(failureText(error, "Realtime transcription session renewal failed."));
      }),
    );
  }

  return { start, appendAudio, reconnect, renew, stop };
}
