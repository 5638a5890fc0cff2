/** How the session, the lanes and the speakers are named and coloured. */
import type { ChipTone } from "#kit";
import { twoDigits } from "#lib/time/zonedDates";
import type { CaptionLine, ConnectionState } from "../captions/captionsState";

export type PageStatus = "Preparing" | "Connecting" | "Live" | "Ready" | "Active" | "Draft";
export type LaneStatus = "Idle" | "Listening" | "Speaking";

/**
 * What pageStatus and statusTone decide from; both need the same facts, so that word and colour
 * agree.
 */
export interface PageFacts {
  isBusy: boolean;
  isTransitioning: boolean;
  connectionState: ConnectionState;
  isPrepared: boolean;
  /** The form holds a resume and a job description. */
  hasMaterials: boolean;
}

/**
 * The first match wins. Work in progress hides a live connection, and a live connection hides
 * whether the assistant is prepared; the materials count only when nothing else applies.
 */
export function pageStatus({
  isBusy,
  isTransitioning,
  connectionState,
  isPrepared,
  hasMaterials,
}: PageFacts): PageStatus {
  if (isBusy) return "Preparing";
  if (isTransitioning) return "Connecting";
  if (connectionState === "live") return "Live";
  if (isPrepared) return "Ready";
  return hasMaterials ? "Active" : "Draft";
}

const STATUS_TONES: Readonly<Record<PageStatus, ChipTone>> = {
  Preparing: "warning",
  Connecting: "warning",
  Live: "accent",
  Ready: "success",
  Active: "info",
  Draft: "plain",
};

/** A lane that reconnects shows in the colour alone. */
export function statusTone(facts: PageFacts): ChipTone {
  // The connection is checked before the status, so "connecting" is a warning even where the word
  // is "Ready" and would have the success tone.
  return facts.connectionState === "connecting" ? "warning" : STATUS_TONES[pageStatus(facts)];
}

export function laneStatusLabel(
  isCapturing: boolean,
  connectionState: ConnectionState,
  isSpeaking: boolean,
): LaneStatus {
  if (!isCapturing) return "Idle";
  // Speech reported while the connection is not live still reads "Listening".
  return connectionState === "live" && isSpeaking ? "Speaking" : "Listening";
}

export function interviewDurationLabel(minutes: number | undefined): string {
  // Undefined, zero and negative lengths all give "LIVE"; 45 gives "45 MIN".
  return minutes && minutes > 0 ? `${minutes} MIN` : "LIVE";
}

/** Minutes and seconds; the minutes go on past the hour. */
export function formatElapsed(ms: number): string {
  // Floored to whole seconds and never below zero, so a caption stamped before the origin shows
  // 00:00.
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return `${String(Math.floor(seconds / 60)).padStart(2, "0")}:${twoDigits(seconds % 60)}`;
}

export type Voice = Pick<CaptionLine, "speaker" | "sonioxSpeaker">;

/**
 * A missing or blank voice counts as voice "1", the main interviewer.
 */
const voiceName = ({ sonioxSpeaker }: Voice) => sonioxSpeaker?.trim() || "1";
/**
 * NaN if the name does not begin with a number.
 */
const voiceNumber = (voice: Voice) => Number.parseInt(voiceName(voice), 10);

/** Which of the four colours an interviewer's voice has. */
export function captionSpeakerBadgeIndex(voice: Voice): number {
  // NaN and 0 fail this test and go on to the sum of character codes, which gives a name the same
  // colour each time: "AB" is (65 + 66) % 4 = 3.
  if (voiceNumber(voice) > 0) return (voiceNumber(voice) - 1) % 4;
  return [...voiceName(voice)].reduce((sum, character) => sum + character.charCodeAt(0), 0) % 4;
}

/**
 * The first interviewer voice has the given name and the others a number. For a name that is not a
 * number, this is its colour index plus one, so it lies between 1 and 4.
 */
export function captionSpeakerLabel(voice: Voice, candidateName: string, interviewerName: string): string {
  if (voice.speaker === "candidate") return candidateName || "Me";
  if (voiceName(voice) === "1") return interviewerName;
  return `Interviewer ${Number.isNaN(voiceNumber(voice)) ? captionSpeakerBadgeIndex(voice) + 1 : voiceNumber(voice)}`;
}
