import { roleAllows } from "#lib/people/groupRoles";
import type { ProfileQuota, ResumeProfile } from "#lib/records/profiles";
import { isSame } from "#lib/values";
import type { Member, StoredProfile } from "../../data";
import { RELOAD, RELOAD_PROFILES } from "../../frame/live";
import { profilesSeenBy, seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { removeResults } from "../applications/applicationRecords";
import { removeGenerations } from "../generations/generationRecords";
import { removeInterviews } from "../interviews/interviews";
import { removePresets } from "../presets";
import { withdrawMaterials } from "../projects/hiringPath";
import { tellOfProfile } from "./profileNotices";

export function quotaOf({ data }: Server, { orgId, clientId, profileQuota: limit }: Member): ProfileQuota {
  const used = data.profiles.count({ orgId, ownerId: clientId });
  return { used, limit, remaining: Math.max(0, limit - used) };
}

/** What the window's profile list is made of. */
export function profileList(
  server: Server,
  member: Member,
): { profiles: ResumeProfile[]; profileQuota: ProfileQuota } {
  const isAllowed = roleAllows(member.role, "profiles", "read");
  return {
    profiles: isAllowed ? profilesSeenBy(server.data, member) : [],
    profileQuota: quotaOf(server, member),
  };
}

/** What each person may do with the profile. */
function accessTo({ data }: Server, { orgId, id }: StoredProfile): Map<string, unknown> {
  const shares = data.shares.list({ orgId, profileId: id });
  const access = new Map<string, unknown>(shares.map(({ clientId, permissions }) => [clientId, permissions]));
  const profile = data.profiles.find({ orgId, id });
  return profile ? access.set(profile.ownerId, "owner") : access;
}

/** Whoever sees the profile before the change or after it reads the list again; the session that made it has it. */
export function changeProfile(
  server: Server,
  profile: StoredProfile,
  sessionId: string,
  make: () => void,
): void {
  const { orgId, id } = profile;
  const before = accessTo(server, profile);
  make();
  const after = accessTo(server, profile);
  const people = new Set([...before.keys(), ...after.keys()]);
  const isAsBefore = (clientId: string) =>
    after.has(clientId) && isSame(before.get(clientId), after.get(clientId));
  const isChanged = ![...people].every(isAsBefore);
  if (isChanged)
    withdrawMaterials(
      server,
      orgId,
      (project) => project.profileId === id && !isAsBefore(project.ownerClientId),
    );
  const news = isChanged ? RELOAD : RELOAD_PROFILES;
  reloadProfiles(server, orgId, people, { news, exceptSessionId: sessionId });
}

export function reloadProfiles(
  { live }: Server,
  orgId: string,
  people: ReadonlySet<string>,
  { news = RELOAD, exceptSessionId = "" } = {},
): void {
  live.tell(({ clientId, sessionId, ...reader }) => {
    const isFor = reader.orgId === orgId && people.has(clientId) && sessionId !== exceptSessionId;
    return isFor ? news : undefined;
  });
}

/** The shares stay, now of the new owner's profile. */
export function giveProfile(
  server: Server,
  profile: StoredProfile,
  ownerId: string,
  sessionId: string,
): void {
  const { data } = server;
  const { orgId, id } = profile;
  changeProfile(server, profile, sessionId, () => {
    data.profiles.put({ ...profile, ownerId });
    data.shares.remove({ orgId, profileId: id, clientId: ownerId });
  });
}

/** With all that is its own and nobody else's. Whoever else saw it is told. */
export function removeProfile(
  server: Server,
  profile: StoredProfile,
  { clientId: actorId }: Member,
  sessionId: string,
): void {
  const { data } = server;
  const { orgId, id } = profile;
  for (const member of data.members.list({ orgId })) {
    if (member.clientId === actorId || !seenBy(data, member, profile)) continue;
    tellOfProfile(server, profile, member.clientId, "deleted", actorId);
  }
  changeProfile(server, profile, sessionId, () => {
    data.profiles.remove({ orgId, id });
    data.removedThings.put({ orgId, id });
    data.shares.remove({ orgId, profileId: id });
    data.promptShelves.remove({ orgId, holderId: id });
    removePresets(server, { orgId, profileId: id });
    removeGenerations(server, { orgId, profileId: id });
    removeResults(server, { orgId, profileId: id });
    const interviews = [...data.interviews.held(orgId).values()].filter(({ profileId }) => profileId === id);
    // Whoever removed the profile has not removed them, and hears of it too.
    removeInterviews(server, orgId, interviews);
  });
}
