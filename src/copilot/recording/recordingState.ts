/*
 * Describes what the recording feature knows at any moment: which sounds it takes, where files go,
 * what FFmpeg reports and how far a save has come.
 */
import type { FfmpegStatus } from "#bridge";

export interface RecordingRegion {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Adds `loading`, so that a check still under way can be told from a finished one that found
 * nothing.
 */
export interface FfmpegHealth extends FfmpegStatus {
  loading: boolean;
}

export interface RecordingSaveProgress {
  percent: number;
  message: string;
  detail: string;
}

export interface RecordingState {
  recordInterviewAudio: boolean;
  recordMicAudio: boolean;
  recordSystemAudio: boolean;
  recordingsFolderPath: string;
  recordingsFolderError: string | null;
  region: RecordingRegion | null;
  isSelectingRegion: boolean;
  ffmpegHealth: FfmpegHealth;
  isRecording: boolean;
  /** Set while a recording is being saved. */
  saveProgress: RecordingSaveProgress | null;
}

/**
 * Until FFmpeg's check answers, `loading` is true while `available` is false, so read `loading`
 * first.
 */
export const initialRecording: RecordingState = {
  recordInterviewAudio: false,
  recordMicAudio: true,
  recordSystemAudio: true,
  recordingsFolderPath: "",
  recordingsFolderError: null,
  region: null,
  isSelectingRegion: false,
  ffmpegHealth: {
    loading: true,
    available: false,
    path: null,
    version: "",
    searched: [],
    message: "Checking FFmpeg availability...",
  },
  isRecording: false,
  saveProgress: null,
};
