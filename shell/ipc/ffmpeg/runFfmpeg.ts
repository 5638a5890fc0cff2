import { spawn } from "node:child_process";

export interface RunOptions {
  /** Ends the program early. */
  signal?: AbortSignal;
  /** Hears standard output as it comes. */
  onOutput?: (text: string) => void;
  /** Hears all of the error output so far, whenever more has come. */
  onErrorOutput?: (text: string) => void;
}

export interface FinishedRun {
  output: string;
  errorOutput: string;
}

/** Why the program gave up: its last lines say so. */
function extractProcessError(errorOutput: string, exitCode: number | null): string {
  const lastLines = errorOutput.trim().split(/\r?\n/).slice(-3).join(" ");
  return lastLines || `ffmpeg exited with code ${exitCode}`;
}

export class FfmpegError extends Error {
  constructor(
    readonly errorOutput: string,
    exitCode: number | null,
  ) {
    super(extractProcessError(errorOutput, exitCode));
  }
}

/** Runs the program to its end; fails when it cannot start and when it ends with another code than 0. */
export function runFfmpeg(
  executable: string,
  args: string[],
  options: RunOptions = {},
): Promise<FinishedRun> {
  const { signal, onOutput, onErrorOutput } = options;
  return new Promise((resolve, reject) => {
    const program = spawn(executable, args, { windowsHide: true, stdio: ["ignore", "pipe", "pipe"] });
    const run: FinishedRun = { output: "", errorOutput: "" };
    const stop = () => void program.kill();
    signal?.addEventListener("abort", stop);
    program.stdout.setEncoding("utf8").on("data", (text: string) => {
      run.output += text;
      onOutput?.(text);
    });
    program.stderr.setEncoding("utf8").on("data", (text: string) => {
      run.errorOutput += text;
      onErrorOutput?.(run.errorOutput);
    });
    program.once("error", reject);
    program.once("close", (exitCode) => {
      signal?.removeEventListener("abort", stop);
      if (exitCode === 0) resolve(run);
      else reject(new FfmpegError(run.errorOutput, exitCode));
    });
  });
}
