import { failureText } from "#lib/backend/errors";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import { toFileRecord } from "./localTranscript";
import { safeFileId } from "./paths";

const LONGEST_LABEL = 48;
const SPEAKER_NAMES = { candidate: "Candidate", interviewer: "Interviewer" };

/** "01:05", and "1:02:03" from an hour on. */
export function formatOffsetClock(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  const hours = Math.floor(seconds / 3600);
  const clock = [Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, "0"));
  return (hours > 0 ? [hours, ...clock] : clock).join(":");
}

function formatCaptionsText(lines: readonly TranscriptLine[]): string {
  return lines
    .map(
      ({ offsetMs, speaker, text }) =>
        `[${formatOffsetClock(offsetMs)}] ${SPEAKER_NAMES[speaker]}: ${text.trim()}`,
    )
    .join("\n\n");
}

function formatCaptionLog(lines: readonly TranscriptLine[]): string {
  return lines.map((line) => `${JSON.stringify(toFileRecord(line))}\n`).join("");
}

const FORMATS = {
  txt: { name: "Plain text", write: formatCaptionsText },
  jsonl: { name: "Caption log (JSONL)", write: formatCaptionLog },
};

type CaptionExportFormat = keyof typeof FORMATS;

interface CaptionExport {
  interviewLabel: string;
  format: CaptionExportFormat;
  lines: readonly TranscriptLine[];
}

/** Asks where to, and writes the file. Only a failure of the dialog itself is thrown. */
export async function exportCaptions(
  { startedAt }: SessionArtifact,
  { interviewLabel, format, lines }: CaptionExport,
): Promise<{ ok: boolean; cancelled?: boolean; filePath?: string; error?: string }> {
  const bridge = window.kestrova;
  if (!bridge) return { ok: false, error: "Caption export is only available in the desktop app." };
  const { name, write } = FORMATS[format];
  const label = safeFileId(interviewLabel || "interview").slice(0, LONGEST_LABEL);
  const minute = new Date(startedAt || 0).toISOString().slice(0, 16).replace(/[:T]/g, "-");
  const choice = await bridge.showSaveFileDialog({
    title: "Export captions",
    defaultPath: `${label}-captions-${minute}.${format}`,
    filters: [{ name, extensions: [format] }],
  });
  const filePath = choice.filePath.trim();
  if (choice.cancelled || !filePath) return { ok: true, cancelled: true };
  try {
    const saved = await bridge.saveBlob(new TextEncoder().encode(write(lines)), filePath);
    return saved.ok
      ? { ok: true, filePath }
      : { ok: false, error: saved.error || "Could not write the export file." };
  } catch (error) {
    return { ok: false, error: failureText(error, "Caption export failed.") };
  }
}
