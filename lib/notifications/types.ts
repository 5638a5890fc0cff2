import type { InboxNotification } from "../records/notifications";
import type { WorkspaceView } from "../records/settings";
import { trimmedText } from "../values";

/** "groups" is the group manager. */
export type NotificationPlace = WorkspaceView | "groups";

interface NotificationType {
  id: string;
  label: string;
  /** Heads a desktop notice about it, where that is not the label. Null leaves the place to whoever did it. */
  title?: string | null;
  /** Passes by; all others are kept in the inbox. */
  isLight?: true;
  /** Where it leads, if that is another place than its category's. */
  leadsTo?: NotificationPlace;
  /** It names a job, and leads to its row. */
  hasJob?: true;
}

interface NotificationCategory {
  id: string;
  label: string;
  description: string;
  leadsTo: NotificationPlace;
  types: readonly NotificationType[];
}

/** All that can be told, in the order of the settings. */
const CATEGORIES = [
  {
    id: "jobs",
    label: "Jobs & resumes",
    description: "New jobs from teammates and resume generation results.",
    leadsTo: "jobs",
    types: [
      { id: "job_submitted", label: "New job submitted", title: "New job", isLight: true, hasJob: true },
      { id: "resume_generated", label: "Resume generated", isLight: true, hasJob: true },
      { id: "resume_batch_completed", label: "Batch generation complete", isLight: true },
    ],
  },
  {
    id: "interviews",
    label: "Interviews",
    description: "Interview registrations and reminders.",
    leadsTo: "interviews",
    types: [
      { id: "interview_registered", label: "Interview registered" },
      { id: "interview_reminder", label: "Interview reminder", isLight: true },
    ],
  },
  {
    id: "profiles",
    label: "Profiles & access",
    description: "Profile sharing and ownership changes.",
    leadsTo: "profiles",
    types: [
      { id: "profile_share_granted", label: "Profile shared with you", title: "Profile shared" },
      { id: "profile_share_revoked", label: "Profile access removed" },
      { id: "profile_share_updated", label: "Profile access updated" },
      { id: "profile_ownership_transferred", label: "Profile ownership transferred" },
    ],
  },
  {
    id: "credits",
    label: "Credits & group",
    description: "Quota, allowances, and group role updates.",
    leadsTo: "groups",
    types: [
      {
        id: "credits_refreshed",
        label: "Daily credits refreshed",
        title: "Credits refreshed",
        leadsTo: "jobs",
      },
      { id: "credits_granted", label: "Quota added", leadsTo: "jobs" },
      { id: "org_role_changed", label: "Group role updated" },
      { id: "org_allocation_changed", label: "Allowance updated" },
      { id: "org_caps_changed", label: "Group capacity updated" },
    ],
  },
  {
    id: "chat",
    label: "Chat",
    description: "Mentions, direct messages, and channel activity.",
    leadsTo: "chat",
    types: [
      { id: "chat_mention", label: "Mentions", title: "Mentioned in chat" },
      { id: "chat_dm_message", label: "Direct messages", title: "New direct message" },
      { id: "chat_channel_message", label: "Channel messages", title: "New channel message" },
      { id: "chat_channel_created", label: "Added to channel" },
      { id: "chat_channel_removed", label: "Channel removed" },
    ],
  },
  {
    id: "google",
    label: "Google",
    description: "Gmail and Google Calendar integration alerts.",
    leadsTo: "jobs",
    types: [{ id: "gmail_unread", label: "New unread email", title: null, isLight: true }],
  },
] as const satisfies readonly NotificationCategory[];

export type NotificationTypeId = (typeof CATEGORIES)[number]["types"][number]["id"];

export const NOTIFICATION_CATEGORIES: readonly NotificationCategory[] = CATEGORIES;

const knownTypes = new Map(
  NOTIFICATION_CATEGORIES.flatMap((category) => category.types.map((type) => [type.id, { category, type }])),
);

export function isKnownNotificationType(type: string): boolean {
  return knownTypes.has(type);
}

/** Null when there is none. */
export function notificationTypeTitle(id: string): string | null {
  const type = knownTypes.get(id)?.type;
  if (!type) return null;
  return type.title === undefined ? type.label : type.title;
}

/** Where the things are that it tells of. */
export function notificationPlace(id: string): NotificationPlace {
  const known = knownTypes.get(id);
  return known?.type.leadsTo ?? known?.category.leadsTo ?? "jobs";
}

export const hasJob = (type: string) => knownTypes.get(type)?.type.hasJob === true;

export const isChatNotificationType = (type: string) => knownTypes.get(type)?.category.id === "chat";

/** Whether it is kept in the inbox. */
export function isHeavyNotification({ type, tier }: Pick<InboxNotification, "type" | "tier">): boolean {
  const ownTier = trimmedText(tier);
  if (ownTier === "heavy" || ownTier === "light") return ownTier === "heavy";
  const known = knownTypes.get(type);
  return known !== undefined && !known.type.isLight;
}
