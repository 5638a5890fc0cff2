import { RESUME_SECTION_KEYS, type ResumeContent, type ResumeSectionKey } from "../records/resume";
import {
  profileSettings,
  readProfileSettings,
  type SettingsByProfileId,
  withProfileSettings,
} from "./profileSettings";

export const RESUME_SECTION_LABELS: readonly { key: ResumeSectionKey; label: string }[] = [
  { key: "headline", label: "Headline" },
  { key: "summary", label: "Summary" },
  { key: "experience", label: "Experience" },
  { key: "skills", label: "Skills" },
  { key: "education", label: "Education" },
  { key: "certifications", label: "Certifications" },
  { key: "publications", label: "Publications" },
  { key: "research", label: "Research" },
  { key: "sideProjects", label: "Side projects" },
  { key: "portfolio", label: "Portfolio" },
  { key: "volunteer", label: "Volunteer" },
];

export type HiddenSectionsByProfileId = SettingsByProfileId<ResumeSectionKey[]>;

/** The known sections of a stored list, each once, in canonical order. */
export function normalizeHiddenSections(value: unknown): ResumeSectionKey[] {
  return Array.isArray(value) ? RESUME_SECTION_KEYS.filter((key) => value.includes(key)) : [];
}

function readHiddenSections(value: unknown): ResumeSectionKey[] | undefined {
  const hidden = normalizeHiddenSections(value);
  return hidden.length > 0 ? hidden : undefined;
}

export function normalizeHiddenSectionsByProfile(value: unknown): HiddenSectionsByProfileId {
  return readProfileSettings(value, readHiddenSections);
}

export function getHiddenSections(
  map: HiddenSectionsByProfileId | null | undefined,
  profileId: string | null | undefined,
): ResumeSectionKey[] {
  return profileSettings(map, profileId) ?? [];
}

export function setHiddenSections(
  map: HiddenSectionsByProfileId,
  profileId: string | null | undefined,
  sections: unknown,
): HiddenSectionsByProfileId {
  return withProfileSettings(map, profileId, readHiddenSections(sections));
}

/** The hidden sections as a short text for file names: one bit per section, in base 36. */
export function encodeHiddenSectionsMask(sections: readonly string[] | null | undefined): string {
  if (!sections?.length) return "";
  const mask = RESUME_SECTION_KEYS.reduce(
    (bits, key, index) => (sections.includes(key) ? bits | (1 << index) : bits),
    0,
  );
  return mask.toString(36);
}

/** The content without what the listed sections hold. */
export function blankResumeSections<T extends ResumeContent | undefined>(
  content: T,
  sections: readonly ResumeSectionKey[] | null | undefined,
): T {
  if (!content || !sections?.length) return content;
  const blanks = sections.map((key) => [key, key === "headline" ? "" : []]);
  return { ...content, ...Object.fromEntries(blanks) };
}

/** The result as it is rendered while these sections are hidden. */
export function applyHiddenSections<T extends { resumeJson: ResumeContent }>(
  result: T,
  sections: readonly ResumeSectionKey[] | null | undefined,
): T {
  if (!sections?.length) return result;
  return { ...result, resumeJson: blankResumeSections(result.resumeJson, sections) };
}
