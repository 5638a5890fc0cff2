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

export interface InterviewLanguage {
  value: string;
  shortLabel: string;
  label: string;
  flagUrl: string;
}

export const INTERVIEW_LANGUAGES: readonly InterviewLanguage[] = [
  { value: "en", shortLabel: "EN", label: "English", flagUrl: "./flags/us.svg" },
  { value: "es", shortLabel: "ES", label: "Español", flagUrl: "./flags/es.svg" },
  { value: "fr", shortLabel: "FR", label: "Français", flagUrl: "./flags/fr.svg" },
  { value: "de", shortLabel: "DE", label: "Deutsch", flagUrl: "./flags/de.svg" },
  { value: "pt", shortLabel: "PT", label: "Português", flagUrl: "./flags/pt.svg" },
  { value: "it", shortLabel: "IT", label: "Italiano", flagUrl: "./flags/it.svg" },
  { value: "ja", shortLabel: "JA", label: "日本語", flagUrl: "./flags/jp.svg" },
  { value: "zh", shortLabel: "ZH", label: "中文", flagUrl: "./flags/cn.svg" },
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
