import { expect, test } from "vitest";
import type { ChatChannel, ChatMember } from "#lib/records/chat";
import { isInvitableMember, resolveComposerMentionCandidates, searchPeople } from "./people";

const me = { clientId: "me", fullName: "Zoe Own" };
const emil = { clientId: "emil", fullName: "Émil Roth", orgRole: "profile_manager" };
const fay = { clientId: "fay", fullName: "fay Berg", email: "f@example.com" };
const everybody: ChatMember[] = [fay, me, emil];
const namesOf = (people: ChatMember[]) => people.map(({ fullName }) => fullName);

const direct = { channelType: "dm", visibility: "restricted", name: "Gone Person" };

test.each<[string, object, ChatMember[], string[]]>([
  ["a public channel", { visibility: "global" }, [], ["fay Berg", "Émil Roth"]],
  ["a private channel", { visibility: "restricted" }, [me, emil], ["Émil Roth"]],
  ["a private channel whose members are not loaded", { visibility: "restricted" }, [], []],
  ["a direct message", { ...direct, dmPeerClientId: "fay" }, [], ["fay Berg"]],
  ["a direct message with somebody unknown", { ...direct, dmPeerClientId: "gone" }, [], ["Gone Person"]],
])("only the others who can read it are offered for a mention in %s", (_, channel, members, names) => {
  expect(namesOf(resolveComposerMentionCandidates(channel as ChatChannel, "me", members, everybody))).toEqual(
    names,
  );
});

test.each([
  ["", ["Zoe Own", "Émil Roth", "fay Berg"]],
  [" F@EXAMPLE ", ["fay Berg"]],
  ["profile manager", ["Émil Roth"]],
  ["nobody", []],
])("the directory searched for %j has oneself first, then the others by name", (search, names) => {
  expect(namesOf(searchPeople(everybody, search, "me"))).toEqual(names);
});

test("neither oneself nor the system's own accounts can be invited", () => {
  const system = [{ clientId: "__all" }, { clientId: "a", username: "__global__", fullName: "All" }];
  expect([me, ...system, fay].filter((person) => isInvitableMember(person, "me"))).toEqual([fay]);
});
