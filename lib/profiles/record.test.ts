/*
 * Checks that whatever the server or storage holds turns into a complete profile, and that edits
 * keep it in order. Malformed records go in and the tests look at what was kept, filled in or
 * dropped, for the whole profile, its entry lists and its contact links. The clock and the id
 * source are passed in, which keeps the results predictable. Colour helpers are tested at the end.
 */
import { describe, expect, test } from "vitest";
import { normalizeProfileColor, profileChipStyle, profileColorFor, profileColorHash } from "./colors";
import { normalizeProfile, normalizeProfileContact, patchProfile } from "./record";

const NOW = 99;
/**
 * Each call starts a separate count at id-1, so tests do not depend on one another.
 */
const countingIds = () => {
  let count = 0;
  return () => `id-${++count}`;
};

describe("a profile as it comes from the server", () => {
  test("keeps what it knows and mends the rest", () => {
    const experience = [{ id: "e1", company: "Acme", years: 4 }];
    const stored = {
      id: "p1",
      profileAccess: "admin",
      sharePermissions: { canView: 1, canApply: true },
      name: 5,
      targetRole: "Old field",
      nationalityCode: "de",
      color: "red",
      experience,
      education: "none",
      publications: [null, { id: " x ", title: 4, venue: "ACM", extra: 1 }, { title: "No id" }],
      presetResumes: [{ id: "a", fileName: "a.pdf" }],
      techStackFocus: ["react", "React", "not a technology"],
    };
    const profile = normalizeProfile(stored, NOW, countingIds());
    // The publication without an id takes id-1, the first generated one, because the profile and
    // the entries before it bring their own; " x " is merely trimmed.
    expect(profile).toMatchObject({
      id: "p1",
      name: "Profile",
      bio: "",
      nationalityCode: "DE",
      color: "red",
      education: [],
      publications: [
        { id: "x", title: "", venue: "ACM", date: "", detail: "" },
        { id: "id-1", title: "No id", venue: "", date: "", detail: "" },
      ],
      presetResumes: [],
      techStackFocus: ["React"],
    });
    // The number in years survives, because work history keeps fields beyond the known texts,
    // whereas a publication loses its extra one.
    expect(profile.experience).toMatchObject(experience);
    const broken = normalizeProfile(
      { experience: [null, { role: {} }], education: [7], certifications: [[]] },
      0,
    );
    // An object in place of a role reads as blank text, and entries that are null, a number or an
    // array disappear.
    expect(broken).toMatchObject({
      experience: [{ role: "", company: "" }],
      education: [],
      certifications: [],
    });
    // A permission has to be exactly true: the 1 stored for canView does not grant it.
    expect(profile.sharePermissions).toMatchObject({ canView: false, canApply: true });
    expect(profile).not.toHaveProperty("profileAccess");
    expect(profile).not.toHaveProperty("targetRole");
    expect(profile.publications?.[0]).not.toHaveProperty("extra");
  });

  // An empty id or name is still a string and is kept, while a blank colour is replaced by a
  // derived one. Only a missing name becomes "Profile".
  test.each([
    [null, { name: "Default", color: "#22c55e" }],
    [
      { id: "", name: "", color: " " },
      { id: "", name: "", color: "#f59e0b" },
    ],
    [{ id: "p1" }, { name: "Profile", color: profileColorFor("p1", "Profile") }],
  ])("%j", (stored, expected) => {
    expect(normalizeProfile(stored, NOW)).toMatchObject(expected);
  });
});

test.each([
  ["https://www.linkedin.com/in/ann/", ["My LinkedIn", "Blog", "Code"]],
  ["", ["Profile", "My LinkedIn", "Blog", "Code"]],
])("with %j as LinkedIn address the links are %j", (linkedin, labels) => {
  const contact = normalizeProfileContact({
    linkedin,
    otherLinks: [
      { label: "Profile", url: "LinkedIn.com/in/ann" },
      { label: "My LinkedIn", url: "linkedin.com/in/ann/projects" },
      { label: "Blog", url: "ann.example" },
      null,
      { label: "Code", url: "https://github.com/ann" },
    ],
  });
  expect(contact.otherLinks.map(({ label }) => label)).toEqual(labels);
});

test("a technology named twice in an edit is kept once", () => {
  const profile = normalizeProfile({ id: "p1", techStackFocus: ["React"] }, NOW);
  const patched = patchProfile(profile, ({ techStackFocus }) => ({
    techStackFocus: [...techStackFocus, "react", "Go"],
  }));
  expect(patched.techStackFocus).toEqual(["React", "Go"]);
  expect(patchProfile(profile, { bio: "Hi" }).techStackFocus).toEqual(["React"]);
});

test("colours", () => {
  // Three hex digits pass and are only trimmed, keeping their case; four digits or a colour name
  // give the fallback.
  expect([" #0AF ", "#abcd", "red", "", null].map(normalizeProfileColor)).toEqual([
    "#0AF",
    "#06b6d4",
    "#06b6d4",
    "#06b6d4",
    "#06b6d4",
  ]);
  // For "abc" the value is (97 × 31 + 98) × 31 + 99 = 96354, and a single character gives its own
  // code, 58 for the colon.
  expect([profileColorHash("abc"), profileColorHash(":")]).toEqual([96354, 58]);
  expect(profileChipStyle("#0af").background).toBe("color-mix(in oklab, #0af 16%, transparent)");
});
