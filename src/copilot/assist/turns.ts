import type { TranscriptLine } from "#lib/records/captions";
import { captionSpeakerKey } from "../captions/lines";

/** What one person said without a break, in a saved session. It begins with its first line and has the `ts` of its last. */
export interface CaptionTurn extends TranscriptLine {
  lineIds: string[];
}

export function groupCaptionTurns(lines: readonly TranscriptLine[]): CaptionTurn[] {
  const turns: CaptionTurn[] = [];
  for (const line of lines) {
    const text = line.text.trim();
    if (!text) continue;
    const open = turns.at(-1);
    if (open && captionSpeakerKey(open) === captionSpeakerKey(line)) {
      open.text += ` ${text}`;
      open.ts = line.ts;
      open.lineIds.push(line.id);
    } else {
      turns.push({ ...line, text, lineIds: [line.id] });
    }
  }
  return turns;
}

export function turnAtOffset(turns: readonly CaptionTurn[], offsetMs: number): CaptionTurn | null {
  const later = turns.findIndex((turn) => turn.offsetMs > offsetMs);
  return turns[(later < 0 ? turns.length : later) - 1] ?? null;
}
