import { expect, test } from "vitest";
import {
  chatDisplayName,
  getAvatarInitials,
  getGroupColor,
  getGroupInitials,
  groupMemberDisplayName,
  memberDisplayName,
  type NamedPerson,
  profileInitials,
} from "./displayNames";

test.each<[NamedPerson, { workspace: string; group: string; chat: string }]>([
  [
    { fullName: " Ann Lee ", email: "a@b.co" },
    { workspace: "Ann Lee", group: " Ann Lee ", chat: "Ann Lee" },
  ],
  [
    { username: "Ann.van-LEE@b.co", email: "ann.van-lee@b.co", clientId: "c1" },
    { workspace: "Ann Van Lee", group: "ann.van-lee@b.co", chat: "ann.van-lee@b.co" },
  ],
  [
    { username: "ann", email: "a@b.co" },
    { workspace: "ann", group: "a@b.co", chat: "ann" },
  ],
  [
    { username: "ann@b.co", clientId: "c1" },
    { workspace: "ann@b.co", group: "ann@b.co", chat: "c1" },
  ],
  [{ clientId: "c1" }, { workspace: "c1", group: "c1", chat: "c1" }],
  [{}, { workspace: "Member", group: "Member", chat: "" }],
])("%j is called %j", (person, names) => {
  expect({
    workspace: memberDisplayName(person),
    group: groupMemberDisplayName(person),
    chat: chatDisplayName(person),
  }).toEqual(names);
});

test.each([
  ["First Middle Last", "a@b.co", "", "FL"],
  ["Single", "a@b.co", "", "SI"],
  [" ", "jdoe@b.co", "u", "JD"],
  ["", null, "u_19", "U_"],
  ["", "", " ", "?"],
])("the avatar of %j, %j, %j shows %s", (fullName, email, fallback, initials) => {
  expect(getAvatarInitials(fullName, email, fallback)).toBe(initials);
});

test("initials and colours of profiles and groups", () => {
  expect([profileInitials("", "backend 2025"), profileInitials(" ", "")]).toEqual(["B2", "?"]);
  const groups = ["Acme Talent Partners", "x", " ", "Zoë 🦊 Fox", "🦊🦊🦊"];
  expect(groups.map(getGroupInitials)).toEqual(["AT", "X", "GR", "Z🦊", "🦊🦊"]);
  expect(["", "a", "abc"].map(getGroupColor)).toEqual(["#611f69", "#2d5a8c", "#611f69"]);
});
