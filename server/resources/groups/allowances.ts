import type { AllowanceApi, Allowances } from "#lib/api/groups";
import { counted } from "#lib/counted";
import { roleCanCreateProfiles, roleCanUseTailorCredits } from "#lib/people/groupRoles";
import { asRecord, isFiniteNumber } from "#lib/values";
import type { Member } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { announceChannels } from "../chat/events";
import { announceCredits } from "../credits";
import { notify } from "../notifications";
import { reloadProfiles, removeProfile } from "../profiles/profileRecords";
import { capsOf } from "./groupRecords";

const HIGHEST_QUOTA = 500;

function readQuota(sent: unknown): number {
  if (isFiniteNumber(sent) && sent >= 0 && sent <= HIGHEST_QUOTA) return Math.round(sent);
  throw refuse(400, `Enter an allowance from 0 to ${HIGHEST_QUOTA}.`);
}

const readers: Readers<Allowances> = {
  profileQuota: readQuota,
  dailyCreditQuota: readQuota,
  canDirectMessage: (sent, known) => (typeof sent === "boolean" ? sent : known),
};

/** The member that the owner is about to change. */
export function memberToChange({ data }: Server, owner: Member, clientId: string): Member {
  requireRole(owner, "groups", "update");
  const member = data.members.find({ orgId: owner.orgId, clientId });
  if (!member) throw refuse(404, "Member not found.");
  return member;
}

/** What the member's windows show of it, the slots and the rights to shared profiles too. */
export function announceAllowances(server: Server, member: Member): void {
  announceCredits(server, member);
  reloadProfiles(server, member.orgId, new Set([member.clientId]));
}

/** How many profiles and daily credits each member may have of what the group has. */
export function allowanceRoutes(server: Server): void {
  const { routes, data } = server;

  routes.member<AllowanceApi>({
    "PATCH /api/groups/:orgId/members/:clientId/allocations": ({ member: owner, session, params, body }) => {
      const member = memberToChange(server, owner, params.clientId);
      const base = withSent(member, readers, asRecord(body.base));
      const changed = settleEdits({ base, edited: withSent(base, readers, body) }, member, body.replace);
      // Oldest first, so the newest go when there are too many.
      const profiles = data.profiles.list({ orgId: member.orgId, ownerId: member.clientId });
      // Whoever has taken over a colleague's has more than slots, and keeps them until the slots become fewer.
      const removed = changed.profileQuota < member.profileQuota ? profiles.slice(changed.profileQuota) : [];
      if (isFiniteNumber(body.profilesToRemove) && removed.length > body.profilesToRemove) {
        throw refuse("ORG_PROFILES_NOT_AGREED");
      }

      saveAllowances(member, changed);
      if (changed.canDirectMessage !== member.canDirectMessage) announceChannels(server, member.orgId);
      for (const profile of removed) removeProfile(server, profile, owner, session.id);

      if (
        changed.profileQuota !== member.profileQuota ||
        changed.dailyCreditQuota !== member.dailyCreditQuota
      ) {
        announceAllowances(server, changed);
        notify(server, member.clientId, {
          orgId: member.orgId,
          type: "org_allocation_changed",
          actorId: owner.clientId,
          title: "Allowance updated",
          body: `You have ${allowancesText(changed)} now.`,
        });
      }
      return { trim: { removed: removed.length } };
    },
  });

  /** Saved first, so that the caps count them; a refusal undoes the whole write. */
  const saveAllowances = (before: Member, after: Member) => {
    const { role, profileQuota, dailyCreditQuota } = after;
    if (profileQuota > 0 && !roleCanCreateProfiles(role)) throw refuse("ORG_ROLE_PROFILE_FORBIDDEN");
    if (dailyCreditQuota > 0 && !roleCanUseTailorCredits(role)) throw refuse("ORG_ROLE_CREDIT_FORBIDDEN");
    data.members.put(after);
    const { allocatedProfiles, maxProfileSlots, allocatedCredits, maxDailyCredits } = capsOf(
      server,
      after.orgId,
    );
    const hasMoreProfiles = profileQuota > before.profileQuota;
    if (hasMoreProfiles && allocatedProfiles > maxProfileSlots) throw refuse("ORG_PROFILE_CAP_EXCEEDED");
    const hasMoreCredits = dailyCreditQuota > before.dailyCreditQuota;
    if (hasMoreCredits && allocatedCredits > maxDailyCredits) throw refuse("ORG_CREDIT_CAP_EXCEEDED");
  };
}

function allowancesText({ role, profileQuota, dailyCreditQuota }: Member): string {
  const slots = roleCanCreateProfiles(role) && counted(profileQuota, "profile slot");
  return [slots, counted(dailyCreditQuota, "daily credit")].filter(Boolean).join(" and ");
}
