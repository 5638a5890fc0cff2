/*
 * Splits a resume document into the parts of a cover letter, independent of the file format: a
 * title, header lines and body paragraphs. The layout decides which header parts are filled, and
 * empty ones are filtered out before they are returned. A second step, letterLines, breaks the
 * body into single lines and marks greeting and closing, so that the renderers can set them apart.
 */
import { cleanResumeText, cleanResumeTextList } from "#lib/resume/text";
import { dropPortfolioDuplicates, type ResumeDocument } from "../document";
import { contactHref, joinTexts } from "../documentLines";
import { type CoverLetterContactField, type CoverLetterLayout, DEFAULT_COVER_LETTER_LAYOUT } from "./layouts";

export interface CoverLetterHeaderLine {
  role: "name" | "headline" | "contact";
  text: string;
}

export interface CoverLetterParts {
  documentTitle: string | null;
  headerLines: CoverLetterHeaderLine[];
  bodyParagraphs: string[];
}

/**
 * This order is the order of the contact lines, whatever order a layout lists its fields in.
 */
const namedFields = ["address", "phone", "email", "linkedin", "github", "portfolio"] as const;

export function buildCoverLetterContactLines(
  document: ResumeDocument,
  { contactFields }: CoverLetterLayout,
): string[] {
  const { contact } = dropPortfolioDuplicates(document);
  const isShown = (field: CoverLetterContactField) =>
    contactFields.length === 0 || contactFields.includes(field);
  const named = namedFields.filter(isShown).map((field) => contact[field].trim());
  // A link is left out when its address, completed by contactHref, already stands among the named
  // fields that are shown. A field hidden by the layout does not suppress its link.
  const links = (isShown("links") ? contact.links : [])
    .filter(({ url }) => url && !named.includes(contactHref(url.trim(), "url")))
    .map(({ label, url }) => joinTexts([label, url], ": ").trim());
  // The Set keeps the first of equal lines and their order; the filter drops fields that were
  // blank.
  return [...new Set([...named, ...links])].filter(Boolean);
}

export function buildCoverLetterParts(
  document: ResumeDocument,
  layout: CoverLetterLayout = DEFAULT_COVER_LETTER_LAYOUT,
): CoverLetterParts {
  const bodyParagraphs = cleanResumeTextList(document.coverLetter?.paragraphs);
  if (layout.bodyOnly) return { documentTitle: null, headerLines: [], bodyParagraphs };
  const contactLines = layout.contactStyle === "none" ? [] : buildCoverLetterContactLines(document, layout);
  // Joining an empty list gives one empty text, which the filter on the header lines removes
  // again.
  const contact = layout.contactStyle === "inline" ? [contactLines.join(" | ")] : contactLines;
  const headerLines: CoverLetterHeaderLine[] = [
    { role: "name", text: layout.showName ? cleanResumeText(document.name) : "" },
    { role: "headline", text: layout.showHeadline ? cleanResumeText(document.headline) : "" },
    ...contact.map((text): CoverLetterHeaderLine => ({ role: "contact", text })),
  ];
  return {
    documentTitle: (layout.showDocumentTitle && layout.documentTitle.trim()) || null,
    headerLines: headerLines.filter(({ text }) => text),
    bodyParagraphs,
  };
}

/** Trimmed lines; a run of blank ones becomes one, and none stands at the start. */
export function splitLetterLines(text: string): string[] {
  // Splits at Windows, old Mac and Unix line ends. A blank line stays only if the line before it
  // has text: "a", "", "", "b" becomes "a", "", "b". A single blank at the end is kept.
  return text
    .split(/\r\n?|\n/)
    .map((line) => line.trim())
    .filter((line, index, lines) => line || lines[index - 1]);
}

export interface LetterLine {
  text: string;
  isGreeting: boolean;
  isClosing: boolean;
}

const ENGLISH_GREETING = /^(dear\b|to\s+the\s+hiring\s+manager\b)/i;
/**
 * The comma is required, so a sentence such as "Thank you for your time" is not taken for a
 * closing.
 */
const ENGLISH_CLOSING = /^(sincerely|best regards|regards|thank you),/i;
const LONGEST_GREETING = 80;
const LONGEST_CLOSING = 50;
/** The closing, and the name with a line below it. */
const LAST_LINES = 3;

/**
 * The paragraphs with an empty line between them, line by line. In other languages than English, greeting and closing are
 * known by where they stand and how short they are.
 */
export function letterLines({ bodyParagraphs }: CoverLetterParts): LetterLine[] {
  const lines = bodyParagraphs.length > 0 ? splitLetterLines(bodyParagraphs.join("\n\n")) : [];
  const [greeting, ...others] = lines.filter(Boolean);
  // A full stop or question mark at the end speaks for a sentence, however short it is.
  const isShort = (line: string) => line.length <= LONGEST_CLOSING && !/[.?!。؟]$/.test(line);
  const closing = others.slice(-LAST_LINES, -1).find(isShort);
  return lines.map((text, index) => ({
    text,
    isGreeting:
      ENGLISH_GREETING.test(text) ||
      (index === 0 && text === greeting && text.length <= LONGEST_GREETING && /[,:!،，：！]$/.test(text)),
    isClosing: ENGLISH_CLOSING.test(text) || (text !== "" && text === closing),
  }));
}
