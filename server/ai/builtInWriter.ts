/** The built-in writer works in processes of its own: a text can be made to keep its reader busy, or to fill the memory. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { fileURLToPath } from "node:url";
import { openLine } from "../frame/limits";
import { Refusal, refuse } from "../frame/refusals";
import type { AiTask, Asker } from "./ai";
import type { Written } from "./writerProcess";

/** Each may keep a core busy and take half a gigabyte. */
const waitForWriter = openLine({ atOnce: 2, each: 1 });
/** An ordinary text takes a hundredth of a second. */
const PATIENCE_MS = 10_000;

/** They stay for the next text, since to begin takes longer than to write, and give their memory back when none comes. */
const idle = new Map<ChildProcess, NodeJS.Timeout>();
const QUIET_MS = 5 * 60_000;

async function startWriter(): Promise<ChildProcess> {
  const ownPath = (path: string) => fileURLToPath(new URL(path, import.meta.url));
  // The built program stands beside the server's. Tests run the source.
  const program = import.meta.url.endsWith(".ts")
    ? [ownPath("../../scripts/run.mjs"), ownPath("writerProcess.ts")]
    : [ownPath("ai/writerProcess.js")];
  const writer = spawn(process.execPath, ["--max-old-space-size=512", ...program], {
    serialization: "advanced",
    stdio: ["ignore", "ignore", "inherit", "ipc"],
    windowsHide: true,
  });
  const end = () => void writer.kill("SIGKILL");
  // Busy with a text, it doesn't notice that we end.
  writer.once("spawn", () => process.once("exit", end));
  writer.once("exit", () => {
    process.off("exit", end);
    idle.delete(writer);
    // For whoever waits for its answer.
    writer.emit("message", null);
  });
  // It doesn't keep us.
  writer.unref();
  writer.channel?.unref();
  const [isReady] = await once(writer, "message");
  if (!isReady) throw refuse(503, "The built-in writer does not start on this server.");
  return writer;
}

async function write(asked: object, signal: AbortSignal): Promise<Written> {
  // The last one, so that a second one comes to rest.
  const writer = [...idle.keys()].at(-1) ?? (await startWriter());
  const take = () => idle.delete(writer);
  const end = () => void writer.kill("SIGKILL");
  const rest = () => idle.set(writer, setTimeout(() => take() && end(), QUIET_MS).unref());
  clearTimeout(idle.get(writer));
  take();
  // Whoever asked may have left while it started.
  if (signal.aborted) rest();
  signal.throwIfAborted();
  const timer = setTimeout(end, PATIENCE_MS);
  signal.addEventListener("abort", end);
  try {
    writer.send(asked);
    const [written] = (await once(writer, "message")) as [Written | null];
    if (written && !writer.killed) rest();
    signal.throwIfAborted();
    return (
      written ?? { refusal: [422, "This is too much for the built-in writer. Try it with shorter texts."] }
    );
  } finally {
    clearTimeout(timer);
    signal.removeEventListener("abort", end);
  }
}

/** What the task's `builtIn` answers. */
export async function askWriter<Input, Answer>(
  { name }: AiTask<Input, Answer>,
  input: Input,
  { person, signal }: Asker,
): Promise<Answer> {
  const endTurn = await waitForWriter(person, {
    destroyed: signal.aborted,
    once: (_event, leave) => signal.addEventListener("abort", leave),
    off: (_event, leave) => signal.removeEventListener("abort", leave),
  });
  const plain = Object.entries(input as object).filter(([, value]) => typeof value !== "function");
  const written = await write({ name, input: Object.fromEntries(plain) }, signal).finally(endTurn);
  if ("refusal" in written) throw new Refusal(...written.refusal);
  if ("error" in written) throw written.error;
  return written.answer as Answer;
}
