import type { CaptionEvent, CaptionStreamSession } from "#bridge";
import { failureText } from "#bridge/main";
import { isConcurrentLimitError, trimCaptionAudioChunks } from "#lib/captionStrategy";
import { isFiniteNumber } from "#lib/values";
import { type CaptionConnection, openCaptionConnection } from "./captionConnection";
import { relayCaptionEvent } from "./captionFilter";
import { buildCaptionStartMessage, type CaptionLaneRequest, toCaptionBackendWsUrl } from "./captionProtocol";
import type { ResolveProxy } from "./systemRoute";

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
  resolveProxy: ResolveProxy;
  request: CaptionLaneRequest;
  /** To the page that started the session. */
  sendRealtimeCaptionEvent(event: CaptionEvent): void;
  onFinalized(): void;
}

export type RealtimeCaptionSession = ReturnType<typeof createRealtimeCaptionSession>;

/** One lane in the relay. It outlives its connections: renewed before the recogniser's limit, made again when lost. */
export function createRealtimeCaptionSession({
  id,
  resolveProxy,
  request,
  sendRealtimeCaptionEvent,
  onFinalized,
}: SessionInputs) {
  const url = toCaptionBackendWsUrl(request.backendUrl);
  const overallExpiresAt = Date.now() + REALTIME_MAX_SESSION_MS;
  let providerExpiresAt = Date.now() + REALTIME_PROVIDER_SESSION_MS;
  let connection: CaptionConnection | undefined;
  /** One queue for a full line and for the time between two connections, so that the audio stays in order. */
  let liveOutboundAudio: Uint8Array[] = [];
  let renewalInFlight = false;
  let reconnectInFlight = false;
  let closed = false;
  let finalized = false;
  let renewalTimer: NodeJS.Timeout | undefined;
  const overallExpiryTimer = setTimeout(() => void stop("session-duration-limit"), REALTIME_MAX_SESSION_MS);

  const tellError = (message: string, isFinal = false) =>
    sendRealtimeCaptionEvent({ type: "caption.error", message, ...(isFinal && { isFinal }) });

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

  function finalizeRealtimeCaptionSession(code: number, reason: string): void {
    if (finalized) return;
    finalized = true;
    markClosed();
    onFinalized();
    sendRealtimeCaptionEvent({ type: "caption.session.closed", code, reason });
  }

  async function stop(reason: string): Promise<void> {
    markClosed();
    await connection?.closeSessionTransportSocket(reason);
    finalizeRealtimeCaptionSession(1000, reason);
  }

  function flushLiveOutboundAudio(): void {
    while (liveOutboundAudio.length > 0 && connection?.send(liveOutboundAudio[0]!)) liveOutboundAudio.shift();
  }

  function appendAudio(chunk: Uint8Array): void {
    const isLost = connection?.isOver() && !renewalInFlight && !reconnectInFlight;
    if (closed || isLost) return;
    liveOutboundAudio = trimCaptionAudioChunks([...liveOutboundAudio, chunk]).chunks;
    flushLiveOutboundAudio();
  }

  function handleClose(code: number, reason: string): void {
    const isExpected = closed || code === 1000 || FINAL_REASONS.includes(reason);
    if (isExpected) finalizeRealtimeCaptionSession(code, reason);
    // It stays, for the page to ask for a new connection.
    else
      sendRealtimeCaptionEvent({
        type: "caption.session.closed",
        code,
        reason: reason || "realtime-connection-lost",
      });
  }

  /** `announce` makes the event by which the page learns that the server has confirmed the stream. */
  async function connectRealtimeSocket(announce: (said: Record<string, unknown>) => CaptionEvent) {
    clearTimeout(renewalTimer);
    providerExpiresAt = Date.now() + REALTIME_PROVIDER_SESSION_MS;
    connection = openCaptionConnection(url, buildCaptionStartMessage(request, id), resolveProxy, {
      onOpen(said) {
        flushLiveOutboundAudio();
        scheduleRealtimeRenewal();
        sendRealtimeCaptionEvent(announce(said));
      },
      onMessage(message) {
        const event = relayCaptionEvent(message, request.languageHints);
        if (event && !closed) sendRealtimeCaptionEvent(event as CaptionEvent);
      },
      onError(message, isFinal) {
        if (closed) return;
        if (isFinal || isConcurrentLimitError(message)) closed = true;
        tellError(message, isFinal);
      },
      onDrain: flushLiveOutboundAudio,
      onClose: handleClose,
    });
    return expiries(await connection.opened);
  }

  async function start(): Promise<CaptionStreamSession> {
    try {
      return await connectRealtimeSocket((said) => ({ ...said, type: "caption.session.open" }));
    } catch (error) {
      finalizeRealtimeCaptionSession(1011, failureText(error, "Failed to start realtime caption session."));
      throw error;
    }
  }

  /** The old stream goes first: the recogniser counts those that are open. */
  async function replaceConnection(): Promise<CaptionStreamSession> {
    const previousProviderExpiresAt = providerExpiresAt;
    const old = connection;
    await old?.closeSessionTransportSocket("session-renewal");
    if (closed) throw new Error(CLOSED_TEXT);
    // A renewal and a reconnect met, and the other was first.
    if (connection && connection !== old) return expiries(await connection.opened);
    const ids = { previousSessionId: id, newSessionId: id };
    return connectRealtimeSocket((said) => ({
      type: "caption.session.renewed",
      ...ids,
      previousExpiresAt: previousProviderExpiresAt,
      ...expiries(said),
    }));
  }

  /** False when it has given up. */
  async function reconnectRealtimeSocket(): Promise<boolean> {
    for (let attempt = 1; !closed; attempt++) {
      try {
        await replaceConnection();
        return true;
      } catch (error) {
        if (attempt === RECONNECT_ATTEMPTS) {
          tellError(failureText(error, "Realtime transcription reconnect failed."));
          break;
        }
        await new Promise((resolve) => setTimeout(resolve, RECONNECT_STEP_MS * attempt));
      }
    }
    return false;
  }

  async function reconnect(): Promise<CaptionStreamSession> {
    if (closed) throw new Error(CLOSED_TEXT);
    if (reconnectInFlight) return expiries();
    reconnectInFlight = true;
    try {
      if (await reconnectRealtimeSocket()) return expiries();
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

  function scheduleRealtimeRenewal(): void {
    renewalTimer = setTimeout(renewInTime, providerExpiresAt - Date.now() - REALTIME_RENEW_BUFFER_MS);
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
