/*
 * Gives the two speakers their looks: a labelled badge for a voice in the captions and a round
 * chip for the state of an audio lane. The badge depends only on its props, while the chip takes
 * its status from useLane, which combines session, caption and audio state. Both use the same icon
 * for each speaker.
 */
import { AudioLines, Mic } from "lucide-react";
import type { CaptionSpeaker } from "#bridge";
import { Chip, classNames, useStore } from "#kit";
import { profileChipStyle } from "#lib/profiles/colors";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/sessionState";
import { captionSpeakerBadgeIndex, type LaneStatus, laneStatusLabel, type Voice } from "./status";

/**
 * captionSpeakerBadgeIndex yields 0 to 3, so this list must keep four entries unless the modulus
 * there changes too.
 */
const INTERVIEWER_HUES = [240, 300, 75, 10];

export const SpeakerIcon = ({ speaker }: { speaker: CaptionSpeaker }) =>
  speaker === "candidate" ? <Mic /> : <AudioLines />;

interface SpeakerBadgeProps {
  voice: Voice;
  label: string;
  /** The profile's; without one the candidate has the accent. */
  candidateColor?: string;
}

export function SpeakerBadge({ voice, label, candidateColor }: SpeakerBadgeProps) {
  // Voice "2" has index 1 and so hue 300. The candidate has no hue, and a profile colour is laid
  // over the accent tone as a style.
  const look =
    voice.speaker === "interviewer"
      ? { hue: INTERVIEWER_HUES[captionSpeakerBadgeIndex(voice)] }
      : { tone: "accent" as const, style: candidateColor ? profileChipStyle(candidateColor) : undefined };
  return (
    <Chip {...look} icon={<SpeakerIcon speaker={voice.speaker} />} className="min-w-0">
      {label}
    </Chip>
  );
}

/**
 * isLive is returned beside the status because a lane that reconnects during capture also reads
 * "Listening", and the status alone could not tell the two apart.
 */
export function useLane(
  { state }: CopilotContext,
  speaker: CaptionSpeaker,
): { status: LaneStatus; isLive: boolean } {
  const isCapturing = useStore(state.session, isCapturingSession);
  const connectionState = useStore(state.captions, (captions) => captions.connectionState);
  const isSpeaking = useStore(state.audio, (audio) => audio[`${speaker}Speaking`]);
  return {
    status: laneStatusLabel(isCapturing, connectionState, isSpeaking),
    isLive: isCapturing && connectionState === "live",
  };
}

/**
 * The order matters: Idle is settled first, then a capture without a live connection. What is left
 * is live, and either Speaking or Listening.
 */
function laneChipClassName(status: LaneStatus, isLive: boolean): string {
  if (status === "Idle") return "border border-edge bg-surface text-muted";
  if (!isLive) return "bg-info/13 text-info";
  return status === "Speaking"
    ? "status-bloom bg-accent-soft text-accent-strong"
    : "status-bloom bg-warning/13 text-warning";
}

/** A lane's sign, which glows while the lane is live. */
export function LaneChip({
  copilot,
  speaker,
  size,
}: {
  copilot: CopilotContext;
  speaker: CaptionSpeaker;
  size: "sm" | "md";
}) {
  const { status, isLive } = useLane(copilot, speaker);
  // The chip is only an icon to the eye, so its label names the source and the state, such as
  // "Microphone: Listening".
  return (
    <span
      role="img"
      aria-label={`${speaker === "candidate" ? "Microphone" : "System audio"}: ${status}`}
      data-tooltip={status}
      className={classNames(
        "grid shrink-0 place-items-center rounded-full transition-colors duration-200",
        size === "md" ? "size-8" : "size-7 [&>svg]:size-3.75",
        laneChipClassName(status, isLive),
      )}
    >
      <SpeakerIcon speaker={speaker} />
    </span>
  );
}
