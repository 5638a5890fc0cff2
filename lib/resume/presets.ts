import { allLanguages } from "../languages/languages";
import type { PresetResume, ResumeProfile } from "../records/profiles";
import type { ResumeContent } from "../records/resume";
import { asList, asText, isFiniteNumber, isRecord, trimmedText } from "../values";
import { resumeFromPlainText, resumeHasContent, resumeToPlainText } from "./content";

/** Shorter texts are too thin to call two resumes the same. */
export const DUPLICATE_PRESET_MIN_TEXT_LENGTH = 48;

function presetLabel(fileName: string, tag: string, fallback: string): string {
  return tag.trim() || fileName.replace(/\.pdf$/i, "").trim() || fallback;
}

export function presetDisplayLabel(preset: Pick<PresetResume, "fileName" | "tag">): string {
  return presetLabel(preset.fileName, preset.tag, "Untitled preset");
}

/** The content of a preset of which only the name is known. */
export function placeholderPresetResume(fileName: string, tag: string): ResumeContent {
  return resumeFromPlainText(presetLabel(fileName, tag, "Preset"));
}

// The stored record

function storedPresetContent(stored: Record<string, unknown>, fileName: string): ResumeContent {
  if (isRecord(stored.resumeJson)) return stored.resumeJson;
  // Presets saved before resumes had a structure carry their plain text.
  if (asText(stored.resumeText)) return resumeFromPlainText(stored.resumeText);
  return placeholderPresetResume(fileName, asText(stored.tag));
}

/** Undefined for a record that names no file, or one that neither this device nor the server has. */
export function normalizePresetResume(value: unknown, now: number): PresetResume | undefined {
  if (!isRecord(value)) return undefined;
  const { id, fileName, documentMimeType, uploadedAt } = value;
  if (typeof id !== "string" || typeof fileName !== "string") return undefined;
  const filePath = trimmedText(value.filePath) ? asText(value.filePath) : "";
  const documentAssetId = trimmedText(value.documentAssetId);
  if (!filePath && !documentAssetId) return undefined;
  return {
    id,
    kind: value.kind === "kestrova_json" ? "kestrova_json" : "uploaded_pdf",
    tag: asText(value.tag, "Preset"),
    fileName,
    filePath,
    ...(documentAssetId && { documentAssetId }),
    ...(typeof documentMimeType === "string" && { documentMimeType }),
    resumeJson: storedPresetContent(value, fileName),
    uploadedAt: isFiniteNumber(uploadedAt) ? uploadedAt : now,
  };
}

export function normalizePresetList(value: unknown, now: number): PresetResume[] {
  return asList(value)
    .map((entry) => normalizePresetResume(entry, now))
    .filter((preset) => preset !== undefined);
}

/** Profiles travel with the names of their presets only; the preset library loads contents and files itself. */
export function stripProfilePresetContent(profile: ResumeProfile): ResumeProfile {
  const presetResumes = (profile.presetResumes ?? []).map((preset) => ({
    ...preset,
    filePath: "",
    resumeJson: placeholderPresetResume(preset.fileName, preset.tag),
  }));
  return { ...profile, presetResumes };
}

// Merging what the device and the server know

export function presetHasContent(preset: Pick<PresetResume, "resumeJson">): boolean {
  return resumeHasContent(preset);
}

/** The incoming copy wins, but never takes away a content, a path or a document that it lacks itself. */
export function mergePresetResume(existing: PresetResume | undefined, incoming: PresetResume): PresetResume {
  if (!existing) return incoming;
  const keepsContent = presetHasContent(existing) && !presetHasContent(incoming);
  const documentAssetId = incoming.documentAssetId || existing.documentAssetId;
  const documentMimeType = incoming.documentMimeType || existing.documentMimeType;
  return {
    ...existing,
    ...incoming,
    resumeJson: keepsContent ? existing.resumeJson : incoming.resumeJson,
    filePath: trimmedText(incoming.filePath) || asText(existing.filePath),
    ...(documentAssetId && { documentAssetId }),
    ...(documentMimeType && { documentMimeType }),
  };
}

function newestFirst(a: PresetResume, b: PresetResume): number {
  return b.uploadedAt - a.uploadedAt || (a.id < b.id ? -1 : Number(a.id > b.id));
}

export function mergePresetLists(
  known: readonly PresetResume[],
  incoming: readonly PresetResume[],
): PresetResume[] {
  const presets = new Map(known.map((preset) => [preset.id, preset]));
  for (const preset of incoming) presets.set(preset.id, mergePresetResume(presets.get(preset.id), preset));
  return [...presets.values()].sort(newestFirst);
}

const comparedFields = [
  "id",
  "kind",
  "tag",
  "fileName",
  "filePath",
  "documentAssetId",
  "documentMimeType",
  "uploadedAt",
  "updatedAt",
] as const satisfies (keyof PresetResume)[];

export function presetListsEqual(a: readonly PresetResume[], b: readonly PresetResume[]): boolean {
  const areEqual = (preset: PresetResume, other: PresetResume) =>
    comparedFields.every((field) => preset[field] === other[field]) &&
    JSON.stringify(preset.resumeJson) === JSON.stringify(other.resumeJson);
  return a.length === b.length && a.every((preset, index) => areEqual(preset, b[index]!));
}

export function knownPresetSyncEntries(profileId: string, presets: readonly PresetResume[]) {
  return presets.map((preset) => ({
    profileId,
    id: preset.id,
    updatedAt: preset.updatedAt,
    detailsLoaded: preset.detailsLoaded === true && presetHasContent(preset),
  }));
}

export function presetContentCacheKey(profileId: string, presetId: string): string {
  return `${profileId}:${presetId}`;
}

/** The contents of presets that were loaded in this session. */
export interface PresetResumeContentCache {
  remember(profileId: string, presetId: string, content: ResumeContent): void;
  rememberPreset(profileId: string, preset: PresetResume): void;
  get(profileId: string, presetId: string): ResumeContent | undefined;
  forget(profileId: string, presetId: string): void;
  applyToPreset(profileId: string, preset: PresetResume): PresetResume;
  applyToList(profileId: string, presets: readonly PresetResume[]): PresetResume[];
}

export function createPresetResumeContentCache(): PresetResumeContentCache {
  const contents = new Map<string, ResumeContent>();
  const cache: PresetResumeContentCache = {
    remember(profileId, presetId, content) {
      if (resumeHasContent({ resumeJson: content }))
        contents.set(presetContentCacheKey(profileId, presetId), content);
    },
    rememberPreset: (profileId, preset) => cache.remember(profileId, preset.id, preset.resumeJson),
    get: (profileId, presetId) => contents.get(presetContentCacheKey(profileId, presetId)),
    forget: (profileId, presetId) => void contents.delete(presetContentCacheKey(profileId, presetId)),
    applyToPreset(profileId, preset) {
      const resumeJson = cache.get(profileId, preset.id);
      return resumeJson ? mergePresetResume(preset, { ...preset, resumeJson }) : preset;
    },
    applyToList: (profileId, presets) => presets.map((preset) => cache.applyToPreset(profileId, preset)),
  };
  return cache;
}

// Where the PDF is

export function hasPresetServerCopy(preset: Pick<PresetResume, "documentAssetId">): boolean {
  return trimmedText(preset.documentAssetId) !== "";
}

function hasLocalFile(preset: Pick<PresetResume, "filePath">): boolean {
  return trimmedText(preset.filePath) !== "";
}

export function presetNeedsDownload(preset: PresetResume): boolean {
  return !hasLocalFile(preset) && hasPresetServerCopy(preset);
}

// Adding to the library

export function normalizedResumeComparisonText(content: ResumeContent | null | undefined): string {
  return resumeToPlainText(content)
    .toLowerCase()
    .replaceAll("\r\n", "\n")
    .replace(/[ \t]+/g, " ")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

export function findDuplicatePreset(
  presets: readonly PresetResume[],
  content: ResumeContent | null | undefined,
): PresetResume | undefined {
  const text = normalizedResumeComparisonText(content);
  if (text.length < DUPLICATE_PRESET_MIN_TEXT_LENGTH) return undefined;
  return presets.find(
    (preset) => presetHasContent(preset) && normalizedResumeComparisonText(preset.resumeJson) === text,
  );
}

export function attachCoverLetter(
  content: ResumeContent,
  coverLetter: ResumeContent["coverLetter"] | null,
): ResumeContent {
  return coverLetter?.paragraphs?.length ? { ...content, coverLetter } : content;
}

/** The job's title, with which the built-in writer ends a headline. */
const AIM = new RegExp(
  String.raw`(?<![\s|])[\s|]*(?:${allLanguages.map(({ targetRole }) => targetRole).join("|")}).*`,
  "s",
);

/** The resume without what was written for one job: its letter, and the job's title in the headline. */
export function forAnyJob({ coverLetter: _letter, headline, ...content }: ResumeContent): ResumeContent {
  return { ...content, headline: headline?.replace(AIM, "") };
}

/** A file name without its extension, made of characters that every file system takes. */
export function safeFileStem(fileName: string, fallback = "file"): string {
  const stem = fileName
    .replace(/\.[^.]*$/, "")
    .replace(/[^A-Za-z0-9_-]+/g, "-")
    .replace(/-+/g, "-")
    .replace(/^-|-$/g, "");
  return stem || fallback;
}
