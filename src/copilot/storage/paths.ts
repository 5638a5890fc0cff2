const TRANSCRIPT_FILE = "transcript.jsonl";

const withSlashes = (path: string) => path.trim().replaceAll("\\", "/");

/** An id as a part of a file's name. */
export const safeFileId = (id: string) => id.replace(/[^\w-]+/g, "_");

export function sessionTranscriptDir(recordingsRoot: string, interviewId: string, sessionId: string): string {
  return `${withSlashes(recordingsRoot)}/sessions/${safeFileId(interviewId)}/${safeFileId(sessionId)}`;
}

export const transcriptFilePath = (sessionDir: string) => `${sessionDir}/${TRANSCRIPT_FILE}`;

/**
 * The paths of a saved session may come from a teammate. Merely asking whether a file on another machine exists hands
 * that machine the user's sign-in, so such a path counts only inside the user's own recordings folder.
 */
function isSafePlace(path: string, recordingsRoot: string): boolean {
  if (path.split("/").includes("..")) return false;
  const isOnThisMachine = /^(?:[a-z]:\/|\/(?!\/|\?\?\/|net\/))/i.test(path);
  const root = withSlashes(recordingsRoot).replace(/\/+$/, "");
  return isOnThisMachine || (root !== "" && path.startsWith(`${root}/`));
}

export function mayOpenRecording(path: string, recordingsRoot: string): boolean {
  return /\.webm$/i.test(path.trim()) && isSafePlace(withSlashes(path), recordingsRoot);
}

export function mayOpenTranscript(path: string, recordingsRoot: string): boolean {
  const place = withSlashes(path);
  return place.endsWith(`/${TRANSCRIPT_FILE}`) && isSafePlace(place, recordingsRoot);
}
