import type { RowInterviewAction } from "#client/interviews/rows";
import { jobRegions } from "#client/jobs/posting/regions";
import { formatRelativeCreatedAt } from "#client/time/zones";
import {
  canonicalSegment,
  type EngineeringSegment,
  normalizeJobRequirements,
} from "#lib/jobs/posting/catalogue";
import { salaryDisplayLabel } from "#lib/jobs/posting/salary";
import { isJobOwnedByClient, isValidJobUrl } from "#lib/jobs/rows";
import type { AccessDecision } from "#lib/profiles/access";
import type { GroupMember } from "#lib/records/groups";
import type { JobProfileActivity, JobRequirement, JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportFormat } from "#lib/records/renderConfig";
import { trimmedText } from "#lib/values";

/** Whether a resume is being made for the row: for the active profile, which can stop it, or for another one. */
export interface RowGenerationState {
  rowGenerationActive: boolean;
  activeGenerationProfileId: string | undefined;
  backgroundGenerationActive: boolean;
}

/** What the page knows of a row beside the row itself. Only a change in here, or of the row, draws it again. */
export interface JobRowViewInputs extends RowGenerationState {
  currentClientId: string;
  serverUrl: string;
  orgId: string;
  timeZone: string;
  /** Stands still for rows whose date no longer counts hours. */
  nowMs: number;
  isUnseen: boolean;
  /** The server is reading the job's description. */
  jdInsightsLoading: boolean;
  /** Who published the job. */
  owner: GroupMember | undefined;
  activity: JobProfileActivity | undefined;
  /** Whether the active profile's application status can be set. */
  statusAccess: AccessDecision;
  interviewAction: RowInterviewAction;
  /** The active profile's result and its file are there already. */
  rebuildLocked: boolean;
  tailorCreditsOut: boolean;
}

export type AppliedState = "unset" | "applied" | "not-applied";

/** All that the cells of a row show and offer. "-" stands for what the posting does not tell. */
export interface JobRowView extends JobRowViewInputs {
  row: JobRow;
  createdLabel: string;
  normalizedRowUrl: string;
  urlOk: boolean;
  urlInvalid: boolean;
  normalizedJobTitle: string;
  hasRealJobTitle: boolean;
  postingLabel: string;
  normalizedCompanyName: string;
  hasRealCompanyName: boolean;
  isOwnedByCurrentClient: boolean;
  rowTags: string[];
  rowTechStack: string[];
  rowSegment: EngineeringSegment | null;
  rowRequirements: JobRequirement[];
  salaryLabel: string;
  selectedLocations: typeof jobRegions;
  exportFormatLabel: string;
  nextExportFormat: ExportFormat;
  appliedState: AppliedState;
  appliedLabel: string;
  /** What a click on the status makes of it. */
  nextApplied: boolean | undefined;
  runDisabled: boolean;
  runTitle: string;
}

const LONGEST_TITLE = 28;
const CUT_TITLE = 26;

const APPLIED_STATES = {
  unset: { appliedLabel: "Not set", nextApplied: true },
  applied: { appliedLabel: "Applied", nextApplied: false },
  "not-applied": { appliedLabel: "Not applied", nextApplied: undefined },
} as const satisfies Record<AppliedState, Pick<JobRowView, "appliedLabel" | "nextApplied">>;

function isReal(text: string): boolean {
  return text !== "" && text !== "-";
}

function trimmedTexts(texts: readonly string[] = []): string[] {
  return texts.map((text) => text.trim()).filter(Boolean);
}

function appliedStateOf({ applied }: JobRow): AppliedState {
  if (applied === undefined) return "unset";
  return applied ? "applied" : "not-applied";
}

export function deriveJobRowView(row: JobRow, inputs: JobRowViewInputs): JobRowView {
  const normalizedRowUrl = row.url.trim();
  const normalizedJobTitle = trimmedText(row.jobTitle);
  const normalizedCompanyName = trimmedText(row.companyName);
  const hasRealJobTitle = isReal(normalizedJobTitle);
  const hasRealUrl = isReal(normalizedRowUrl);
  const urlOk = hasRealUrl && isValidJobUrl(normalizedRowUrl);
  const urlInvalid = hasRealUrl && !urlOk;
  const appliedState = appliedStateOf(row);
  const isDocx = row.exportFormat === "docx";
  return {
    ...inputs,
    row,
    createdLabel: formatRelativeCreatedAt(row, inputs.timeZone, inputs.nowMs),
    normalizedRowUrl,
    urlOk,
    urlInvalid,
    normalizedJobTitle,
    hasRealJobTitle,
    postingLabel: hasRealJobTitle ? shortTitle(normalizedJobTitle) : "-",
    normalizedCompanyName,
    hasRealCompanyName: isReal(normalizedCompanyName),
    isOwnedByCurrentClient: isJobOwnedByClient(row, inputs.currentClientId),
    rowTags: trimmedTexts(row.tags),
    rowTechStack: trimmedTexts(row.techStack),
    rowSegment: canonicalSegment(row.engineeringSegment),
    rowRequirements: normalizeJobRequirements(row.jobRequirements),
    salaryLabel: salaryDisplayLabel(row),
    selectedLocations: jobRegions.filter(({ value }) => row.jobLocations.includes(value)),
    exportFormatLabel: isDocx ? "DOCX" : "PDF",
    nextExportFormat: isDocx ? "pdf" : "docx",
    appliedState,
    ...APPLIED_STATES[appliedState],
    runDisabled: urlInvalid || inputs.rebuildLocked || inputs.tailorCreditsOut,
    runTitle: runTitleOf({ ...inputs, urlInvalid }),
  };
}

function shortTitle(title: string): string {
  return title.length > LONGEST_TITLE ? `${title.slice(0, CUT_TITLE)}…` : title;
}

/** What the tailor button does, or why it cannot. */
function runTitleOf(
  state: Pick<JobRowView, "urlInvalid" | "rebuildLocked" | "tailorCreditsOut" | keyof RowGenerationState>,
): string {
  if (state.urlInvalid) return "Fix job link URL";
  if (state.rowGenerationActive) return "Cancel generation for the active profile";
  if (state.backgroundGenerationActive) {
    return "Tailor resume for the active profile (another profile is still generating in the background)";
  }
  if (state.rebuildLocked) return "Already built. Change format or chips to rebuild.";
  if (state.tailorCreditsOut) return "Suggest preset resume (daily tailor credits used)";
  return "Tailor resume (uses 1 credit)";
}

/** The row's own tooltip. */
export function rowTooltip(
  view: Pick<JobRowView, "isOwnedByCurrentClient" | "rowGenerationActive" | "backgroundGenerationActive">,
): string {
  const click = view.isOwnedByCurrentClient
    ? "Click row to edit job details"
    : "Click row to view shared job details";
  if (view.backgroundGenerationActive && !view.rowGenerationActive) {
    return `Another profile is still generating for this job • ${click} • Right-click to tag`;
  }
  const limits = view.isOwnedByCurrentClient ? "" : " • Core fields stay read-only";
  return `${click} • Right-click to tag${limits}`;
}

/** The profiles picked for the view, or the first where none is. */
export function resolveActiveProfileIds(
  selectedProfileIds: readonly string[],
  profiles: readonly Pick<ResumeProfile, "id">[],
): string[] {
  const known = profiles.map(({ id }) => id);
  const selected = selectedProfileIds.filter((id) => known.includes(id));
  return selected.length > 0 ? selected : known.slice(0, 1);
}

export function deriveRowGenerationState(
  generatingProfileIds: readonly string[],
  activeProfileIds: readonly string[],
): RowGenerationState {
  const active = generatingProfileIds.filter((id) => activeProfileIds.includes(id));
  return {
    rowGenerationActive: active.length > 0,
    activeGenerationProfileId: active.find(Boolean),
    backgroundGenerationActive: active.length < generatingProfileIds.length,
  };
}

/** Rows are numbered through all pages. */
export function visibleRowNumber(index: number, { page, pageSize }: { page: number; pageSize: number }) {
  return (page - 1) * pageSize + index + 1;
}
