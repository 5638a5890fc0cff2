import { stripTranscriptionPromptEcho } from "#lib/captionStrategy";
import { createId } from "#lib/ids";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { audioBytesOf } from "./captionRealtimeService";
import { getOpenAIClient } from "./openAiClient";

const openAiAudioTranscriptionModel = "gpt-4o-transcribe";
const EXTENSIONS = { ogg: "ogg", wav: "wav", mp4: "mp4", mpeg: "mp3" };

/** The service tells the format of a file by its name. */
function extensionForMimeType(mimeType: string): string {
  return Object.entries(EXTENSIONS).find(([word]) => mimeType.includes(word))?.[1] ?? "webm";
}

/** Transcribes recorded pieces one by one, beside the live captions and without the sync server. */
export function createChunkTranscription() {
  const captionSessions = new Map<string, { language: string; model: string }>();

  return {
    startCaptionSession(options: unknown) {
      const { language, model } = asRecord(options);
      const sessionId = createId();
      captionSessions.set(sessionId, {
        language: trimmedText(language),
        model: firstText(model, openAiAudioTranscriptionModel),
      });
      return { sessionId };
    },

    async transcribeCaptionChunk(request: unknown) {
      const { sessionId, audioChunk, mimeType, language } = asRecord(request);
      const client = getOpenAIClient();
      if (!client) throw new Error("OPENAI_API_KEY is not set.");
      if (!trimmedText(sessionId)) throw new Error("Missing caption session id.");
      const session = captionSessions.get(trimmedText(sessionId));
      if (!session) throw new Error("Caption session not found or expired.");
      const audio = audioBytesOf(audioChunk);
      if (!audio) throw new Error("Invalid audio chunk payload.");
      if (audio.length === 0) return { text: "" };
      const name = `${sessionId}-${Date.now()}.${extensionForMimeType(trimmedText(mimeType))}`;
      const file = new File([audio.slice()], name);
      const text = await client.transcribe(file, session.model, firstText(language, session.language));
      return { text: stripTranscriptionPromptEcho(text) };
    },

    endCaptionSession(request: unknown) {
      captionSessions.delete(trimmedText(asRecord(request).sessionId));
      return { ok: true };
    },
  };
}
