import { isTranscriptionPromptEcho, stripTranscriptionPromptEcho } from "../../src/lib/captionStrategy";
import { asText, isRecord, ownEntry, trimmedText } from "../../src/lib/values";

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

const SCRIPTS = {
  accented: /[àáâãäåèéêëìíîïòóôõöùúûüñçß]/gi,
  cyrillic: /[а-яё]/gi,
  cjk: /[\u4e00-\u9fff\u3040-\u30ff\uac00-\ud7af]/g,
  arabic: /[\u0600-\u06ff]/g,
};

/** How much of a text is in this script, from 0 to 1. */
type Share = (script: keyof typeof SCRIPTS) => number;

const otherScripts = (share: Share) => Math.max(share("cyrillic"), share("cjk"), share("arabic"));
const isLatin = (share: Share) => otherScripts(share) <= 0.1;

const LANGUAGE_TESTS: Record<string, (share: Share) => boolean> = {
  en: (share) => isLatin(share) && share("accented") <= 0.25,
  es: isLatin,
  fr: isLatin,
  de: isLatin,
  it: isLatin,
  pt: isLatin,
  ru: (share) => share("cyrillic") > 0.3,
  ja: (share) => share("cjk") > 0.2,
  zh: (share) => share("cjk") > 0.5,
  ko: (share) => share("cjk") > 0.3,
};

/** A shorter text says too little about its language. */
const SHORTEST_TESTED = 5;

function isTextInLanguage(text: string, language: string): boolean {
  if (text.length < SHORTEST_TESTED) return true;
  const share: Share = (script) => (text.match(SCRIPTS[script])?.length ?? 0) / text.length;
  return ownEntry(LANGUAGE_TESTS, language)?.(share) ?? otherScripts(share) <= 0.3;
}

function isTranscriptInTargetLanguage(text: string, languages: readonly string[]): boolean {
  return languages.some((language) => isTextInLanguage(text, language));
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
