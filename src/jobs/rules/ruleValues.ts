/** What a rule's value is chosen from. A field without choices is typed. */

import { JOB_REGION_OPTIONS } from "#client/jobs/posting/regions";
import type { SelectOption } from "#kit";
import type { FilterField, FilterMatch, FilterRule } from "#lib/jobs/list/filterRules";
import type { GroupMember } from "#lib/records/groups";
import {
  appliedStatusOptions,
  EXPORT_FORMAT_OPTIONS,
  ownerFilterOptions,
  platformFilterOptions,
  requirementFilterOptions,
  segmentFilterOptions,
} from "../table/header/filterOptions";

/**
 * The values that come from the workspace's data. Tags and tech stack feed both the menus and the
 * chips, the members only the owner menu.
 */
export interface RuleSuggestions {
  tags: readonly string[];
  techStack: readonly string[];
  orgMembers: readonly GroupMember[];
}

export interface RuleChoices {
  /** Names the control. */
  label: string;
  placeholder: string;
  /**
   * Without blank values, since the options pass through withoutAll.
   */
  options: readonly SelectOption[];
}

/** A rule seldom asks for "Not set": it comes last here. */
const [notSet, ...decided] = appliedStatusOptions;
/**
 * Moves whichever entry is first in the header's list to the end, so that list has to start with
 * "Not set" and must not be empty.
 */
const APPLIED_STATUS_OPTIONS = [...decided, notSet!];

/**
 * Drops the options with a blank value, which in the table's header stand for no narrowing.
 */
const withoutAll = (options: readonly SelectOption[]) => options.filter(({ value }) => value !== "");
const texts = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

/**
 * The menus below are all built here, so that none can keep the option for all.
 */
const choices = (label: string, placeholder: string, options: readonly SelectOption[]) => ({
  label,
  placeholder,
  options: withoutAll(options),
});

/** Null where the value is typed. */
const choicesOf: Record<
  FilterField,
  ((suggestions: RuleSuggestions, match: FilterMatch) => RuleChoices | null) | null
> = {
  createdAt: null,
  url: null,
  posting: null,
  company: null,
  engineeringSegment: () => choices("Segment value", "Select segment", segmentFilterOptions),
  jobRequirement: () => choices("Requirement value", "Select requirement", requirementFilterOptions),
  platform: () => choices("Platform value", "Select platform", platformFilterOptions),
  // Built at each call, because the members are empty until they have loaded.
  owner: ({ orgMembers }) => choices("Owner value", "Select owner", ownerFilterOptions(orgMembers, "")),
  location: () => choices("Location value", "Select location", JOB_REGION_OPTIONS),
  exportFormat: () => choices("Export format value", "Select format", EXPORT_FORMAT_OPTIONS),
  applied: () => choices("Applied status value", "Select status", APPLIED_STATUS_OPTIONS),
  // Only an exact match picks a single tag from a menu. For other modes null leaves the value to
  // be typed.
  tags: ({ tags }, match) => (match === "equals" ? choices("Tag value", "Select tag", texts(tags)) : null),
  techStack: ({ techStack }, match) =>
    match === "equals" ? choices("Tech stack value", "Select tech", texts(techStack)) : null,
};

export function ruleChoices(
  { field, match }: Pick<FilterRule, "field" | "match">,
  suggestions: RuleSuggestions,
): RuleChoices | null {
  // A field whose entry is null skips the call and yields undefined, which becomes null here; a
  // function may also answer null itself. Callers have one case to test for.
  return choicesOf[field]?.(suggestions, match) ?? null;
}

/**
 * Of 30 tags the first 24 become chips; the others can still be typed.
 */
const MOST_CHIPS = 24;

/** Beside a typed list: what it can be put together from. */
export function ruleChips(
  { field, match }: Pick<FilterRule, "field" | "match">,
  { tags, techStack }: RuleSuggestions,
): readonly string[] {
  if (match !== "anyOf") return [];
  // Anything but tags gets the tech stack, so a further field that offers "anyOf" would need a
  // case of its own here.
  return (field === "tags" ? tags : techStack).slice(0, MOST_CHIPS);
}
