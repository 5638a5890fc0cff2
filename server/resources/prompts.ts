import type { Based, Unchecked } from "#lib/api/kinds";
import type { PromptApi, SavedPrompts } from "#lib/api/prompts";
import { roleAllows } from "#lib/people/groupRoles";
import { defaultResumePrompt } from "#lib/profiles/defaultPrompt";
import { normalizeStringMap } from "#lib/profiles/preferences";
import {
  ensureProfileCatchAllPrompts,
  makeCatchAllPrompt,
  normalizePromptPreset,
} from "#lib/profiles/prompts";
import { canEditProfile } from "#lib/profiles/shares";
import type { PromptPreset } from "#lib/records/prompts";
import { asList, asRecord, asText, isRecord, isSame, trimmedText } from "#lib/values";
import { type Member, type PromptChoices, type PromptShelf, withoutText } from "../data";
import { type Readers, settleEdits, withSent } from "../frame/edits";
import { eachOf } from "../frame/entries";
import { limitSize, refuse } from "../frame/refusals";
import { profilesSeenBy, visibleProfile } from "../frame/rights";
import type { RouteOptions } from "../frame/routes";
import type { Server } from "../frame/server";

/**
 * Of all prompts that are kept in one place, and of a person's choices among them. The built-in prompt has 17,400
 * characters, and each view of the library reads them all.
 */
const LONGEST_SHELF = 5_000_000;
const TOO_LONG = "These prompts are too long to be saved.";

const MUCH: RouteOptions = { large: true, most: { gptPromptPresets: 2000, segments: 200 } };

interface Reading {
  /** Without their texts they come from memory. */
  withTexts?: boolean;
}

function readShelf({ data }: Server, orgId: string, holderId: string, { withTexts = true }: Reading) {
  const titles = data.promptShelves.held(orgId).get(holderId) ?? [];
  return withTexts && titles.length > 0
    ? (data.promptShelves.find({ orgId, holderId })?.prompts ?? [])
    : titles;
}

/** The prompts belong to the profile, so everyone who tailors for it uses the same ones. */
export function promptsOfProfile(
  server: Server,
  orgId: string,
  profileId: string,
  reading: Reading = {},
): PromptPreset[] {
  const stored = readShelf(server, orgId, profileId, reading);
  const prompts =
    stored.length > 0
      ? ensureProfileCatchAllPrompts(stored, [profileId])
      : [makeCatchAllPrompt(profileId, defaultResumePrompt)];
  return reading.withTexts === false ? prompts.map(withoutText) : prompts;
}

/** Whose prompts the member may read: those of their profiles, and what they keep for no profile. */
const holdersFor = ({ data }: Server, member: Member) => [
  ...profilesSeenBy(data, member).map(({ id }) => id),
  member.clientId,
];

const promptsOf = (
  server: Server,
  { orgId, clientId }: Member,
  holderId: string,
  reading: Reading = {},
): PromptPreset[] =>
  holderId === clientId
    ? readShelf(server, orgId, clientId, reading)
    : promptsOfProfile(server, orgId, holderId, reading);

const libraryOf = (server: Server, member: Member, reading?: Reading) =>
  eachOf(holdersFor(server, member), (holderId) => promptsOf(server, member, holderId, reading));

/** The starred prompts and the lock always; the prompts themselves only when they are asked for. */
export function promptSettingsOf(
  server: Server,
  member: Member,
  query: { includePrompts?: string; includePromptBodies?: string },
) {
  const { orgId, clientId } = member;
  const stored = server.data.promptChoices.find({ orgId, clientId })?.choices;
  const choices = { ...NO_CHOICES, ...stored, gptPromptLock: stored?.gptPromptLock ?? null };
  if (query.includePrompts !== "1") return { ...choices, promptLibraryIncluded: false };
  const gptPromptPresets = libraryOf(server, member, { withTexts: query.includePromptBodies !== "0" });
  return { ...choices, promptLibraryIncluded: true, gptPromptPresets };
}

export function promptRoutes(server: Server): void {
  const { routes, data } = server;

  routes.member<PromptApi>(
    {
      "GET /api/prompts/:id": ({ member, params }) => {
        const isIt = ({ id }: PromptPreset) => id === params.id;
        const holderId = holdersFor(server, member).find((id) =>
          promptsOf(server, member, id, { withTexts: false }).some(isIt),
        );
        const prompt = holderId && promptsOf(server, member, holderId).find(isIt);
        if (!prompt) throw refuse(404, "Prompt not found.");
        return { prompt };
      },

      "GET /api/prompts/profiles/:profileId": ({ member, params, query }) => {
        const { id } = visibleProfile(data, member, params.profileId);
        const withTexts = query.includePromptBodies === "1";
        return { state: { gptPromptPresets: promptsOfProfile(server, member.orgId, id, { withTexts }) } };
      },

      "PUT /api/prompts/profiles/:profileId": ({ member, params, body }) => {
        const changes = readChanges(body);
        const shelf = settledShelf(member, params.profileId, changes);
        saveChoices(member, changes);
        if (shelf) data.promptShelves.put(shelf);
        return { state: { gptPromptPresets: promptsOfProfile(server, member.orgId, params.profileId) } };
      },

      "PUT /api/prompts": ({ member, body }) => {
        const changes = readChanges(body);
        const { base = [], edited = [] } = changes;
        const profileIdOf = (prompt: GivenPrompt) => trimmedText(prompt.profileId);
        const shelves = [...new Set([...base, ...edited].map(profileIdOf))].map((profileId) => {
          const own = (prompts?: GivenPrompt[]) =>
            prompts?.filter((prompt) => profileIdOf(prompt) === profileId);
          return settledShelf(member, profileId, {
            ...changes,
            base: own(changes.base),
            edited: own(changes.edited),
          });
        });
        saveChoices(member, changes);
        // Either all of them are stored or none.
        for (const shelf of shelves) if (shelf) data.promptShelves.put(shelf);
        const gptPromptPresets = libraryOf(server, member);
        return {
          state: { ...promptSettingsOf(server, member, {}), promptLibraryIncluded: true, gptPromptPresets },
        };
      },
    },
    {
      // One answer may hold five megabytes until it is read.
      "GET /api/prompts/:id": { inTurn: true, atOnce: 20 },
      "GET /api/prompts/profiles/:profileId": { inTurn: true, atOnce: 20 },
      "PUT /api/prompts/profiles/:profileId": MUCH,
      "PUT /api/prompts": MUCH,
    },
  );

  /** The prompts of a profile, or without one the member's own, where a window changed something of them. */
  const settledShelf = (
    member: Member,
    profileId: string,
    { base, edited, replace }: PromptChanges,
  ): PromptShelf | undefined => {
    const { orgId, clientId, role } = member;
    const profile = profileId ? visibleProfile(data, member, profileId) : undefined;
    const holderId = profileId || clientId;
    const present = profile
      ? promptsOfProfile(server, orgId, profileId)
      : (data.promptShelves.find({ orgId, holderId })?.prompts ?? []);
    const read = (given: GivenPrompt[]) =>
      given.map((prompt) => {
        const own = profileId && { id: ownPromptId(asText(prompt.id), profileId), profileId };
        return readPrompt({ ...prompt, ...own }, present);
      });
    const seen = base ? read(base) : present;
    const prompts = settleEdits({ base: seen, edited: edited ? read(edited) : seen }, present, replace);
    // Saving also keeps the starred prompt, which everyone may choose.
    if (isSame(prompts, present)) return undefined;
    const mayEdit = !profile || (roleAllows(role, "profiles", "update") && canEditProfile(profile, clientId));
    if (!mayEdit) throw refuse("PROFILES_SHARE_EDIT_FORBIDDEN");
    limitSize(prompts, LONGEST_SHELF, TOO_LONG);
    return { orgId, holderId, prompts };
  };

  const saveChoices = ({ orgId, clientId }: Member, { body }: PromptChanges) => {
    const present = data.promptChoices.find({ orgId, clientId })?.choices ?? NO_CHOICES;
    const seen = withSent(present, choiceReaders, asRecord(asRecord(body.base).state));
    const edited = withSent(seen, choiceReaders, asRecord(body.state));
    limitSize(edited, LONGEST_SHELF, TOO_LONG);
    // Nobody is asked about a star: the later one counts.
    data.promptChoices.put({ orgId, clientId, choices: settleEdits({ base: seen, edited }, present, true) });
  };
}

type GivenPrompt = Record<string, unknown>;

interface PromptChanges {
  /** Missing where a whole library is sent: that is then all there is. */
  base?: GivenPrompt[];
  /** Missing where only the choices are saved. */
  edited?: GivenPrompt[];
  replace: unknown;
  body: Unchecked<SavedPrompts & Based<SavedPrompts>>;
}

function readChanges(body: PromptChanges["body"]): PromptChanges {
  const promptsIn = (sent: unknown) => {
    const { gptPromptPresets } = asRecord(asRecord(sent).state);
    return gptPromptPresets === undefined ? undefined : asList(gptPromptPresets).filter(isRecord);
  };
  return { base: promptsIn(body.base), edited: promptsIn(body), replace: body.replace, body };
}

/** A window that has loaded only the titles must not empty the texts. */
function readPrompt(given: GivenPrompt, present: readonly PromptPreset[]): PromptPreset {
  const { textLoaded, ...prompt } = normalizePromptPreset(given);
  const known = textLoaded === false ? present.find(({ id }) => id === prompt.id) : undefined;
  return known ? { ...prompt, text: known.text } : prompt;
}

/** The built-in prompt bears one id in every profile, and a prompt is asked for by its id alone. */
function ownPromptId(id: string, profileId: string): string {
  return id === "preset-primary" ? `${id}__${profileId}` : id;
}

type Choices = PromptChoices["choices"];

const NO_CHOICES: Choices = {
  gptPrompt: "",
  gptPromptActivePresetId: "",
  gptPromptActivePresetIdByProfileId: {},
};

const choiceReaders: Readers<Choices> = {
  gptPrompt: (sent) => asText(sent),
  gptPromptActivePresetId: trimmedText,
  gptPromptActivePresetIdByProfileId: (sent) =>
    Object.fromEntries(
      Object.entries(normalizeStringMap(sent)).map(([profileId, id]) => [
        profileId,
        ownPromptId(id, profileId),
      ]),
    ),
  gptPromptLock(sent, known) {
    const { salt, hash } = asRecord(sent);
    return typeof salt === "string" && typeof hash === "string" ? { salt, hash } : known;
  },
};
