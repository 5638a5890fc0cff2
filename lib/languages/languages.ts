import { de } from "./de";
import { en } from "./en";
import { es } from "./es";
import { fr } from "./fr";
import { it } from "./it";
import type { Language } from "./language";
import { pt } from "./pt";

/** Those in which the built-in writer has sentences of its own. */
export const LANGUAGES = { en, es, fr, de, pt, it } satisfies Record<string, Language>;
export type LanguageCode = keyof typeof LANGUAGES;

export const allLanguages: readonly Language[] = Object.values(LANGUAGES);
export const isLanguageCode = (code: string): code is LanguageCode => Object.hasOwn(LANGUAGES, code);

export const wordsOf = (list: string) => list.split(",").map((word) => word.trim());

/** One pattern for what all of them say. */
export const inAnyLanguage = (read: (language: Language) => string | undefined, flags = "iu") =>
  new RegExp(
    `(?<!\\p{L})(?:${allLanguages.flatMap((language) => read(language) ?? []).join("|")})(?!\\p{L})`,
    flags,
  );
