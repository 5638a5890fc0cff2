/** What the caption socket needs of whatever turns sound into words. */

export interface SonioxSettings {
  key: string;
  url?: string;
  model?: string;
}

export interface CaptionSettings {
  /** Without it, basic English captions are made on this machine. */
  soniox?: SonioxSettings;
  /** The folder of their model, where it is not Debian's. */
  basicModel?: string;
}

export interface RecognitionRequest {
  languageHints: string[];
  /** Several people may speak on the call's side, and only one into the microphone. */
  tellsSpeakersApart: boolean;
  referenceId: string;
}

export interface RecognisedToken {
  /** With its own blanks. */
  text: string;
  /** A final token is sent once; the others are sent anew with each result until they are. */
  is_final: boolean;
  speaker?: string;
}

export interface RecognitionListener {
  onReady(): void;
  onResult(tokens: RecognisedToken[], finished: boolean): void;
  /** Nothing follows it. The message is for the user; with `isFinal`, asking again is of no use. */
  onFailure(message: string, isFinal?: true): void;
}

export interface Recognition {
  /** Audio that the recogniser can't keep up with is dropped. */
  hear(audio: Buffer): void;
  end(): void;
}

export interface Recogniser {
  /** Told to the user when a session starts. */
  notice?: string;
  /** Of all people together. */
  mostStreams?: number;
  /** Throws the sentence that says why it can't. */
  start(request: RecognitionRequest, listener: RecognitionListener): Recognition;
}

/** The window sends no silence, so a recogniser would never hear the end of most utterances. */
export const UTTERANCE_GAP_MS = 300;
/** About twenty seconds of sound. */
export const LONGEST_BACKLOG_BYTES = 1024 * 1024;
