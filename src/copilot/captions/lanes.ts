/*
 * Keeps the two caption sessions of a run alive and passes on what they report. Events are held
 * back until both starts have answered, then go by session id to the lane concerned: results to
 * `onResult`, losses and errors to the reconnect timer or to the end of the run.
 * `stopReconnecting` still lets results through, while `close` ends the subscription and stops
 * each session. `end` is the way out when the lanes themselves give up, and it tells the caller
 * unless a stop was already under way.
 */
import type { CaptionEvent, CaptionResult, CaptionSpeaker, KestrovaBridge } from "#bridge";
import { isConcurrentLimitError } from "#lib/captionStrategy";
import { firstText } from "#lib/values";
import type { Reporter } from "../session/reporter";
import type { ConnectionState } from "./captionsState";
import type { CaptionTrackStates } from "./tokens";

const CAPTION_RECONNECT_MAX_ATTEMPTS = 3;
const CAPTION_RECONNECT_BASE_DELAY_MS = 2000;
const CAPTION_RECONNECT_MAX_DELAY_MS = 30_000;

/**
 * A close for one of these reasons removes the lane; any other reason counts as a loss and is
 * retried.
 */
const EXPECTED_CLOSES = ["session-duration-limit", "capture-stopped", "session-renewal", "finished"];

const LIMIT_TEXT =
  "Soniox concurrent session limit reached for your organization (typically ~10 open streams). Stop capture, wait ~30s for old sessions to close, then retry. You can request a higher limit in the Soniox console.";
const GIVE_UP_TEXT =
  "Live captions stopped auto-reconnect to avoid duplicate Soniox sessions (billing). Wait ~30s, then press Start again.";

/** One side of the call on its way to the recogniser. */
export interface Lane {
  /** Its session in the relay. */
  id: string;
  kind: CaptionSpeaker;
  captionTrackStates: CaptionTrackStates;
}

interface RunningLane extends Lane {
  /** Since it last connected. */
  attempts: number;
  reconnectTimer?: ReturnType<typeof setTimeout>;
  /**
   * True from the moment the timer fires until the bridge has answered. Together with
   * `reconnectTimer` it covers the whole time in which the lane is waiting to come back.
   */
  isReconnecting: boolean;
}

export interface LanesInputs {
  bridge: Pick<
    KestrovaBridge,
    | "copilotStartRealtimeCaptionStream"
    | "copilotReconnectRealtimeCaptionStream"
    | "copilotStopRealtimeCaptionStream"
    | "onCopilotRealtimeCaptionEvent"
  >;
  request: { serverUrl: string; clientId: string; language: string; languageWhitelist: string[] };
  appendSessionLog: Reporter["appendSessionLog"];
  onConnection(state: ConnectionState): void;
  onResult(lane: Lane, result: CaptionResult): void;
  /** What the lane was hearing goes on in a new stream, which knows nothing of it. */
  onInterrupted(lane: Lane): void;
  /** No more captions will come. `reason` is the server's sentence, where it refuses them. */
  onEnded(reason: string): void;
  /** The same, because the relay ends each of its sessions after two hours. */
  onTimeUp(): void;
}

/** The two relay sessions of one run: it starts them, hears their events and connects them again when they are lost. */
export function createLanes({
  bridge,
  request,
  appendSessionLog,
  onConnection,
  onResult,
  onInterrupted,
  onEnded,
  onTimeUp,
}: LanesInputs) {
  const lanes = new Map<string, RunningLane>();
  // Set as soon as a stop begins, while last results may still be heard. `isClosed` comes with
  // `close`, after which no event is heard.
  let captureStopping = false;
  let isClosed = false;
  let refusal = "";
  /** A lane is known by its id only once its start has answered; its first events are here before that. */
  let early: [sessionId: string, event: CaptionEvent][] | null = [];

  function stopReconnecting(): void {
    captureStopping = true;
    for (const lane of lanes.values()) clearTimeout(lane.reconnectTimer);
  }

  function stopCaptionLane({ id, reconnectTimer }: RunningLane): void {
    clearTimeout(reconnectTimer);
    // Taken out of the map first, so a close event that the stop itself brings about finds no lane
    // and is ignored.
    lanes.delete(id);
    // The relay ends a lane by itself when its page goes.
    bridge.copilotStopRealtimeCaptionStream({ sessionId: id }).catch(() => {});
  }

  function close(): void {
    isClosed = true;
    stopReconnecting();
    unsubscribe();
    for (const lane of lanes.values()) stopCaptionLane(lane);
  }

  function end(tell = () => onEnded(refusal)): void {
    // Read before `close`, which sets `captureStopping` itself; read afterwards, it would always
    // be false and no ending would be told.
    const wasRunning = !captureStopping;
    close();
    onConnection("idle");
    if (wasRunning) tell();
  }

  const isWaiting = () =>
    [...lanes.values()].some((lane) => lane.reconnectTimer !== undefined || lane.isReconnecting);

  function showConnection(): void {
    onConnection(isWaiting() ? "connecting" : "live");
  }

  function scheduleLaneReconnect(lane: RunningLane): void {
    // A loss during a reconnect call is left to the outcome of that call, and a lane that has been
    // removed must not get a new timer.
    if (captureStopping || lane.isReconnecting || !lanes.has(lane.id)) return;
    if (lane.attempts >= CAPTION_RECONNECT_MAX_ATTEMPTS) {
      appendSessionLog(GIVE_UP_TEXT, "error");
      end();
      return;
    }
    // Counts of 0, 1 and 2 give 2000, 4000 and 8000 ms. With three tries the upper bound is not
    // reached.
    const delay = Math.min(
      CAPTION_RECONNECT_MAX_DELAY_MS,
      CAPTION_RECONNECT_BASE_DELAY_MS * 2 ** lane.attempts,
    );
    lane.attempts += 1;
    // A close may follow an error whose timer is still running. Without this, both timers would
    // fire and the lane would be reconnected twice.
    clearTimeout(lane.reconnectTimer);
    lane.reconnectTimer = setTimeout(() => void reconnect(lane), delay);
    showConnection();
    const seconds = Math.round(delay / 1000);
    appendSessionLog(`Connection lost (mic or system caption lane). Reconnecting in ${seconds}s…`, "warn");
  }

  async function reconnect(lane: RunningLane): Promise<void> {
    lane.reconnectTimer = undefined;
    lane.isReconnecting = true;
    const [outcome] = await Promise.allSettled([
      bridge.copilotReconnectRealtimeCaptionStream({ sessionId: lane.id }),
    ]);
    // Must be reset before the next line, since `scheduleLaneReconnect` returns at once for a lane
    // that is reconnecting. The count is kept on failure, so the next delay is longer.
    lane.isReconnecting = false;
    if (outcome.status === "rejected") return scheduleLaneReconnect(lane);
    if (captureStopping) return;
    lane.attempts = 0;
    showConnection();
    // If the other lane is still waiting, nothing is logged yet; the message comes with the last
    // lane that returns.
    if (!isWaiting()) appendSessionLog("Reconnected (mic + system caption lanes).", "info");
  }

  function handleClose(lane: RunningLane, reason: string): void {
    // Comes before the lane is retried or removed, so that its open lines are settled while their
    // tracks are at hand.
    onInterrupted(lane);
    if (!captureStopping && !EXPECTED_CLOSES.includes(reason)) {
      scheduleLaneReconnect(lane);
      return;
    }
    stopCaptionLane(lane);
    // One lane may end while the other goes on. The close that empties the map decides how the run
    // ends: `onTimeUp` for the time limit, otherwise the default of `end`, which is `onEnded`.
    if (lanes.size === 0) end(reason === "session-duration-limit" ? onTimeUp : undefined);
  }

  function handleError(lane: RunningLane, message: string, isFinal: boolean): void {
    if (isFinal) {
      // Set before `end`, which passes it to `onEnded`. It also stays readable through `refusal()`
      // for a caller whose start was cut short.
      refusal = message;
      appendSessionLog(message, "error");
      end();
    } else if (isConcurrentLimitError(message)) {
      appendSessionLog(LIMIT_TEXT, "error");
      end();
    } else if (!captureStopping) {
      appendSessionLog(`${message.replace(/\.$/, "")} - reconnecting…`, "warn");
      // An error while a timer is running uses up no further try and leaves the delay as it is.
      if (lane.reconnectTimer === undefined) scheduleLaneReconnect(lane);
    }
  }

  function handleEvent(sessionId: string, event: CaptionEvent): void {
    const lane = lanes.get(sessionId);
    if (!lane) return;
    if (event.type === "soniox.result") onResult(lane, event);
    else if (event.type === "caption.session.closed") handleClose(lane, event.reason);
    else if (event.type === "caption.error") {
      handleError(lane, firstText(event.message, "Realtime transcription failed."), event.isFinal === true);
    } else if (event.type === "caption.session.renewed") {
      onInterrupted(lane);
      // The renewed session is connected, so a reconnect that was still planned would be one too
      // many.
      clearTimeout(lane.reconnectTimer);
      lane.reconnectTimer = undefined;
      lane.attempts = 0;
      showConnection();
    }
  }

  const unsubscribe = bridge.onCopilotRealtimeCaptionEvent(({ sessionId, event }) => {
    if (early) early.push([sessionId, event]);
    else handleEvent(sessionId, event);
  });

  async function startLane(kind: CaptionSpeaker): Promise<string> {
    const { sessionId: id } = await bridge.copilotStartRealtimeCaptionStream({
      ...request,
      streamRole: kind,
    });
    const lane: RunningLane = { id, kind, captionTrackStates: new Map(), attempts: 0, isReconnecting: false };
    lanes.set(id, lane);
    // The other lane may have failed, or the run may have been closed, while this start was on its
    // way. `close` could not know this session yet, so it is stopped here.
    if (isClosed) stopCaptionLane(lane);
    return id;
  }

  /** Both lanes or none; answers with their ids. */
  async function start(): Promise<{ candidateSessionId: string; interviewerSessionId: string }> {
    try {
      const [candidateSessionId, interviewerSessionId] = await Promise.all([
        startLane("candidate"),
        startLane("interviewer"),
      ]);
      const heard = early ?? [];
      // Events go straight to `handleEvent` from now on. Nothing is awaited before the replay
      // below, so no newer event can get ahead of the held ones.
      early = null;
      // The ids are returned even though the lanes are closed, so the caller has to ask `isClosed`
      // before using them.
      if (isClosed) return { candidateSessionId, interviewerSessionId };
      const notices = heard.map(([, event]) => (event.type === "caption.session.open" ? event.notice : ""));
      // Both lanes may bring a notice; a single one is logged for the pair.
      appendSessionLog(firstText(...notices), "info");
      showConnection();
      for (const [sessionId, event] of heard) handleEvent(sessionId, event);
      return { candidateSessionId, interviewerSessionId };
    } catch (error) {
      // Stops the lane that has already answered, if there is one. One that answers later stops
      // itself in `startLane`.
      close();
      throw error;
    }
  }

  return { start, stopReconnecting, close, isClosed: () => isClosed, refusal: () => refusal };
}
