import type { CaptionResult, CaptionSpeaker, CaptionToken } from "#bridge";
import { stripTranscriptionPromptEcho } from "#lib/captionStrategy";
import { createId } from "#lib/ids";
import { asText, trimmedText } from "#lib/values";

/** The microphone hears one person; in the call the recogniser tells the speakers apart, each with a track. */
const CANDIDATE_TRACK = "me";
const FIRST_INTERVIEWER_TRACK = "1";

/** An utterance on its way. */
interface CaptionTrackState {
  lineKey: string;
  /** What of this utterance will not change any more. */
  accumulatedFinalText: string;
  /** The words that still may, as the last result had them. */
  openText: string;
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

const createCaptionTrackState = (laneId: string, trackKey: string): CaptionTrackState => ({
  lineKey: `${laneId}:${trackKey}:${createId()}`,
  accumulatedFinalText: "",
  openText: "",
});

const updateOf = (
  kind: CaptionSpeaker,
  trackKey: string,
  track: CaptionTrackState,
  pending: boolean,
): CaptionLineUpdate => ({
  lineKey: track.lineKey,
  text: track.accumulatedFinalText + track.openText,
  pending,
  sonioxSpeaker: trackKey === CANDIDATE_TRACK ? undefined : trackKey,
  transcriptSpeaker: kind,
});

/** The lane hears no more of its utterances: they stay as they were last heard. */
export function flushCaptionTracks(tracks: CaptionTrackStates, kind: CaptionSpeaker): CaptionLineUpdate[] {
  const updates = [...tracks].map(([trackKey, track]) => updateOf(kind, trackKey, track, false));
  tracks.clear();
  return updates;
}

/** Moves the lane's tracks on by one result, and tells which lines that changes. One without text is there no more. */
export function applyCaptionResult(
  tracks: CaptionTrackStates,
  laneId: string,
  kind: CaptionSpeaker,
  result: CaptionResult,
): CaptionLineUpdate[] {
  if (result.finished) {
    for (const track of tracks.values()) if (track.accumulatedFinalText) track.openText = "";
    return flushCaptionTracks(tracks, kind);
  }
  // Each result has all words that are still open: what is missing was taken back, or given to another voice.
  for (const track of tracks.values()) track.openText = "";

  const updates: CaptionLineUpdate[] = [];
  const groups = splitTokensBySpeakerTrack(kind, result.tokens ?? []);
  const silent = [...tracks].filter(([key]) => !groups.some(({ trackKey }) => trackKey === key));
  for (const [trackKey, track] of silent) {
    tracks.delete(trackKey);
    if (track.accumulatedFinalText.trim()) updates.push(updateOf(kind, trackKey, track, false));
  }
  const homeless = silent.filter(([, track]) => !track.accumulatedFinalText.trim());

  for (const { trackKey, tokens } of groups) {
    const track = tracks.get(trackKey) ?? homeless.shift()?.[1] ?? createCaptionTrackState(laneId, trackKey);
    const settled = textOf(tokens, true);
    track.accumulatedFinalText += settled;
    track.openText += textOf(tokens, false);
    // An utterance is over when the recogniser settles words and has no further ones in doubt.
    const isComplete = settled !== "" && track.openText === "";
    updates.push(updateOf(kind, trackKey, track, !isComplete));
    if (isComplete && track.accumulatedFinalText.trim()) tracks.delete(trackKey);
    else tracks.set(trackKey, track);
  }
  return [...updates, ...homeless.map(([trackKey, track]) => updateOf(kind, trackKey, track, true))];
}
