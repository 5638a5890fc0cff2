/** The kinds of interview and the languages they are held in: the calendar's forms and the Co-pilot offer the same. */

/** The first is the default. */
export const INTERVIEW_TYPES = [
  "Initial Screen",
  "Technical Screen",
  "Live Coding",
  "Panel",
  "System Design",
  "Behavioral/Cultural",
  "Final",
] as const;

/** Captions in one that nobody speaks here are the recogniser's mistakes. */
export type Script = "latin" | "cyrillic" | "cjk" | "arabic";

export interface InterviewLanguage {
  value: string;
  shortLabel: string;
  label: string;
  flagUrl: string;
  script: Script;
}

export const INTERVIEW_LANGUAGES: readonly InterviewLanguage[] = [
  { value: "en", shortLabel: "EN", label: "English", flagUrl: "./flags/us.svg", script: "latin" },
  { value: "es", shortLabel: "ES", label: "Español", flagUrl: "./flags/es.svg", script: "latin" },
  { value: "fr", shortLabel: "FR", label: "Français", flagUrl: "./flags/fr.svg", script: "latin" },
  { value: "de", shortLabel: "DE", label: "Deutsch", flagUrl: "./flags/de.svg", script: "latin" },
  { value: "pt", shortLabel: "PT", label: "Português", flagUrl: "./flags/pt.svg", script: "latin" },
  { value: "it", shortLabel: "IT", label: "Italiano", flagUrl: "./flags/it.svg", script: "latin" },
  { value: "ja", shortLabel: "JA", label: "日本語", flagUrl: "./flags/jp.svg", script: "cjk" },
  { value: "zh", shortLabel: "ZH", label: "中文", flagUrl: "./flags/cn.svg", script: "cjk" },
];

function findInterviewLanguage(code: string): InterviewLanguage | undefined {
  return INTERVIEW_LANGUAGES.find(({ value }) => value === code);
}

/** How a language is named to the assistant. */
export function languageLabel(code: string): string {
  return findInterviewLanguage(code)?.label ?? code.toUpperCase();
}

export function interviewLanguageDisplayLabel(code: string): string {
  return findInterviewLanguage(code)?.label ?? code;
}
