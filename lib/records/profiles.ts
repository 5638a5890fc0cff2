import type { PresetResumeKind } from "./applications";
import type { ResumeContent } from "./resume";

export interface ProfileLink {
  label: string;
  url: string;
}

export interface ProfileContact {
  phone: string;
  email: string;
  address: string;
  linkedin: string;
  github: string;
  otherLinks: ProfileLink[];
}

export interface ProfileExperience {
  id: string;
  company: string;
  role: string;
  location: string;
  start: string;
  end: string;
  products: string;
  /** Present once a company was chosen in the company picker. */
  companyDomain?: string;
}

export interface ProfileEducation {
  id: string;
  institution: string;
  degree: string;
  start: string;
  end: string;
  location: string;
}

export interface ProfileCertification {
  id: string;
  name: string;
  detail: string;
}

export interface ProfilePublication {
  id: string;
  title: string;
  venue: string;
  date: string;
  detail: string;
}

export interface ProfileResearch {
  id: string;
  title: string;
  organization: string;
  dateRange: string;
  detail: string;
}

export interface ProfileSideProject {
  id: string;
  name: string;
  role: string;
  url: string;
  dateRange: string;
  detail: string;
}

export interface ProfilePortfolioItem {
  id: string;
  label: string;
  url: string;
  detail: string;
}

export interface ProfileVolunteerRole {
  id: string;
  organization: string;
  role: string;
  start: string;
  end: string;
  location: string;
  detail: string;
}

export interface PresetResume {
  id: string;
  kind: PresetResumeKind;
  tag: string;
  fileName: string;
  /** Local path of the PDF; empty when this device has no copy. */
  filePath: string;
  documentAssetId?: string;
  documentMimeType?: string;
  resumeJson: ResumeContent;
  uploadedAt: number;
  /** Server form only. */
  updatedAt?: number;
  /** Server form only: false while only the metadata is known. */
  detailsLoaded?: boolean;
}

/** The nine share permissions, in the order in which they are written. */
export const SHARE_PERMISSION_FLAGS = [
  "canView",
  "canEdit",
  "canInterview",
  "canParticipateInterview",
  "canApply",
  "canUsePresets",
  "canViewInterviews",
  "canViewAnalytics",
  "canReviewCaptions",
] as const;
export type SharePermissionFlag = (typeof SHARE_PERMISSION_FLAGS)[number];
export type SharePermissions = Record<SharePermissionFlag, boolean>;

/** A candidate's resume identity. Profiles fresh from the store's constructors may lack the optional lists. */
export interface ResumeProfile {
  id: string;
  profileAccess?: "owner" | "collaborator";
  sharePermissions?: SharePermissions;
  name: string;
  fullName: string;
  bio?: string;
  nationalityCode: string;
  color: string;
  contact: ProfileContact;
  education: ProfileEducation[];
  certifications: ProfileCertification[];
  experience: ProfileExperience[];
  publications?: ProfilePublication[];
  research?: ProfileResearch[];
  sideProjects?: ProfileSideProject[];
  portfolio?: ProfilePortfolioItem[];
  volunteer?: ProfileVolunteerRole[];
  presetResumes: PresetResume[];
  techStackFocus: string[];
}

export interface ProfileQuota {
  used: number;
  limit: number;
  remaining: number;
}

/** A teammate as the server describes one. */
export interface ShareableMember {
  clientId: string;
  fullName: string;
  email: string;
  username: string;
  hasAvatar: boolean;
  avatarUpdatedAt: number | null;
  orgRole?: string;
}

/** One row of the server's share list of a profile. */
export interface ProfileShareRow extends SharePermissions {
  collaboratorClientId: string;
  collaboratorRole: string;
  collaborator: ShareableMember;
}

export interface ProfileShareEntry {
  collaboratorClientId: string;
  permissions: SharePermissions;
  collaborator?: ShareableMember;
  collaboratorRole?: string;
}

/** What the sharing panel edits; nothing reaches the server until the profile is saved. */
export interface ProfileShareDraft {
  profileId: string;
  shares: ProfileShareEntry[];
}

export interface ProfileShareSync {
  profileId: string;
  shares: ({ collaboratorClientId: string } & SharePermissions)[];
}
