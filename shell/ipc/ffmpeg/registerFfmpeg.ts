/*
 * Tells pages which ffmpeg is in use and turns their recordings into MP4 files. A request is
 * checked first, then passes through the search for a program, the profiles one by one, and a look
 * at the file that came out. One abort signal, tied to the life of the asking page, runs through
 * all of it: it stops the work and silences the reports. Failures come back as a text in the
 * result, while progress goes to the page as separate events.
 */
import { existsSync } from "node:fs";
import { mkdir, rm, stat } from "node:fs/promises";
import { basename, dirname } from "node:path";
import type { App, IpcMain, WebContents } from "electron";
import type { FfmpegStatus, IpcResult, TranscodeProgressEvent } from "#bridge";
import { failureText, handle, handleResult, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, trimmedText } from "#lib/values";
import { absolutePath } from "../received";
import { type FfmpegProbe, probeFfmpeg, resolveFfmpegExecutables } from "./findFfmpeg";
import { FfmpegError } from "./runFfmpeg";
import { buildTranscodeProfiles, runFfmpegWithProgress, type TranscodeSource } from "./transcode";

export interface FfmpegDependencies {
  app: Pick<App, "getPath">;
  getAssetPath: (fileName: string) => string;
  ipcMain: Pick<IpcMain, "handle">;
}

const NOT_FOUND = "FFmpeg not found. Install FFmpeg and restart the app.";

type Report = (
  phase: TranscodeProgressEvent["phase"],
  percent: number,
  message: string,
  detail: string,
) => void;

/**
 * What one request carries through all its steps. The report falls silent once the signal is
 * aborted.
 */
interface Transcode {
  source: TranscodeSource;
  /** Names the recorded channel; may be empty. */
  channel: string;
  report: Report;
  signal: AbortSignal;
}

function describeProbe({ available, executable, version, searched, attempts }: FfmpegProbe): FfmpegStatus {
  // Without a program the last two failures are shown, which belong to the weakest places; with
  // none to show, the advice to install it.
  const message = available
    ? version || `FFmpeg is available at ${executable}`
    : attempts.slice(-2).join(" | ") || NOT_FOUND;
  return { available, path: executable, version, searched, message };
}

/** Sends progress to the page that asked. Without a request id nobody listens. */
function reportTo(page: WebContents, requestId: string, channel: string, signal: AbortSignal): Report {
  return (phase, percent, message, detail) => {
    // After an abort the page is gone, so there is nobody left to send to.
    if (!requestId || signal.aborted) return;
    const progress: TranscodeProgressEvent = { requestId, phase, percent, message };
    if (channel) progress.channel = channel;
    if (detail) progress.detail = detail;
    send(page, bridgeMembers.onTranscodeProgress, progress);
  };
}

/** Tries one profile after the other. */
async function runProfiles(executable: string, { source, report, signal }: Transcode): Promise<void> {
  const attempts: string[] = [];
  // Stays true once a failed run has shown a picture in the recording, and from then on rules out
  // the profiles that drop it.
  let hasVideo = false;
  for (const { keepsVideo, args } of buildTranscodeProfiles(source)) {
    // A recording of the screen that lost its picture is not the recording.
    if (hasVideo && !keepsVideo) continue;
    // The page may have gone between two runs; then no further program is started.
    signal.throwIfAborted();
    const reportRun = (percent: number, message: string, detail: string) =>
      report("transcoding", percent, message, detail);
    try {
      await runFfmpegWithProgress(executable, args, reportRun, signal);
      return;
    } catch (failure) {
      if (signal.aborted) {
        // Half a recording must not pass for a whole one.
        await rm(source.targetPath, { force: true });
        throw failure;
      }
      // ffmpeg lists the streams it found in its error output, also when it fails later. A line
      // such as "Stream #0:0: Video: vp8" shows that there is a picture; without one, a profile
      // with sound alone may still succeed.
      hasVideo ||= failure instanceof FfmpegError && /^\s*Stream #0.*: Video:/m.test(failure.errorOutput);
      attempts.push(`${executable}: ${failureText(failure, "")}`);
    }
  }
  // The page sees only the last failure as progress, while the thrown error joins up to three of
  // them.
  report("error", 0, "Transcoding failed.", attempts.at(-1) ?? "");
  throw new Error(attempts.slice(-3).join(" | "));
}

/** What is wrong with the file that ffmpeg says it made, or "". */
async function checkTarget(path: string): Promise<string> {
  // A path that cannot be examined counts as no file.
  const file = await stat(path).catch(() => null);
  if (!file) return "FFmpeg completed without producing an mp4 file.";
  if (file.size > 0) return "";
  // If the empty file cannot be removed, the reason for the failure stays the same.
  await rm(path).catch(() => {});
  return "FFmpeg produced an empty mp4 file.";
}

/** Answers what the page asks about ffmpeg. Each request looks for it anew, so one installed meanwhile is found. */
export function registerFfmpeg({ app, getAssetPath, ipcMain }: FfmpegDependencies): void {
  const probe = () =>
    probeFfmpeg(
      resolveFfmpegExecutables({
        environment: process.env,
        getAssetPath,
        homeDir: app.getPath("home"),
        platform: process.platform,
        resourcesDir: process.resourcesPath,
      }),
    );

  /** Makes the MP4; gives the reason when there is none. */
  async function transcode(work: Transcode): Promise<string> {
    const { source, channel, report } = work;
    report("starting", 0, `Preparing ${channel || "recording"} transcode...`, "Validating files");
    // Succeeds as well when the folder is already there. A failure is thrown and becomes the
    // answer in answerTranscode.
    await mkdir(dirname(source.targetPath), { recursive: true });
    report("probing", 1, "Checking FFmpeg availability...", "Locating bundled or installed ffmpeg");
    const { executable } = await probe();
    if (!executable) {
      report("error", 0, "FFmpeg is unavailable.", "Install or bundle ffmpeg");
      return NOT_FOUND;
    }
    report("probing", 2, `Using FFmpeg from ${executable}`, channel || "Ready to transcode");
    // Returns only when a profile ran through, and throws otherwise, so the check below concerns
    // the file of a successful run.
    await runProfiles(executable, work);
    const problem = await checkTarget(source.targetPath);
    if (!problem) {
      report("completed", 100, `${channel || "Recording"} saved as MP4.`, basename(source.targetPath));
    }
    return problem;
  }

  async function answerTranscode(page: WebContents, request: unknown): Promise<IpcResult> {
    const { requestId, channel, sourcePath, targetPath, ...crop } = asRecord(request);
    const source: TranscodeSource = {
      ...crop,
      sourcePath: absolutePath(trimmedText(sourcePath)),
      targetPath: absolutePath(trimmedText(targetPath)),
    };
    // Both refusals come before the first report, so a page hears no progress of a request that
    // never began.
    if (!source.sourcePath || !source.targetPath) return { ok: false, error: "Invalid transcode payload" };
    if (!existsSync(source.sourcePath)) return { ok: false, error: "Source recording file not found" };

    const stop = new AbortController();
    const stopWork = () => stop.abort();
    const label = trimmedText(channel);
    const report = reportTo(page, trimmedText(requestId), label, stop.signal);
    // Without its page nobody waits for the file, and the application may be quitting.
    page.once("destroyed", stopWork);
    try {
      const error = await transcode({ source, channel: label, report, signal: stop.signal });
      // An empty text means success, since transcode returns a reason only when there is no usable
      // file.
      return error ? { ok: false, error } : { ok: true };
    } catch (failure) {
      const error = failureText(failure, "Failed to transcode recording to mp4");
      report("error", 0, "Transcoding failed.", error);
      // A program that vanished after the search fails with "spawn ffmpeg ENOENT"; the page then
      // gets the advice to install it instead of that text.
      return { ok: false, error: /ENOENT/i.test(error) ? NOT_FOUND : error };
    } finally {
      // The page outlives most requests, and without this each finished one would leave a listener
      // on it.
      page.off("destroyed", stopWork);
    }
  }

  handleResult(ipcMain, bridgeMembers.getFfmpegStatus, "Failed to inspect FFmpeg availability", async () =>
    describeProbe(await probe()),
  );
  // This handler needs the event as well as the request, because its sender is the page that
  // progress goes to and whose end stops the work.
  handle(ipcMain, bridgeMembers.transcodeToMp4, ({ sender }, request) => answerTranscode(sender, request));
}
