/** What the manager of a group does: what is asked before, what is sent, and what is said after it. */

import { encodeAvatarFile } from "#client/avatars";
import { askGroups } from "#client/backend/askGroups";
import type { GroupMemberAllowance } from "#client/people/groupMembers";
import type { Allowances, GroupDetails } from "#lib/api/groups";
import type { SendEdit } from "#lib/api/kinds";
import { hasCode } from "#lib/backend/errors";
import type { Edits } from "#lib/mergeEdits";
import { groupMemberDisplayName } from "#lib/people/displayNames";
import { isGroupOwner, roleCanCreateProfiles, roleCanUseTailorCredits } from "#lib/people/groupRoles";
import { labelWithPerson } from "#lib/profiles/names";
import type { AvatarUpload } from "#lib/records/avatars";
import type { Group, GroupMember, GroupProfileSummary, JoinRequest } from "#lib/records/groups";

/**
 * Shown through `question` of `useGroupManagement`, which holds the action back until `answer` is
 * called.
 */
export interface Question {
  title: string;
  detail?: string;
  confirmLabel: string;
}

/**
 * A plain description that `useGroupManagement` carries out. A string from `run` ends the action
 * and is shown; another `GroupAction` goes through `perform` again, so its own question is asked
 * before it runs. Without a question, or with false, the action starts at once.
 */
export interface GroupAction {
  /** The action waits for a yes. */
  question?: Question | false;
  /** Said when the failure has no words of its own. */
  failure: string;
  /** Answers with what to say, or with what to ask instead: things stand otherwise than the page showed them. */
  run: (sendEdit: SendEdit) => Promise<string | GroupAction>;
  /** Afterwards the person no longer runs the group. */
  handsOver?: true;
}

/** Every script has its digits in a row, from 0 to 9. */
function toLatinDigit(digit: string): string {
  // Expects a decimal digit; `readNumber` passes nothing else. Walks back to the first digit of
  // the row and takes the distance: "٣" is U+0663, its row starts at U+0660, so the result is "3".
  // The remainder keeps it to one digit where several rows follow each other without a gap.
  const code = digit.codePointAt(0)!;
  let first = code;
  while (/\p{Nd}/u.test(String.fromCodePoint(first - 1))) first--;
  return String((code - first) % 10);
}

/** In the digits of any script, with or without separators between the thousands. */
function readNumber(text: string): number {
  // Digits become Latin first, because `\d` in the next step matches 0 to 9 only.
  const plain = text.normalize("NFKC").replace(/\p{Nd}/gu, toLatinDigit);
  // A separator is dropped when a digit stands before it and exactly three digits follow, so
  // "1.234.567" reads as 1234567. What stays is a decimal sign: "1,5" becomes "1.5". Only the
  // first comma is turned into a point, so "1,2,3" is no number and comes out as NaN.
  return Number(plain.replace(/(?<=\d)[\s.,'’٬](?=\d{3}(?!\d))/g, "").replace(/[,٫]/, "."));
}

/** A whole number from a text field. What is empty, zero or no number counts as `missing`. */
export function readWhole(text: string, missing: number, least: number, most: number): number {
  // NaN and 0 are both falsy and give way to `missing` before rounding and clamping. With missing
  // 30, least 1 and most 500, "" gives 30, "1 200" gives 500 and "-4" gives 1.
  return Math.min(most, Math.max(least, Math.round(readNumber(text) || missing)));
}

/**
 * Amounts lie between 0 and 500, and text without a number in it is 0.
 */
const readAmount = (text: string) => readWhole(text, 0, 0, 500);

// The group

export interface GroupProfileForm {
  name: string;
  subtitle: string;
  icon: File | null;
}

async function saveGroup(
  orgId: string,
  { base, edited }: Edits<Partial<GroupDetails>>,
  sendEdit: SendEdit,
  avatar?: AvatarUpload,
): Promise<void> {
  // The request is built inside the callback because `replace` is known only there. The edited
  // fields lie at the top of the body, while `base` goes along under its own name as the values
  // the edit started from.
  await sendEdit((replace) =>
    askGroups("PATCH /api/groups/:orgId", { orgId, body: { ...edited, avatar, base, replace } }),
  );
}

/**
 * Used for both sides of an edit, so that they are trimmed alike: "Team " and "Team" do not pass
 * for different names, and an empty subtitle is null in both.
 */
const readProfile = ({ name, subtitle }: GroupProfileForm) => ({
  name: name.trim(),
  subtitle: subtitle.trim() || null,
});

export function saveGroupProfile(groupId: string, { base, edited }: Edits<GroupProfileForm>): GroupAction {
  return {
    failure: "Failed to update group profile.",
    async run(sendEdit) {
      // Only the edited name is checked, since the base merely tells what was there before. This
      // comes ahead of the encoding and the request, so an empty name costs neither.
      if (!edited.name.trim()) throw new Error("Group name is required.");
      const avatar = edited.icon ? await encodeAvatarFile(edited.icon) : undefined;
      await saveGroup(groupId, { base: readProfile(base), edited: readProfile(edited) }, sendEdit, avatar);
      return "Group profile saved.";
    },
  };
}

export type GroupCapacityForm = Record<"maxSlots" | "maxProfileSlots" | "maxDailyCredits", string>;

export function saveGroupCapacity(
  { id, maxSlots }: Group,
  { base, edited }: Edits<GroupCapacityForm>,
): GroupAction {
  // Both sides are read by the same rules, fallbacks included. In a group with 30 slots, an
  // emptied `maxSlots` reads as 30 and so equals a base of "30".
  const read = (form: GroupCapacityForm) => ({
    maxSlots: readWhole(form.maxSlots, maxSlots, 1, 500),
    maxProfileSlots: readWhole(form.maxProfileSlots, 50, 1, 5000),
    maxDailyCredits: readWhole(form.maxDailyCredits, 200, 1, 50_000),
  });
  return {
    failure: "Failed to update capacity.",
    async run(sendEdit) {
      await saveGroup(id, { base: read(base), edited: read(edited) }, sendEdit);
      return "Capacity limits updated.";
    },
  };
}

export function resolveJoinRequest(orgId: string, { id }: JoinRequest, approve: boolean): GroupAction {
  return {
    failure: "Failed to resolve request.",
    async run() {
      await askGroups("POST /api/groups/:orgId/join-requests/:id/resolve", { orgId, id, body: { approve } });
      return approve ? "Join request approved." : "Join request rejected.";
    },
  };
}

// Its members

export function memberAbilities({ role, clientId }: GroupMember, { managerClientId }: Group) {
  // `saveAllowances` uses these answers to decide which fields of the form count at all, so a
  // change here also changes what is sent.
  return {
    isOwner: isGroupOwner(role, { clientId, managerClientId }),
    canOwnProfiles: isGroupOwner(role, { clientId, managerClientId }) || roleCanCreateProfiles(role),
    canUseCredits: roleCanUseTailorCredits(role),
  };
}

/**
 * Shared by the change of a role and the transfer of ownership, which differ in the role they
 * send.
 */
const CHANGE_ROLE = "PATCH /api/groups/:orgId/members/:clientId";

export function changeMemberRole(orgId: string, { clientId }: GroupMember, role: string): GroupAction {
  return {
    failure: "Failed to update role.",
    async run() {
      await askGroups(CHANGE_ROLE, { orgId, clientId, body: { role } });
      return "Member role updated.";
    },
  };
}

/**
 * Because of `handsOver`, `useGroupManagement` does not read the manager's data again after
 * success but reports by toast and goes back. The name is read once, so question and message
 * agree.
 */
export function transferOwnership(orgId: string, member: GroupMember): GroupAction {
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
      await askGroups(CHANGE_ROLE, { orgId, clientId: member.clientId, body: { role: "owner" } });
      return `Ownership transferred to ${name}.`;
    },
  };
}

/** What an allowance form says that the role can use. */
function readAllowances(
  form: GroupMemberAllowance,
  { canOwnProfiles, canUseCredits }: ReturnType<typeof memberAbilities>,
): Partial<Allowances> {
  // A field that the role cannot use is left out here, and so out of both the base and the
  // changes. `canDirectMessage` hangs on no ability.
  return {
    ...(canOwnProfiles && { profileQuota: readAmount(form.profileQuota) }),
    ...(canUseCredits && { dailyCreditQuota: readAmount(form.dailyCreditQuota) }),
    canDirectMessage: form.canDirectMessage,
  };
}

/** Sends what was changed and nothing else. */
export function saveAllowances(
  group: Group,
  member: GroupMember,
  edits: Edits<GroupMemberAllowance>,
): GroupAction {
  const abilities = memberAbilities(member, group);
  const base = readAllowances(edits.base, abilities);
  // Compares the values as read, not as typed: "05" over "5" is 5 on both sides and drops out.
  const changes: Partial<Allowances> = Object.fromEntries(
    Object.entries(readAllowances(edits.edited, abilities)).filter(
      ([field, value]) => value !== base[field as keyof Allowances],
    ),
  );
  const { profileQuota } = changes;
  // Only a quota below the stored one takes profiles away. A member with 8 profiles and a quota of
  // 10 who is set to 5 loses 3; one with 8 profiles and a quota of 3 who is raised to 5 loses
  // none, though 8 is still more than 5.
  const isTrimmed = profileQuota !== undefined && profileQuota < member.profileQuota;
  const surplus = isTrimmed ? Math.max(0, member.profileCount - profileQuota) : 0;
  const name = groupMemberDisplayName(member);
  const target = { orgId: group.id, clientId: member.clientId };
  return {
    question: surplus > 0 && {
      title: `Reducing ${name} to ${profileQuota} profile slot(s) will remove ${surplus} newest profile(s).`,
      detail: "Continue?",
      confirmLabel: "Remove profiles",
    },
    failure: "Failed to update allowances.",
    async run(sendEdit) {
      // Undefined when the quota is not being changed, and 0 when it changes without costing a
      // profile. Otherwise it is the number that the question named.
      const profilesToRemove = profileQuota === undefined ? undefined : surplus;
      try {
        const { trim } = await sendEdit((replace) =>
          askGroups("PATCH /api/groups/:orgId/members/:clientId/allocations", {
            ...target,
            body: { ...changes, profilesToRemove, base, replace },
          }),
        );
        return trim?.removed
          ? `Allowances saved. Removed ${trim.removed} profile(s) over the new limit.`
          : "Member allowances saved.";
      } catch (error) {
        // This refusal leads to a new question; all other failures go on to the caller, which puts
        // them into words.
        if (!hasCode(error, "ORG_PROFILES_NOT_AGREED")) throw error;
        // A missing list counts as empty, so the member is not found and the first error is
        // thrown.
        const { members = [] } = await askGroups("GET /api/groups/:orgId/members", target);
        const latest = members.find(({ clientId }) => clientId === member.clientId);
        if (!latest) throw error;
        // Keeps the edits with their old base but takes abilities, quota and profile count from
        // the latest record. If 2 removals were agreed and 3 are needed now, the new action asks
        // about 3; if none are, it has no question and `useGroupManagement` runs it straight away.
        return saveAllowances(group, latest, edits);
      }
    },
  };
}

// Credits for today only; the daily allowance stays

function readCredits(text: string, verb: string): { amount: number } {
  // Called from within `run`, so the error is shown as the outcome of the action and no request is
  // made. Negative text is raised to 0 by `readAmount` and refused here as well.
  const amount = readAmount(text);
  if (amount === 0) throw new Error(`Enter a credit amount to ${verb} for today.`);
  return { amount };
}

export function grantCredits(orgId: string, member: GroupMember, text: string): GroupAction {
  const { clientId } = member;
  return {
    failure: "Failed to grant credits.",
    async run() {
      const address = "POST /api/groups/:orgId/members/:clientId/credits/grant";
      const body = readCredits(text, "grant");
      // The counts come from the answer, and one that is missing is shown as 0.
      const { granted = 0, remaining = 0 } = await askGroups(address, { orgId, clientId, body });
      return `Granted ${granted} credit(s) to ${groupMemberDisplayName(member)} for today (${remaining} available).`;
    },
  };
}

/**
 * The counterpart of `grantCredits`: the amount is typed as a positive number here too, and the
 * address makes it a removal.
 */
export function removeCredits(orgId: string, member: GroupMember, text: string): GroupAction {
  const { clientId } = member;
  return {
    failure: "Failed to remove credits.",
    async run() {
      const address = "POST /api/groups/:orgId/members/:clientId/credits/revoke";
      const body = readCredits(text, "remove");
      const { revoked = 0, remaining = 0 } = await askGroups(address, { orgId, clientId, body });
      return `Removed ${revoked} credit(s) from ${groupMemberDisplayName(member)} for today (${remaining} available).`;
    },
  };
}

/**
 * The count in the question is the caller's; the one in the message comes from the answer, so the
 * two can differ if profiles changed in between.
 */
export function removeMember(orgId: string, member: GroupMember, profileCount: number): GroupAction {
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
      const address = "DELETE /api/groups/:orgId/members/:clientId";
      const { transferred = 0 } = await askGroups(address, { orgId, clientId: member.clientId });
      const transfer = transferred > 0 && `Transferred ${transferred} profile(s) to the group owner.`;
      return ["Member removed.", transfer].filter(Boolean).join(" ");
    },
  };
}

/**
 * The id stands in when the profile has no label, so that the question still names something.
 */
export function deleteProfile(orgId: string, profile: GroupProfileSummary, ownerName: string): GroupAction {
  return {
    question: {
      title: `Delete profile "${labelWithPerson(profile) || profile.id}" owned by ${ownerName}?`,
      confirmLabel: "Delete profile",
    },
    failure: "Failed to delete profile.",
    async run() {
      await askGroups("DELETE /api/groups/:orgId/profiles/:id", { orgId, id: profile.id });
      return "Profile deleted.";
    },
  };
}
