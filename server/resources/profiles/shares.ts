import type { ProfileShareApi } from "#lib/api/profiles";
import { type Edits, type Lost, mergeEdits } from "#lib/mergeEdits";
import { roleCanCreateProfiles } from "#lib/people/groupRoles";
import {
  clampSharePermissions,
  expandOptionalSharePermissions,
  hasAnySharePermission,
  NO_SHARE_PERMISSIONS,
  normalizeSharePermissions,
  roleShareCapabilities,
} from "#lib/profiles/shares";
import type { ProfileShareRow, ShareableMember, SharePermissions } from "#lib/records/profiles";
import { asList, asRecord, isRecord, isSame, ownEntry, trimmedText } from "#lib/values";
import type { Member, StoredProfile } from "../../data";
import { requireSeen } from "../../frame/edits";
import { refuse } from "../../frame/refusals";
import { ownProfile } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { findPerson, isFoundBy } from "../accounts/people";
import { tellOfProfile } from "./profileNotices";
import { giveProfile, quotaOf } from "./profileRecords";

const MOST_USERS = 100;

type Access = Readonly<Record<string, SharePermissions>>;

/**
 * What a teammate may do once both changes are in. One can take away what the other builds on: then it is as the person
 * wants it, and `lost` is told of what was there.
 */
function settleShare(
  clientId: string,
  edits: Edits<Access>,
  present: Access,
  lost: Lost[],
): SharePermissions | undefined {
  const [base, edited, theirs] = [edits.base, edits.edited, present].map((all) => ownEntry(all, clientId));
  const clashes: Lost[] = [];
  const merged = mergeEdits({ base, edited }, theirs, clashes);
  if (clashes.length === 0 && isSame(merged, expandOptionalSharePermissions(merged))) return merged;
  lost.push({ field: clientId, theirs: theirs ?? null, before: base ?? null });
  return edited;
}

/** Saves whom the profile is shared with, where a list was sent. */
export function saveShares(
  server: Server,
  profile: StoredProfile,
  actorId: string,
  { base, edited }: Edits<unknown>,
  replace: unknown,
): void {
  if (!isRecord(edited)) return;
  const { data } = server;
  const { orgId, id: profileId, ownerId } = profile;
  if (actorId !== ownerId) throw refuse("PROFILE_OWNED_BY_OTHER");

  /** By person. Somebody who has left the group meanwhile has lost the access anyway. */
  const accessIn = (
    entries: readonly [clientId: string, permissions: SharePermissions | undefined][],
  ): Access =>
    Object.fromEntries(
      entries.flatMap(([clientId, permissions]) => {
        const member = clientId !== ownerId && data.members.find({ orgId, clientId });
        return member ? [[clientId, clampSharePermissions(member.role, permissions)]] : [];
      }),
    );
  const read = (sync: unknown): Access => {
    const { profileId: sharedId, shares } = asRecord(sync);
    // A list that was loaded for another profile must not reach this one.
    if (sharedId !== profileId) throw refuse(400, "These shares belong to another profile.");
    const entries = asList(shares).map(asRecord);
    return accessIn(
      entries.map((entry) => [trimmedText(entry.collaboratorClientId), normalizeSharePermissions(entry)]),
    );
  };

  const stored = data.shares.list({ orgId, profileId });
  const before = accessIn(stored.map(({ clientId, permissions }) => [clientId, permissions]));
  const edits = { base: base ? read(base) : before, edited: read(edited) };
  const lost: Lost[] = [];
  const people = new Set([...stored.map(({ clientId }) => clientId), ...Object.keys(edits.edited)]);
  const after = [...people].map((clientId) => ({ clientId, is: settleShare(clientId, edits, before, lost) }));
  requireSeen(lost, replace);

  for (const { clientId, is } of after) {
    const was = ownEntry(before, clientId);
    if (!is) data.shares.remove({ orgId, profileId, clientId });
    // What a lower role can't use of its share waits for a higher one.
    else if (!isSame(was, is)) data.shares.put({ orgId, profileId, clientId, permissions: is });
    const [had, has] = [was, is].map((permissions) => hasAnySharePermission(permissions));
    const what = !had ? "granted" : has ? "updated" : "revoked";
    if (!isSame(was ?? NO_SHARE_PERMISSIONS, is ?? NO_SHARE_PERMISSIONS))
      tellOfProfile(server, profile, clientId, what, actorId, is);
  }
}

export function shareRoutes(server: Server): void {
  const { routes, data } = server;

  const describe = ({ clientId, role }: Member): ShareableMember | undefined => {
    const person = findPerson(server, clientId);
    return person && { ...person, orgRole: role };
  };

  routes.member<ProfileShareApi>({
    "GET /api/profiles/:id/shares": ({ member, params }) => {
      const { orgId, id: profileId } = ownProfile(data, member, params.id);
      const rows = data.shares
        .list({ orgId, profileId })
        .flatMap(({ clientId, permissions }): ProfileShareRow[] => {
          const collaborator = data.members.find({ orgId, clientId });
          const described = collaborator && describe(collaborator);
          if (!described) return [];
          const { role } = collaborator;
          const allowed = clampSharePermissions(role, permissions);
          return [
            { collaboratorClientId: clientId, collaboratorRole: role, collaborator: described, ...allowed },
          ];
        });
      return { ok: true, shares: rows };
    },

    "GET /api/profiles/:id/shareable-users": ({ member, params, query }) => {
      const { orgId, ownerId } = ownProfile(data, member, params.id);
      const forTransfer = query.forTransfer === "true";
      const users = data.members
        .list({ orgId })
        .filter(({ clientId }) => clientId !== ownerId)
        .filter(({ role }) =>
          forTransfer ? roleCanCreateProfiles(role) : roleShareCapabilities(role).canView,
        )
        .flatMap((candidate) => describe(candidate) ?? [])
        .filter(isFoundBy(query.q));
      return { ok: true, users: users.slice(0, Number(query.limit) || MOST_USERS) };
    },

    "POST /api/profiles/:id/transfer": ({ member, session, params, body }) => {
      const profile = ownProfile(data, member, params.id);
      const target = data.members.find({ orgId: member.orgId, clientId: trimmedText(body.targetClientId) });
      if (!target || target.clientId === member.clientId) throw refuse("PROFILE_TRANSFER_INVALID");
      if (!roleCanCreateProfiles(target.role)) throw refuse("PROFILE_TRANSFER_FORBIDDEN");
      if (quotaOf(server, target).remaining === 0) {
        throw refuse(403, "That member has no free profile slot. Ask your group manager for more allowance.");
      }
      giveProfile(server, profile, target.clientId, session.id);
      tellOfProfile(server, profile, target.clientId, "transferred", member.clientId);
      return { transferred: true };
    },
  });
}
