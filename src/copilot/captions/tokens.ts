import type { CaptionResult, CaptionSpeaker, CaptionToken } from "../../../bridge";
import { stripTranscriptionPromptEcho } from "../../lib/captionStrategy";
import { createId } from "../../lib/ids";
import { asText, trimmedText } from "../../lib/values";

/** The microphone hears one person; in the call the recogniser tells the speakers apart, each with a track. */
const CANDIDATE_TRACK = "me";
const FIRST_INTERVIEWER_TRACK = "1";

interface CaptionTrackState {
  utteranceId: string;
  /** What of this utterance will not change any more. */
  finalText: string;
}

/** The tracks of one lane, by their keys. */
export type CaptionTrackStates = Map<string, CaptionTrackState>;

export interface CaptionLineUpdate {
  lineKey: string;
  text: string;
  pending: boolean;
  sonioxSpeaker: string | undefined;
  transcriptSpeaker: CaptionSpeaker;
}

const createCaptionTrackState = (): CaptionTrackState => ({ utteranceId: createId(), finalText: "" });

function splitTokensBySpeakerTrack(kind: CaptionSpeaker, tokens: readonly CaptionToken[]) {
  const groups: { trackKey: string; tokens: CaptionToken[] }[] = [];
  for (const token of tokens) {
    const last = groups.at(-1);
    const trackKey =
      kind === "candidate"
        ? CANDIDATE_TRACK
        : trimmedText(token.speaker) || (last?.trackKey ?? FIRST_INTERVIEWER_TRACK);
    if (last?.trackKey === trackKey) last.tokens.push(token);
    else groups.push({ trackKey, tokens: [token] });
  }
  return groups;
}

/** Tokens carry their own blanks. */
function textOf(tokens: readonly CaptionToken[], isFinal: boolean): string {
  return tokens
    .filter((token) => (token.is_final === true) === isFinal)
    .map((token) => stripTranscriptionPromptEcho(asText(token.text)))
    .join("");
}

/** Moves the lane's tracks on by one result, and tells which lines that changes. */
export function applyCaptionResult(
  tracks: CaptionTrackStates,
  laneId: string,
  kind: CaptionSpeaker,
  result: CaptionResult,
): CaptionLineUpdate[] {
  const updates: CaptionLineUpdate[] = [];
  const emit = (trackKey: string, { utteranceId }: CaptionTrackState, text: string, pending: boolean) =>
    updates.push({
      lineKey: `${laneId}:${trackKey}:${utteranceId}`,
      text,
      pending,
      sonioxSpeaker: trackKey === CANDIDATE_TRACK ? undefined : trackKey,
      transcriptSpeaker: kind,
    });

  if (result.finished) {
    for (const [trackKey, track] of tracks)
      if (track.finalText) emit(trackKey, track, track.finalText, false);
    tracks.clear();
    return updates;
  }

  for (const { trackKey, tokens } of splitTokensBySpeakerTrack(kind, result.tokens ?? [])) {
    const track = tracks.get(trackKey) ?? createCaptionTrackState();
    const [settled, open] = [textOf(tokens, true), textOf(tokens, false)];
    track.finalText += settled;
    tracks.set(trackKey, track);
    const text = track.finalText + open;
    if (!text.trim()) continue;
    // An utterance is over when the recogniser settles words and has no further ones in doubt.
    const isComplete = settled !== "" && open === "";
    emit(trackKey, track, text, !isComplete);
    if (isComplete) tracks.delete(trackKey);
  }
  return updates;
}
