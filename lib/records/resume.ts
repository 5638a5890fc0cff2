export interface CoverLetter {
  paragraphs?: string[];
}

/** The one structured form of a resume. Readers treat a missing list as empty and a missing text as empty. */
export interface ResumeContent {
  name?: string;
  headline?: string;
  contact?: ResumeContact;
  summary?: string[];
  /** Of an uploaded resume, whose lines all stand in the summary: those that are headings without a usual name. */
  headings?: string[];
  experience?: ResumeExperience[];
  skills?: ResumeSkillGroup[];
  education?: ResumeEducation[];
  certifications?: ResumeCertification[];
  coverLetter?: CoverLetter;
  publications?: ResumePublication[];
  research?: ResumeResearch[];
  sideProjects?: ResumeSideProject[];
  portfolio?: ResumePortfolioItem[];
  volunteer?: ResumeVolunteerRole[];
}

export interface ResumeContact {
  phone?: string;
  email?: string;
  linkedin?: string;
  github?: string;
  portfolio?: string;
  address?: string;
  links?: ResumeLink[];
}

export interface ResumeLink {
  label: string;
  url: string;
}

export interface ResumeExperience {
  roleTitle?: string;
  companyName?: string;
  location?: string;
  workMode?: string;
  dateRange?: string;
  bullets?: string[];
}

export interface ResumeSkillGroup {
  category?: string;
  items?: string[];
}

export interface ResumeEducation {
  institution?: string;
  degree?: string;
  start?: string;
  end?: string;
  location?: string;
}

export interface ResumeCertification {
  name?: string;
  detail?: string;
}

export interface ResumePublication {
  title?: string;
  venue?: string;
  date?: string;
  detail?: string;
}

export interface ResumeResearch {
  title?: string;
  organization?: string;
  dateRange?: string;
  detail?: string;
}

export interface ResumeSideProject {
  name?: string;
  role?: string;
  url?: string;
  dateRange?: string;
  detail?: string;
}

export interface ResumePortfolioItem {
  label?: string;
  url?: string;
  detail?: string;
}

export interface ResumeVolunteerRole {
  organization?: string;
  role?: string;
  start?: string;
  end?: string;
  location?: string;
  detail?: string;
}

/** The texts of the entries that resumes and profiles have alike, in the order in which they are written. */
export const ENTRY_FIELDS = {
  education: ["institution", "degree", "start", "end", "location"],
  certifications: ["name", "detail"],
  publications: ["title", "venue", "date", "detail"],
  research: ["title", "organization", "dateRange", "detail"],
  sideProjects: ["name", "role", "url", "dateRange", "detail"],
  portfolio: ["label", "url", "detail"],
  volunteer: ["organization", "role", "start", "end", "location", "detail"],
} as const;

/** The sections that few resumes have. */
export const EXTRA_SECTION_KEYS = [
  "publications",
  "research",
  "sideProjects",
  "portfolio",
  "volunteer",
] as const;
export type ExtraSectionKey = (typeof EXTRA_SECTION_KEYS)[number];

/** The sections a person may hide, in canonical order. Name, contact and cover letter are never hidden. */
export const RESUME_SECTION_KEYS = [
  "headline",
  "summary",
  "experience",
  "skills",
  "education",
  "certifications",
  ...EXTRA_SECTION_KEYS,
] as const;
export type ResumeSectionKey = (typeof RESUME_SECTION_KEYS)[number];
