/** The rows of the table of saved sessions, and how they are filtered and sorted. */
import type { SelectOption } from "#kit";
import { countryByCode } from "#lib/countries/countries";
import {
  formatSessionDuration,
  sessionMediaKind,
  sortSessionArtifacts,
} from "#lib/interviews/sessionArtifacts";
import { resolveRowCompanyDomain } from "#lib/jobs/companyDomains";
import { matchesCreatedAtFilter } from "#lib/jobs/list/dayFilters";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { formatDateTimeInZone } from "#lib/time/dateTexts";
import { firstText, ownEntry } from "#lib/values";
import { candidateOf } from "../context";
import type { CopilotInterviewsState } from "../copilotInputs";
import type { ReviewTarget } from "./reviewState";

/**
 * Being a review target itself, a row can be handed as it is to whatever opens or deletes a
 * session.
 */
export interface SavedSessionRow extends ReviewTarget {
  startedAt: number;
  companyName: string;
  companyDomain: string | undefined;
  roundNumber: number;
  title: string;
  profile: ResumeProfile | undefined;
  /** Empty when neither the interview nor its profile has one. */
  profileName: string;
}

type JobRowMeta = CopilotInterviewsState["jobRowMetaByRowId"];

function sessionCompanyName(
  { companyName, rowId }: RegisteredInterview,
  jobRowMetaByRowId: JobRowMeta,
): string {
  // The interview's own name goes before the one on its job row.
  return firstText(companyName, ownEntry(jobRowMetaByRowId, rowId)?.companyName, "Unknown company");
}

/** Newest first. */
export function listSavedSessions(
  interviews: readonly RegisteredInterview[],
  profiles: readonly ResumeProfile[],
  jobRowMetaByRowId: JobRowMeta,
): SavedSessionRow[] {
  // An interview gives one row per session, so one without sessions does not appear.
  const rows = interviews.flatMap((interview) => {
    // May find nothing; the row then has no profile, and its name is worked out from the interview
    // alone.
    const profile = profiles.find(({ id }) => id === interview.profileId);
    return sortSessionArtifacts(interview.id, interview.sessionArtifacts).map((session) => ({
      interview,
      session,
      startedAt: session.startedAt,
      companyName: sessionCompanyName(interview, jobRowMetaByRowId),
      companyDomain: resolveRowCompanyDomain(interview, {}, jobRowMetaByRowId) ?? undefined,
      roundNumber: interview.roundNumber ?? 1,
      title: firstText(interview.title, "Interview"),
      profile,
      profileName: firstText(candidateOf(interview, profile ?? null)),
    }));
  });
  // The lists were sorted within each interview only, so the joined list needs sorting across
  // interviews.
  return rows.sort((a, b) => b.startedAt - a.startedAt);
}

export function formatSessionTime(ms: number | undefined, timeZone: string): string {
  // Zero counts as unknown, just like undefined.
  return ms ? formatDateTimeInZone(ms, timeZone) : "Unknown time";
}

/**
 * An empty text means that the filter is off. The keys also define which filter names exist.
 */
export const NO_FILTERS = {
  date: "",
  company: "",
  role: "",
  round: "",
  profile: "",
  duration: "",
  media: "",
};
export type SessionFilters = typeof NO_FILTERS;

export function filterSessions(
  rows: readonly SavedSessionRow[],
  filters: SessionFilters,
  timeZone: string,
  now: number,
) {
  // Built once per call, since the wanted day is the same for all rows.
  const matchesDayFilter = matchesCreatedAtFilter(filters.date, timeZone, now);
  const contains = (text: string, wanted: string) => text.toLowerCase().includes(wanted.toLowerCase());
  // The Record type demands a test for each filter name, so a new filter cannot be added without
  // one.
  const tests: Record<keyof SessionFilters, (row: SavedSessionRow, wanted: string) => boolean> = {
    date: ({ startedAt }) => matchesDayFilter(startedAt),
    company: (row, wanted) => row.companyName === wanted,
    role: (row, wanted) => contains(row.title, wanted),
    // Compares the whole number: "r2" becomes "2" and finds round 2, but not round 12. A lone "r"
    // becomes "" and lets each row through.
    round: (row, wanted) => ["", String(row.roundNumber)].includes(wanted.replace(/^r/i, "")),
    profile: (row, wanted) => row.interview.profileId === wanted,
    // Searches the formatted text, so "2m 5" finds a session of 2m 5s.
    duration: (row, wanted) => contains(formatSessionDuration(row.session), wanted),
    media: (row, wanted) => sessionMediaKind(row.session).kind === wanted,
  };
  // Blank filters are left out here, so the tests above need no case for an empty value.
  const active = (Object.keys(tests) as (keyof SessionFilters)[]).filter((name) => filters[name].trim());
  // A row must pass all active filters; with none active, every row stays.
  return rows.filter((row) => active.every((name) => tests[name](row, filters[name].trim())));
}

/**
 * Each compares upwards; sortSessions turns the sign for the other direction. `satisfies` keeps
 * the exact keys, from which the sort key type is made.
 */
const COMPARISONS = {
  startedAt: (a, b) => a.startedAt - b.startedAt,
  company: (a, b) => a.companyName.localeCompare(b.companyName),
  title: (a, b) => a.title.localeCompare(b.title),
  round: (a, b) => a.roundNumber - b.roundNumber,
  profile: (a, b) => a.profileName.localeCompare(b.profileName),
} satisfies Record<string, (a: SavedSessionRow, b: SavedSessionRow) => number>;

export interface SessionSort {
  key: keyof typeof COMPARISONS;
  dir: "asc" | "desc";
}

export function sortSessions(rows: readonly SavedSessionRow[], { key, dir }: SessionSort): SavedSessionRow[] {
  // The sort is stable and changes the sign instead of reversing the list, so equal rows keep
  // their incoming order in both directions. Given the list from listSavedSessions, that means
  // newest first. The input array is not changed.
  return rows.toSorted((a, b) => COMPARISONS[key](a, b) * (dir === "asc" ? 1 : -1));
}

/**
 * Pressing the active column turns its direction. A new column starts upwards, except the start
 * time, which begins with the newest.
 */
export function nextSort(sort: SessionSort, key: SessionSort["key"]): SessionSort {
  if (key === sort.key) return { key, dir: sort.dir === "asc" ? "desc" : "asc" };
  return { key, dir: key === "startedAt" ? "desc" : "asc" };
}

function distinctOptions(all: string, options: SelectOption[]): SelectOption[] {
  // A Map keeps the last option set for a value, so reversing first lets the earliest one win.
  // With rows listed newest first, a profile whose label differs between rows shows the label of
  // its newest session.
  const distinct = new Map(options.toReversed().map((option) => [option.value, option]));
  // The empty value belongs to the "all" entry, so rows without a profile id add no option of
  // their own.
  distinct.delete("");
  return [
    { value: "", label: all },
    ...[...distinct.values()].sort((a, b) => a.label.localeCompare(b.label)),
  ];
}

/**
 * The values must be what filterSessions compares with: the name for a company, the id for a
 * profile and the kind for media.
 */
export function filterChoices(rows: readonly SavedSessionRow[]) {
  const profileOption = ({ interview, profile, profileName }: SavedSessionRow): SelectOption => {
    const country = countryByCode(profile?.nationalityCode);
    return {
      value: interview.profileId,
      label: profileName || "Profile",
      iconSrc: country?.flagSrc,
      abbreviation: country?.abbreviation,
    };
  };
  return {
    company: distinctOptions(
      "All companies",
      rows.map(({ companyName }) => ({ value: companyName, label: companyName })),
    ),
    profile: distinctOptions("All profiles", rows.map(profileOption)),
    media: [
      { value: "", label: "All media" },
      { value: "captions", label: "Captions" },
      { value: "recording", label: "Recording" },
      { value: "synced", label: "Synced session" },
    ],
  };
}

export function columnWidthPercentages(widths: readonly number[]): number[] {
  // The floor of 1 avoids dividing by zero: an empty list stays empty, and widths of 0 give 0
  // percent.
  const total = Math.max(
    1,
    widths.reduce((sum, width) => sum + width, 0),
  );
  // Widths of 100 and 300 add up to 400 and give 25 and 75.
  return widths.map((width) => (width / total) * 100);
}
