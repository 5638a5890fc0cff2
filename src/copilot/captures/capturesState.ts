import type { CaptureRegion, ScreenDisplayInfo } from "#bridge";

export interface CaptureImage {
  base64: string;
  mimeType: string;
  dataUrl: string;
  name: string;
}

export interface ScreenCapture {
  id: string;
  capturedAt: number;
  source: "manual";
  image: CaptureImage;
}

export interface CapturesState {
  /** Staged for the next reply, newest first. */
  interviewCaptures: readonly ScreenCapture[];
  codingCaptureRegion: Required<CaptureRegion> | null;
  displays: readonly ScreenDisplayInfo[];
  codingCaptureBusy: boolean;
}

export const maxInterviewCaptures = 6;

export const initialCaptures: CapturesState = {
  interviewCaptures: [],
  codingCaptureRegion: null,
  displays: [],
  codingCaptureBusy: false,
};
