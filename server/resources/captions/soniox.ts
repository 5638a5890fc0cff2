import WebSocket from "ws";
import { PCM_SAMPLE_RATE_HZ } from "../../../src/lib/captionStrategy";
import { asList, asRecord, firstText, hasTexts, parseJsonOrNull } from "../../../src/lib/values";
import {
  LONGEST_BACKLOG_BYTES,
  type RecognisedToken,
  type Recogniser,
  type SonioxSettings,
} from "./recogniser";

const SONIOX_URL = "wss://stt-rt.soniox.com/transcribe-websocket";
const SONIOX_MODEL = "stt-rt-v6";
const HANDSHAKE_TIMEOUT_MS = 10_000;
/** After the end of the audio the service closes by itself. */
const END_TIMEOUT_MS = 3000;
const LARGEST_ANSWER_BYTES = 1024 * 1024;

function readTokens(tokens: unknown): RecognisedToken[] {
  return asList(tokens).flatMap((token) => {
    if (!hasTexts(token, "text") || token.text === "<fin>") return [];
    const speaker = typeof token.speaker === "number" ? String(token.speaker) : firstText(token.speaker);
    return [{ text: token.text, is_final: token.is_final === true, ...(speaker && { speaker }) }];
  });
}

export function sonioxRecogniser({
  key,
  url = SONIOX_URL,
  model = SONIOX_MODEL,
}: SonioxSettings): Recogniser {
  return {
    start({ languageHints, tellsSpeakersApart, referenceId }, listener) {
      const socket = new WebSocket(url, {
        headers: { Authorization: `Bearer ${key}` },
        handshakeTimeout: HANDSHAKE_TIMEOUT_MS,
        maxPayload: LARGEST_ANSWER_BYTES,
      });
      socket.on("open", () => {
        const settings = {
          model,
          audio_format: "pcm_s16le",
          sample_rate: PCM_SAMPLE_RATE_HZ,
          num_channels: 1,
          language_hints: languageHints,
          enable_endpoint_detection: true,
          enable_speaker_diarization: tellsSpeakersApart,
          client_reference_id: referenceId,
        };
        socket.send(JSON.stringify(settings));
        listener.onReady();
      });
      socket.on("message", (data) => {
        const answer = asRecord(parseJsonOrNull(String(data)));
        if (answer.error_code || answer.error_message) {
          listener.onFailure(
            firstText(answer.error_message, `Soniox answered with error ${answer.error_code}.`),
          );
          return;
        }
        const tokens = readTokens(answer.tokens);
        // The window reads no tokens in the result that finishes a stream.
        if (tokens.length > 0) listener.onResult(tokens, false);
        if (answer.finished === true) listener.onResult([], true);
      });
      socket.on("error", ({ message }) => {
        const isRefused = /response: 40[13]$/.test(message);
        listener.onFailure(
          isRefused
            ? "Soniox does not accept the server's key."
            : `Soniox could not be reached (${message}).`,
        );
      });
      socket.on("close", () => listener.onFailure("Soniox closed the connection."));

      return {
        hear(audio) {
          // An empty frame would end the stream.
          if (audio.length > 0 && socket.bufferedAmount < LONGEST_BACKLOG_BYTES) socket.send(audio);
        },
        end() {
          if (socket.readyState !== WebSocket.OPEN) return socket.terminate();
          socket.send("");
          setTimeout(() => socket.terminate(), END_TIMEOUT_MS).unref();
        },
      };
    },
  };
}
