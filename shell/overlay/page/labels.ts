/** What the overlay says of speakers, notes and the session's state. */
import type { AnswerDisplayPayload, ContextSection } from "#bridge";
import { firstText, isFiniteNumber, trimmedText } from "#lib/values";

const INTERVIEWER_PALETTES = [
  { color: "#22d3ee", text: "#cffafe" },
  { color: "#818cf8", text: "#e0e7ff" },
  { color: "#c084fc", text: "#f3e8ff" },
];

function interviewerPaletteIndex(voice: string): number {
  const number = Number.parseInt(voice, 10);
  const codes = (voice || "1").split("").reduce((sum, character) => sum + character.charCodeAt(0), 0);
  return (number > 0 ? number - 1 : codes) % INTERVIEWER_PALETTES.length;
}

/** The first voice bears the interviewer's name; further ones are numbered. */
function interviewerOverlayLabel(voice: string, interviewerName: string): string {
  if (["", "1"].includes(voice)) return interviewerName;
  const number = Number.parseInt(voice, 10);
  return `Interviewer ${Number.isNaN(number) ? interviewerPaletteIndex(voice) + 1 : number}`;
}

export function interviewerBadge(sonioxSpeaker: string | undefined, interviewerName: string) {
  const voice = trimmedText(sonioxSpeaker);
  return {
    label: interviewerOverlayLabel(voice, interviewerName),
    ...INTERVIEWER_PALETTES[interviewerPaletteIndex(voice)],
  };
}

export function clockTime(ts: number): string {
  const time = new Date(ts);
  const parts = [time.getHours(), time.getMinutes()];
  return isFiniteNumber(ts) && parts.every(isFiniteNumber)
    ? parts.map((part) => String(part).padStart(2, "0")).join(":")
    : "";
}

/** Null when there are no notes to show. */
export function noteRows(payload: Partial<AnswerDisplayPayload>): ContextSection[] | null {
  const { contextSections: sections = [], isContextAnalyzing } = payload;
  // Notes that stand there go on standing: they are about to be replaced, not wrong.
  if (isContextAnalyzing && !sections.some(({ text }) => trimmedText(text))) {
    return [{ label: "Context", text: "Analyzing conversation…", color: "#c4b5fd" }];
  }
  if (sections.length > 0) return sections.filter(({ text }) => trimmedText(text));
  const hint = firstText(payload.contextHintText, payload.context);
  return hint ? [{ label: "", text: hint, color: "" }] : null;
}

/** Taking notes is said only where nothing else happens. */
const QUIET_STATUS = /^(?:|idle|ready|listening|live)$/i;

export function statusOf({ isContextAnalyzing, statusLabel, statusDetail }: Partial<AnswerDisplayPayload>) {
  const notice = trimmedText(statusDetail);
  if (notice) return { label: notice, look: "notice" };
  const status = trimmedText(statusLabel);
  const label = isContextAnalyzing && QUIET_STATUS.test(status) ? "Taking notes" : status;
  if (/^(analyzing|generating|streaming)$|taking notes/i.test(label)) return { label, look: "busy" };
  if (/^(listening|live|press .+)$/i.test(label)) return { label, look: "listening" };
  return { label, look: /^ready$/i.test(label) ? "ready" : "idle" };
}
