/** A speech service that hears the real sound of a call, and gets the words right that the test says. */
import { startTestSoniox, type TestStream } from "../server/resources/captions/testSoniox";
import type { Voice } from "./sound";

/** From the sound of a word to its text. */
const LAG_MS = 250;
/** What has stood for so long is final, also while somebody goes on speaking. */
const SETTLED_AFTER_MS = 2500;
/** Without sound for so long, nobody speaks: what the window does not send can't be heard. */
const SILENCE_MS = 1000;
const TICK_MS = 100;

interface Word {
  text: string;
  speaker?: string;
  heardAt: number;
}

/** As documented: open words come anew with each result, final ones once, and the last ones when it is told to finish. */
function follow({ socket, say }: TestStream, isCall: boolean) {
  let words: Word[] = [];
  let soundAt = 0;
  let lastSent = "";

  const tokenOf = (isFinal: boolean) => (word: Word) => ({
    text: word.text,
    is_final: isFinal,
    ...(isCall && { speaker: word.speaker ?? "1" }),
  });

  function tell(isFinal: (word: Word) => boolean, end: object[] = []): void {
    const now = Date.now();
    const heard = words.filter(({ heardAt }) => heardAt <= now);
    const final = heard.filter(isFinal);
    const open = heard.filter((word) => !final.includes(word));
    words = words.filter((word) => !final.includes(word));
    const tokens = [...final.map(tokenOf(true)), ...end, ...open.map(tokenOf(false))];
    const sent = JSON.stringify(tokens);
    if (sent !== lastSent && tokens.length > 0) say({ tokens });
    lastSent = sent;
  }

  socket.on("message", (frame: Buffer, isBinary) => {
    if (isBinary && frame.some((byte) => byte !== 0)) soundAt = Date.now();
    if (isBinary || !String(frame).includes('"finalize"')) return;
    setTimeout(() => tell(() => true, [{ text: "<fin>", is_final: true }]), LAG_MS / 2);
  });
  const timer = setInterval(() => {
    const now = Date.now();
    if (now - soundAt < SILENCE_MS) tell(({ heardAt }) => now - heardAt > SETTLED_AFTER_MS);
  }, TICK_MS);
  socket.on("close", () => clearInterval(timer));

  return (sentence: string, seconds: number, speaker?: string): void => {
    const texts = sentence.match(/\s*[^\s.,?!]+|[.,?!]+/g) ?? [];
    const spoken = texts.filter((text) => /\w/.test(text)).length;
    let count = 0;
    for (const [place, text] of texts.entries()) {
      if (/\w/.test(text)) count += 1;
      const said = Date.now() + (1000 * seconds * count) / spoken;
      // A mark depends on what follows, or on the silence.
      const lag = /\w/.test(text) ? LAG_MS : 2 * LAG_MS;
      words.push({ text: place === 0 ? ` ${text}` : text, speaker, heardAt: said + lag });
    }
  };
}

export async function startRecogniser() {
  const soniox = await startTestSoniox();
  const hearing = new Map<TestStream, ReturnType<typeof follow>>();
  const isCall = ({ received }: TestStream) =>
    String(received[0]).includes('"enable_speaker_diarization":true');

  /** The newest stream of that side. */
  const streamOf = (voice: Voice) =>
    soniox.streams.findLast((stream) => stream.received.length > 0 && isCall(stream) === (voice === "call"));

  return {
    serverArgs: ["--soniox-url", soniox.url],
    serverVariables: { KESTROVA_SERVER_SONIOX_KEY: "test" },
    /** Told as the sentence begins to be said. */
    expect(voice: Voice, sentence: string, seconds: number, speaker?: string): void {
      const stream = streamOf(voice);
      if (!stream) throw new Error(`Nobody listens to the ${voice}.`);
      const hear = hearing.get(stream) ?? follow(stream, voice === "call");
      hearing.set(stream, hear);
      hear(sentence, seconds, speaker);
    },
    stop: soniox.stop,
  };
}
