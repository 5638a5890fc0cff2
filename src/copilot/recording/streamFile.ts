import type { RecordingChunk } from "#bridge";
import { failureText } from "#lib/backend/errors";

const LAST_ATTEMPTS = 3;
export const DISK_FULL = "The disk is full";

function reasonOf(error: unknown): string {
  const text = failureText(error, "Failed to append recording chunk.");
  return /\b(?:ENOSPC|EDQUOT)\b/.test(text) ? DISK_FULL : text;
}

export interface StreamFileResult {
  writtenBytes: number;
  /** Why the end of the recording is missing; null when it is whole. */
  failure: string | null;
}

/**
 * The file that grows while the recorder runs. A video with a gap can't be played past it, so a chunk that could not be
 * written waits, with all that come after it, and is tried again with each new one.
 */
export function createStreamFile(
  filePath: string,
  append: (chunk: RecordingChunk) => Promise<unknown>,
  onFailure: (reason: string) => void,
) {
  const waiting: Blob[] = [];
  let writtenBytes = 0;
  let failure: string | null = null;
  let writing = Promise.resolve();

  async function writeWaiting(): Promise<void> {
    try {
      while (waiting.length > 0) {
        const arrayBuffer = await waiting[0]!.arrayBuffer();
        // A write that failed may have left a part of its chunk behind.
        const keptBytes = failure ? writtenBytes : undefined;
        await append({ filePath, arrayBuffer, truncate: writtenBytes === 0, keptBytes });
        writtenBytes += arrayBuffer.byteLength;
        waiting.shift();
        failure = null;
      }
    } catch (error) {
      const reason = reasonOf(error);
      if (!failure) onFailure(reason);
      failure = reason;
    }
  }

  return {
    add(chunk: Blob): void {
      if (chunk.size === 0) return;
      waiting.push(chunk);
      writing = writing.then(writeWaiting);
    },
    async close(): Promise<StreamFileResult> {
      await writing;
      for (let attempt = 0; attempt < LAST_ATTEMPTS && failure; attempt++) await writeWaiting();
      return { writtenBytes, failure };
    },
  };
}
