/**
 * Every profile has one catch-all prompt and any number of prompts for engineering segments. A stored library may also be
 * one list without profiles, which is copied to every profile when it is read.
 */
import { createId } from "../ids";
import { canonicalSegment } from "../jobs/posting/catalogue";
import type { PromptPreset } from "../records/prompts";
import { profileSettings, type SettingsByProfileId } from "../resume/profileSettings";
import { asList, asText, distinctTexts, isRecord, trimmedText } from "../values";
import { defaultResumePrompt } from "./defaultPrompt";
import { promptPresetsForProfile } from "./preferences";

const PRIMARY_PROMPT_ID = "preset-primary";
const CATCH_ALL_TITLE = "Default (all other roles)";

export const SHARED_PROMPT_ID_PREFIX = "shared-prompt:";

/** What the server fills in when a prompt holds the token. */
export const promptPlaceholders = [
  { token: "<<PASTE INFO HERE>>", label: "Personal info" },
  { token: "<<PASTE EDUCATION HERE>>", label: "Education" },
  { token: "<<PASTE CERTIFICATIONS HERE>>", label: "Certifications" },
  { token: "<<PASTE OPTIONAL SECTIONS HERE>>", label: "Optional sections" },
  { token: "<<PASTE COMPANY NAMES, LOCATIONS, PRODUCTS, DURING PERIODS HERE>>", label: "Work history" },
  { token: "<<PASTE SKILL SIGNALS HERE>>", label: "Skills" },
  { token: "<<PASTE JD HERE>>", label: "Job description" },
] as const;

export const defaultPromptPresets: readonly PromptPreset[] = [
  {
    id: PRIMARY_PROMPT_ID,
    title: CATCH_ALL_TITLE,
    text: defaultResumePrompt,
    segments: [],
    isCatchAll: true,
  },
];

function textOrDefault(text: string): string {
  return text.trim() || defaultResumePrompt;
}

function catchAllId(profileId: string): string {
  return `preset-catchall-${profileId}`;
}

export function makeCatchAllPrompt(
  profileId: string,
  text: string,
  id: string = catchAllId(profileId),
): PromptPreset {
  return { id, title: CATCH_ALL_TITLE, text, profileId, segments: [], isCatchAll: true };
}

export function createPromptPreset(profileId: string, newId: () => string = createId): PromptPreset {
  const owner = profileId.trim();
  return {
    id: newId(),
    title: "New prompt",
    text: "",
    ...(owner && { profileId: owner }),
    segments: [],
    isCatchAll: false,
  };
}

// Reading a stored library

export function normalizePromptPreset(
  stored: Record<string, unknown>,
  newId: () => string = createId,
): PromptPreset {
  const id = asText(stored.id) || newId();
  const profileId = trimmedText(stored.profileId);
  const segments = asList(stored.segments)
    .map((segment) => canonicalSegment(asText(segment)))
    .filter((segment) => segment !== null);
  const isCatchAll =
    stored.isCatchAll === true ||
    (stored.isCatchAll !== false && id === PRIMARY_PROMPT_ID && segments.length === 0);
  return {
    id,
    title: asText(stored.title, "Prompt"),
    text: asText(stored.text),
    ...(typeof stored.textLoaded === "boolean" && { textLoaded: stored.textLoaded }),
    ...(profileId && { profileId }),
    segments: isCatchAll ? [] : segments,
    isCatchAll,
  };
}

/** The built-in prompt without a text of its own is the catch-all, whatever was stored with it. */
function restorePrimaryPrompt(prompt: PromptPreset): PromptPreset {
  if (prompt.id !== PRIMARY_PROMPT_ID || prompt.text.trim()) return prompt;
  return { ...prompt, text: defaultResumePrompt, segments: [], isCatchAll: true };
}

/** `legacyText` is the single prompt of whoever has no library. */
export function loadPromptPresets(
  stored: unknown,
  legacyText: string,
  profileIds: readonly string[] = [],
  newId: () => string = createId,
): PromptPreset[] {
  const prompts = asList(stored)
    .filter(isRecord)
    .map((prompt) => restorePrimaryPrompt(normalizePromptPreset(prompt, newId)));
  const library =
    prompts.length > 0
      ? prompts
      : defaultPromptPresets.map((prompt) => ({ ...prompt, text: textOrDefault(legacyText) }));
  return ensureProfileCatchAllPrompts(library, profileIds);
}

/** The first prompt becomes every profile's catch-all, even one for segments; the others stay segment prompts. */
export function expandPromptPresetsForProfiles(
  prompts: readonly PromptPreset[],
  profileIds: readonly string[],
): PromptPreset[] {
  const [model = defaultPromptPresets[0]!, ...others] = prompts;
  const keepsTitle = model.isCatchAll || model.title.toLowerCase().includes("default");
  return profileIds.flatMap((profileId) => [
    {
      ...model,
      id: profileIds.length === 1 ? model.id : catchAllId(profileId),
      title: keepsTitle ? model.title : CATCH_ALL_TITLE,
      text: textOrDefault(model.text),
      profileId,
      segments: [],
      isCatchAll: true,
    },
    ...others.map((prompt) => ({
      ...prompt,
      id: `${prompt.id}__${profileId}`,
      profileId,
      segments: [...(prompt.segments ?? [])],
      isCatchAll: false,
    })),
  ]);
}

function missingCatchAll(prompts: readonly PromptPreset[], profileId: string): PromptPreset[] {
  const own = prompts.filter((prompt) => prompt.profileId === profileId);
  if (own.some((prompt) => prompt.isCatchAll)) return [];
  const [first] = own;
  if (!first) return [makeCatchAllPrompt(profileId, defaultResumePrompt)];
  return [makeCatchAllPrompt(profileId, textOrDefault(first.text), `${first.id}-catchall-${profileId}`)];
}

export function ensureProfileCatchAllPrompts(
  prompts: PromptPreset[],
  profileIds: readonly string[],
): PromptPreset[] {
  const ids = distinctTexts(profileIds);
  if (ids.length === 0) return prompts;
  if (!prompts.some((prompt) => prompt.profileId)) return expandPromptPresetsForProfiles(prompts, ids);
  return [...prompts, ...ids.flatMap((profileId) => missingCatchAll(prompts, profileId))];
}

// Segments

export function togglePromptSegment(
  prompts: PromptPreset[],
  promptId: string,
  segmentText: string,
): PromptPreset[] {
  const segment = canonicalSegment(segmentText);
  if (!segment) return prompts;
  return prompts.map((prompt) => {
    if (prompt.id !== promptId || prompt.isCatchAll) return prompt;
    const segments = new Set(prompt.segments);
    if (!segments.delete(segment)) segments.add(segment);
    return { ...prompt, segments: [...segments] };
  });
}

/** A segment belongs to one prompt of a profile; these are not free for the selected one. */
export function segmentsTakenByOtherPrompts(
  prompts: readonly PromptPreset[],
  profileId: string,
  selectedId: string,
): Set<string> {
  const others = prompts.filter(
    (prompt) => prompt.profileId === profileId.trim() && prompt.id !== selectedId && !prompt.isCatchAll,
  );
  const segments = others.flatMap((prompt) => prompt.segments.map(canonicalSegment));
  return new Set(segments.filter((segment) => segment !== null));
}

// Listing and choosing

export function sortPromptPresets(prompts: readonly PromptPreset[]): PromptPreset[] {
  return [...prompts].sort(
    (a, b) => Number(b.isCatchAll) - Number(a.isCatchAll) || a.title.localeCompare(b.title),
  );
}

export function isSharedPromptId(id: string): boolean {
  return id.startsWith(SHARED_PROMPT_ID_PREFIX);
}

/** The prompt starred for the whole workspace: the stored one while it exists, else the first. */
export function resolveWorkspacePromptPresetId(
  storedId: unknown,
  prompts: readonly Pick<PromptPreset, "id">[],
): string {
  const id = trimmedText(storedId);
  const isKnown = !isSharedPromptId(id) && prompts.some((prompt) => prompt.id === id);
  return id && isKnown ? id : (prompts[0]?.id ?? PRIMARY_PROMPT_ID);
}

// Which prompt a tailoring run uses. No text travels with a run: the server takes the library as last saved.

interface PromptSelection {
  promptSelectionMode: "manual" | "auto";
  manualPresetId?: string;
}

/** Runs of a single job use the starred prompt, or the one that the caller names; all others are automatic. */
export function promptSelectionFor(
  profileId: string,
  run: { mode?: string; manualPresetId?: string },
  starred: { promptId: string; promptIdByProfileId: SettingsByProfileId<string> },
): PromptSelection {
  if (run.mode !== "manual") return { promptSelectionMode: "auto" };
  const ownStar = profileSettings(starred.promptIdByProfileId, profileId);
  const manualPresetId = run.manualPresetId || ownStar || starred.promptId;
  return { promptSelectionMode: "manual", ...(manualPresetId && { manualPresetId }) };
}

/** The prompt of an automatic run: the one that claims the job's segment, else the catch-all. */
export function promptForSegment(
  prompts: readonly PromptPreset[],
  profileId: string,
  segmentText: unknown,
): PromptPreset | undefined {
  const offered = promptPresetsForProfile(prompts, profileId);
  const segment = canonicalSegment(segmentText);
  const claiming = offered.find((prompt) => segment !== null && prompt.segments.includes(segment));
  return claiming ?? offered.find((prompt) => prompt.isCatchAll);
}
