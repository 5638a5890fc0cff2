/*
 * Decides for each export preset what a cover letter shows above its body: banner, name, headline
 * and contact details. Two base layouts, inline and stacked, are spread into the entries of a
 * table, which then override single settings. Lookup by id falls back to the default layout, and a
 * layout can also be put into words for the picker.
 */
import type { ExportPresetId } from "#lib/records/renderConfig";
import { ownEntry } from "#lib/values";

export type CoverLetterContactField =
  "address" | "phone" | "email" | "linkedin" | "github" | "portfolio" | "links";

/** What stands above the body of a letter. */
export interface CoverLetterLayout {
  /**
   * Printed only if showDocumentTitle is set and the text is not blank.
   */
  documentTitle: string;
  showDocumentTitle: boolean;
  showName: boolean;
  showHeadline: boolean;
  /**
   * Wins over the other settings: the builder of the parts returns the body alone before it reads
   * them.
   */
  bodyOnly: boolean;
  contactStyle: "inline" | "stacked" | "none";
  /** An empty list means all. */
  contactFields: readonly CoverLetterContactField[];
}

/**
 * The base for the other layouts. Since they spread it, a change here reaches each entry that does
 * not override the setting.
 */
const inline: CoverLetterLayout = {
  documentTitle: "Cover Letter",
  showDocumentTitle: true,
  showName: true,
  showHeadline: true,
  bodyOnly: false,
  contactStyle: "inline",
  contactFields: [],
};
const stacked: CoverLetterLayout = { ...inline, contactStyle: "stacked" };

/**
 * The Record type makes the compiler ask for an entry when a preset id is added. The order inside
 * contactFields has no effect on the letter: aurora names email first, yet the phone is printed
 * before it.
 */
const layouts: Record<ExportPresetId, CoverLetterLayout> = {
  default: inline,
  academic: inline,
  systemSans: { ...stacked, showDocumentTitle: false },
  modernClean: {
    ...stacked,
    showDocumentTitle: false,
    showHeadline: false,
    contactFields: ["address", "phone", "email", "linkedin", "github"],
  },
  classicSerif: stacked,
  palatino: stacked,
  garamond: stacked,
  cambria: stacked,
  franklin: stacked,
  bookAntiqua: stacked,
  beacon: {
    ...inline,
    showDocumentTitle: false,
    showName: false,
    showHeadline: false,
    bodyOnly: true,
    contactStyle: "none",
  },
  aurora: {
    ...inline,
    documentTitle: "Application",
    showHeadline: false,
    contactFields: ["email", "phone", "linkedin"],
  },
  summit: {
    ...stacked,
    documentTitle: "Letter of Interest",
    contactFields: ["phone", "email", "linkedin", "github"],
  },
  ledger: {
    ...stacked,
    contactFields: ["address", "phone", "email", "linkedin", "github", "portfolio", "links"],
  },
  harbor: {
    ...stacked,
    showDocumentTitle: false,
    contactFields: ["phone", "email", "linkedin", "portfolio"],
  },
};

export const DEFAULT_COVER_LETTER_LAYOUT = layouts.default;

export function coverLetterLayoutFor(id: string): CoverLetterLayout {
  // An unknown id is no error here, so a stored preset that no longer exists still gives a letter.
  return ownEntry(layouts, id) ?? DEFAULT_COVER_LETTER_LAYOUT;
}

/** One sentence for the layout picker. */
export function describeCoverLetterLayout(layout: CoverLetterLayout): string {
  if (layout.bodyOnly) return "Cover letter: letter body only (no name, role, or contact block).";
  // A blank title counts as no banner, just as it does in the letter.
  const title = layout.showDocumentTitle ? layout.documentTitle.trim() : "";
  const contact = { inline: "contact on one line", stacked: "contact stacked", none: "" };
  // Settings that are off leave false or an empty string, which the filter removes. Aurora gives:
  // Cover letter: banner “Application”; name; contact on one line; fields: email, phone, linkedin.
  const shown = [
    title && `banner “${title}”`,
    layout.showName && "name",
    layout.showHeadline && "target role",
    contact[layout.contactStyle],
    layout.contactFields.length > 0 && `fields: ${layout.contactFields.join(", ")}`,
  ].filter(Boolean);
  return shown.length > 0 ? `Cover letter: ${shown.join("; ")}.` : "Cover letter: body only.";
}
