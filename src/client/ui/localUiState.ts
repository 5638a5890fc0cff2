/**
 * What this device remembers of the interface between runs: one record, of whoever signed in last, beside the state
 * that the server keeps. Whatever cannot be read is left out, and the window starts with its defaults.
 */
import {
  type ColumnWidths,
  JOB_TABLE_COLUMN_KEYS,
  type JobColumnLayout,
  normalizeColumnLayout,
} from "#lib/jobs/list/columns";
import { type JobFeed, normalizeJobFeeds } from "#lib/jobs/list/feeds";
import { normalizeExportPresetMap, normalizeStringMap } from "#lib/profiles/preferences";
import type { PromptPreset } from "#lib/records/prompts";
import type { ExportPresetId, StyleOverrides } from "#lib/records/renderConfig";
import type { ResumeSectionKey } from "#lib/records/resume";
import { WORKSPACE_VIEWS, type WorkspaceView } from "#lib/records/settings";
import { normalizeStyleOverridesByProfile } from "#lib/resume/renderConfig";
import { normalizeHiddenSectionsByProfile } from "#lib/resume/sections";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asList, asRecord, hasTexts, isFiniteNumber, isRecord, trimmedText } from "#lib/values";
import { RECORDING_COLUMNS_WITH_PROFILE } from "./recordingColumns";

export const LOCAL_UI_PREFS_KEY = "kestrova.local-ui.v1";
const VERSION = 1;

/** Narrower columns are not taken back at the next start. */
const MIN_STORED_COLUMN_WIDTH = 32;

/** A prompt as the device keeps a copy of it; its other fields come anew from the server. */
type StoredPrompt = Pick<PromptPreset, "id" | "title" | "text">;

export interface LocalUiPrefs {
  /** Whose record it is. */
  clientId?: string;
  activeTab?: WorkspaceView;
  jobTableColumnWidths?: ColumnWidths;
  copilotReviewTableColumnWidths?: ColumnWidths;
  jobTableColumnLayout?: JobColumnLayout;
  gptPromptActivePresetId?: string | null;
  gptPromptActivePresetIdByProfileId?: Record<string, string>;
  gptPromptPresets?: StoredPrompt[];
  exportPresetByProfileId?: Record<string, ExportPresetId>;
  hiddenSectionsByProfileId?: Record<string, ResumeSectionKey[]>;
  styleOverridesByProfileId?: Record<string, StyleOverrides>;
  jobFilterFolders?: JobFeed[];
}

/** Views that became dialogs over the jobs view. */
const FORMER_VIEWS: readonly unknown[] = ["groups", "settings"];

export function normalizeActiveTab(value: unknown): WorkspaceView | undefined {
  return FORMER_VIEWS.includes(value) ? "jobs" : WORKSPACE_VIEWS.find((view) => view === value);
}

function unlessEmpty<Value extends object>(value: Value): Value | undefined {
  return Object.keys(value).length > 0 ? value : undefined;
}

function readColumnWidths(value: unknown, keys: readonly string[]): ColumnWidths | undefined {
  const stored = asRecord(value);
  const widths = keys.flatMap((key) => {
    const width = stored[key];
    return isFiniteNumber(width) && width >= MIN_STORED_COLUMN_WIDTH ? [[key, width] as const] : [];
  });
  return unlessEmpty(Object.fromEntries(widths));
}

const readJobColumnWidths = (value: unknown) => readColumnWidths(value, JOB_TABLE_COLUMN_KEYS);
const readRecordingsColumnWidths = (value: unknown) =>
  readColumnWidths(value, RECORDING_COLUMNS_WITH_PROFILE);

function readJobColumnLayoutPref(value: unknown): JobColumnLayout | undefined {
  return isRecord(value) ? normalizeColumnLayout(value, true) : undefined;
}

function isStoredPrompt(value: unknown): value is StoredPrompt {
  return hasTexts(value, "id", "title", "text");
}

/** How each member is read; undefined leaves it out. */
const readers: { [Member in keyof LocalUiPrefs]-?: (value: unknown) => LocalUiPrefs[Member] } = {
  clientId: (value) => trimmedText(value) || undefined,
  activeTab: normalizeActiveTab,
  jobTableColumnWidths: readJobColumnWidths,
  copilotReviewTableColumnWidths: readRecordingsColumnWidths,
  jobTableColumnLayout: readJobColumnLayoutPref,
  gptPromptActivePresetId: (value) => (value === null ? null : trimmedText(value) || undefined),
  gptPromptActivePresetIdByProfileId: (value) => unlessEmpty(normalizeStringMap(value)),
  gptPromptPresets: (value) => (Array.isArray(value) ? value.filter(isStoredPrompt) : undefined),
  exportPresetByProfileId: (value) => unlessEmpty(normalizeExportPresetMap(value)),
  hiddenSectionsByProfileId: (value) => unlessEmpty(normalizeHiddenSectionsByProfile(value)),
  styleOverridesByProfileId: (value) => unlessEmpty(normalizeStyleOverridesByProfile(value)),
  jobFilterFolders: (value) => unlessEmpty(normalizeJobFeeds(asList(value), Date.now())),
};

export function loadLocalUiPrefs(storage: KeyValueStorage | null): LocalUiPrefs {
  const stored = asRecord(readStoredJson(LOCAL_UI_PREFS_KEY, storage));
  if (stored.version !== VERSION) return {};
  const members = Object.entries(readers).map(([member, read]) => [member, read(stored[member])] as const);
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

/** Replaces the whole record. */
export function saveLocalUiPrefs(prefs: LocalUiPrefs, storage: KeyValueStorage | null): void {
  writeStoredJson(LOCAL_UI_PREFS_KEY, { version: VERSION, ...prefs }, storage);
}

/** Several parts of the window write to the record: each changes its own members, and the others stay. */
export function patchLocalUiPrefs(changes: LocalUiPrefs, storage: KeyValueStorage | null): void {
  saveLocalUiPrefs({ ...loadLocalUiPrefs(storage), ...changes }, storage);
}
