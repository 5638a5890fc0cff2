import type { JobRequirement, JobRow, YearlySalaryRange } from "../../records/jobs";
import { isSame, trimmedText } from "../../values";
import { type JobRowPatch, normalizeRowTechStack } from "../rows";
import { canonicalSegment, normalizeJobRequirements } from "./catalogue";
import { salaryFieldsForRow } from "./salary";

/** What a tailoring run found in a job description. */
export interface JdInsights {
  suggestedSalaryRange?: YearlySalaryRange;
  salaryYearly?: YearlySalaryRange;
  techStack?: string[];
  engineeringSegment?: string;
  jobRequirements?: JobRequirement[];
}

/** The findings that came with a generated resume; an empty record when there are none. */
export function jdInsightsOfResult(result: {
  suggestedSalaryRange?: YearlySalaryRange | string;
  salaryYearly?: YearlySalaryRange;
  techStack?: unknown;
  engineeringSegment?: unknown;
  jobRequirements?: unknown;
}): JdInsights {
  const insights: JdInsights = {};
  const salary = [result.suggestedSalaryRange, result.salaryYearly].find(
    (range) => typeof range === "object",
  );
  if (salary) Object.assign(insights, { suggestedSalaryRange: salary, salaryYearly: salary });
  if (Array.isArray(result.techStack) && result.techStack.length > 0) insights.techStack = result.techStack;
  const segment = trimmedText(result.engineeringSegment);
  if (segment) insights.engineeringSegment = segment;
  const requirements = normalizeJobRequirements(result.jobRequirements);
  if (requirements.length > 0) insights.jobRequirements = requirements;
  return insights;
}

/** Folds the findings into a row. The very same row comes back when they bring nothing new. */
export function mergeJdInsights(row: JobRow, insights: JdInsights): JobRow {
  const changes: JobRowPatch = {};

  const { suggestedSalaryRange, salaryYearly } = salaryFieldsForRow(
    insights.salaryYearly
      ? { salaryYearly: insights.salaryYearly }
      : { suggestedSalaryRange: insights.suggestedSalaryRange },
  );
  if (suggestedSalaryRange) Object.assign(changes, { suggestedSalaryRange, salaryYearly });

  const techStack = normalizeRowTechStack(insights.techStack);
  if (techStack && !isSame(techStack, row.techStack)) changes.techStack = techStack;

  const segment = canonicalSegment(insights.engineeringSegment);
  if (segment && segment !== canonicalSegment(row.engineeringSegment)) changes.engineeringSegment = segment;

  const requirements = normalizeJobRequirements(insights.jobRequirements);
  if (requirements.length > 0 && !isSame(requirements, normalizeJobRequirements(row.jobRequirements))) {
    changes.jobRequirements = requirements;
  }

  return Object.keys(changes).length > 0 ? { ...row, ...changes } : row;
}

/** What the server has to hear of the same change: only the fields whose value is another one. */
export function jdInsightsPatch(row: JobRow, insights: JdInsights): JobRowPatch {
  const merged = mergeJdInsights(row, insights);
  const patch: JobRowPatch = {};
  if (merged.suggestedSalaryRange && !isSame(merged.suggestedSalaryRange, row.suggestedSalaryRange)) {
    patch.suggestedSalaryRange = merged.suggestedSalaryRange;
    if (merged.salaryYearly) patch.salaryYearly = merged.salaryYearly;
  }
  if (merged.techStack !== row.techStack) patch.techStack = merged.techStack;
  if (merged.engineeringSegment !== row.engineeringSegment)
    patch.engineeringSegment = merged.engineeringSegment;
  if (merged.jobRequirements !== row.jobRequirements) patch.jobRequirements = merged.jobRequirements;
  return patch;
}
