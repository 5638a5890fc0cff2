/*
 * Turns untrusted profile data into complete profiles, and creates, edits and compares them.
 * Reading starts from a value of unknown shape: each part is narrowed to text, record or list, and
 * what does not fit becomes blank or is dropped, so callers need not check shapes again. A single
 * table of field names drives both the reading of stored entries and the making of blank ones.
 * Nothing is shared or changed in place; edits return a new profile. Ids come from a function that
 * callers may replace.
 */
import { createId } from "../ids";
import { normalizeTechStack } from "../jobs/posting/catalogue";
import type {
  ProfileCertification,
  ProfileContact,
  ProfileEducation,
  ProfileExperience,
  ProfileLink,
  ProfilePortfolioItem,
  ProfilePublication,
  ProfileResearch,
  ProfileSideProject,
  ProfileVolunteerRole,
  ResumeProfile,
} from "../records/profiles";
import { ENTRY_FIELDS, EXTRA_SECTION_KEYS } from "../records/resume";
import { normalizePresetList } from "../resume/presets";
import { asList, asRecord, asText, isRecord, isSame, trimmedText } from "../values";
import { normalizeLinkForCompare } from "../webAddress";
import { PROFILE_COLOR_SWATCHES, profileColorFor } from "./colors";
import { normalizeProfileAccessKind, normalizeSharePermissions } from "./shares";

type NewId = () => string;

// Entries of the profile's lists

interface ProfileEntries {
  experience: ProfileExperience;
  education: ProfileEducation;
  certifications: ProfileCertification;
  publications: ProfilePublication;
  research: ProfileResearch;
  sideProjects: ProfileSideProject;
  portfolio: ProfilePortfolioItem;
  volunteer: ProfileVolunteerRole;
}
/**
 * The field table below must have a key for each of these lists, so a list added to the interface
 * does not compile until its fields are known.
 */
export type EntryList = keyof ProfileEntries;

/** The texts of each kind of entry, in the order in which they are written. */
const entryFields: { [List in EntryList]: readonly Exclude<keyof ProfileEntries[List], "id">[] } = {
  experience: ["company", "role", "location", "start", "end", "products"],
  ...ENTRY_FIELDS,
};

/**
 * Builds an entry from the listed fields alone: a missing or non-text value becomes "", other
 * stored keys are left behind, and a blank id is replaced by a new one.
 */
function readEntry<List extends EntryList>(
  list: List,
  stored: Record<string, unknown>,
  newId: NewId,
): ProfileEntries[List] {
  const texts = entryFields[list].map((field) => [field, asText(stored[String(field)])]);
  // Object.fromEntries gives an untyped result here, so the compiler does not check that the
  // fields match the entry type; the table's own type has to guarantee it.
  return { id: trimmedText(stored.id) || newId(), ...Object.fromEntries(texts) };
}

/**
 * Reading an empty record yields a fresh id and blank texts, so a new entry has the same shape as
 * a stored one.
 */
export function createProfileEntry<List extends EntryList>(list: List): ProfileEntries[List] {
  return readEntry(list, {}, createId);
}

function normalizeProfileEntries<Section extends EntryList>(
  section: Section,
  value: unknown,
  newId: NewId,
): ProfileEntries[Section][] {
  return asList(value)
    .filter(isRecord)
    .map((entry) => readEntry(section, entry, newId));
}

export function firstCompanyExperience(
  profile: Pick<ResumeProfile, "experience">,
): ProfileExperience | undefined {
  const entries = profile.experience ?? [];
  // A company of spaces counts as none. If no entry names a company the first entry is used, and
  // an empty list gives undefined.
  return entries.find(({ company }) => trimmedText(company)) ?? entries[0];
}

// Contact

export function emptyProfileContact(): ProfileContact {
  // Builds a new object for each call, so that two profiles never share one list of links.
  return { phone: "", email: "", address: "", linkedin: "", github: "", otherLinks: [] };
}

/** Whether the link says again what the LinkedIn or GitHub field says. */
function repeatsField({ url }: ProfileLink, { linkedin, github }: ProfileContact): boolean {
  const address = normalizeLinkForCompare(url);
  // A blank link is never a repetition; without this check it would match an empty LinkedIn or
  // GitHub field and be dropped.
  return address !== "" && [linkedin, github].map(normalizeLinkForCompare).includes(address);
}

export function normalizeProfileContact(value: unknown): ProfileContact {
  const stored = asRecord(value);
  // The fields are read before the links because each link is compared with the finished LinkedIn
  // and GitHub texts.
  const contact: ProfileContact = {
    phone: asText(stored.phone),
    email: asText(stored.email),
    address: asText(stored.address),
    linkedin: asText(stored.linkedin),
    github: asText(stored.github),
    otherLinks: [],
  };
  const links = asList(stored.otherLinks)
    .filter(isRecord)
    .map(({ label, url }) => ({ label: asText(label), url: asText(url) }));
  return { ...contact, otherLinks: links.filter((link) => !repeatsField(link, contact)) };
}

// The profile

function createProfile(id: string, name: string, color: string): ResumeProfile {
  return {
    id,
    name,
    fullName: "",
    nationalityCode: "",
    color,
    contact: emptyProfileContact(),
    education: [],
    certifications: [],
    experience: [],
    presetResumes: [],
    techStackFocus: [],
  };
}

/** The profile that an empty workspace starts with. */
export function createDefaultProfile(newId: NewId = createId): ResumeProfile {
  // Gives each extra section its own empty list. Profiles made later by createNewProfile start
  // without these keys.
  const extraSections = Object.fromEntries(EXTRA_SECTION_KEYS.map((section) => [section, []]));
  return { ...createProfile(newId(), "Default", PROFILE_COLOR_SWATCHES[0]), ...extraSections };
}

export function createNewProfile(newId: NewId = createId): ResumeProfile {
  // The id has to exist first, since the colour is derived from id and name together.
  const id = newId();
  const name = "New profile";
  return createProfile(id, name, profileColorFor(id, name));
}

/** Reads a profile from the server or from storage. `now` dates presets that were stored without a time. */
export function normalizeProfile(value: unknown, now: number, newId: NewId = createId): ResumeProfile {
  // Anything that is not a record, null and arrays included, becomes the default profile with a
  // new id.
  if (!isRecord(value)) return createDefaultProfile(newId);
  // An empty string is kept as the id; only a value that is not a string gets a new one.
  const id = typeof value.id === "string" ? value.id : newId();
  const name = asText(value.name, "Profile");
  const profileAccess = normalizeProfileAccessKind(value.profileAccess);
  const sharePermissions = normalizeSharePermissions(value.sharePermissions);
  // Reduces entries to their known texts. The reader after it spreads the stored entry first and
  // the cleaned texts over it, so { role: {}, years: 4 } keeps years but ends with role "".
  const entries = <Section extends EntryList>(section: Section) =>
    normalizeProfileEntries(section, value[section], newId);
  // Their entries may hold more than texts, such as the domain of a chosen company.
  const openEntries = <List extends EntryList>(list: List) =>
    asList(value[list])
      .filter(isRecord)
      .map((entry) => ({ ...entry, ...readEntry(list, entry, newId) }));
  // Only the keys named here survive, so an outdated one such as targetRole vanishes on reading.
  // Access and permissions are left out entirely when they cannot be read, rather than set to
  // undefined. A stored colour that is not blank is taken as it stands, "red" included.
  return {
    id,
    ...(profileAccess && { profileAccess }),
    ...(sharePermissions && { sharePermissions }),
    name,
    fullName: asText(value.fullName),
    bio: asText(value.bio),
    nationalityCode: asText(value.nationalityCode).toUpperCase(),
    color: trimmedText(value.color) ? asText(value.color) : profileColorFor(id, name),
    contact: normalizeProfileContact(value.contact),
    education: openEntries("education"),
    certifications: openEntries("certifications"),
    experience: openEntries("experience"),
    publications: entries("publications"),
    research: entries("research"),
    sideProjects: entries("sideProjects"),
    portfolio: entries("portfolio"),
    volunteer: entries("volunteer"),
    presetResumes: normalizePresetList(value.presetResumes, now),
    techStackFocus: normalizeTechStack(value.techStackFocus),
  };
}

/**
 * The function form receives the current profile, for edits that build on it, such as appending to
 * a list.
 */
export type ProfilePatch = Partial<ResumeProfile> | ((profile: ResumeProfile) => Partial<ResumeProfile>);

/**
 * Merges only at the top level: a patch with contact or a list replaces the whole of it, so
 * callers must pass the parts they want to keep.
 */
export function patchProfile(profile: ResumeProfile, patch: ProfilePatch): ResumeProfile {
  const fields = typeof patch === "function" ? patch(profile) : patch;
  const { techStackFocus } = fields;
  // The cleaned list must come after the patch's fields, or the raw one would win: ["React",
  // "react", "Go"] ends as ["React", "Go"]. An empty array is truthy, so clearing the list works,
  // and a patch without the key leaves the current list alone.
  return {
    ...profile,
    ...fields,
    ...(techStackFocus && { techStackFocus: normalizeTechStack(techStackFocus) }),
  };
}

export const profilesEqual = (a: ResumeProfile, b: ResumeProfile): boolean => isSame(a, b);
