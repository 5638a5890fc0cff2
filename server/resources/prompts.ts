import { roleAllows } from "../../src/lib/people/groupRoles";
import { defaultResumePrompt } from "../../src/lib/profiles/defaultPrompt";
import { normalizeStringMap } from "../../src/lib/profiles/preferences";
import {
  ensureProfileCatchAllPrompts,
  makeCatchAllPrompt,
  normalizePromptPreset,
} from "../../src/lib/profiles/prompts";
import { canEditProfile } from "../../src/lib/profiles/shares";
import type { PromptLock, PromptPreset } from "../../src/lib/records/prompts";
import { asList, asRecord, asText, isRecord, trimmedText } from "../../src/lib/values";
import type { Member, PromptShelf } from "../data";
import { limitSize, refuse } from "../frame/refusals";
import { profilesSeenBy, visibleProfile } from "../frame/rights";
import type { Server } from "../frame/server";

/** Of all prompts that are kept in one place. The built-in one has 17,400, and each view of the library reads them. */
const LONGEST_SHELF = 5_000_000;

/** The prompts belong to the profile, so everyone who tailors for it uses the same ones. */
export function promptsOfProfile({ data }: Server, orgId: string, profileId: string): PromptPreset[] {
  const prompts = data.promptShelves.find({ orgId, holderId: profileId })?.prompts ?? [];
  if (prompts.length === 0) return [makeCatchAllPrompt(profileId, defaultResumePrompt)];
  return ensureProfileCatchAllPrompts(prompts, [profileId]);
}

/** All that the member may read: of their profiles, and what they keep for no profile. */
function libraryOf(server: Server, member: Member): PromptPreset[] {
  const { orgId, clientId } = member;
  const own = server.data.promptShelves.find({ orgId, holderId: clientId })?.prompts ?? [];
  const profiles = profilesSeenBy(server.data, member);
  return [...profiles.flatMap(({ id }) => promptsOfProfile(server, orgId, id)), ...own];
}

function withoutBodies(prompts: PromptPreset[]): PromptPreset[] {
  return prompts.map((prompt) => ({ ...prompt, text: "", textLoaded: false }));
}

/** The starred prompts and the lock always; the prompts themselves only when they are asked for. */
export function promptSettingsOf(
  server: Server,
  member: Member,
  query: { includePrompts?: string; includePromptBodies?: string },
) {
  const { orgId, clientId } = member;
  const stored = server.data.promptChoices.find({ orgId, clientId })?.choices;
  const choices = {
    gptPrompt: "",
    gptPromptActivePresetId: "",
    gptPromptActivePresetIdByProfileId: {},
    ...stored,
    gptPromptLock: stored?.gptPromptLock ?? null,
  };
  if (query.includePrompts !== "1") return { ...choices, promptLibraryIncluded: false };
  const library = libraryOf(server, member);
  const gptPromptPresets = query.includePromptBodies === "0" ? withoutBodies(library) : library;
  return { ...choices, promptLibraryIncluded: true, gptPromptPresets };
}

export function promptRoutes(server: Server): void {
  const { routes, data } = server;

  routes.member("GET /api/prompts/:id", ({ member, params }) => {
    const prompt = libraryOf(server, member).find(({ id }) => id === params.id);
    if (!prompt) throw refuse(404, "Prompt not found.");
    return { prompt };
  });

  routes.member("GET /api/prompts/profiles/:profileId", ({ member, params, query }) => {
    const { id } = visibleProfile(data, member, params.profileId);
    const prompts = promptsOfProfile(server, member.orgId, id);
    return {
      state: { gptPromptPresets: query.includePromptBodies === "1" ? prompts : withoutBodies(prompts) },
    };
  });

  routes.member(
    "PUT /api/prompts/profiles/:profileId",
    ({ member, params, body }) => {
      const state = asRecord(body.state);
      saveChoices(member, state);
      const prompts = asList(state.gptPromptPresets).filter(isRecord);
      return { state: { gptPromptPresets: saveProfilePrompts(member, params.profileId, prompts) } };
    },
    { large: true, most: { gptPromptPresets: 2000, segments: 200 } },
  );

  routes.member(
    "PUT /api/prompts",
    ({ member, body }) => {
      const state = asRecord(body.state);
      saveChoices(member, state);
      const prompts = asList(state.gptPromptPresets).filter(isRecord);
      const profileIds = new Set(prompts.map(({ profileId }) => trimmedText(profileId)));
      for (const profileId of profileIds) {
        const shelf = prompts.filter((prompt) => trimmedText(prompt.profileId) === profileId);
        if (profileId) saveProfilePrompts(member, profileId, shelf);
        else saveOwnPrompts(member, shelf);
      }
      return { state: promptSettingsOf(server, member, { includePrompts: "1" }) };
    },
    { large: true, most: { gptPromptPresets: 2000, segments: 200 } },
  );

  const putShelf = (shelf: PromptShelf) => {
    limitSize(shelf.prompts, LONGEST_SHELF, "These prompts are too long to be saved.");
    data.promptShelves.put(shelf);
  };

  const saveOwnPrompts = (member: Member, given: Record<string, unknown>[]) => {
    const { orgId, clientId } = member;
    putShelf({ orgId, holderId: clientId, prompts: readPrompts(given, libraryOf(server, member)) });
  };

  const saveProfilePrompts = (member: Member, profileId: string, given: Record<string, unknown>[]) => {
    const { orgId, clientId, role } = member;
    const profile = visibleProfile(data, member, profileId);
    const present = promptsOfProfile(server, orgId, profileId);
    const owned = given.map((prompt) => ({
      ...prompt,
      id: ownPromptId(asText(prompt.id), profileId),
      profileId,
    }));
    const prompts = readPrompts(owned, present);
    // Saving also keeps the starred prompt, which everyone may choose; so only a change needs the right.
    if (JSON.stringify(prompts) !== JSON.stringify(present)) {
      const mayEdit = roleAllows(role, "profiles", "update") && canEditProfile(profile, clientId);
      if (!mayEdit) throw refuse("PROFILES_SHARE_EDIT_FORBIDDEN");
      putShelf({ orgId, holderId: profileId, prompts });
    }
    return promptsOfProfile(server, orgId, profileId);
  };

  const saveChoices = ({ orgId, clientId }: Member, state: Record<string, unknown>) => {
    const starred = Object.entries(normalizeStringMap(state.gptPromptActivePresetIdByProfileId));
    const choices = {
      gptPrompt: asText(state.gptPrompt),
      gptPromptActivePresetId: trimmedText(state.gptPromptActivePresetId),
      gptPromptActivePresetIdByProfileId: Object.fromEntries(
        starred.map(([profileId, id]) => [profileId, ownPromptId(id, profileId)]),
      ),
      // A window that was opened before the lock was set knows of none.
      gptPromptLock:
        readLock(state.gptPromptLock) ?? data.promptChoices.find({ orgId, clientId })?.choices.gptPromptLock,
    };
    data.promptChoices.put({ orgId, clientId, choices });
  };
}

/** A window that has loaded only the titles must not empty the texts. */
function readPrompts(given: Record<string, unknown>[], present: PromptPreset[]): PromptPreset[] {
  return given.map((stored) => {
    const { textLoaded, ...prompt } = normalizePromptPreset(stored);
    const known = textLoaded === false ? present.find(({ id }) => id === prompt.id) : undefined;
    return known ? { ...prompt, text: known.text } : prompt;
  });
}

/** The built-in prompt bears one id in every profile, and a prompt is asked for by its id alone. */
function ownPromptId(id: string, profileId: string): string {
  return id === "preset-primary" ? `${id}__${profileId}` : id;
}

function readLock(value: unknown): PromptLock | undefined {
  const { salt, hash } = asRecord(value);
  return typeof salt === "string" && typeof hash === "string" ? { salt, hash } : undefined;
}
