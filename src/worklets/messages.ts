export const CAPTION_PROCESSOR_NAME = "realtime-caption-processor";

export interface FlushRequest {
  type: "flush";
  requestId: string;
}

export type WorkletMessage =
  { type: "audio-chunk"; chunk: ArrayBuffer; level: number } | { type: "flush-complete"; requestId: string };
