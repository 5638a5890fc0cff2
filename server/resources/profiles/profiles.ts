import type { Based, Unchecked } from "#lib/api/kinds";
import type { ProfileApi, SavedProfile } from "#lib/api/profiles";
import { isUsableId } from "#lib/ids";
import { normalizeProfile } from "#lib/profiles/record";
import { canEditProfile } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { EXTRA_SECTION_KEYS } from "#lib/records/resume";
import { asRecord } from "#lib/values";
import type { Member, StoredProfile } from "../../data";
import { settleEdits } from "../../frame/edits";
import { limitSize, refuse } from "../../frame/refusals";
import { ownProfile, requireRole, seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { appStateOf } from "../appState";
import { changeProfile, profileList, quotaOf, removeProfile } from "./profileRecords";
import { saveShares } from "./shares";

/** Its names stand beside every job that has a resume of it. */
const LONGEST_NAMES = 1000;
/** Every window of the people who see the profile loads it whole. A long career has a tenth of this. */
const LONGEST_PROFILE = 500_000;
const LISTS = [
  "experience",
  "education",
  "certifications",
  "techStackFocus",
  "otherLinks",
  ...EXTRA_SECTION_KEYS,
];
const MOST_ENTRIES = { ...Object.fromEntries(LISTS.map((list) => [list, 500])), shares: 5000 };

export function profileRoutes(server: Server): void {
  const { routes, data, now } = server;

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

  /** Access belongs to whoever asks, and presets are saved on their own. */
  const readContent = (sent: unknown, id: string) =>
    normalizeProfile(
      { ...asRecord(sent), id, profileAccess: null, sharePermissions: null, presetResumes: [] },
      now(),
    );

  /** What is to be stored. A profile that its owner has deleted must not come back as somebody else's. */
  const settleContent = (
    member: Member,
    id: string,
    body: Unchecked<SavedProfile & Based<SavedProfile>>,
  ): ResumeProfile => {
    const { orgId } = member;
    const { profile: base } = asRecord(body.base);
    const edited = readContent(body.profile, id);
    const stored = data.profiles.find({ orgId, id });
    if (stored) {
      requireEdit(member, stored);
      const present = readContent(stored.content, id);
      return settleEdits({ base: base ? readContent(base, id) : present, edited }, present, body.replace);
    }
    if (base || data.removedThings.find({ orgId, id })) throw refuse("PROFILES_NOT_FOUND");
    if (!isUsableId(id)) throw refuse(400, "A profile's id has letters, digits, dots and dashes.");
    requireFreeSlot(member);
    return edited;
  };

  routes.member<ProfileApi>(
    {
      "GET /api/workspace/profiles": ({ member }) => {
        const { selectedProfileId, selectedProfileIds } = appStateOf(server, member);
        return { state: { ...profileList(server, member), selectedProfileId, selectedProfileIds } };
      },

      "PUT /api/workspace/profiles/:id": ({ member, session, params: { id }, body }) => {
        const { orgId, clientId } = member;
        // Under a person's id lie the prompts that they keep for themselves.
        if (data.accounts.find({ id })) throw refuse(400, "A profile needs an id of its own.");
        const content = settleContent(member, id, body);
        limitSize([content.name, content.fullName], LONGEST_NAMES, "The profile's name is too long.");
        limitSize(content, LONGEST_PROFILE, "The profile is too long to be saved.");
        const ownerId = data.profiles.find({ orgId, id })?.ownerId ?? clientId;
        const profile = { orgId, id, ownerId, content };
        changeProfile(server, profile, session.id, () => {
          data.profiles.put(profile);
          const base = asRecord(body.base).profileShareSync;
          saveShares(server, profile, clientId, { base, edited: body.profileShareSync }, body.replace);
        });
        return { state: profileList(server, member) };
      },

      "DELETE /api/workspace/profiles/:id": ({ member, session, params }) => {
        requireRole(member, "profiles", "delete");
        // One that is gone already is no reason to complain.
        if (data.profiles.find({ orgId: member.orgId, id: params.id })) {
          removeProfile(server, ownProfile(data, member, params.id), member, session.id);
        }
        return { state: profileList(server, member) };
      },
    },
    {
      "GET /api/workspace/profiles": { inTurn: true },
      "PUT /api/workspace/profiles/:id": { most: MOST_ENTRIES },
    },
  );
}
