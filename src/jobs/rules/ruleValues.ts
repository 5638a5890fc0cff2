/** What a rule's value is chosen from. A field without choices is typed. */
import type { SelectOption } from "../../kit";
import type { FilterRule } from "../../lib/jobs/list/filterRules";
import { JOB_REGION_OPTIONS } from "../../lib/jobs/posting/regions";
import type { GroupMember } from "../../lib/records/groups";
import {
  appliedStatusOptions,
  EXPORT_FORMAT_OPTIONS,
  ownerFilterOptions,
  platformFilterOptions,
  requirementFilterOptions,
  segmentFilterOptions,
} from "../table/header/filterOptions";

export interface RuleSuggestions {
  tags: readonly string[];
  techStack: readonly string[];
  orgMembers: readonly GroupMember[];
}

export interface RuleChoices {
  /** Names the control. */
  label: string;
  placeholder: string;
  options: readonly SelectOption[];
}

/** A rule seldom asks for "Not set": it comes last here. */
const [notSet, ...decided] = appliedStatusOptions;
const APPLIED_STATUS_OPTIONS = [...decided, notSet];

const withoutAll = (options: readonly SelectOption[]) => options.filter(({ value }) => value !== "");
const texts = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

export function ruleChoices(
  { field, match }: Pick<FilterRule, "field" | "match">,
  { tags, techStack, orgMembers }: RuleSuggestions,
): RuleChoices | null {
  const choices = (label: string, placeholder: string, options: readonly SelectOption[]) => ({
    label,
    placeholder,
    options: withoutAll(options),
  });
  switch (field) {
    case "engineeringSegment":
      return choices("Segment value", "Select segment", segmentFilterOptions);
    case "jobRequirement":
      return choices("Requirement value", "Select requirement", requirementFilterOptions);
    case "platform":
      return choices("Platform value", "Select platform", platformFilterOptions);
    case "owner":
      return choices("Owner value", "Select owner", ownerFilterOptions(orgMembers, ""));
    case "location":
      return choices("Location value", "Select location", JOB_REGION_OPTIONS);
    case "exportFormat":
      return choices("Export format value", "Select format", EXPORT_FORMAT_OPTIONS);
    case "applied":
      return choices("Applied status value", "Select status", APPLIED_STATUS_OPTIONS);
    case "tags":
      return match === "equals" ? choices("Tag value", "Select tag", texts(tags)) : null;
    case "techStack":
      return match === "equals" ? choices("Tech stack value", "Select tech", texts(techStack)) : null;
    default:
      return null;
  }
}

const MOST_CHIPS = 24;

/** Beside a typed list: what it can be put together from. */
export function ruleChips(
  { field, match }: Pick<FilterRule, "field" | "match">,
  { tags, techStack }: RuleSuggestions,
): readonly string[] {
  if (match !== "anyOf") return [];
  return (field === "tags" ? tags : techStack).slice(0, MOST_CHIPS);
}
