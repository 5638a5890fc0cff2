/** The choices of the filters under the column labels. Each list begins with the empty value, which filters nothing. */
import { ENGINEERING_SEGMENTS, JOB_REQUIREMENT_CODES, requirementLabel } from "#lib/jobs/posting/catalogue";
import { atsPlatformLabel, atsPlatforms } from "#lib/jobs/posting/platforms";
import { memberDisplayName } from "#lib/people/displayNames";
import type { GroupMember } from "#lib/records/groups";

/**
 * The value is what is stored as the filter or setting, the label is what one reads.
 */
export interface FilterOption {
  value: string;
  label: string;
}

/**
 * For lists whose values are their own labels: "All tags" with "a" and "b" gives the empty value
 * first, then "a" and "b".
 */
function listOf(all: string, values: readonly string[]): FilterOption[] {
  return [{ value: "", label: all }, ...values.map((value) => ({ value, label: value }))];
}

/**
 * A function, unlike the fixed lists below, because the tags on offer change with the rows.
 */
export const tagFilterOptions = (tags: readonly string[]) => listOf("All tags", tags);
export const techFilterOptions = (technologies: readonly string[]) => listOf("All tech", technologies);
export const segmentFilterOptions = listOf("All segments", ENGINEERING_SEGMENTS);

/**
 * Here code and label differ: the filter holds the code, the same value that a requirement chip
 * writes.
 */
export const requirementFilterOptions: FilterOption[] = [
  { value: "", label: "All requirements" },
  ...JOB_REQUIREMENT_CODES.map((code) => ({ value: code, label: requirementLabel(code) })),
];

export const platformFilterOptions: FilterOption[] = [
  { value: "", label: "All platforms" },
  ...atsPlatforms.map((platform) => ({ value: platform, label: atsPlatformLabel(platform) })),
];

/**
 * Kept without the empty choice, so it can serve where a format has to be picked. The filter list
 * adds "All" in front.
 */
export const EXPORT_FORMAT_OPTIONS: FilterOption[] = [
  { value: "pdf", label: "PDF" },
  { value: "docx", label: "DOCX" },
];
export const exportFormatFilterOptions: FilterOption[] = [
  { value: "", label: "All" },
  ...EXPORT_FORMAT_OPTIONS,
];

/**
 * "unset" is a real value and filters for jobs without a status, unlike the empty value, which
 * leaves the status out of account.
 */
export const appliedStatusOptions: FilterOption[] = [
  { value: "unset", label: "Not set" },
  { value: "applied", label: "Applied" },
  { value: "not-applied", label: "Not applied" },
];
export const appliedFilterOptions: FilterOption[] = [{ value: "", label: "All" }, ...appliedStatusOptions];

/** Letter case and accents do not count. */
const { compare } = new Intl.Collator(undefined, { sensitivity: "base" });

/**
 * Lists the members by name, with the reader's own entry marked but not moved to the top.
 */
export function ownerFilterOptions(
  orgMembers: readonly GroupMember[],
  currentClientId: string,
): FilterOption[] {
  // The first map makes a new array, so the sort does not disturb the members it was given. "C",
  // "Á" and "b" come out as "Á", "b", "C". The mark "(you)" is added after sorting and so has no
  // part in the order.
  const people = orgMembers
    .map((member) => ({ value: member.clientId, name: memberDisplayName(member) }))
    .sort((a, b) => compare(a.name, b.name))
    .map(({ value, name }) => ({ value, label: value === currentClientId ? `${name} (you)` : name }));
  // Added last, or the sort would carry "All owners" in among the names.
  return [{ value: "", label: "All owners" }, ...people];
}
