import { roleAllows } from "../../../src/lib/people/groupRoles";
import type { ProfileQuota, ResumeProfile } from "../../../src/lib/records/profiles";
import type { Member, StoredProfile } from "../../data";
import { RELOAD } from "../../frame/live";
import { profilesSeenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { removeResults } from "../applications/records";
import { removeGenerations } from "../generations/records";
import { removeInterviews } from "../interviews/interviews";
import { removePresets } from "../presets";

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

function peopleOf({ data }: Server, { orgId, id }: StoredProfile): string[] {
  const owner = data.profiles.find({ orgId, id })?.ownerId;
  const collaborators = data.shares.list({ orgId, profileId: id }).map(({ clientId }) => clientId);
  return owner ? [owner, ...collaborators] : collaborators;
}

/** Whoever sees the profile before the change or after it reads the list again; the session that made it has it. */
export function changeProfile(
  server: Server,
  profile: StoredProfile,
  sessionId: string,
  make: () => void,
): void {
  const people = new Set(peopleOf(server, profile));
  make();
  for (const clientId of peopleOf(server, profile)) people.add(clientId);
  reloadProfiles(server, profile.orgId, people, sessionId);
}

export function reloadProfiles(
  { live }: Server,
  orgId: string,
  people: ReadonlySet<string>,
  exceptSessionId = "",
): void {
  live.tell(({ clientId, sessionId, ...reader }) => {
    const isFor = reader.orgId === orgId && people.has(clientId) && sessionId !== exceptSessionId;
    return isFor ? RELOAD : undefined;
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

/** With all that is its own and nobody else's. */
export function removeProfile(server: Server, profile: StoredProfile, sessionId: string): void {
  const { data } = server;
  const { orgId, id } = profile;
  changeProfile(server, profile, sessionId, () => {
    data.profiles.remove({ orgId, id });
    data.removedThings.put({ orgId, id });
    data.shares.remove({ orgId, profileId: id });
    data.promptShelves.remove({ orgId, holderId: id });
    removePresets(server, { orgId, profileId: id });
    removeGenerations(server, { orgId, profileId: id });
    removeResults(server, { orgId, profileId: id });
  });
  const interviews = [...data.interviews.held(orgId).values()].filter(({ profileId }) => profileId === id);
  // Whoever removed the profile has not removed them, and hears of it too.
  removeInterviews(server, orgId, interviews);
}
