import { join } from "node:path";
import koffi from "koffi";

/**
 * The process of one lane of basic captions. It is sent audio, and "pause" when the speaker has stopped; it answers with
 * the words so far, and with the final ones of each utterance. Plain JavaScript, so that it needs no build.
 */
const [model, sampleRate] = process.argv.slice(2);
/** Somebody who never pauses, or a noisy line, must still get finished lines. */
const LONGEST_UTTERANCE_SAMPLES = 20 * Number(sampleRate);

const base = koffi.load("libsphinxbase.so.3");
const library = koffi.load("libpocketsphinx.so.3");
const setLogFile = base.func("void err_set_logfp(void *file)");
const parseSettings = base.func(
  "void *cmd_ln_parse_r(void *into, void *known, int count, const char **words, int strict)",
);
const knownSettings = library.func("void *ps_args()");
const createDecoder = library.func("void *ps_init(void *settings)");
const startUtterance = library.func("int ps_start_utt(void *decoder)");
const decode = library.func(
  "int ps_process_raw(void *decoder, const int16_t *samples, size_t count, int later, int whole)",
);
const endUtterance = library.func("int ps_end_utt(void *decoder)");
const hearsSpeech = library.func("uint8_t ps_get_in_speech(void *decoder)");
const wordsOf = library.func("const char *ps_get_hyp(void *decoder, void *score)");

setLogFile(null);
const settings = Object.entries({
  "-hmm": join(model, "en-us"),
  "-lm": join(model, "en-us.lm.bin"),
  "-dict": join(model, "cmudict-en-us.dict"),
  "-samprate": sampleRate,
  "-nfft": "1024",
  // A narrower search, which keeps up with speech on a busy machine.
  "-maxhmmpf": "3000",
}).flat();
const decoder = createDecoder(parseSettings(null, knownSettings(), settings.length, settings, 1));
if (!decoder) process.exit(1);

let spokenSamples = 0;
let shown = "";

function finishUtterance() {
  if (spokenSamples === 0) return;
  endUtterance(decoder);
  // A line that was shown is finished in any case.
  const text = wordsOf(decoder, null) || shown;
  if (text) process.send({ text, isFinal: true });
  spokenSamples = 0;
  shown = "";
  startUtterance(decoder);
}

function hear(audio) {
  const samples = new Int16Array(Uint8Array.from(audio).buffer, 0, audio.length >> 1);
  decode(decoder, samples, samples.length, 0, 0);
  if (!hearsSpeech(decoder) || spokenSamples > LONGEST_UTTERANCE_SAMPLES) return finishUtterance();
  spokenSamples += samples.length;
  const text = wordsOf(decoder, null);
  if (!text || text === shown) return;
  shown = text;
  process.send({ text, isFinal: false });
}

startUtterance(decoder);
process.on("message", (message) => (message === "pause" ? finishUtterance() : hear(message)));
process.send({ ready: true });
