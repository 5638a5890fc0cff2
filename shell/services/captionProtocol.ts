import type { CaptionSpeaker } from "#bridge";
import { CAPTION_STREAM_PATH } from "#lib/captionStrategy";
import { asList, firstText, trimmedText } from "#lib/values";
import { normalizeLanguageCode } from "./captionFilter";

/** What a lane was started for; every connection of it says the same. */
export interface CaptionLaneRequest {
  backendUrl: string;
  clientId: string;
  language: string;
  /** The whitelist, or the main language alone where there is none. */
  languageHints: string[];
  streamRole: CaptionSpeaker | undefined;
}

/** The first message of every connection. */
interface CaptionStartMessage extends Omit<CaptionLaneRequest, "backendUrl"> {
  type: "caption.start";
  clientReferenceId: string;
}

export const CAPTION_STOP_MESSAGE = JSON.stringify({ type: "caption.stop" });

export function readLaneRequest(sent: Record<string, unknown>): CaptionLaneRequest {
  const [backendUrl, clientId] = [sent.serverUrl, sent.clientId].map(trimmedText);
  if (!backendUrl || !clientId)
    throw new Error("Sync backend URL and client id are required for live captions.");
  const language = normalizeLanguageCode(firstText(sent.language));
  const whitelist = asList(sent.languageWhitelist).map(normalizeLanguageCode);
  const { streamRole: role } = sent;
  return {
    backendUrl,
    clientId,
    language,
    languageHints: whitelist.length > 0 ? whitelist : [language],
    streamRole: role === "candidate" || role === "interviewer" ? role : undefined,
  };
}

export function toCaptionBackendWsUrl(serverUrl: string): string {
  const { protocol, host } = new URL(serverUrl);
  return `${protocol === "https:" ? "wss" : "ws"}://${host}${CAPTION_STREAM_PATH}`;
}

export function buildCaptionStartMessage(request: CaptionLaneRequest, clientReferenceId: string): string {
  const { clientId, language, languageHints, streamRole } = request;
  return JSON.stringify({
    type: "caption.start",
    clientId,
    language,
    languageHints,
    clientReferenceId,
    streamRole,
  } satisfies CaptionStartMessage);
}
