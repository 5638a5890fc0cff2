export interface ActiveCaptionSession {
  sessionId: string;
  interviewId: string;
  startedAt: number;
  /** Missing when the file could not be created. */
  transcriptPath?: string;
  /** The server does not take its lines. */
  isRefused?: boolean;
}

export interface StorageState {
  activeSession: ActiveCaptionSession | null;
}

export const initialStorage: StorageState = { activeSession: null };
