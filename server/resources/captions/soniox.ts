import WebSocket from "ws";
import { CAPTION_BYTES_PER_SAMPLE, PCM_SAMPLE_RATE_HZ } from "#lib/captionStrategy";
import {
  asList,
  asRecord,
  firstText,
  hasTexts,
  isFiniteNumber,
  parseJsonOrNull,
  trimmedText,
} from "#lib/values";
import { endWhenSilent } from "./heartbeat";
import {
  LONGEST_BACKLOG_BYTES,
  type RecognisedToken,
  type Recogniser,
  type SonioxSettings,
  UTTERANCE_GAP_MS,
} from "./recogniser";

const SONIOX_URL = "wss://stt-rt.soniox.com/transcribe-websocket";
const SONIOX_MODEL = "stt-rt-v6";
const HANDSHAKE_TIMEOUT_MS = 10_000;
/** After the end of the audio the service closes by itself. */
const END_TIMEOUT_MS = 3000;
const LARGEST_ANSWER_BYTES = 1024 * 1024;
/** Whoever has it finish their words more often is cut off. */
const FINALIZE_INTERVAL_MS = 2000;
/** It ends a stream that is silent for 20 s. */
const KEEPALIVE_INTERVAL_MS = 5000;
/** A line that is gone is noticed while its last words are still remembered. */
const HEARTBEAT_MS = 5000;
/**
 * A stream that breaks is replaced for so long before the window hears of it: that would take further seconds, and all
 * words since the break. With the time in which a silent line is noticed, this is what the memory holds.
 */
const LONGEST_TROUBLE_MS = 10_000;
const RETRY_INTERVAL_MS = 1000;
const BYTES_PER_MS = (PCM_SAMPLE_RATE_HZ * CAPTION_BYTES_PER_SAMPLE) / 1000;

/** What asking again does not heal. The service tells of it after the stream has begun, whenever it likes. */
const REFUSALS: Readonly<Record<number, (reason: string) => string>> = {
  400: (reason) => `Soniox refused the captions: ${reason || "it did not say why."}`,
  401: () => "Soniox does not accept the server's key. Check KESTROVA_SERVER_SONIOX_KEY on the sync server.",
  402: () => "The account of the server's Soniox key has no credit left.",
  403: () => "The server's Soniox key may not be used for live captions.",
};

function readTokens(tokens: unknown): RecognisedToken[] {
  return asList(tokens).flatMap((token) => {
    if (!hasTexts(token, "text") || token.text === "<fin>") return [];
    const speaker = typeof token.speaker === "number" ? String(token.speaker) : firstText(token.speaker);
    return [{ text: token.text, is_final: token.is_final === true, ...(speaker && { speaker }) }];
  });
}

/** The sound that no final word covers yet. A stream that begins anew hears it again. */
function openMemory() {
  let chunks: Buffer[] = [];
  let bytes = 0;
  /** Of this stream, before the first chunk. */
  let settledMs = 0;
  const forgetFirst = () => {
    const [first] = chunks;
    chunks = chunks.slice(1);
    bytes -= first!.length;
    settledMs += first!.length / BYTES_PER_MS;
  };
  return {
    keep(audio: Buffer): void {
      chunks.push(audio);
      bytes += audio.length;
      while (bytes > LONGEST_BACKLOG_BYTES) forgetFirst();
    },
    settle(untilMs: number): void {
      while (chunks.length > 0 && settledMs + chunks[0]!.length / BYTES_PER_MS <= untilMs) forgetFirst();
    },
    /** For a new stream, whose time begins with it. */
    replay(): Buffer[] {
      settledMs = 0;
      return chunks;
    },
  };
}

export function sonioxRecogniser({
  key,
  url = SONIOX_URL,
  model = SONIOX_MODEL,
}: SonioxSettings): Recogniser {
  return {
    start({ languageHints, tellsSpeakersApart, referenceId }, listener) {
      const memory = openMemory();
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
      let pause: NodeJS.Timeout | undefined;
      let replacing: NodeJS.Timeout | undefined;
      let troubledSince: number | undefined;
      let finalizedAt = 0;
      let keptAt = 0;
      let hasAnswered = false;
      let hasEnded = false;
      /** The blank before the first word that is not final yet. */
      let blank = "";
      let socket = connect();

      function fail(code: number, reason: string): void {
        const refusal = REFUSALS[code];
        // The window knows these words, and stops all its streams.
        if (code === 429 && !/per minute/i.test(reason)) {
          listener.onFailure("Soniox's concurrent requests limit is reached.");
        } else if (refusal) listener.onFailure(refusal(reason), true);
        else listener.onFailure(reason || `Soniox answered with error ${code}.`);
      }

      function connect(): WebSocket {
        const own = new WebSocket(url, {
          headers: { Authorization: `Bearer ${key}` },
          handshakeTimeout: HANDSHAKE_TIMEOUT_MS,
          maxPayload: LARGEST_ANSWER_BYTES,
        });
        let openedAt = Number.POSITIVE_INFINITY;
        let isReplaced = false;
        /** Before its first word a stream writes none, though the last one may have broken within a sentence. */
        let firstBlank = blank;
        const isCurrent = () => socket === own && !isReplaced && !hasEnded;

        /** Says whether the window needn't hear of it. */
        function replaceBroken(): boolean {
          const now = Date.now();
          if (now - openedAt > LONGEST_TROUBLE_MS) troubledSince = undefined;
          troubledSince ??= now;
          if (!hasAnswered || now - troubledSince > LONGEST_TROUBLE_MS) return false;
          isReplaced = true;
          own.terminate();
          const wait = now === troubledSince ? 0 : RETRY_INTERVAL_MS;
          replacing = setTimeout(() => {
            socket = connect();
          }, wait);
          return true;
        }
        /** The service ends streams as a matter of course, and wants another at once. */
        function endWith(code: number, reason: string): void {
          const isBreak = code === 408 || code >= 500;
          if (!isBreak || !replaceBroken()) fail(code, reason);
        }
        own.on("open", () => {
          openedAt = Date.now();
          endWhenSilent(own, HEARTBEAT_MS);
          own.send(JSON.stringify(settings));
          const unfinished = memory.replay();
          for (const audio of unfinished) own.send(audio);
          // Nobody may speak again for a while.
          if (unfinished.length > 0) finalizeSoon();
          listener.onReady();
        });
        own.on("message", (data) => {
          if (!isCurrent()) return;
          const answer = asRecord(parseJsonOrNull(String(data)));
          const code = Number(answer.error_code) || 0;
          if (code || answer.error_message) return endWith(code, trimmedText(answer.error_message));
          hasAnswered = true;
          if (isFiniteNumber(answer.final_audio_proc_ms)) memory.settle(answer.final_audio_proc_ms);
          const tokens = readTokens(answer.tokens);
          if (tokens[0]) tokens[0].text = firstBlank + tokens[0].text;
          if (tokens.some(({ is_final }) => is_final)) {
            firstBlank = "";
            troubledSince = undefined;
          }
          blank = tokens.find(({ is_final }) => !is_final)?.text.startsWith(" ") ? " " : "";
          // The window reads no tokens in the result that finishes a stream.
          if (tokens.length > 0) listener.onResult(tokens, false);
          if (answer.finished === true) listener.onResult([], true);
        });
        own.on("error", ({ message }) => {
          if (!isCurrent()) return;
          const status = Number(/response: (\d+)$/.exec(message)?.[1]);
          if (status) endWith(status, "");
          else if (!replaceBroken()) listener.onFailure(`Soniox could not be reached (${message}).`);
        });
        own.on("close", () => {
          if (isCurrent() && !replaceBroken()) listener.onFailure("Soniox closed the connection.");
        });
        return own;
      }

      const isOpen = () => socket.readyState === WebSocket.OPEN;
      const command = (type: string) => isOpen() && socket.send(JSON.stringify({ type }));

      /** The service waits for silence before it finishes a sentence, and hears hardly any. */
      function finalizeSoon(): void {
        clearTimeout(pause);
        const soonest = finalizedAt + FINALIZE_INTERVAL_MS - Date.now();
        pause = setTimeout(
          () => {
            finalizedAt = Date.now();
            command("finalize");
          },
          Math.max(UTTERANCE_GAP_MS, soonest),
        );
      }

      return {
        hear(audio) {
          // An empty frame would end the stream.
          if (audio.length === 0 || socket.bufferedAmount > LONGEST_BACKLOG_BYTES) return;
          // The window sends a little silence after each sentence, and now and then to keep the stream.
          if (audio.every((byte) => byte === 0)) {
            if (Date.now() - keptAt < KEEPALIVE_INTERVAL_MS) return;
            keptAt = Date.now();
            return void command("keepalive");
          }
          memory.keep(audio);
          if (isOpen()) socket.send(audio);
          finalizeSoon();
        },
        end() {
          hasEnded = true;
          clearTimeout(pause);
          clearTimeout(replacing);
          if (!isOpen()) return socket.terminate();
          socket.send("");
          const ended = socket;
          setTimeout(() => ended.terminate(), END_TIMEOUT_MS).unref();
        },
      };
    },
  };
}
