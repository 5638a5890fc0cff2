import { isTranscriptionPromptEcho, stripTranscriptionPromptEcho } from "#lib/captionStrategy";
import { INTERVIEW_LANGUAGES, type Script } from "#lib/interviews/catalog";
import { asText, isRecord, ownEntry, trimmedText } from "#lib/values";

/** A recogniser sometimes hears words of a script that nobody speaks here, or repeats its instructions. */

const LANGUAGE_CODE_MAP: Record<string, string[]> = {
  en: ["english", "eng"],
  es: ["spanish", "spa"],
  fr: ["french", "fra"],
  de: ["german", "deu"],
  it: ["italian", "ita"],
  pt: ["portuguese", "por"],
  ru: ["russian", "rus"],
  ja: ["japanese", "jpn"],
  zh: ["chinese", "zho"],
  ko: ["korean", "kor"],
};

export function normalizeLanguageCode(value: unknown): string {
  const name = trimmedText(value).toLowerCase() || "en";
  return Object.keys(LANGUAGE_CODE_MAP).find((code) => LANGUAGE_CODE_MAP[code]!.includes(name)) ?? name;
}

/** All but Latin letters, which name products and people everywhere. */
const SCRIPTS: Readonly<Record<Exclude<Script, "latin">, RegExp>> = {
  cyrillic: /[а-яё]/gi,
  cjk: /[\u4e00-\u9fff\u3040-\u30ff\uac00-\ud7af]/g,
  arabic: /[\u0600-\u06ff]/g,
};

/** Of the languages that interviews are held in, and of two more that a device may name. */
const OWN_SCRIPTS: Readonly<Record<string, Script>> = {
  ...Object.fromEntries(INTERVIEW_LANGUAGES.map(({ value, script }) => [value, script])),
  ru: "cyrillic",
  ko: "cjk",
};

/** A shorter text says too little about its language. */
const SHORTEST_TESTED = 5;

/** Whether next to nothing of the text is in a script that nobody speaks here. */
function isTranscriptInTargetLanguage(text: string, languages: readonly string[]): boolean {
  if (text.length < SHORTEST_TESTED) return true;
  const spoken = languages.map((language) => ownEntry(OWN_SCRIPTS, language));
  const foreign = Object.entries(SCRIPTS).filter(([name]) => !spoken.includes(name as Script));
  const most = languages.every((language) => ownEntry(LANGUAGE_CODE_MAP, language)) ? 0.1 : 0.3;
  return foreign.every(([, letters]) => (text.match(letters)?.length ?? 0) <= most * text.length);
}

/** The server's message as the page gets it; undefined for a result of which nothing is left. */
export function relayCaptionEvent(message: unknown, languages: readonly string[]): unknown {
  if (!isRecord(message) || message.type !== "soniox.result" || !Array.isArray(message.tokens))
    return message;
  const tokens = message.tokens
    .filter(isRecord)
    .map((token) => ({ ...token, text: stripTranscriptionPromptEcho(asText(token.text)) }))
    .filter(({ text }) => text && !isTranscriptionPromptEcho(text))
    .filter(({ text }) => isTranscriptInTargetLanguage(text, languages));
  return tokens.length > 0 || message.finished ? { ...message, tokens } : undefined;
}
