/** A caption as it is stored, on the server and in the transcript file of its session. */
export interface TranscriptLine {
  id: string;
  speaker: "candidate" | "interviewer";
  text: string;
  /** When the line first appeared. */
  ts: number;
  /** From the start of its session. */
  offsetMs: number;
  /** Which of several interviewers spoke, as the recogniser numbers them. */
  sonioxSpeaker?: string;
}
