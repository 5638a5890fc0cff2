import { fork } from "node:child_process";
import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { PCM_SAMPLE_RATE_HZ } from "#lib/captionStrategy";
import { LONGEST_BACKLOG_BYTES, type Recogniser, UTTERANCE_GAP_MS } from "./recogniser";

const DEBIAN_MODEL = "/usr/share/pocketsphinx/model/en-us";
/** Each takes about a hundred megabytes, and a part of a processor while somebody speaks. */
const MOST_PROCESSES = 16;

const NOT_SET_UP =
  "Live captions are not set up on the sync server: give it a Soniox key in KESTROVA_SERVER_SONIOX_KEY, or install the packages libpocketsphinx3 and pocketsphinx-en-us there.";
const ENGLISH_ONLY =
  "This sync server captions English only: add English to the interview's languages, or give the server a Soniox key in KESTROVA_SERVER_SONIOX_KEY.";

type Heard = { ready: true } | { text: string; isFinal: boolean };

const QUESTION_OPENING =
  /^(?:(?:so|and|now|okay|well) )?(?:what|why|how|when|where|who|which|(?:can|could|would|will|do|did|have|are|were) you|(?:is|was) (?:it|there|that|this)|(?:tell|walk) (?:me|us))\b/;

/** The model knows neither capitals nor marks, and only a line with a question mark is answered by itself. */
function asSentence(words: string, isFinal: boolean): string {
  const mark = QUESTION_OPENING.test(words) ? "?" : ".";
  // Single letters come with a full stop of their own: "plan b."
  const bare = isFinal ? words.replace(/\.$/, "") : words;
  return bare.replace(/^.|\bi\b/g, (letter) => letter.toUpperCase()) + (isFinal ? mark : "");
}

/** English captions made on this machine. Each lane has a process of its own, as finishing an utterance blocks it. */
export function basicRecogniser(modelFolder = DEBIAN_MODEL): Recogniser {
  return {
    notice:
      "Basic English captions, made on the sync server's own machine: expect wrong words. A Soniox key on the server gives accurate ones.",
    mostStreams: MOST_PROCESSES,
    start({ languageHints }, listener) {
      if (!existsSync(modelFolder)) throw new Error(NOT_SET_UP);
      if (!languageHints.some((language) => /^en\b/i.test(language))) throw new Error(ENGLISH_ONLY);

      // By its name in package.json, which holds for the source and for the built server.
      const program = createRequire(import.meta.url).resolve("#basic-captions");
      const child = fork(program, [modelFolder, String(PCM_SAMPLE_RATE_HZ)], {
        execArgv: [],
        serialization: "advanced",
        stdio: ["ignore", "ignore", "ignore", "ipc"],
      });
      let isReady = false;
      let backlog = 0;
      let gap: NodeJS.Timeout | undefined;

      child.on("message", (heard: Heard) => {
        isReady = true;
        if ("ready" in heard) listener.onReady();
        else
          listener.onResult(
            [{ text: asSentence(heard.text, heard.isFinal), is_final: heard.isFinal }],
            false,
          );
      });
      const fail = () => listener.onFailure(isReady ? "The server's speech recogniser stopped." : NOT_SET_UP);
      child.on("error", fail);
      child.once("close", fail);

      return {
        hear(audio) {
          // Pure silence only keeps the stream alive.
          if (audio.every((byte) => byte === 0) || backlog > LONGEST_BACKLOG_BYTES) return;
          backlog += audio.length;
          child.send(audio, () => {
            backlog -= audio.length;
          });
          clearTimeout(gap);
          gap = setTimeout(() => child.send("pause"), UTTERANCE_GAP_MS);
        },
        end() {
          clearTimeout(gap);
          child.kill();
        },
      };
    },
  };
}
