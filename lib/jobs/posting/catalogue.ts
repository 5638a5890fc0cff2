/*
 * Maps free text about technologies, engineering segments and job requirements to a fixed
 * vocabulary, and builds the display text for requirements. Input is reduced to a key and looked
 * up in maps that are built once, when the module loads. Unknown technologies are dropped, whereas
 * unknown segments and requirements become an "other" entry; blank input gives null in all three
 * cases. The list functions add removal of duplicates and a size limit on top of the single
 * lookups.
 */
import { JOB_REQUIREMENT_CODES, type JobRequirement, type JobRequirementCode } from "../../records/jobs";
import { asList, isRecord, singleSpaced } from "../../values";
import { TECH_ALIASES, TECH_STACK_CATALOG, type TechnologyName } from "./technologies";

export type { TechnologyName };
export { JOB_REQUIREMENT_CODES, TECH_ALIASES, TECH_STACK_CATALOG };

export const MAX_TECH_STACK = 24;
const MAX_JOB_REQUIREMENTS = 12;
export const MAX_REQUIREMENT_REASON_LENGTH = 48;

/** Each engineering segment, in the order of the choices, with the other keys that mean it. */
const SEGMENT_ALIASES = {
  "Full Stack": ["fullstack", "full stack"],
  Frontend: ["frontend", "front end"],
  Backend: ["backend", "back end"],
  DevOps: ["devops", "dev ops", "sre", "site reliability"],
  "Machine Learning": ["machine learning", "ml"],
  "Applied AI": ["applied ai", "applied artificial intelligence", "ai"],
  Salesforce: ["salesforce", "sfdc"],
  Management: ["management", "engineering manager", "product manager"],
  "Data Engineering": ["data engineering", "data engineer"],
  Mobile: ["mobile", "ios", "android"],
  "QA / Testing": ["qa", "testing", "quality assurance"],
  Security: ["security", "cybersecurity", "application security"],
  Other: ["other", "others", "general"],
} as const;

/**
 * Derived from the alias table, so a segment added there also joins the type and the list of
 * choices.
 */
export type EngineeringSegment = keyof typeof SEGMENT_ALIASES;
export const ENGINEERING_SEGMENTS = Object.keys(SEGMENT_ALIASES) as EngineeringSegment[];

/**
 * The record type demands an entry for every code. Aliases must be written the way
 * canonicalRequirementCode forms its key: lower case, with underscores for spaces and hyphens.
 * Dots are kept there, hence "u.s._citizen".
 */
const REQUIREMENTS: Record<JobRequirementCode, { label: string; aliases: readonly string[] }> = {
  drug_test: { label: "Drug Test", aliases: ["drugtest", "drug_testing"] },
  e_verify: { label: "E-Verify", aliases: ["everify"] },
  deel: { label: "Deel", aliases: [] },
  security_clearance: { label: "Security Clearance", aliases: ["securityclearance"] },
  gov_id_verification: {
    label: "GovID Verification",
    aliases: ["gov_id", "govid", "govid_verification", "government_id_verification"],
  },
  fingerprint: {
    label: "Fingerprint",
    aliases: ["fingerprints", "fingerprinting", "live_scan", "biometric"],
  },
  us_citizen: {
    label: "US Citizen",
    aliases: [
      "us_citizenship",
      "us_citizenship_required",
      "us_citizen_required",
      "citizen",
      "citizenship",
      "u.s._citizen",
      "u.s._citizenship",
    ],
  },
  dod_background_check: {
    label: "DoD Background Check",
    aliases: [
      "dod",
      "dod_background",
      "dod_background_check_required",
      "department_of_defense_background",
      "background_check",
      "backgroundcheck",
    ],
  },
  other: { label: "Other", aliases: ["miscellaneous", "misc"] },
};

/**
 * These maps are filled while the module loads. They can call helpers declared further down
 * because function declarations are hoisted, but the constant tables they read must stand above
 * them.
 */
const technologyByKey = new Map(TECH_STACK_CATALOG.map((name) => [techNameKey(name), name]));
const technologyByAlias = byAlias(Object.entries(TECH_ALIASES) as [TechnologyName, readonly string[]][]);
const segmentByKey = new Map([
  ...ENGINEERING_SEGMENTS.map((segment) => [segmentKey(segment), segment] as const),
  ...byAlias(Object.entries(SEGMENT_ALIASES) as [EngineeringSegment, readonly string[]][]),
]);
/**
 * In a Map the later entry wins, so putting the codes last lets a real code beat an equal alias.
 */
const requirementCodeByKey = new Map([
  ...byAlias(JOB_REQUIREMENT_CODES.map((code) => [code, REQUIREMENTS[code].aliases])),
  ...JOB_REQUIREMENT_CODES.map((code) => [code as string, code] as const),
]);

/**
 * Aliases are stored as written, without passing through a key function, so one with a capital
 * letter would never be found.
 */
function byAlias<Name>(entries: [Name, readonly string[]][]): Map<string, Name> {
  return new Map(entries.flatMap(([name, aliases]) => aliases.map((alias) => [alias, name] as const)));
}

/**
 * Numbers count as text; null, objects and other values become blank, which the lookups treat as
 * not given.
 */
function plainText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value) : "";
}

// Technologies

export function techNameKey(text: string): string {
  const key = singleSpaced(text).toLowerCase();
  let end = key.length;
  // Only dots at the end go, so "Postgres." loses its dot and ".NET" keeps the leading one. On an
  // all-dot text the loop stops at index -1, which reads as undefined.
  while (key[end - 1] === ".") end--;
  return key.slice(0, end);
}

/** The catalogue's name for a technology, however it was written; null when the catalogue lacks it. */
export function canonicalTechName(text: string): TechnologyName | null {
  const key = techNameKey(text);
  // Fallback key without most punctuation: "node-js" becomes "nodejs". The plus and hash signs
  // stay, or "c++" and "c#" would both shrink to "c".
  const bareKey = key.replace(/[^a-z0-9+# ]/g, "");
  return (
    technologyByKey.get(key) ??
    technologyByAlias.get(key) ??
    technologyByAlias.get(bareKey) ??
    technologyByKey.get(bareKey) ??
    null
  );
}

/**
 * Keeps the order of first appearance. Unknown entries and repeats do not use up the limit, since
 * it is checked against the names collected so far.
 */
export function normalizeTechStack(list: unknown, limit = MAX_TECH_STACK): TechnologyName[] {
  const names = new Set<TechnologyName>();
  for (const entry of asList(list)) {
    if (names.size >= limit) break;
    const name = canonicalTechName(plainText(entry));
    if (name) names.add(name);
  }
  return [...names];
}

// Segments

export function segmentKey(text: string): string {
  return singleSpaced(text)
    .toLowerCase()
    .replace(/[/_-]+/g, " ");
}

export function canonicalSegment(value: unknown): EngineeringSegment | null {
  const key = segmentKey(plainText(value));
  return key === "" ? null : (segmentByKey.get(key) ?? "Other");
}

// Requirements

export function canonicalRequirementCode(value: unknown): JobRequirementCode | null {
  // "Live Scan" becomes "live_scan", an alias of fingerprint, and "E-Verify" becomes "e_verify", a
  // code itself.
  const key = plainText(value).trim().toLowerCase().replace(/\s+/g, "_").replaceAll("-", "_");
  return key === "" ? null : (requirementCodeByKey.get(key) ?? "other");
}

export function normalizeRequirementReason(value: unknown): string | undefined {
  const reason = singleSpaced(plainText(value));
  if (reason.length <= MAX_REQUIREMENT_REASON_LENGTH) return reason || undefined;
  // One character is given up for the ellipsis, so the result is exactly 48 long.
  return `${reason.slice(0, MAX_REQUIREMENT_REASON_LENGTH - 1)}…`;
}

/**
 * Accepts a bare string or a record with one of several field names; null means the entry names no
 * requirement.
 */
export function normalizeJobRequirement(entry: unknown): JobRequirement | null {
  if (!isRecord(entry)) {
    const code = canonicalRequirementCode(typeof entry === "string" ? entry : "");
    return code && { code };
  }
  // Falls through on null and undefined only: an empty code hides a filled type, and the entry is
  // dropped.
  const code = canonicalRequirementCode(entry.code ?? entry.requirement ?? entry.type);
  const reason = normalizeRequirementReason(entry.reason ?? entry.label ?? entry.note);
  return code && (reason ? { code, reason } : { code });
}

/** Each requirement once; only "other" ones may stand side by side, told apart by their reason. */
export function normalizeJobRequirements(list: unknown, limit = MAX_JOB_REQUIREMENTS): JobRequirement[] {
  const requirements = new Map<string, JobRequirement>();
  for (const entry of asList(list)) {
    if (requirements.size >= limit) break;
    const requirement = normalizeJobRequirement(entry);
    if (!requirement) continue;
    const { code, reason } = requirement;
    // Reasons are compared without case and after shortening, so two long ones that agree in their
    // first 47 characters count as one. An "other" without a reason has the plain code as key and
    // appears once at most.
    const key = code === "other" && reason ? `other:${reason.toLowerCase()}` : code;
    // The first entry stays, even if a later one with the same key carries a reason.
    if (!requirements.has(key)) requirements.set(key, requirement);
  }
  return [...requirements.values()];
}

/**
 * Aliases are accepted too. Unrecognised text reads "Other"; "Unknown" is left for a blank code.
 */
export function requirementLabel(code: string): string {
  const known = canonicalRequirementCode(code);
  return known ? REQUIREMENTS[known].label : "Unknown";
}

export function requirementChipLabel({ code, reason }: JobRequirement): string {
  const label = requirementLabel(code);
  // For a known code, a reason equal to the label apart from case adds nothing; for "other" the
  // reason is always the better text.
  const reasonSaysMore = reason && (code === "other" || reason.toLowerCase() !== label.toLowerCase());
  return reasonSaysMore ? reason : label;
}

/**
 * Unlike the chip label, this repeats a reason that equals the label: "US Citizen — US citizen".
 */
export function requirementTitle({ code, reason }: JobRequirement): string {
  if (!reason) return requirementLabel(code);
  return code === "other" ? `Other requirement — ${reason}` : `${requirementLabel(code)} — ${reason}`;
}

/** Tells the chips of one row apart. */
export function requirementChipKey({ code, reason }: JobRequirement): string {
  return reason ? `${code}:${reason}` : code;
}
