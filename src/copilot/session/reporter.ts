import { failureText, isCancellationMessage } from "#lib/backend/errors";
import { patchStore, type Store } from "#lib/store";
import type { SessionLogEntry, SessionState } from "./sessionState";

const SESSION_LOG_LIMIT = 50;

const NOTICE_MS = 7000;
const REPEATED_WITHIN_MS = 60_000;

/** The places where the Co-pilot tells what happened. */
export interface Reporter {
  /** The line in the page's header. */
  setStatus(text: string): void;
  /** The header's line, and for a while the overlay's status: who looks at the call sees nothing of this window. */
  tellInCall(text: string): void;
  /** The log under the transcript. */
  appendSessionLog(message: string, level?: SessionLogEntry["level"]): void;
  /** The error dialog. Takes a sentence or what was thrown; a cancellation without a fallback shows nothing. */
  showError(error: unknown, fallback?: string): void;
}

/** A failure's own text; a cancellation has none. */
export function shownFailure(error: unknown): string {
  const text = failureText(error, "");
  return isCancellationMessage(text) ? "" : text;
}

export function createReporter(session: Store<SessionState>): Reporter {
  let noticeTimer: ReturnType<typeof setTimeout> | undefined;
  return {
    setStatus: (status) => patchStore(session, { status }),
    tellInCall(text) {
      clearTimeout(noticeTimer);
      patchStore(session, { status: text, notice: text });
      noticeTimer = setTimeout(() => patchStore(session, { notice: "" }), NOTICE_MS);
    },
    appendSessionLog(text, level = "info") {
      const message = text.trim();
      if (!message) return;
      console[level](`[Copilot captions] ${message}`);
      const { sessionLog } = session.get();
      const entry = { id: crypto.randomUUID(), ts: Date.now(), level, message };
      const isRepeated = (known: SessionLogEntry) =>
        known.message === message && entry.ts - known.ts <= REPEATED_WITHIN_MS;
      // Both lanes warn of an outage, each time they try again. Read out once, that holds until there is other news.
      const newsAt = sessionLog.findLastIndex((known) => known.level !== level);
      if (level === "warn" && sessionLog.slice(newsAt + 1).some(isRepeated)) return;
      const log = [...sessionLog.filter((known) => !isRepeated(known)), entry];
      patchStore(session, { sessionLog: log.slice(-SESSION_LOG_LIMIT) });
    },
    showError(error, fallback = "") {
      const text = typeof error === "string" ? error : shownFailure(error);
      patchStore(session, { copilotError: text || fallback || null });
    },
  };
}
