import { isRecord } from "../values";

/**
 * Typographic characters that resume fonts or applicant-tracking systems handle badly, and their plain forms.
 * Applied one after the other.
 */
const RESUME_TEXT_REPLACEMENTS: readonly [characters: RegExp, plain: string][] = [
  // XML has no way to write these two: a DOCX with one does not open.
  [/[\uFFFE\uFFFF]/g, ""],
  [/[\u201C-\u201F]/g, '"'],
  [/[\u2018-\u201B\u00B4]/g, "'"],
  [/[\u2010-\u2015\u2212\uFE58\uFE63\uFF0D]/g, "-"],
  [/\u2026/g, "..."],
  // The dot in "3·10⁸" and in the Catalan "col·laborar" is no bullet.
  [/[\u2022\u25E6\u25AA\u25B8\u25B9]|\u00B7(?!(?<=\d.)\d|(?<=l.)l)/gi, "-"],
  [/\u2192/g, "->"],
  [/\u2190/g, "<-"],
  [/[\u00A0\u2007\u202F]/g, " "],
  [/\u00AD|\u200B|\u200D|\u2060|\uFEFF/g, ""],
  // Persian words are written with it.
  [/(?<![\u0620-\u06FF])\u200C|\u200C(?![\u0620-\u06FF])/g, ""],
  [/&mdash;|&#8212;|&#x2014;/gi, "-"],
  // Word processors and PDFs end lines in many ways.
  [/\r\n?|[\v\f\u0085\u2028\u2029]/g, "\n"],
  // The look-behind lets a match begin only where a run of blanks begins, so long runs cost linear time.
  [/(?<![ \t])[ \t]+(?=\n)/g, ""],
  [/\n{3,}/g, "\n\n"],
];

/** All but raised and lowered signs and fractions, which say something else when written plainly: "10⁶", "3½", "™". */
const PLAINLY_WRITTEN =
  /[^\u00AA\u00B2-\u00B4\u00B9\u00BA\u00BC-\u00BE\u2070-\u209C\u2120\u2122\u2150-\u215F\u2189]+/g;

/** Plain characters, LF line ends and at most one empty line in a row; not trimmed. */
export function normalizeResumeText(value: unknown): string {
  if (typeof value !== "string") return "";
  return RESUME_TEXT_REPLACEMENTS.reduce(
    (text, [characters, plain]) => text.replace(characters, plain),
    value.replace(PLAINLY_WRITTEN, (text) => text.normalize("NFKC")),
  );
}

/** A copy of the same shape in which every text is normalised. */
export function normalizeResumeTextDeep<T>(value: T): T;
export function normalizeResumeTextDeep(value: unknown): unknown {
  if (typeof value === "string") return normalizeResumeText(value);
  if (Array.isArray(value)) return value.map((item) => normalizeResumeTextDeep(item));
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, normalizeResumeTextDeep(item)]));
}

export function cleanResumeText(value: unknown): string {
  return normalizeResumeText(value).trim();
}

export function cleanResumeTextList(value: unknown): string[] {
  return Array.isArray(value) ? value.map(cleanResumeText).filter(Boolean) : [];
}

/** No blank lines at either end, and a single empty one where there was a run of them. */
export function collapseBlankLines(lines: readonly unknown[]): string[] {
  const kept: string[] = [];
  for (const line of lines) {
    if (typeof line === "string" && line.trim()) kept.push(line);
    else if (kept.length > 0 && kept.at(-1) !== "") kept.push("");
  }
  if (kept.at(-1) === "") kept.pop();
  return kept;
}
