/*
 * Turns a ResumeDocument into short plain texts and rows, so that layouts share one wording and
 * order. The contact functions first drop what the Portfolio section repeats, and
 * buildExtraSectionRows cleans its sections again, so a document may come straight from
 * readResumeDocument. joinTexts skips empty parts and so keeps separators from standing alone.
 * closingSections puts education, certifications and the extra sections into one list and leaves
 * out those without entries.
 */
import type { ExtraSectionKey, ResumeLink } from "#lib/records/resume";
import { cleanResumeText } from "#lib/resume/text";
import {
  dropPortfolioDuplicates,
  normalizeExtraSections,
  type ResumeDocument,
  type ResumeRole,
  urlKey,
} from "./document";

/** One contact entry as shown, with its link target when it has one. */
export interface ContactItem {
  text: string;
  href?: string;
}

export interface ExtraSectionRow {
  title: string;
  meta: string;
  detail: string;
}

export interface ExtraSectionBlock {
  title: string;
  rows: ExtraSectionRow[];
}

/** The texts that are not empty, joined. */
export function joinTexts(texts: readonly string[], separator: string): string {
  return texts.filter(Boolean).join(separator);
}

/** Signs before the address, such as an envelope, are not part of it. */
export function contactHref(text: string, kind: "email" | "url"): string {
  const address = text.replace(/^(?:\p{So}|\ufe0f|\s)+/u, "");
  if (!address) return "";
  if (kind === "email") return `mailto:${address}`;
  return /^https?:\/\//i.test(address) ? address : `https://${address}`;
}

/** The address in the plain letters that documents store, or undefined when no program could open it. */
export function linkTarget(href: string): string | undefined {
  // canParse comes first because the URL constructor throws on a malformed address. Parsing writes
  // "ü" in a path as "%C3%BC" but leaves spaces within a mailto address, hence the replacement.
  return URL.canParse(href) ? new URL(href).href.replaceAll(" ", "%20") : undefined;
}

export function linkText({ label, url }: ResumeLink): string {
  return joinTexts([cleanResumeText(label), cleanResumeText(url)], ": ");
}

/** Each entry once, clean, and without those that are empty. */
export function distinctContactItems<Item extends ContactItem>(items: readonly Item[]): Item[] {
  const seen = new Set<string>();
  return items
    .map((item) => ({ ...item, text: cleanResumeText(item.text) }))
    .filter(({ text }) => {
      // Falls back to the lower-case text when there is no link key. The first of two equal
      // entries stays, with its href.
      const key = urlKey(text) || text.toLowerCase();
      if (!text || seen.has(key)) return false;
      seen.add(key);
      return true;
    });
}

/**
 * The order here is the order of the result. Empty fields may pass through with an empty href,
 * since distinctContactItems drops each item without text.
 */
export function buildContactItems(document: ResumeDocument): ContactItem[] {
  const { contact } = dropPortfolioDuplicates(document);
  const site = (text: string): ContactItem => ({ text, href: contactHref(text, "url") });
  return distinctContactItems([
    { text: contact.address },
    { text: contact.phone },
    { text: contact.email, href: contactHref(contact.email, "email") },
    ...[contact.linkedin, contact.github, contact.portfolio].map(site),
    ...contact.links
      .filter(({ url }) => url)
      .map((link) => ({ text: linkText(link), href: contactHref(link.url, "url") })),
  ]);
}

/** The contact entries as plain texts, for headers that show them in one line. */
export function contactTexts(document: ResumeDocument): string[] {
  const { address, phone, email, linkedin, github, portfolio, links } =
    dropPortfolioDuplicates(document).contact;
  return [
    ...[address, phone, email, linkedin, github, portfolio].map(cleanResumeText),
    ...links.filter(({ url }) => cleanResumeText(url)).map(linkText),
  ].filter(Boolean);
}

/**
 * Ties each row function to the entry type of its own section, so a new key in ExtraSectionKey
 * does not compile until it has a title and a row here.
 */
type ExtraSections = {
  [Key in ExtraSectionKey]: {
    title: string;
    row: (entry: ResumeDocument[Key][number]) => [title: string, meta: string, detail: string];
  };
};

/**
 * The order of the keys is the order in which buildExtraSectionRows returns the sections.
 */
const extraSections: ExtraSections = {
  publications: {
    title: "Publications",
    row: (entry) => [entry.title, joinTexts([entry.venue, entry.date], " · "), entry.detail],
  },
  research: {
    title: "Research",
    row: (entry) => [entry.title, joinTexts([entry.organization, entry.dateRange], " · "), entry.detail],
  },
  sideProjects: {
    title: "Side projects",
    row: (entry) => [entry.name, joinTexts([entry.role, entry.url, entry.dateRange], " · "), entry.detail],
  },
  portfolio: { title: "Portfolio", row: (entry) => [entry.label, entry.url, entry.detail] },
  volunteer: {
    title: "Volunteer",
    // Start 2019, end 2021 and location Oslo give "2019 - 2021 · Oslo"; without an end it is "2019
    // · Oslo".
    row: (entry) => [
      joinTexts([entry.organization, entry.role], " · "),
      joinTexts([joinTexts([entry.start, entry.end], " - "), entry.location], " · "),
      entry.detail,
    ],
  },
};

function extraSectionBlock<Key extends ExtraSectionKey>(
  key: Key,
  entries: ResumeDocument[Key],
): ExtraSectionBlock {
  const { title, row } = extraSections[key];
  // Trimming before the filter drops rows of mere spaces. Mapping turns the tuple into a plain
  // string array, so the defaults keep each part a string for the types.
  const rows = (entries as ResumeDocument[Key][number][])
    .map((entry) => row(entry).map((text) => text.trim()))
    .filter((texts) => texts.some(Boolean))
    .map(([rowTitle = "", meta = "", detail = ""]) => ({ title: rowTitle, meta, detail }));
  return { title, rows };
}

/** One block for each extra section that has something to say. */
export function buildExtraSectionRows(document: ResumeDocument): ExtraSectionBlock[] {
  const clean = normalizeExtraSections(document);
  return (Object.keys(extraSections) as ExtraSectionKey[])
    .map((key) => extraSectionBlock(key, clean[key]))
    .filter(({ rows }) => rows.length > 0);
}

export function summaryText(document: ResumeDocument): string {
  return document.summary.join(" ").trim();
}

/**
 * One line for each group, even an empty one, which gives "Skills"; a group without items shows
 * its category alone.
 */
export function skillLines(document: ResumeDocument): string[] {
  return document.skills.map(({ category, items }) =>
    joinTexts([category || "Skills", items.join(", ")], ": "),
  );
}

export function educationLines(document: ResumeDocument): string[] {
  return document.education
    .map(({ degree, institution, start, end, location }) => {
      // Gives "BSc, City College | 2015 - 2019, Oslo"; an entry with dates alone gives just "2015
      // - 2019".
      const dates = joinTexts([start, end], " - ");
      return joinTexts([joinTexts([degree, institution], ", "), joinTexts([dates, location], ", ")], " | ");
    })
    .filter(Boolean);
}

export function certificationLines(document: ResumeDocument): string[] {
  return document.certifications.map(({ name, detail }) => joinTexts([name, detail], " - ")).filter(Boolean);
}

export function experienceMetaLine(entry: ResumeRole): string {
  return joinTexts([entry.companyName, entry.location, entry.workMode], " | ");
}

export interface LineSection {
  title: string;
  /** The lines of an entry stay together on one page. */
  entries: string[][];
}

/**
 * Makes each line an entry of its own, so a page may end between any two: ["a", "b"] becomes
 * [["a"], ["b"]].
 */
export const eachAlone = (lines: readonly string[]) => lines.map((line) => [line]);

/** The sections that close a resume, as plain lines; those with nothing to say are left out. */
export function closingSections(document: ResumeDocument): LineSection[] {
  return [
    { title: "Education", entries: eachAlone(educationLines(document)) },
    { title: "Certifications", entries: eachAlone(certificationLines(document)) },
    ...buildExtraSectionRows(document).map(({ title: section, rows }) => ({
      title: section,
      entries: rows.map(({ title, meta, detail }) =>
        [joinTexts([title, meta], " · "), detail].filter(Boolean),
      ),
    })),
  ].filter(({ entries }) => entries.length > 0);
}
