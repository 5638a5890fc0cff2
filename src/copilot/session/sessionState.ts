/**
 * - `closed`: no live workspace; the preparation and the saved sessions are shown.
 * - `ready`: the live workspace is open and nothing is captured, before the first start or after a pause.
 * - `starting`, `capturing`, `pausing`: the life of one run.
 * - `ending`: the interview was ended or left for another, and what it produced is being put away.
 */
export type SessionPhase = "closed" | "ready" | "starting" | "capturing" | "pausing" | "ending";

export interface SessionLogEntry {
  id: string;
  ts: number;
  level: "info" | "warn" | "error";
  message: string;
}

export interface SessionState {
  phase: SessionPhase;
  /** Capture has started since the interview was last ended or reset. */
  startedOnce: boolean;
  startDialogOpen: boolean;
  mustKnowOpen: boolean;
  stealthEnabled: boolean;
  /** False where the desktop can't hide a window from a screen share. */
  stealthSupported: boolean;
  /** True where only some sharing programs heed it. */
  stealthPartial: boolean;
  copilotError: string | null;
  /** The error is of a start, which other devices may heal. */
  hasStartFailed: boolean;
  sessionLog: readonly SessionLogEntry[];
  /** The line in the page's header that says what happened last. Keys stand in it as "{noteTake}". */
  status: string;
  /** What has stopped though nobody asked for it: the time is up, a source has gone, or the connection was given up. */
  stoppedText: "" | "Captions stopped" | "Captions and recording stopped";
  /** What the overlay has to say at this moment, such as why nothing happens. */
  notice: string;
}

export const INITIAL_STATUS =
  "Paste resume/job details, prepare the interview assistant, then press {processCaption} during captions.";

export const UNSAVED_TEXT = "Captions are not being saved.";

export const CANCELLED_TEXT =
  "That interview is no longer in the calendar. Choose another there, or prepare one by hand.";

export const STEALTH_UNSUPPORTED_TEXT =
  "Stealth can't hide windows on this system: they stay visible when you share your screen.";

export const STEALTH_PARTIAL_TEXT =
  "On macOS, stealth hides Kestrova's windows from older sharing programs alone: current ones show them all the same.";

export const initialSession: SessionState = {
  phase: "closed",
  startedOnce: false,
  startDialogOpen: false,
  mustKnowOpen: false,
  stealthEnabled: false,
  stealthSupported: true,
  stealthPartial: false,
  copilotError: null,
  hasStartFailed: false,
  sessionLog: [],
  status: INITIAL_STATUS,
  stoppedText: "",
  notice: "",
};

type Phased = Pick<SessionState, "phase">;
export const isCapturingSession = ({ phase }: Phased) => phase === "capturing" || phase === "pausing";
export const captureTransitioning = ({ phase }: Phased) => phase === "starting" || phase === "pausing";
export const workspaceOpen = ({ phase }: Phased) => phase !== "closed" && phase !== "ending";
