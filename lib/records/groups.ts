export type GroupRole = "owner" | "profile_manager" | "job_search_specialist" | "application_support";

export interface Person {
  clientId: string;
  username: string;
  email: string;
  fullName: string;
  hasAvatar: boolean;
  avatarUpdatedAt: number | null;
}

export interface Group {
  id: string;
  name: string;
  subtitle: string | null;
  avatarUrl: string | null;
  updatedAt: number;
  role: string;
  isManager: boolean;
  isMember: boolean;
  managerClientId: string;
  maxSlots: number;
  maxProfileSlots: number;
  maxDailyCredits: number;
  memberPreview: Person[];
  userCount: number;
  memberCount: number;
  reputation: number;
  hasOpenSlot: boolean;
  openSlots: number;
  hasPendingRequest: boolean;
}

export interface GroupMember {
  clientId: string;
  role: string;
  fullName: string | null;
  email: string | null;
  username: string | null;
  hasAvatar: boolean;
  avatarUpdatedAt: number | null;
  profileCount: number;
  profileQuota: number;
  dailyCreditQuota: number;
  dailyCreditsRemaining?: number;
  canDirectMessage: boolean;
}

export interface GroupCaps {
  profileCount: number;
  allocatedProfiles: number;
  maxProfileSlots: number;
  allocatedCredits: number;
  maxDailyCredits: number;
}

export interface JoinRequest {
  id: string;
  clientId: string;
  requesterFullName: string;
  requesterEmail: string;
  requesterUsername: string;
  createdAt: number;
  status: string;
}

export interface GroupInvitation {
  id: string;
  orgId: string;
  groupName: string;
  groupSubtitle: string | null;
  groupAvatarUrl: string | null;
  createdAt: number;
  resolvedAt: number | null;
  status: "pending" | "approved" | "rejected";
}

export interface GroupProfileSummary {
  id: string;
  ownerId: string;
  name: string;
  fullName: string;
  nationalityCode: string;
}
