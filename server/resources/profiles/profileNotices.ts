import { isolated } from "#lib/isolated";
import { personBeside } from "#lib/profiles/names";
import { hasInterviewShare, NO_SHARE_PERMISSIONS } from "#lib/profiles/shares";
import type { SharePermissions } from "#lib/records/profiles";
import { firstText } from "#lib/values";
import type { StoredProfile } from "../../data";
import type { Server } from "../../frame/server";
import { type Notice, notify } from "../notifications";

/** What a right includes is not told beside it. */
function rightsText(permissions: SharePermissions = NO_SHARE_PERMISSIONS): string {
  const hasInterviews = hasInterviewShare(permissions);
  const rights = [
    "see it",
    permissions.canEdit && "edit it",
    permissions.canApply && "apply with it",
    permissions.canViewAnalytics && "see its analytics",
    hasInterviews && (permissions.canInterview ? "register interviews" : "take part in interviews"),
    !hasInterviews && permissions.canViewInterviews && "see its interviews",
    !hasInterviews && permissions.canReviewCaptions && "review captions",
  ];
  return rights.filter(Boolean).join(", ");
}

type Text = Pick<Notice, "type"> & { title: string; body: string };
const notices = {
  granted: (name, permissions) => ({
    type: "profile_share_granted",
    title: "Profile shared with you",
    body: `You can use the profile “${name}” now. You may ${rightsText(permissions)}.`,
  }),
  updated: (name, permissions) => ({
    type: "profile_share_updated",
    title: "Profile access updated",
    body: `What you may do with the profile “${name}” has changed. You may ${rightsText(permissions)}.`,
  }),
  revoked: (name) => ({
    type: "profile_share_revoked",
    title: "Profile access removed",
    body: `The profile “${name}” is no longer shared with you.`,
  }),
  deleted: (name) => ({
    type: "profile_share_revoked",
    title: "Profile deleted",
    body: `The profile “${name}” was deleted, with its resumes and interviews.`,
  }),
  transferred: (name) => ({
    type: "profile_ownership_transferred",
    title: "Profile ownership transferred",
    body: `You own the profile “${name}” now.`,
  }),
} satisfies Record<string, (name: string, permissions?: SharePermissions) => Text>;

/** Tells a person what somebody else did with a profile that they use. */
export function tellOfProfile(
  server: Server,
  { orgId, id, content }: StoredProfile,
  clientId: string,
  what: keyof typeof notices,
  actorId: string,
  permissions?: SharePermissions,
): void {
  // One person may have many profiles, and many people's bear one label.
  const [person, label] = [personBeside(content), firstText(content.name, content.fullName) || "Profile"];
  const name = isolated(person ? `${person} (${label})` : label);
  const { title, ...text } = notices[what](name, permissions);
  // The inbox shows titles alone until one is pointed at.
  notify(server, clientId, { orgId, actorId, about: { profileId: id }, ...text, title: `${title}: ${name}` });
}
