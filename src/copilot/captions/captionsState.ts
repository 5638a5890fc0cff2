import type { CaptionSpeaker } from "#bridge";

export interface CaptionLine {
  id: string;
  /** When the line first appeared. */
  ts: number;
  text: string;
  speaker: CaptionSpeaker;
  /** Which of the interviewers' voices it is. */
  sonioxSpeaker?: string;
  /** The utterance may still change. */
  pending: boolean;
}

export type ConnectionState = "idle" | "connecting" | "live";

export interface CaptionsState {
  /** Sorted and cleaned. A line that did not change keeps its identity. */
  captionLines: readonly CaptionLine[];
  connectionState: ConnectionState;
  speakersSwapped: boolean;
}

export const initialCaptions: CaptionsState = {
  captionLines: [],
  connectionState: "idle",
  speakersSwapped: false,
};
