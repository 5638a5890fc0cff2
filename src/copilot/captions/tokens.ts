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
  accumulatedFinalText: string;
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

const createCaptionTrackState = (): CaptionTrackState => ({
  utteranceId: createId(),
  accumulatedFinalText: "",
});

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

const captionLineKey = (laneId: string, trackKey: string, { utteranceId }: CaptionTrackState) =>
  `${laneId}:${trackKey}:${utteranceId}`;

/** The track's utterance as far as it was heard. */
function applyCaptionTokens(track: CaptionTrackState, tokens: readonly CaptionToken[]) {
  const [settled, open] = [textOf(tokens, true), textOf(tokens, false)];
  track.accumulatedFinalText += settled;
  // An utterance is over when the recogniser settles words and has no further ones in doubt.
  return { text: track.accumulatedFinalText + open, isComplete: settled !== "" && open === "" };
}

/** Moves the lane's tracks on by one result, and tells which lines that changes. */
export function applyCaptionResult(
  tracks: CaptionTrackStates,
  laneId: string,
  kind: CaptionSpeaker,
  result: CaptionResult,
): CaptionLineUpdate[] {
  const updates: CaptionLineUpdate[] = [];
  const emit = (trackKey: string, track: CaptionTrackState, text: string, pending: boolean) =>
    updates.push({
      lineKey: captionLineKey(laneId, trackKey, track),
      text,
      pending,
      sonioxSpeaker: trackKey === CANDIDATE_TRACK ? undefined : trackKey,
      transcriptSpeaker: kind,
    });
  const flushCaptionTrack = (track: CaptionTrackState, trackKey: string) => {
    if (track.accumulatedFinalText) emit(trackKey, track, track.accumulatedFinalText, false);
  };

  if (result.finished) {
    tracks.forEach(flushCaptionTrack);
    tracks.clear();
    return updates;
  }

  for (const { trackKey, tokens } of splitTokensBySpeakerTrack(kind, result.tokens ?? [])) {
    const track = tracks.get(trackKey) ?? createCaptionTrackState();
    tracks.set(trackKey, track);
    const { text, isComplete } = applyCaptionTokens(track, tokens);
    if (!text.trim()) continue;
    emit(trackKey, track, text, !isComplete);
    if (isComplete) tracks.delete(trackKey);
  }
  return updates;
}
