import { beforeEach, expect, test, vi } from "vitest";
import { clearAuthSession, sessionEndText } from "#client/backend/session";
import { blankSharePermissionsForRole } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { testStorage } from "#lib/testStorage";
import { joinGroup } from "../../../server/testing";
import * as editing from "../../profiles/editing";
import { session } from "../session/session";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { profilesInputs } from "./forProfiles";
import { activeProfileId, profileQuota, profiles, resolveProfileSelection, selectProfiles } from "./profiles";
import { addProfile, handleRemoveProfile, reloadProfiles, saveProfile } from "./saving";

beforeEach(() => void vi.stubGlobal("localStorage", testStorage()));

const profile = (id: string, fields: Partial<ResumeProfile> = {}) => ({ id, ...fields }) as ResumeProfile;
const shared = { profileAccess: "collaborator" } as const;
const noFlags = {} as ResumeProfile["sharePermissions"];

test.each([
  ["what is chosen", ["a", "b"], { selectedProfileId: "b", selectedProfileIds: ["b", "a"] }, "b", ["b"]],
  ["nothing chosen", ["a", "b"], { selectedProfileId: "", selectedProfileIds: [] }, "a", ["a"]],
  ["a profile that is gone", ["a"], { selectedProfileId: "b", selectedProfileIds: ["b"] }, "a", ["a"]],
  ["no profiles", [], { selectedProfileId: "b", selectedProfileIds: ["b"] }, "", []],
])("the selection with %s", (_case, ids, chosen, selectedProfileId, selectedProfileIds) => {
  const known = ids.map((id) => profile(id));
  expect(resolveProfileSelection(known, chosen, "me")).toEqual({ selectedProfileId, selectedProfileIds });
  const foreign = profile("x", { ...shared, sharePermissions: noFlags });
  expect(resolveProfileSelection([foreign, ...known], chosen, "me").selectedProfileId).toBe(
    selectedProfileId,
  );
});

const changed = (stored: ResumeProfile, fields: Partial<ResumeProfile>) => ({
  base: { profile: stored },
  edited: { profile: { ...stored, ...fields } },
});

test("profiles are made, saved and removed, and the quota is kept", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const mara = await signUp("Mara Lind");
  signIn(mara);
  await enter();
  const { id } = addProfile();
  expect(activeProfileId.get()).toBe(id);
  await until(profileQuota, (quota) => quota?.used === 1);

  const [stored] = profiles.get();
  const saved = await saveProfile(changed(stored, { fullName: "Mara Lind" }));
  expect(saved?.fullName).toBe("Mara Lind");

  await mara.ask(`PUT /api/workspace/profiles/${id}`, { profile: { id, fullName: "From elsewhere" } });
  await reloadProfiles();
  expect(profiles.get()[0].fullName).toBe("From elsewhere");

  profileQuota.set({ used: 3, limit: 3, remaining: 0 });
  expect(addProfile().id).toBe(id);
  expect(toast.get()?.message).toBe(
    "Profile limit reached (3/3). Ask your group manager for more allowance.",
  );
  handleRemoveProfile(id);
  await until(profiles, (list) => list.length === 0);
});

test("a save that reaches no server fails, and an ended session leads to the sign-in page", async () => {
  const { signUp, signIn, enter, network, clock } = await openRoot();
  const mara = await signUp("Mara Lind");
  await mara.ask("PUT /api/workspace/profiles/p-1", { profile: { id: "p-1" } });
  signIn(mara, { expiresAt: Date.now() + 3_600_000 });
  await enter();
  const edited = changed(profiles.get()[0], { fullName: "Edited" });

  network.fail();
  await expect(saveProfile(edited)).rejects.toThrow();
  expect(toast.get()?.variant).toBe("error");
  // The editor's copy still differs from the list, and so counts as unsaved.
  expect(profiles.get()[0].fullName).not.toBe("Edited");
  network.mend();

  await mara.ask("POST /api/auth/logout");
  await expect(saveProfile(edited)).rejects.toThrow();
  expect(sessionEndText()).toContain("Your session expired.");
  expect(session.get()).toBeNull();
  await expect(saveProfile(edited)).rejects.toThrow("Profile save failed.");

  // A server may say when its sessions end.
  signIn(mara, { expiresAt: clock.now() + 3_600_000 });
  expect(session.get()).not.toBeNull();
  clock.pass(3_600_000);
  expect(session.get()).toBeNull();
  expect(sessionEndText()).toContain("Your session expired.");
});

test("a shared profile is edited only with the right to", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const mara = await signUp("Mara Lind");
  signIn(mara);
  await enter();
  const foreign = profile("x", { ...shared, sharePermissions: noFlags });
  profiles.set([foreign]);
  selectProfiles({ selectedProfileId: "x" });
  await expect(saveProfile(changed(foreign, {}))).rejects.toThrow(
    "You do not have permission to edit this profile.",
  );
  handleRemoveProfile("x");
  expect(toast.get()?.message).toBe("You cannot delete a shared profile.");
  expect(profiles.get()).toHaveLength(1);

  const mayEdit = {
    ...foreign,
    sharePermissions: { ...blankSharePermissionsForRole("owner"), canEdit: true },
  };
  const shown = (stored: ResumeProfile) =>
    editing.withEdits(stored, profilesInputs.editor.get(), profilesInputs.workspace.get());
  profiles.set([mayEdit]);
  editing.editProfile(profilesInputs, "x", { bio: "Sails." });
  const typed = { profile: { bio: "Sails." }, isProfileChanged: true };
  expect(shown(mayEdit)).toMatchObject({ ...typed, lock: null });
  // Whoever is writing when the right goes keeps their words, and is asked before they give them up.
  expect(shown(foreign)).toMatchObject({ ...typed, lock: "gone" });
  editing.closeProfile(profilesInputs, "x");
  expect(shown(foreign)).toMatchObject({ profile: foreign, lock: "share" });
});

test("what was typed stays in sight when its profile is deleted, or the role may only read from now on", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const [theo, mara] = [await signUp("Theo Almeida"), await signUp("Mara Lind")];
  await joinGroup(theo, mara);
  const member = `/api/groups/${theo.orgId}/members/${mara.clientId}` as const;
  await theo.ask(`PATCH ${member}`, { role: "profile_manager" });
  await theo.ask(`PATCH ${member}/allocations`, { profileQuota: 2 });
  for (const id of ["p1", "p2"])
    await mara.ask(`PUT /api/workspace/profiles/${id}`, { profile: { fullName: id } });
  signIn(mara, { groups: (await mara.ask("GET /api/groups/mine")).groups });
  await enter();
  const opened = () =>
    editing.openedProfile(
      profilesInputs.profiles.get(),
      profilesInputs.editor.get(),
      profilesInputs.workspace.get(),
    );

  editing.openProfile(profilesInputs, "p1");
  editing.editProfile(profilesInputs, "p1", { bio: "Sails." });
  await theo.ask(`DELETE /api/groups/${theo.orgId}/profiles/p1`);
  await until(profiles, (known) => known.length === 1);
  expect(opened()).toMatchObject({ lock: "gone", profile: { fullName: "p1", bio: "Sails." } });
  editing.closeProfile(profilesInputs, "p1");
  expect(opened()).toBeNull();

  editing.openProfile(profilesInputs, "p2");
  editing.editProfile(profilesInputs, "p2", { bio: "Rows." });
  // The end of something that took long, such as a transfer.
  editing.closeProfile(profilesInputs, "p1");
  await theo.ask(`PATCH ${member}`, { role: "application_support" });
  await until(profilesInputs.workspace, ({ canEditProfiles }) => !canEditProfiles);
  expect(opened()).toMatchObject({ lock: "role", isOwner: true, profile: { bio: "Rows." } });
});

test("what is typed outlives a save that runs, a teammate's change, a new sign-in and the window", async () => {
  const { signUp, signIn, enter, openElsewhere: openAgain } = await openRoot();
  const mara = await signUp("Mara Lind");
  const put = (fields: object) =>
    mara.ask("PUT /api/workspace/profiles/p", { profile: { id: "p", ...fields } });
  await put({ fullName: "Mara" });
  signIn(mara);
  await enter();
  const edit = (fields: Partial<ResumeProfile>) => editing.editProfile(profilesInputs, "p", fields);
  const shown = () =>
    editing.withEdits(profiles.get()[0], profilesInputs.editor.get(), profilesInputs.workspace.get());

  edit({ bio: "Sails." });
  const saving = editing.saveProfile(profilesInputs, "p");
  edit({ name: "Backend" });
  await saving;
  expect(profiles.get()[0]).toMatchObject({ fullName: "Mara", bio: "Sails.", name: "Profile" });
  expect(shown()).toMatchObject({ isProfileChanged: true, profile: { name: "Backend" } });

  await put({ fullName: "Mara Lind", bio: "Sails." });
  await reloadProfiles();
  clearAuthSession();
  signIn(mara);
  await enter();
  expect(shown().profile).toMatchObject({ fullName: "Mara Lind", bio: "Sails.", name: "Backend" });
  await editing.saveProfile(profilesInputs, "p");
  expect(shown()).toMatchObject({
    isProfileChanged: false,
    stored: { fullName: "Mara Lind", name: "Backend" },
  });

  edit({ bio: "Sails at night." });
  editing.openProfile(profilesInputs, "p");
  openAgain();
  signIn(mara);
  await enter();
  expect(shown()).toMatchObject({ isProfileChanged: true, profile: { bio: "Sails at night." } });
  expect(profilesInputs.editor.get().open?.id).toBe("p");

  await editing.saveProfile(profilesInputs, "p");
  openAgain();
  signIn(mara);
  await enter();
  expect(profilesInputs.editor.get()).toEqual({ open: null, profiles: {}, shares: {} });
});

test("a new profile that did not reach the server stays when a list comes, and is saved later", async () => {
  const { signUp, signIn, enter, network } = await openRoot();
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail();
  const { id } = addProfile();
  await until(toast, (shown) => shown?.variant === "error");
  editing.editProfile(profilesInputs, id, { fullName: "Mara Lind" });
  network.mend();
  await reloadProfiles();
  await editing.saveProfile(profilesInputs, id);
  expect(profileQuota.get()?.used).toBe(1);
  expect(profiles.get()).toMatchObject([{ id, fullName: "Mara Lind" }]);
});

test("a first profile that the server refused can be removed", async () => {
  const { signUp, signIn, enter, network } = await openRoot();
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail(() => new Response("{}", { status: 403 }));
  const { id } = addProfile();
  await until(toast, (shown) => shown?.variant === "error");
  network.mend();
  handleRemoveProfile(id);
  await until(profiles, (list) => list.length === 0);
});

const shareEntry = (collaboratorClientId: string) => ({
  collaboratorClientId,
  permissions: blankSharePermissionsForRole("owner"),
  collaboratorRole: "owner" as const,
});
const shareDraft = (profileId: string, ...ids: string[]) => ({ profileId, shares: ids.map(shareEntry) });
const sharedWith = (id: string) =>
  profilesInputs.editor.get().shares[id]?.edited.shares.map((entry) => entry.collaboratorClientId);

test("an invitation needs a list that was loaded, and outlives its next load and a save that runs", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const mara = await signUp("Mara Lind");
  await mara.ask("PUT /api/workspace/profiles/p", { profile: { id: "p" } });
  signIn(mara);
  await enter();
  const invite = (id: string) =>
    editing.editShares(profilesInputs, "p", (shares) => [...shares, shareEntry(id)]);

  invite("ann");
  expect(sharedWith("p")).toBeUndefined();
  const loaded = shareDraft("p", "bo");
  editing.takeLoadedShares(profilesInputs, loaded, undefined);
  invite("cy");
  editing.takeLoadedShares(profilesInputs, shareDraft("p", "bo"), loaded);
  const saving = editing.saveProfile(profilesInputs, "p");
  invite("di");
  await saving;
  expect(sharedWith("p")).toEqual(["bo", "cy", "di"]);
  expect(
    editing.withEdits(profiles.get()[0], profilesInputs.editor.get(), profilesInputs.workspace.get())
      .areSharesChanged,
  ).toBe(true);
});

test("a list of shares that comes late neither takes back what was saved nor reaches another profile", () => {
  const first = shareDraft("a", "ann");
  editing.takeLoadedShares(profilesInputs, first, undefined);
  const saved = shareDraft("a", "ann", "bo");
  editing.takeLoadedShares(profilesInputs, saved, first);
  editing.takeLoadedShares(profilesInputs, shareDraft("a", "ann"), first);
  editing.takeLoadedShares(profilesInputs, shareDraft("b", "cy"), undefined);
  expect([sharedWith("a"), sharedWith("b")]).toEqual([["ann", "bo"], ["cy"]]);
});
