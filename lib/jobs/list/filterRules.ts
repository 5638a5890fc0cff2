import { createId } from "../../ids";
import { asList, asRecord, asText, isRecord, trimmedText } from "../../values";
import { normalizeTechStack } from "../posting/catalogue";
import { DAY_FILTER_PLACEHOLDER } from "./dayFilters";

export type FilterMatch = "anyOf" | "equals" | "contains";

interface RuleDescription {
  /** In the list of the rule editor. */
  place: number;
  label: string;
  /** The first is the one a new rule starts with. */
  matches: readonly [FilterMatch, ...FilterMatch[]];
  placeholder: string;
}

interface FilterDescription {
  /** In whose head it stands. With the column, the filter goes. */
  column: string;
  /** How rules ask for the same; none do for tiers. */
  rule?: RuleDescription;
  /** Typed, so it waits for Enter. What is chosen is in force at once. */
  isTyped?: true;
  /** Known to this device alone: the server cannot test it. */
  isOwn?: true;
}

/**
 * The quick filters of the table's header, by the parameter of the job list request, in its order. All other lists of
 * filters follow from this one; how a row is tested stands in `fieldTests.ts`, which misses what is new here.
 */
export const COLUMN_FILTERS = {
  createdAt: {
    column: "createdAt",
    isTyped: true,
    rule: { place: 11, label: "Date", matches: ["equals"], placeholder: DAY_FILTER_PLACEHOLDER },
  },
  url: {
    column: "url",
    isTyped: true,
    rule: { place: 10, label: "Job link", matches: ["contains"], placeholder: "URL contains…" },
  },
  owner: {
    column: "owner",
    rule: { place: 6, label: "Published by", matches: ["equals"], placeholder: "Client id" },
  },
  platform: {
    column: "platform",
    rule: { place: 5, label: "Platform", matches: ["equals"], placeholder: "Greenhouse" },
  },
  posting: {
    column: "posting",
    isTyped: true,
    rule: {
      place: 9,
      label: "Posting",
      matches: ["contains"],
      placeholder: "Title or description contains…",
    },
  },
  company: {
    column: "company",
    isTyped: true,
    rule: { place: 8, label: "Company", matches: ["contains"], placeholder: "Company name contains…" },
  },
  tags: {
    column: "tags",
    rule: { place: 2, label: "Tag", matches: ["anyOf", "equals"], placeholder: "remote, priority" },
  },
  techStack: {
    column: "techStack",
    rule: {
      place: 1,
      label: "Tech stack",
      matches: ["anyOf", "equals"],
      placeholder: "React, TypeScript, AWS",
    },
  },
  // The same as a rule that takes any of several.
  techStackAny: { column: "techStack" },
  engineeringSegment: {
    column: "engineeringSegment",
    rule: { place: 3, label: "Segment", matches: ["equals"], placeholder: "Backend" },
  },
  jobRequirement: {
    column: "jobRequirements",
    rule: { place: 4, label: "Requirement", matches: ["equals"], placeholder: "drug_test" },
  },
  location: {
    column: "location",
    rule: { place: 7, label: "Location", matches: ["equals"], placeholder: "US" },
  },
  exportFormat: {
    column: "exportFormat",
    isOwn: true,
    rule: { place: 12, label: "Export format", matches: ["equals"], placeholder: "pdf or docx" },
  },
  applied: {
    column: "applied",
    rule: {
      place: 13,
      label: "Applied status",
      matches: ["equals"],
      placeholder: "applied, not-applied, or unset",
    },
  },
  salaryTier: { column: "salary" },
  atsTier: { column: "exportAts" },
} as const satisfies Record<string, FilterDescription>;

type Filters = typeof COLUMN_FILTERS;
export type ColumnFilterKey = keyof Filters;
export type ColumnFilters = Record<ColumnFilterKey, string>;
/** What a rule can test. */
export type FilterField = {
  [Key in ColumnFilterKey]: Filters[Key] extends { rule: object } ? Key : never;
}[ColumnFilterKey];

const COLUMN_FILTER_KEYS = Object.keys(COLUMN_FILTERS) as ColumnFilterKey[];
const descriptionOf = (key: ColumnFilterKey): FilterDescription => COLUMN_FILTERS[key];

/** In the order in which the rule editor offers them. */
export const FILTER_FIELDS = COLUMN_FILTER_KEYS.flatMap((key) => {
  const { rule } = descriptionOf(key);
  return rule ? { key: key as FilterField, ...rule } : [];
}).sort((a, b) => a.place - b.place);
export const FILTER_FIELD_KEYS: readonly FilterField[] = FILTER_FIELDS.map(({ key }) => key);

export const isTypedFilter = (key: ColumnFilterKey) => descriptionOf(key).isTyped === true;

const OWN_FILTERS = COLUMN_FILTER_KEYS.filter((key) => descriptionOf(key).isOwn);

/** One test of a row. While its value is blank, the rule takes no part. */
export interface FilterRule {
  id: string;
  field: FilterField;
  match: FilterMatch;
  value: string;
  /** True excludes the rows that pass the test. */
  negated: boolean;
}

export interface FilterExpression {
  op: "and" | "or";
  rules: FilterRule[];
  groups: FilterExpression[];
}

export const EMPTY_COLUMN_FILTERS: Readonly<ColumnFilters> = normalizeColumnFilters({});

export function normalizeColumnFilters(value: unknown): ColumnFilters {
  const stored = asRecord(value);
  return Object.fromEntries(COLUMN_FILTER_KEYS.map((key) => [key, asText(stored[key])])) as ColumnFilters;
}

/** The filters that the server tests, and those that are left to this device. */
export function splitColumnFilters(filters: ColumnFilters): Record<"ofServer" | "own", ColumnFilters> {
  const own = { ...EMPTY_COLUMN_FILTERS };
  const ofServer = { ...filters };
  for (const key of OWN_FILTERS) {
    own[key] = filters[key];
    ofServer[key] = "";
  }
  return { ofServer, own };
}

function fieldMatches(field: FilterField): RuleDescription["matches"] {
  return COLUMN_FILTERS[field].rule.matches;
}

export function newFilterRule(rule: Partial<Omit<FilterRule, "id">> = {}, newId = createId): FilterRule {
  const field = rule.field ?? "techStack";
  return {
    id: newId(),
    field,
    match: rule.match ?? fieldMatches(field)[0],
    value: rule.value ?? "",
    negated: rule.negated === true,
  };
}

/** The match stays where the new field knows it; the value was meant for the old one. */
export function changeRuleField(rule: FilterRule, field: FilterField): FilterRule {
  const matches = fieldMatches(field);
  return { ...rule, field, match: matches.includes(rule.match) ? rule.match : matches[0], value: "" };
}

export function normalizeFilterRule(value: unknown, newId = createId): FilterRule | null {
  if (!isRecord(value)) return null;
  const field = FILTER_FIELD_KEYS.find((key) => key === value.field) ?? "techStack";
  const matches = fieldMatches(field);
  return {
    id: trimmedText(value.id) || newId(),
    field,
    match: matches.find((match) => match === value.match) ?? matches[0],
    value: asText(value.value),
    negated: value.negated === true,
  };
}

export function newFilterGroup(op: FilterExpression["op"] = "and"): FilterExpression {
  return { op, rules: [], groups: [] };
}

export function emptyFilterExpression(): FilterExpression {
  return newFilterGroup();
}

export function normalizeFilterExpression(value: unknown, newId = createId): FilterExpression {
  const { op, rules, groups } = asRecord(value);
  return {
    op: op === "or" ? "or" : "and",
    rules: asList(rules).flatMap((rule) => normalizeFilterRule(rule, newId) ?? []),
    groups: asList(groups).map((group) => normalizeFilterExpression(group, newId)),
  };
}

function isRuleActive(rule: FilterRule): boolean {
  return rule.value.trim() !== "";
}

export function countActiveRules({ rules, groups }: FilterExpression): number {
  return groups.reduce((count, group) => count + countActiveRules(group), rules.filter(isRuleActive).length);
}

/** Whether a rule that takes part tests this field. */
export function testsField({ rules, groups }: FilterExpression, field: FilterField): boolean {
  return (
    rules.some((rule) => rule.field === field && isRuleActive(rule)) ||
    groups.some((group) => testsField(group, field))
  );
}

export function isFilterExpressionEmpty(expression: FilterExpression | null | undefined): boolean {
  return !expression || countActiveRules(expression) === 0;
}

/** The rules that say the same as the quick filters. No rule tests salary and ATS tiers, so those stay behind. */
export function columnFiltersToExpression(filters: ColumnFilters, newId = createId): FilterExpression {
  const { techStack, techStackAny } = filters;
  const fields = COLUMN_FILTER_KEYS.filter((key): key is FilterField => "rule" in COLUMN_FILTERS[key]);
  const wanted: [FilterField, FilterMatch, string][] = [
    // A quick filter takes one value, also where a rule begins with several. The two for technologies are one together.
    ...fields
      .filter((field) => field !== "techStack")
      .map((field): [FilterField, FilterMatch, string] => [
        field,
        fieldMatches(field).at(-1)!,
        filters[field],
      ]),
    techStackAny.trim() ? ["techStack", "anyOf", techStackAny] : ["techStack", "equals", techStack],
  ];
  const rules = wanted
    .filter(([, , value]) => value.trim())
    .map(([field, match, value]) => newFilterRule({ field, match, value: value.trim() }, newId));
  return { op: "and", rules, groups: [] };
}

export function splitFilterList(text: string): string[] {
  return text
    .split(/[,;|]/)
    .map((part) => part.trim())
    .filter(Boolean);
}

/** Takes an entry out of a typed list in whatever letter case, or adds it at the end. */
export function toggleInFilterList(text: string, entry: string): string {
  const parts = splitFilterList(text);
  const others = parts.filter((part) => part.toLowerCase() !== entry.toLowerCase());
  return (others.length < parts.length ? others : [...parts, entry]).join(", ");
}

/** The catalogue's names in a comma-separated list; what the catalogue lacks is dropped. */
export function parseTechList(text: string): string[] {
  return normalizeTechStack(text.split(","));
}
