import { normalizeProfile } from "../../../src/lib/profiles/record";
import { canEditProfile } from "../../../src/lib/profiles/shares";
import { asRecord, isRecord } from "../../../src/lib/values";
import type { Member, StoredProfile } from "../../data";
import { limitSize, refuse } from "../../frame/refusals";
import { ownProfile, requireRole, seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { appStateOf } from "../appState";
import { changeProfile, profileList, quotaOf, removeProfile } from "./records";
import { saveShares } from "./shares";

/** Its names stand beside every job that has a resume of it. */
const LONGEST_NAMES = 1000;
/** Every window of the people who see the profile loads it whole. A long career has a tenth of this. */
const LONGEST_PROFILE = 500_000;

export function profileRoutes(server: Server): void {
  const { routes, data, now } = server;

  routes.member("GET /api/workspace/profiles", ({ member }) => {
    const { selectedProfileId, selectedProfileIds } = appStateOf(server, member);
    return { state: { ...profileList(server, member), selectedProfileId, selectedProfileIds } };
  });

  routes.member("PUT /api/workspace/profiles/:id", ({ member, session, params, body }) => {
    const { orgId, clientId } = member;
    const { id } = params;
    const stored = data.profiles.find({ orgId, id });
    if (stored) requireEdit(member, stored);
    else requireFreeSlot(member);
    // Under a person's id lie the prompts that they keep for themselves.
    if (data.accounts.find({ id })) throw refuse(400, "A profile needs an id of its own.");

    // Access belongs to whoever asks, and presets are saved on their own.
    const record = {
      ...asRecord(body.profile),
      id,
      profileAccess: null,
      sharePermissions: null,
      presetResumes: [],
    };
    const content = normalizeProfile(record, now());
    limitSize([content.name, content.fullName], LONGEST_NAMES, "The profile's name is too long.");
    limitSize(content, LONGEST_PROFILE, "The profile is too long to be saved.");
    const profile = { orgId, id, ownerId: stored?.ownerId ?? clientId, content };
    changeProfile(server, profile, session.id, () => {
      data.profiles.put(profile);
      if (isRecord(body.profileShareSync)) saveShares(server, profile, clientId, body.profileShareSync);
    });
    return { state: profileList(server, member) };
  });

  const requireEdit = (member: Member, stored: StoredProfile) => {
    const profile = seenBy(data, member, stored);
    if (!profile) throw refuse("PROFILE_OWNED_BY_OTHER");
    requireRole(member, "profiles", "update");
    if (!canEditProfile(profile, member.clientId)) throw refuse("PROFILES_SHARE_EDIT_FORBIDDEN");
  };
  const requireFreeSlot = (member: Member) => {
    requireRole(member, "profiles", "create");
    const { used, limit, remaining } = quotaOf(server, member);
    if (remaining > 0) return;
    throw refuse(403, `Profile limit reached (${used}/${limit}). Ask your group manager for more allowance.`);
  };

  routes.member("DELETE /api/workspace/profiles/:id", ({ member, session, params }) => {
    requireRole(member, "profiles", "delete");
    // One that is gone already is no reason to complain.
    if (data.profiles.find({ orgId: member.orgId, id: params.id })) {
      removeProfile(server, ownProfile(data, member, params.id), session.id);
    }
    return { state: profileList(server, member) };
  });
}
