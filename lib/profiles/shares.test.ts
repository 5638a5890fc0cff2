/*
 * Checks how profile share flags are filled in, limited by a group role, turned into drafts and
 * read back as rights on a profile. The permission tests build records with granted and compare
 * the flags that are on as a short text from flagsOf. The draft tests compare whole objects and
 * serialized text, because there the order of entries and keys counts. The access tests share one
 * list of profiles and partly pick from it by index, so its order matters.
 */
import { describe, expect, test } from "vitest";
import {
  type ProfileShareEntry,
  type ResumeProfile,
  SHARE_PERMISSION_FLAGS,
  type SharePermissionFlag,
  type SharePermissions,
} from "../records/profiles";
import {
  type AccessedProfile,
  analyticsProfiles,
  applicableProfiles,
  buildProfileShareDraft,
  buildProfileShareSync,
  canEditProfile,
  canProfileAccess,
  captionReviewProfiles,
  clampSharePermissions,
  expandSharePermissions,
  interviewProfiles,
  NO_SHARE_PERMISSIONS,
  normalizeSharePermissions,
  ownedProfiles,
  pickDefaultProfileId,
  profileAccessFor,
  serializeProfileShareDraft,
  sharedViewableProfiles,
  toggleSharePermission,
} from "./shares";

/**
 * Sets exactly the named flags and none that they imply, so granted("canApply") has canView off.
 * Tests that need the implied flags pass the result through expandSharePermissions.
 */
function granted(...flags: SharePermissionFlag[]): SharePermissions {
  return { ...NO_SHARE_PERMISSIONS, ...Object.fromEntries(flags.map((flag) => [flag, true])) };
}

/** The flags that are on, without their "can". */
function flagsOf(permissions: SharePermissions): string {
  // The text follows the order of SHARE_PERMISSION_FLAGS, not the key order of the record, so
  // expected strings must list flags in that order. slice(3) turns canViewAnalytics into
  // ViewAnalytics.
  return SHARE_PERMISSION_FLAGS.filter((flag) => permissions[flag])
    .map((flag) => flag.slice(3))
    .join(" ");
}

const everything = granted(...SHARE_PERMISSION_FLAGS);
const interviews = "View Interview ParticipateInterview ViewInterviews ReviewCaptions";

describe("one permission brings others with it", () => {
  // canUsePresets alone ends as View: any granted flag turns viewing on, while presets stay on
  // only beside canApply. With no flag granted, viewing stays off too.
  test.each<[SharePermissionFlag[], string]>([
    [["canEdit"], "View Edit"],
    [["canApply"], "View Apply UsePresets"],
    [["canInterview"], interviews],
    [["canParticipateInterview"], "View ParticipateInterview ViewInterviews ReviewCaptions"],
    [["canUsePresets"], "View"],
    [[], ""],
  ])("%j gives %j", (flags, expected) => {
    expect(flagsOf(expandSharePermissions(granted(...flags)))).toBe(expected);
  });

  // In the last row canInterview is still on, so the expansion after the click turns
  // canParticipateInterview back on and the click changes nothing.
  test.each<[string, SharePermissions, SharePermissionFlag, boolean, string]>([
    ["viewing off clears everything", everything, "canView", false, ""],
    ["applying on", granted(), "canApply", true, "View Apply UsePresets"],
    [
      "applying off takes the presets along",
      granted("canView", "canApply", "canUsePresets"),
      "canApply",
      false,
      "View",
    ],
    [
      "registering off leaves taking part",
      expandSharePermissions(granted("canInterview")),
      "canInterview",
      false,
      "View ParticipateInterview ViewInterviews ReviewCaptions",
    ],
    [
      "taking part cannot go while registering is on",
      expandSharePermissions(granted("canInterview")),
      "canParticipateInterview",
      false,
      interviews,
    ],
  ])("%s", (_name, permissions, flag, value, expected) => {
    expect(flagsOf(toggleSharePermission(permissions, flag, value))).toBe(expected);
  });

  test("only true grants", () => {
    // The number 1 and the text "true" grant nothing, and the unknown key is dropped. canView
    // stays off although canApply is on, because normalizing does not expand.
    expect(
      normalizeSharePermissions({ canView: 1, canEdit: "true", canApply: true, extra: true }),
    ).toStrictEqual(granted("canApply"));
    expect(normalizeSharePermissions(null)).toBeUndefined();
  });
});

describe("a teammate's group role limits the share", () => {
  // The owner row asks for canEdit without canView. That role may hold every flag, yet the result
  // is empty, because clamping wants canView in the request itself.
  test.each([
    ["manager", everything, flagsOf(everything)],
    ["application_support", everything, "View Apply UsePresets ViewAnalytics"],
    ["job_search_specialist", everything, ""],
    ["owner", granted("canEdit"), ""],
  ])("%s", (role, requested, expected) => {
    expect(flagsOf(clampSharePermissions(role, requested))).toBe(expected);
  });
});

describe("the share draft", () => {
  const row = (id: string, role: string, permissions: SharePermissions) => ({
    collaboratorClientId: id,
    collaboratorRole: role,
    collaborator: {
      clientId: id,
      fullName: "",
      email: "",
      username: "",
      hasAvatar: false,
      avatarUpdatedAt: null,
    },
    ...permissions,
  });

  test("drafts that grant the same have the same text", () => {
    const ann = row("ann", "owner", granted("canView", "canInterview"));
    const bob = row("bob", "member", everything);
    const draft = buildProfileShareDraft("p1", [bob, ann]);
    // Rebuilds the permissions with their keys reversed. JSON.stringify writes keys in insertion
    // order, so without normalizing the same grants would give another text.
    const reversed = (entry: ProfileShareEntry): ProfileShareEntry => ({
      ...entry,
      permissions: Object.fromEntries(Object.entries(entry.permissions).reverse()) as SharePermissions,
    });
    const edited = { profileId: "p1", shares: [...draft.shares].reverse().map(reversed) };
    expect(serializeProfileShareDraft(edited)).toBe(serializeProfileShareDraft(draft));
  });

  test("the server gets ids and flags, in order", () => {
    // The rows start with bob, but ann must come out first, her share kept with all flags off, and
    // bob's cut to the four that his role leaves him.
    const draft = buildProfileShareDraft("p1", [
      row("bob", "member", everything),
      row("ann", "owner", granted()),
    ]);
    const sync = buildProfileShareSync(draft);
    expect(sync).toStrictEqual({
      profileId: "p1",
      shares: [
        { collaboratorClientId: "ann", ...granted() },
        {
          collaboratorClientId: "bob",
          ...granted("canView", "canApply", "canUsePresets", "canViewAnalytics"),
        },
      ],
    });
    // toStrictEqual ignores the order of keys, so the order is compared separately.
    expect(Object.keys(sync.shares[0])).toEqual(["collaboratorClientId", ...SHARE_PERMISSION_FLAGS]);
  });
});

describe("who may do what with a profile", () => {
  const shared = (id: string, ...flags: SharePermissionFlag[]): AccessedProfile => ({
    id,
    profileAccess: "collaborator",
    sharePermissions: expandSharePermissions(granted(...flags)),
  });
  // The profile "new" has neither access kind nor flags and counts as owned. "stranger" has every
  // flag but no access kind, so for a signed-in user it is neither owned nor shared.
  const profiles: AccessedProfile[] = [
    { id: "own", profileAccess: "owner" },
    { id: "new" },
    shared("applied", "canApply"),
    shared("analysed", "canViewAnalytics"),
    shared("interviewed", "canInterview"),
    shared("nothing"),
    { id: "stranger", sharePermissions: everything },
  ];
  const ids = (list: AccessedProfile[]) => list.map(({ id }) => id).join(" ");

  test("profile lists", () => {
    // The unsigned entry passes an empty client id, which makes even "stranger" owned. "nothing"
    // lacks canView and is absent from the lists made for "me".
    expect({
      owned: ids(ownedProfiles(profiles, "me")),
      shared: ids(sharedViewableProfiles(profiles, "me")),
      applicable: ids(applicableProfiles(profiles, "me")),
      analytics: ids(analyticsProfiles(profiles, "me")),
      interviews: ids(interviewProfiles(profiles, "me")),
      captions: ids(captionReviewProfiles(profiles, "me")),
      unsigned: ids(ownedProfiles(profiles, "")),
    }).toEqual({
      owned: "own new",
      shared: "applied analysed interviewed",
      applicable: "own new applied",
      analytics: "own new analysed",
      interviews: "own new interviewed",
      captions: "own new interviewed",
      unsigned: ids(profiles),
    });
  });

  // An r means read is allowed, a w update, a dash a refusal. Applying gives kestrova rw but
  // editing only r-, since changes there take canApply. Reviewing captions opens copilot for
  // reading, yet not the calendar, which needs an interview flag.
  test.each<[AccessedProfile, string]>([
    [profiles[0], "profiles rw, kestrova rw, calendar rw, copilot rw, analytics r-, groups rw"],
    [shared("a", "canApply"), "profiles r-, kestrova rw, calendar --, copilot --, analytics --, groups --"],
    [shared("a", "canEdit"), "profiles rw, kestrova r-, calendar --, copilot --, analytics --, groups --"],
    [
      shared("a", "canViewAnalytics"),
      "profiles r-, kestrova r-, calendar --, copilot --, analytics r-, groups --",
    ],
    [
      shared("a", "canReviewCaptions"),
      "profiles r-, kestrova r-, calendar --, copilot r-, analytics --, groups --",
    ],
    [
      shared("a", "canInterview"),
      "profiles r-, kestrova r-, calendar rw, copilot rw, analytics --, groups --",
    ],
    [shared("a"), "profiles --, kestrova --, calendar --, copilot --, analytics --, groups --"],
    [profiles[6], "profiles --, kestrova --, calendar --, copilot --, analytics --, groups --"],
  ])("access of %j", (profile, expected) => {
    const access = profileAccessFor(profile, "me");
    const features = ["profiles", "kestrova", "calendar", "copilot", "analytics", "groups"] as const;
    const rights = features.map((feature) => {
      const reads = canProfileAccess(access, feature, "read") ? "r" : "-";
      const writes = canProfileAccess(access, feature, "update") ? "w" : "-";
      return `${feature} ${reads}${writes}`;
    });
    expect(rights.join(", ")).toBe(expected);
  });

  test("a profile shared for editing can be edited, not deleted", () => {
    const profile = shared("a", "canEdit");
    expect(canEditProfile(profile, "me")).toBe(true);
    expect(canProfileAccess(profileAccessFor(profile, "me"), "profiles", "delete")).toBe(false);
  });

  // In the first row the list is searched before the single id, and analysed is not applicable, so
  // applied wins over own. In the second nothing selected is usable, so the first applicable
  // profile is taken. In the third no profile is applicable, so the selected one stands.
  test.each<
    [Pick<ResumeProfile, "id">[], { selectedProfileId?: unknown; selectedProfileIds?: unknown }, string]
  >([
    [profiles, { selectedProfileIds: ["analysed", "applied"], selectedProfileId: "own" }, "applied"],
    [profiles, { selectedProfileIds: "applied", selectedProfileId: "gone" }, "own"],
    [[profiles[3], profiles[4]], { selectedProfileId: "interviewed" }, "interviewed"],
    [[], { selectedProfileId: "own" }, ""],
  ])("the jobs workspace starts on a profile to apply with", (known, selection, expected) => {
    expect(pickDefaultProfileId(known, selection, "me")).toBe(expected);
  });
});
