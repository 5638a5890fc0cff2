import { createId } from "../../ids";
import { asList, asRecord, asText, isRecord, trimmedText } from "../../values";
import { normalizeTechStack } from "../posting/catalogue";
import { DAY_FILTER_PLACEHOLDER } from "./dayFilters";

export type FilterMatch = "anyOf" | "equals" | "contains";

interface FilterFieldDescription {
  key: string;
  label: string;
  /** The first is the one a new rule starts with. */
  matches: readonly [FilterMatch, ...FilterMatch[]];
  placeholder: string;
}

/** What a rule can test, in the order in which the rule editor offers it. */
export const FILTER_FIELDS = [
  {
    key: "techStack",
    label: "Tech stack",
    matches: ["anyOf", "equals"],
    placeholder: "React, TypeScript, AWS",
  },
  { key: "tags", label: "Tag", matches: ["anyOf", "equals"], placeholder: "remote, priority" },
  { key: "engineeringSegment", label: "Segment", matches: ["equals"], placeholder: "Backend" },
  { key: "jobRequirement", label: "Requirement", matches: ["equals"], placeholder: "drug_test" },
  { key: "platform", label: "Platform", matches: ["equals"], placeholder: "Greenhouse" },
  { key: "owner", label: "Published by", matches: ["equals"], placeholder: "Client id" },
  { key: "location", label: "Location", matches: ["equals"], placeholder: "US" },
  { key: "company", label: "Company", matches: ["contains"], placeholder: "Company name contains…" },
  { key: "posting", label: "Posting", matches: ["contains"], placeholder: "Title or description contains…" },
  { key: "url", label: "Job link", matches: ["contains"], placeholder: "URL contains…" },
  { key: "createdAt", label: "Date", matches: ["equals"], placeholder: DAY_FILTER_PLACEHOLDER },
  { key: "exportFormat", label: "Export format", matches: ["equals"], placeholder: "pdf or docx" },
  {
    key: "applied",
    label: "Applied status",
    matches: ["equals"],
    placeholder: "applied, not-applied, or unset",
  },
] as const satisfies readonly FilterFieldDescription[];

export type FilterField = (typeof FILTER_FIELDS)[number]["key"];
export const FILTER_FIELD_KEYS: readonly FilterField[] = FILTER_FIELDS.map(({ key }) => key);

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

/** The quick filters of the table's header, in the order of the job list request, whose parameters they name. */
const COLUMN_FILTER_KEYS = [
  "createdAt",
  "url",
  "owner",
  "platform",
  "posting",
  "company",
  "tags",
  "techStack",
  "techStackAny",
  "engineeringSegment",
  "jobRequirement",
  "location",
  "exportFormat",
  "applied",
  "salaryTier",
  "atsTier",
] as const;
export type ColumnFilterKey = (typeof COLUMN_FILTER_KEYS)[number];
export type ColumnFilters = Record<ColumnFilterKey, string>;

export const EMPTY_COLUMN_FILTERS: Readonly<ColumnFilters> = normalizeColumnFilters({});

export function normalizeColumnFilters(value: unknown): ColumnFilters {
  const stored = asRecord(value);
  return Object.fromEntries(COLUMN_FILTER_KEYS.map((key) => [key, asText(stored[key])])) as ColumnFilters;
}

function fieldMatches(field: FilterField): FilterFieldDescription["matches"] {
  return FILTER_FIELDS.find(({ key }) => key === field)!.matches;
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

/** The quick filters that are one rule each; the two for technologies are one together. */
const RULES_OF_COLUMN_FILTERS = [
  ["createdAt", "equals"],
  ["url", "contains"],
  ["owner", "equals"],
  ["platform", "equals"],
  ["posting", "contains"],
  ["company", "contains"],
  ["tags", "equals"],
  ["engineeringSegment", "equals"],
  ["jobRequirement", "equals"],
  ["location", "equals"],
  ["exportFormat", "equals"],
  ["applied", "equals"],
] as const satisfies [ColumnFilterKey & FilterField, FilterMatch][];

/** The rules that say the same as the quick filters. No rule tests salary and ATS tiers, so those stay behind. */
export function columnFiltersToExpression(filters: ColumnFilters, newId = createId): FilterExpression {
  const { techStack, techStackAny } = filters;
  const wanted: [FilterField, FilterMatch, string][] = [
    ...RULES_OF_COLUMN_FILTERS.map(
      ([field, match]) => [field, match, filters[field]] as [FilterField, FilterMatch, string],
    ),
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
