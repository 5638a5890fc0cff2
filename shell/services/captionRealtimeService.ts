import type { WebContents } from "electron";
import { send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { createId } from "#lib/ids";
import { asRecord, trimmedText } from "#lib/values";
import { bytesOf } from "../ipc/received";
import { whenPageGoes } from "../utils/pageLife";
import { readLaneRequest } from "./captionProtocol";
import { createRealtimeCaptionSession, type RealtimeCaptionSession } from "./captionSession";
import type { ResolveProxy } from "./systemRoute";

/** Bytes, also where they came as a list of numbers. */
export function audioBytesOf(chunk: unknown): Uint8Array | undefined {
  const { data } = asRecord(chunk);
  return bytesOf(chunk) ?? (Array.isArray(data) ? Uint8Array.from(data) : undefined);
}

/** The caption relay: between the lanes of a page and the caption stream of its sync server. */
export function createCaptionRealtimeService(resolveProxy: ResolveProxy) {
  const realtimeCaptionSessions = new Map<string, RealtimeCaptionSession>();

  function requireSession(id: unknown, refusals: { missing: string; unknown: string }) {
    if (!trimmedText(id)) throw new Error(refusals.missing);
    const session = realtimeCaptionSessions.get(trimmedText(id));
    if (!session) throw new Error(refusals.unknown);
    return session;
  }

  return {
    startRealtimeCaptionSession(request: unknown, page: WebContents) {
      const sessionId = createId();
      const session = createRealtimeCaptionSession({
        id: sessionId,
        resolveProxy,
        request: readLaneRequest(asRecord(request)),
        sendRealtimeCaptionEvent(event) {
          if (!page.isDestroyed())
            send(page, bridgeMembers.onCopilotRealtimeCaptionEvent, { sessionId, event });
        },
        onFinalized() {
          realtimeCaptionSessions.delete(sessionId);
          forgetPage();
        },
      });
      const forgetPage = whenPageGoes(page, () => void session.stop("capture-stopped"));
      realtimeCaptionSessions.set(sessionId, session);
      return session.start();
    },

    appendRealtimeCaptionAudio(packet: unknown): void {
      const { sessionId, audioChunk } = asRecord(packet);
      if (!trimmedText(sessionId)) throw new Error("Missing realtime caption session id.");
      // Packets that were under way at a stop are no fault.
      const session = realtimeCaptionSessions.get(trimmedText(sessionId));
      if (!session) return;
      const audio = audioBytesOf(audioChunk);
      if (!audio) throw new Error("Invalid realtime audio chunk payload.");
      if (audio.length > 0) session.appendAudio(audio);
    },

    stopRealtimeCaptionSession(request: unknown) {
      void realtimeCaptionSessions.get(trimmedText(asRecord(request).sessionId))?.stop("capture-stopped");
      return { ok: true };
    },

    reconnectRealtimeCaptionSession: (request: unknown) =>
      requireSession(asRecord(request).sessionId, {
        missing: "Missing session id for reconnect.",
        unknown: "Realtime caption session not found or expired.",
      }).reconnect(),

    renewRealtimeCaptionSession: (request: unknown) =>
      requireSession(asRecord(request).oldSessionId, {
        missing: "Missing old session id for renewal.",
        unknown: "Old realtime caption session not found.",
      }).renew(),

    createRealtimeTranscriptionSession(): never {
      throw new Error(
        "Direct OpenAI realtime caption sessions are disabled. Use sync-backend Soniox captions.",
      );
    },
  };
}
