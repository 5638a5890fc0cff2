/** Whether a lane's smoothed level is above 0.03. The levels themselves change too often for a store. */
export interface AudioState {
  candidateSpeaking: boolean;
  interviewerSpeaking: boolean;
}

export const initialAudio: AudioState = { candidateSpeaking: false, interviewerSpeaking: false };
