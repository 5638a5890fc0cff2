/*
 * Turns stored resume JSON, whose shape is not certain, into a ResumeDocument that layouts can
 * print without checking for absent lists. readResumeDocument sends each part through the record,
 * list and text helpers, and normalizeResumeDocument then takes out contact entries that the
 * Portfolio section repeats. prepareResumeForExport runs such a reader on a result, takes the
 * cover letter off and throws when nothing is left to print. The functions share no state and
 * build new objects instead of changing the document they are given.
 */
import type { ApplicationResult } from "#lib/records/applications";
import {
  ENTRY_FIELDS,
  EXTRA_SECTION_KEYS,
  type ExtraSectionKey,
  type ResumeCertification,
  type ResumeContent,
  type ResumeEducation,
  type ResumeExperience,
  type ResumeLink,
  type ResumePortfolioItem,
  type ResumePublication,
  type ResumeResearch,
  type ResumeSideProject,
  type ResumeSkillGroup,
  type ResumeVolunteerRole,
} from "#lib/records/resume";
import { cleanResumeText, cleanResumeTextList } from "#lib/resume/text";
import { asList, asRecord, isRecord } from "#lib/values";
import { normalizeLinkForCompare } from "#lib/webAddress";

export interface ResumeDocumentContact {
  phone: string;
  email: string;
  linkedin: string;
  github: string;
  portfolio: string;
  address: string;
  links: ResumeLink[];
}

export type ResumeRole = Required<ResumeExperience>;

/** What every layout prints: a resume whose texts are clean and whose lists are never absent. */
export interface ResumeDocument {
  name: string;
  headline: string;
  contact: ResumeDocumentContact;
  summary: string[];
  experience: ResumeRole[];
  skills: Required<ResumeSkillGroup>[];
  education: Required<ResumeEducation>[];
  certifications: Required<ResumeCertification>[];
  publications: Required<ResumePublication>[];
  research: Required<ResumeResearch>[];
  sideProjects: Required<ResumeSideProject>[];
  portfolio: Required<ResumePortfolioItem>[];
  volunteer: Required<ResumeVolunteerRole>[];
  coverLetter?: { paragraphs: string[] };
}

/**
 * Only the fields named here reach a document, so a new text field must be added to its kind.
 * Lists such as bullets and items are read in readResumeDocument instead.
 */
const entryFields = {
  experience: ["roleTitle", "companyName", "location", "workMode", "dateRange"],
  skills: ["category"],
  ...ENTRY_FIELDS,
} as const;

type EntryKind = keyof typeof entryFields;
type EntryTexts<Kind extends EntryKind> = Record<(typeof entryFields)[Kind][number], string>;

function readEntry<Kind extends EntryKind>(kind: Kind, value: unknown): EntryTexts<Kind> {
  const stored = asRecord(value);
  const texts = entryFields[kind].map((field) => [field, cleanResumeText(stored[field])]);
  return Object.fromEntries(texts) as EntryTexts<Kind>;
}

function readEntries<Kind extends EntryKind>(kind: Kind, value: unknown): EntryTexts<Kind>[] {
  return asList(value).map((entry) => readEntry(kind, entry));
}

/** The word and a colon at the start of a field go: people paste "Email: me@example.com". */
export function stripFieldLabel(value: unknown, word: string): string {
  // The word goes into the pattern as it stands, so it must hold no regex signs. With the word
  // github, "GitHub : me" becomes "me", while "GitHub me" stays, as the colon is required.
  return cleanResumeText(value).replace(new RegExp(`^${word}\\s*:\\s*`, "i"), "");
}

export function urlKey(value: unknown): string {
  return normalizeLinkForCompare(cleanResumeText(value));
}

export type LinkKind = "linkedin" | "github" | "portfolio";

const linkLabelWords: Record<LinkKind, string[]> = {
  linkedin: ["linkedin"],
  github: ["github"],
  portfolio: ["portfolio", "website", "site"],
};

export function labelMentions(label: string, kind: LinkKind): boolean {
  const lowerCase = label.toLowerCase();
  return linkLabelWords[kind].some((word) => lowerCase.includes(word));
}

const linkDomains: Partial<Record<LinkKind, string>> = { linkedin: "linkedin.com", github: "github.com" };

/**
 * With a filled field, a link goes if it has the same address, lies on the field's domain or names
 * the field in its label, so a second GitHub address is dropped too. An empty field drops no link,
 * as the link may be the only place that holds the address.
 */
function repeatsField(link: ResumeLink, kind: LinkKind, fieldText: string): boolean {
  if (!fieldText) return false;
  const key = urlKey(link.url);
  const domain = linkDomains[kind];
  return (
    key === urlKey(fieldText) ||
    (domain !== undefined && key.includes(domain)) ||
    labelMentions(link.label, kind)
  );
}

type NamedContact = Omit<ResumeDocumentContact, "links">;

/**
 * The first link with a given key wins and the order is kept. A link without a key is dropped, and
 * one that repeats a named field never enters seen.
 */
function distinctLinks(links: ResumeLink[], contact: NamedContact): ResumeLink[] {
  const seen = new Set<string>();
  return links.filter((link) => {
    const key = urlKey(link.url);
    const repeated = (["linkedin", "github", "portfolio"] as const).some((kind) =>
      repeatsField(link, kind, contact[kind]),
    );
    if (!key || seen.has(key) || repeated) return false;
    seen.add(key);
    return true;
  });
}

function readContact(value: unknown): ResumeDocumentContact {
  const stored = asRecord(value);
  // The name is both the stored key and the label to strip, so the two must be the same word. The
  // postal address skips this step.
  const field = (name: string) => stripFieldLabel(stored[name], name);
  const named: NamedContact = {
    phone: field("phone"),
    email: field("email"),
    linkedin: field("linkedin"),
    github: field("github"),
    portfolio: field("portfolio"),
    address: cleanResumeText(stored.address),
  };
  const links = asList(stored.links)
    .map(asRecord)
    .map(({ label, url }) => ({ label: cleanResumeText(label), url: cleanResumeText(url) }));
  return { ...named, links: distinctLinks(links, named) };
}

/**
 * Fits only entries made of texts: an array is truthy even when empty, so an entry with bullets
 * would always pass.
 */
function hasText(entry: object): boolean {
  return Object.values(entry).some(Boolean);
}

type ExtraSections = Pick<ResumeDocument, ExtraSectionKey>;

/**
 * Takes stored JSON and finished documents alike. Items that are no records go before readEntries,
 * entries without text after it, once cleaning has shown them to be empty.
 */
function readExtraSections(stored: Record<string, unknown>): ExtraSections {
  const sections = EXTRA_SECTION_KEYS.map((key) => [
    key,
    readEntries(key, asList(stored[key]).filter(isRecord)).filter(hasText),
  ]);
  return Object.fromEntries(sections);
}

/** The extra sections with clean texts and without entries that hold none. */
export function normalizeExtraSections(document: ResumeDocument): ResumeDocument {
  return { ...document, ...readExtraSections({ ...document }) };
}

/** Contact entries go that repeat the address of an entry in the Portfolio section. */
export function dropPortfolioDuplicates(document: ResumeDocument): ResumeDocument {
  const shown = new Set(document.portfolio.map(({ url }) => urlKey(url)).filter(Boolean));
  if (shown.size === 0) return document;
  // Only the portfolio field and the links are compared; linkedin and github stay even if the
  // section lists the same address. The field becomes an empty string so that the contact keeps
  // its shape.
  const { contact } = document;
  return {
    ...document,
    contact: {
      ...contact,
      portfolio: shown.has(urlKey(contact.portfolio)) ? "" : contact.portfolio,
      links: contact.links.filter(({ url }) => url && !shown.has(urlKey(url))),
    },
  };
}

/** The document with all contact entries, those included that the Portfolio section repeats. */
export function readResumeDocument(content: ResumeContent | null | undefined): ResumeDocument {
  const stored = asRecord(content);
  // Bullets and items are added beside readEntry, which reads texts only. Spreading false adds
  // nothing, so without a stored letter the coverLetter key is absent.
  return {
    name: cleanResumeText(stored.name),
    headline: cleanResumeText(stored.headline),
    contact: readContact(stored.contact),
    summary: cleanResumeTextList(stored.summary),
    experience: asList(stored.experience).map((entry) => ({
      ...readEntry("experience", entry),
      bullets: cleanResumeTextList(asRecord(entry).bullets),
    })),
    skills: asList(stored.skills).map((entry) => ({
      ...readEntry("skills", entry),
      items: cleanResumeTextList(asRecord(entry).items),
    })),
    education: readEntries("education", stored.education),
    certifications: readEntries("certifications", stored.certifications),
    ...readExtraSections(stored),
    ...(isRecord(stored.coverLetter) && {
      coverLetter: { paragraphs: cleanResumeTextList(stored.coverLetter.paragraphs) },
    }),
  };
}

export function normalizeResumeDocument(content: ResumeContent | null | undefined): ResumeDocument {
  return dropPortfolioDuplicates(readResumeDocument(content));
}

/** A cover letter alone is no resume. */
export function hasResumeContent(document: ResumeDocument): boolean {
  // Each remaining part must be a string or a list, because the test is its length; contact is
  // taken apart for that reason. Blank extra entries are removed first and do not count, while a
  // lone phone number is enough.
  const { coverLetter, contact, ...sections } = normalizeExtraSections(document);
  return [...Object.values(contact), ...Object.values(sections)].some((part) => part.length > 0);
}

/**
 * The document that `read` makes of a result, or an error that says why there is nothing to export. The cover letter is a
 * document of its own: a resume needs no fonts for its letters.
 */
export function prepareResumeForExport(
  result: ApplicationResult,
  read: (content: ResumeContent) => ResumeDocument = normalizeResumeDocument,
): ResumeDocument {
  if (!isRecord(result.resumeJson)) {
    throw new Error("This resume was generated with an older format. Please regenerate to export.");
  }
  const { coverLetter, ...document } = read(result.resumeJson);
  if (!hasResumeContent(document)) {
    throw new Error("Resume details are still hydrating. Please wait a moment and try export again.");
  }
  return document;
}
