import type { TranscodeRequest } from "#bridge";
import { isFiniteNumber } from "#lib/values";
import { type FinishedRun, runFfmpeg } from "./runFfmpeg";

/** Tells how far a run is. */
export type ReportProgress = (percent: number, message: string, detail: string) => void;

export type TranscodeSource = Pick<
  TranscodeRequest,
  "sourcePath" | "targetPath" | "cropX" | "cropY" | "cropWidth" | "cropHeight"
>;

export interface TranscodeProfile {
  keepsVideo: boolean;
  args: string[];
}

const videoCodec = ["-c:v", "libx264", "-pix_fmt", "yuv420p", "-preset", "ultrafast", "-crf", "25"];
const audioCodec = ["-c:a", "aac", "-b:a", "128k"];
const output = ["-movflags", "+faststart", "-progress", "pipe:1", "-nostats"];

/** The encoder takes even sizes only. */
const evenSize = (length: number) => Math.max(2, Math.floor(length / 2) * 2);
const position = (offset: number) => Math.max(0, Math.floor(offset));

function cropFilter({ cropX, cropY, cropWidth, cropHeight }: TranscodeSource): string[] {
  if (![cropX, cropY, cropWidth, cropHeight].every(isFiniteNumber)) return [];
  const area = [evenSize(cropWidth!), evenSize(cropHeight!), position(cropX!), position(cropY!)];
  return ["-vf", `crop=${area.join(":")}`];
}

/** The ways to make the MP4, the best first. */
export function buildTranscodeProfiles(source: TranscodeSource): TranscodeProfile[] {
  const input = ["-y", "-hide_banner", "-i", source.sourcePath];
  const target = source.targetPath;
  const crop = cropFilter(source);
  const maps = ["-map", "0:v:0?", "-map", "0:a:0?"];
  return [
    {
      keepsVideo: true,
      args: [...input, ...maps, ...crop, ...videoCodec, ...audioCodec, ...output, "-shortest", target],
    },
    { keepsVideo: false, args: [...input, "-vn", ...audioCodec, ...output, target] },
    { keepsVideo: true, args: [...input, "-an", ...crop, ...videoCodec, ...output, target] },
  ];
}

/** Milliseconds of "hours:minutes:seconds"; undefined for any other text. */
export function parseTimecodeMs(text: string): number | undefined {
  const [, hours, minutes, seconds] = text.trim().match(/^(\d+):(\d+):(\d+(?:\.\d+)?)$/) ?? [];
  if (!seconds) return undefined;
  return Math.round((Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)) * 1000);
}

/** The encoded position in a line of ffmpeg's report. Its "ms" are microseconds too. */
function positionMs(key: string, value: string): number | undefined {
  if (key === "out_time") return parseTimecodeMs(value);
  const position = key === "out_time_ms" || key === "out_time_us" ? Number(value) / 1000 : Number.NaN;
  return Number.isFinite(position) ? position : undefined;
}

/** Runs ffmpeg with one profile's arguments and reports how far it is, where the source tells its length. */
export function runFfmpegWithProgress(
  executable: string,
  args: string[],
  report: ReportProgress,
  signal: AbortSignal,
): Promise<FinishedRun> {
  let durationMs = 0;
  let speed = "";
  let reported = 0;
  let unfinishedLine = "";

  function tell(percent: number, message: string, detail: string): void {
    reported = percent;
    report(percent, message, detail);
  }

  function readReport(line: string): void {
    const [key, value = ""] = line.split(/=(.*)/s, 2).map((part) => part.trim());
    if (key === "speed") speed = value;
    const position = positionMs(key!, value);
    if (position !== undefined && durationMs > 0) {
      const percent = Math.min(99, Math.max(1, Math.round((position / durationMs) * 100)));
      const detail = speed ? `${percent}% at ${speed}` : `${percent}%`;
      if (percent > reported) tell(percent, "Transcoding recording to MP4...", detail);
    }
    if (key === "progress" && value === "end") tell(100, "Transcoding complete.", "100%");
  }

  return runFfmpeg(executable, args, {
    signal,
    onOutput: (text) => {
      const lines = (unfinishedLine + text).split("\n");
      unfinishedLine = lines.pop() ?? "";
      lines.forEach(readReport);
    },
    onErrorOutput: (text) => {
      if (durationMs > 0) return;
      durationMs = parseTimecodeMs(text.match(/Duration:\s*(\d+:\d+:\d+(?:\.\d+)?)/i)?.[1] ?? "") ?? 0;
      if (durationMs > 0) {
        tell(2, "Media duration detected.", `${Math.round(durationMs / 1000)}s source`);
      }
    },
  });
}
