/** What the manager of a group does: what is asked before, what is sent, and what is said after it. */
import { encodeAvatarFile } from "../../../lib/avatars";
import { isApiClientError } from "../../../lib/backend/errors";
import {
  deleteGroupMember,
  deleteGroupProfile,
  fetchGroupMembers,
  type GroupChanges,
  grantMemberCreditsRequest,
  resolveGroupJoinRequest,
  revokeMemberCreditsRequest,
  updateGroup,
  updateGroupMemberAllocations,
  updateGroupMemberRole,
} from "../../../lib/backend/requests/groups";
import { groupMemberDisplayName } from "../../../lib/people/displayNames";
import { type GroupMemberAllowance, memberAllowanceDraft } from "../../../lib/people/groupMembers";
import { isGroupOwner, roleCanCreateProfiles, roleCanUseTailorCredits } from "../../../lib/people/groupRoles";
import type { Group, GroupMember, GroupProfileSummary, JoinRequest } from "../../../lib/records/groups";

/**
 * What a confirmation shows before an action may start. Where `detail` is missing, the title has
 * to say enough by itself.
 */
export interface Question {
  title: string;
  detail?: string;
  confirmLabel: string;
}

/**
 * Describes one action without starting it: building the object sends nothing, and the requests go
 * out when `run` is called. A check that fails inside `run` rejects its promise, so it reaches the
 * caller the same way as a failed request.
 */
export interface GroupAction {
  /** The action waits for a yes. */
  question?: Question | false;
  /** Said when the failure has no words of its own. */
  failure: string;
  /** Answers with what to say, or with what to ask instead: things stand otherwise than the page showed them. */
  run: () => Promise<string | GroupAction>;
  /** Afterwards the person no longer runs the group. */
  handsOver?: true;
}

/** A whole number from a text field. What is empty, zero or no number counts as `missing`. */
export function readWhole(text: string, missing: number, least: number, most: number): number {
  // The fallback comes before rounding and clamping, so `missing` is held to the range too. With
  // missing 50, least 1 and most 5000, "0" and "abc" give 50, "0.4" rounds to 0 and is raised to
  // 1, and "9999" gives 5000.
  return Math.min(most, Math.max(least, Math.round(Number(text) || missing)));
}

/**
 * Zero is both the fallback and the lower bound, so unreadable or negative text ends as 0, and
 * "750" as 500.
 */
const readAmount = (text: string) => readWhole(text, 0, 0, 500);

// The group

export interface GroupProfileForm {
  name: string;
  subtitle: string;
  icon: File | null;
}

export function saveGroupProfile(groupId: string, form: GroupProfileForm): GroupAction {
  return {
    failure: "Failed to update group profile.",
    // The name is checked and the picture encoded before the update is sent, so a failure in
    // either leaves the group as it was.
    async run() {
      const name = form.name.trim();
      if (!name) throw new Error("Group name is required.");
      // An emptied subtitle goes out as null, which keeps "no subtitle" apart from a text of no
      // length.
      const changes: GroupChanges = { name, subtitle: form.subtitle.trim() || null };
      // The `avatar` key exists when a file was picked and is absent otherwise, so saving only
      // texts says nothing about the picture.
      if (form.icon) changes.avatar = await encodeAvatarFile(form.icon);
      await updateGroup(groupId, changes);
      return "Group profile saved.";
    },
  };
}

export type GroupCapacityForm = Record<"maxSlots" | "maxProfileSlots" | "maxDailyCredits", string>;

/**
 * The three fields fall back differently: an empty `maxSlots` keeps the group's present number,
 * while the other two become 50 and 200. All three go out on each save, whether or not they were
 * touched.
 */
export function saveGroupCapacity({ id, maxSlots }: Group, form: GroupCapacityForm): GroupAction {
  return {
    failure: "Failed to update capacity.",
    async run() {
      await updateGroup(id, {
        maxSlots: readWhole(form.maxSlots, maxSlots, 1, 500),
        maxProfileSlots: readWhole(form.maxProfileSlots, 50, 1, 5000),
        maxDailyCredits: readWhole(form.maxDailyCredits, 200, 1, 50_000),
      });
      return "Capacity limits updated.";
    },
  };
}

export function resolveJoinRequest(groupId: string, { id }: JoinRequest, approve: boolean): GroupAction {
  return {
    failure: "Failed to resolve request.",
    async run() {
      await resolveGroupJoinRequest(groupId, id, approve);
      return approve ? "Join request approved." : "Join request rejected.";
    },
  };
}

// Its members

export function memberAbilities({ role, clientId }: GroupMember, { managerClientId }: Group) {
  // Ownership is judged from the role together with the two ids, not from the role alone. An owner
  // may have profiles even where `roleCanCreateProfiles` says no to the role; credits depend on
  // the role only.
  return {
    isOwner: isGroupOwner(role, { clientId, managerClientId }),
    canOwnProfiles: isGroupOwner(role, { clientId, managerClientId }) || roleCanCreateProfiles(role),
    canUseCredits: roleCanUseTailorCredits(role),
  };
}

export function changeMemberRole(groupId: string, { clientId }: GroupMember, role: string): GroupAction {
  return {
    failure: "Failed to update role.",
    async run() {
      await updateGroupMemberRole(groupId, clientId, role);
      return "Member role updated.";
    },
  };
}

/**
 * Sends the same request as a role change, with "owner" as the role. The difference is in what
 * surrounds it: a question first, and `handsOver` to tell the caller that the person's own rights
 * end here.
 */
export function transferOwnership(groupId: string, member: GroupMember): GroupAction {
  const name = groupMemberDisplayName(member);
  return {
    question: {
      title: `Transfer group ownership to ${name}?`,
      detail: "You will become Job Application Support.",
      confirmLabel: "Transfer ownership",
    },
    failure: "Failed to transfer ownership.",
    handsOver: true,
    async run() {
      await updateGroupMemberRole(groupId, member.clientId, "owner");
      return `Ownership transferred to ${name}.`;
    },
  };
}

/** Sends what was edited and nothing else: the rest may be newer than the page. */
export function saveAllowances(
  group: Group,
  member: GroupMember,
  edits: Partial<GroupMemberAllowance>,
): GroupAction {
  const { canOwnProfiles, canUseCredits } = memberAbilities(member, group);
  const stored = memberAllowanceDraft(member);
  // An absent field was not touched, and one typed back to its stored value counts as untouched
  // too. The form's values are compared before any number is read, so "05" over a stored "5" is a
  // change.
  const isChanged = (field: keyof GroupMemberAllowance) =>
    edits[field] !== undefined && edits[field] !== stored[field];
  // Undefined means that the quota stays out of this save, which differs from 0: a field that was
  // emptied is a change and reads as 0.
  const profileQuota =
    canOwnProfiles && isChanged("profileQuota") ? readAmount(edits.profileQuota ?? "") : undefined;
  // With 8 profiles and a new quota of 5, 3 are over; with a quota of 10 the difference is -2 and
  // counts as 0.
  const surplus = profileQuota === undefined ? 0 : Math.max(0, member.profileCount - profileQuota);
  const name = groupMemberDisplayName(member);
  return {
    question: surplus > 0 && {
      title: `Reducing ${name} to ${profileQuota} profile slot(s) will remove ${surplus} newest profile(s).`,
      detail: "Continue?",
      confirmLabel: "Remove profiles",
    },
    failure: "Failed to update allowances.",
    async run() {
      try {
        // Spreading false or undefined adds no keys, so unchanged fields are missing from the
        // request. `profilesToRemove` travels with the quota even when it is 0, so the server
        // learns which number the manager agreed to.
        const trim = await updateGroupMemberAllocations(group.id, member.clientId, {
          ...(profileQuota !== undefined && { profileQuota, profilesToRemove: surplus }),
          ...(canUseCredits &&
            isChanged("dailyCreditQuota") && { dailyCreditQuota: readAmount(edits.dailyCreditQuota ?? "") }),
          ...(isChanged("canDirectMessage") && { canDirectMessage: edits.canDirectMessage }),
        });
        const removed = Number(trim?.removed) || 0;
        return removed > 0
          ? `Allowances saved. Removed ${removed} profile(s) over the new limit.`
          : "Member allowances saved.";
      } catch (error) {
        // The code is looked for on the cause, not on the error itself. Any failure but this one
        // refusal is thrown on unchanged.
        const refusal = (error as Error).cause;
        if (!isApiClientError(refusal) || refusal.code !== "ORG_PROFILES_NOT_AGREED") throw error;
        const members = await fetchGroupMembers(group.id);
        // The member may have left the group since the page was drawn; then there is nothing to
        // ask again, and the first refusal is reported.
        const latest = members.find(({ clientId }) => clientId === member.clientId);
        if (!latest) throw error;
        // Builds the action anew from the latest member, with a new surplus and a new question.
        // Had the manager agreed to drop 2 of 6 profiles for a quota of 4, and there are 7 by now,
        // the next question speaks of 3.
        return saveAllowances(group, latest, edits);
      }
    },
  };
}

type CreditChange = (groupId: string, member: GroupMember, amount: number) => Promise<string>;

/** Credits for today only; the daily allowance stays. */
const changeCredits =
  (verb: "grant" | "remove", send: CreditChange) =>
  (groupId: string, member: GroupMember, text: string): GroupAction => ({
    failure: `Failed to ${verb} credits.`,
    async run() {
      // Read when the action runs. Zero stands for empty, unreadable and negative text alike, and
      // is refused before a request is made.
      const amount = readAmount(text);
      if (amount === 0) throw new Error(`Enter a credit amount to ${verb} for today.`);
      return send(groupId, member, amount);
    },
  });

/**
 * The message tells the amounts from the answer, not the amount typed.
 */
export const grantCredits = changeCredits("grant", async (groupId, member, amount) => {
  const { granted, remaining } = await grantMemberCreditsRequest(groupId, member.clientId, amount);
  return `Granted ${granted} credit(s) to ${groupMemberDisplayName(member)} for today (${remaining} available).`;
});

export const removeCredits = changeCredits("remove", async (groupId, member, amount) => {
  const { revoked, remaining } = await revokeMemberCreditsRequest(groupId, member.clientId, amount);
  return `Removed ${revoked} credit(s) from ${groupMemberDisplayName(member)} for today (${remaining} available).`;
});

/**
 * `profileCount` serves the question alone. What is said afterwards counts the profiles that the
 * answer reports as transferred.
 */
export function removeMember(groupId: string, member: GroupMember, profileCount: number): GroupAction {
  return {
    question: {
      title: `Remove ${groupMemberDisplayName(member)} from this group?`,
      detail:
        profileCount > 0
          ? `Their ${profileCount} profile(s) will be transferred to the group owner.`
          : undefined,
      confirmLabel: "Remove member",
    },
    failure: "Failed to remove member.",
    async run() {
      const { transferred = 0 } = await deleteGroupMember(groupId, member.clientId);
      const transfer = transferred > 0 && `Transferred ${transferred} profile(s) to the group owner.`;
      // Without a transfer the second part is false and is filtered out, which leaves just "Member
      // removed."
      return ["Member removed.", transfer].filter(Boolean).join(" ");
    },
  };
}

/**
 * Each name gives way to the next when it is empty, down to the id, so the question can point to a
 * profile without any name.
 */
export function deleteProfile(groupId: string, profile: GroupProfileSummary, ownerName: string): GroupAction {
  return {
    question: {
      title: `Delete profile "${profile.name || profile.fullName || profile.id}" owned by ${ownerName}?`,
      confirmLabel: "Delete profile",
    },
    failure: "Failed to delete profile.",
    async run() {
      await deleteGroupProfile(groupId, profile.id);
      return "Profile deleted.";
    },
  };
}
