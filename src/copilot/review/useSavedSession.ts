/*
 * Loads what is needed to look at a saved session again: its caption lines and those of its videos
 * that this machine has. The hook starts a load from an effect while its loading flag is set, and
 * a retry sets that flag again. A load first asks for the recordings folder, then fetches videos
 * and captions side by side. Which text explains missing captions is decided apart from this, from
 * the session's own fields and the connection.
 */
import { useEffect, useState } from "react";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import type { Copilot } from "../copilot";
import { localTranscriptCandidatePaths } from "../storage/candidates";
import { readRecordingFiles } from "../storage/localTranscript";
import { mayOpenRecording } from "../storage/paths";
import { loadSessionCaptions } from "../storage/savedCaptions";
import type { ReviewTarget } from "./reviewState";

export interface RecordedVideo {
  url: string;
  /** Where in the session it begins. */
  offsetMs: number;
}

interface SavedSession {
  lines: readonly TranscriptLine[];
  loadError: string | undefined;
  /** In the order in which they were recorded; empty when this machine does not have the recording. */
  videos: readonly RecordedVideo[];
}

async function findVideos(
  { bridge }: Copilot,
  { interview, session }: ReviewTarget,
  recordingsRoot: string,
): Promise<RecordedVideo[]> {
  const transcripts = localTranscriptCandidatePaths(session, recordingsRoot, interview.id);
  const further = (await Promise.all(transcripts.map(readRecordingFiles))).flat();
  // Keyed by path, so a file named twice gives one video. The later entry wins: if the transcript
  // lists the session's own recording at 500 ms, that replaces the 0.
  const offsets = new Map([
    [session.recordingPath ?? "", 0],
    ...further.map((file) => [file.path, file.offsetMs] as const),
  ]);
  // Each path gives a list of one video or none, so flattening drops those not found. Where the
  // bridge lacks either method, no video is found.
  const found = [...offsets].map(async ([path, offsetMs]) => {
    // The path may be a teammate's: even asking whether it exists would reach out to a network share.
    const isHere =
      mayOpenRecording(path, recordingsRoot) && (await bridge.fileExists?.(path).catch(() => false));
    // Asked for only once the file is known to be here.
    const url = isHere && bridge.getLocalMediaUrl?.(path);
    return url ? [{ url, offsetMs }] : [];
  });
  // Promise.all keeps the order of the paths, which need not be the order of recording.
  return (await Promise.all(found)).flat().sort((a, b) => a.offsetMs - b.offsetMs);
}

async function loadSavedSession(copilot: Copilot, target: ReviewTarget): Promise<SavedSession> {
  // Awaited first because both loads below need the folder.
  const recordingsRoot = await copilot.recording.recordingsRoot();
  const [videos, { lines, error }] = await Promise.all([
    findVideos(copilot, target, recordingsRoot),
    loadSessionCaptions(target.session, {
      interviewId: target.interview.id,
      ...copilot.inputs.workspace.get(),
      recordingsRoot,
    }),
  ]);
  return { lines, loadError: error, videos };
}

/** `saved` is null until the first load is through. */
export function useSavedSession(copilot: Copilot, target: ReviewTarget) {
  // Not cleared by a retry, so the earlier result stays available while loading.
  const [saved, setSaved] = useState<SavedSession | null>(null);
  const [isLoading, setLoading] = useState(true);

  useEffect(() => {
    // The effect also runs when the flag turns false; without this check each finished load would
    // start the next.
    if (!isLoading) return;
    let isWanted = true;
    void loadSavedSession(copilot, target).then((loaded) => {
      if (!isWanted) return;
      setSaved(loaded);
      setLoading(false);
    });
    return () => {
      // Set on unmount or when the target changes, so a load that finishes late cannot overwrite
      // newer state.
      isWanted = false;
    };
  }, [copilot, target, isLoading]);

  // During a load the flag is already true, so a retry then changes nothing.
  return { saved, isLoading, retry: () => setLoading(true) };
}

/**
 * The order of the checks matters: a missing connection comes first, then a transcript on this
 * device, and only then the line count.
 */
export function noCaptionsText({ transcriptPath, lineCount }: SessionArtifact, isConnected: boolean): string {
  if (!isConnected) return "Sign in and connect to your workspace backend to load saved captions.";
  if (transcriptPath) {
    return "Captions were saved on this device but could not be read. Check the recordings folder, retry below, or run a new live session and use End Interview.";
  }
  return lineCount > 0
    ? "Captions were saved for this session but could not be loaded from the server. Check sync is on, retry below, or run a new Co-pilot session and use End Interview."
    : "No captions were saved for this session. End the interview from Co-pilot (not only Pause) so captions finalize on the server.";
}
