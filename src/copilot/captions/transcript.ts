import type { CaptionSpeaker } from "#bridge";
import { patchStore, type Store } from "#lib/store";
import { withoutMissing } from "#lib/values";
import type { CaptionLine, CaptionsState } from "./captionsState";
import { cleanCaptionPromptEcho, isTranscriptionPromptEcho, tidyCaptionPunctuation } from "./text";
import type { CaptionLineUpdate } from "./tokens";

const otherSpeaker = (speaker: CaptionSpeaker): CaptionSpeaker =>
  speaker === "candidate" ? "interviewer" : "candidate";

/** The lines on the page. `onLine` hears of each that appears or changes; one whose words were taken back has none left. */
export function createTranscript(
  captions: Store<CaptionsState>,
  onLine: (line: CaptionLine, isNew: boolean) => void,
) {
  function upsertCaptionLine(update: CaptionLineUpdate): void {
    const { lineKey: id, pending, sonioxSpeaker, transcriptSpeaker } = update;
    const text = tidyCaptionPunctuation(cleanCaptionPromptEcho(update.text));
    if (isTranscriptionPromptEcho(text)) return;
    const { captionLines: lines, speakersSwapped } = captions.get();
    const at = lines.findLastIndex((line) => line.id === id);
    const known: CaptionLine | undefined = lines[at];
    if (!text) {
      if (!known) return;
      onLine({ ...known, text }, false);
      patchStore(captions, { captionLines: lines.toSpliced(at, 1) });
      return;
    }
    const isSame = known?.text === text && known.pending === pending && known.sonioxSpeaker === sonioxSpeaker;
    if (isSame) return;
    const { ts, speaker } = known ?? {
      // Lines are ordered by their times, so two of one result must not have the same.
      ts: Math.max(Date.now(), (lines.at(-1)?.ts ?? 0) + 1),
      speaker: speakersSwapped ? otherSpeaker(transcriptSpeaker) : transcriptSpeaker,
    };
    const line = withoutMissing({ id, ts, text, speaker, sonioxSpeaker, pending });
    onLine(line, !known);
    patchStore(captions, { captionLines: known ? lines.with(at, line) : [...lines, line] });
  }

  function swapSpeakers(): void {
    const { captionLines, speakersSwapped } = captions.get();
    const swapped = captionLines.map((line) => ({ ...line, speaker: otherSpeaker(line.speaker) }));
    for (const line of swapped) onLine(line, false);
    patchStore(captions, { captionLines: swapped, speakersSwapped: !speakersSwapped });
  }

  return { upsertCaptionLine, swapSpeakers };
}
