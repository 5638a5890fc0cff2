import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdtempSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { until } from "./application";

const run = promisify(execFile);

/** What the user says, and what the loudspeakers play. */
export type Voice = "microphone" | "call";

export type Sound = Awaited<ReturnType<typeof startSound>>;

async function end(program: ChildProcess): Promise<void> {
  if (program.exitCode !== null || program.signalCode !== null) return;
  program.kill();
  await once(program, "exit");
}

/**
 * A display and a sound system of the test's own, with a microphone and a call that it can speak into. The application
 * finds both when it is started with `variables`.
 */
export async function startSound() {
  const folder = mkdtempSync(join(tmpdir(), "kestrova-sound-"));
  const socket = join(folder, "socket");
  const env = { ...process.env, HOME: folder, XDG_RUNTIME_DIR: folder, PULSE_SERVER: `unix:${socket}` };

  const display = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", "1600x1000x24", "-nolisten", "tcp"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  const commands = [
    "load-module module-null-sink sink_name=call norewinds=1",
    "load-module module-null-sink sink_name=microphone norewinds=1",
    // A browser offers no monitor as a microphone.
    "load-module module-remap-source master=microphone.monitor source_name=mouth source_properties=device.description=Headset",
    "set-default-sink call",
    "set-default-source mouth",
    `load-module module-native-protocol-unix auth-anonymous=1 socket=${socket}`,
  ];
  const script = join(folder, "devices.pa");
  writeFileSync(script, commands.join("\n"));
  const pulse = spawn("pulseaudio", ["-n", "--exit-idle-time=-1", "--use-pid-file=no", "--file", script], {
    env,
    stdio: "ignore",
  });
  const [displayNumber] = await once(display.stdout, "data");
  await until("the sound system", () => existsSync(socket));

  let spoken = 0;
  /** Makes the sentence ready to be said. */
  async function rehearse(sentence: string) {
    const file = join(folder, `${++spoken}.wav`);
    await run("ffmpeg", ["-f", "lavfi", "-i", speechFilter(sentence), "-ar", "24000", "-ac", "1", file]);
    return {
      seconds: statSync(file).size / 48_000,
      say: (voice: Voice) => run("paplay", ["--device", voice, file], { env }).then(() => {}),
    };
  }
  return {
    variables: { DISPLAY: `:${String(displayNumber).trim()}`, PULSE_SERVER: env.PULSE_SERVER },
    rehearse,
    /** Settles when the sentence has been said. The basic captions get plain words right, and few names. */
    speak: async (voice: Voice, sentence: string): Promise<void> => (await rehearse(sentence)).say(voice),
    async stop(): Promise<void> {
      await Promise.all([end(display), end(pulse)]);
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** Some marks mean something to ffmpeg, and none of them is heard. */
export const speechFilter = (sentence: string) =>
  `flite=text='${sentence.replace(/[^\w .?]/g, "")}':voice=rms`;
