/*
 * Covers the profile list, the small texts of the profile editor and the password lock of prompts.
 * The three tests share no state: the first builds its own store with counted ids, and the last
 * works on locks that it passes along itself.
 */
import { expect, test } from "vitest";
import { formatExperienceDates, institutionInitial } from "./editorFields";
import {
  changePromptPassword,
  createPromptLock,
  hashPromptPassword,
  verifyPromptPassword,
} from "./promptLock";
import { createProfilesStore } from "./store";

test("the list of profiles never becomes empty by removal", () => {
  let count = 0;
  const store = createProfilesStore(() => `id-${++count}`);
  const added = store.addProfile();
  store.updateProfile(added.id, { name: "Ann" });
  store.updateProfile("gone", { name: "Nobody" });
  expect(store.get().map(({ name }) => name)).toEqual(["Default", "Ann"]);
  // The test relies on the default profile having taken the first counted id, "id-1".
  store.removeProfile("id-1");
  // Ann is now the only profile, so even her own id removes nothing.
  store.removeProfile(added.id);
  expect(store.get().map(({ name }) => name)).toEqual(["Ann"]);
});

test("texts of the editor", () => {
  expect([
    formatExperienceDates(" 2020 ", ""),
    formatExperienceDates("a", "b"),
    formatExperienceDates("", " "),
  ]).toEqual(["2020", "a – b", "Dates not set"]);
  expect([" mit", " "].map(institutionInitial)).toEqual(["M", "?"]);
});

test("the lock opens with its password only, and a new password gets a new salt", async () => {
  const lock = await createPromptLock("open sesame");
  expect(lock.salt).toMatch(/^[0-9a-f]{32}$/);
  expect(await verifyPromptPassword("open sesame", lock)).toBe(true);
  expect(await verifyPromptPassword("Open sesame", lock)).toBe(false);
  // The new password comes first, so "wrong" is the one checked against the lock.
  await expect(changePromptPassword("new", "wrong", lock)).rejects.toThrow("Current password is incorrect.");
  // Keeping the same password still has to produce a fresh salt.
  const changed = await changePromptPassword("open sesame", "open sesame", lock);
  expect(changed.salt).not.toBe(lock.salt);
  // Locks are stored on the server, so the form of the hash must never change.
  expect(await hashPromptPassword("P", "S")).toBe(
    "472b97a597351e898281fc627faeb4faa4335acd95be53e373310320bc15eedb",
  );
});
