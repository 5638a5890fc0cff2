import { expect, it } from "vitest";
import { samplePosting } from "../../../src/lib/ats/samples";
import { normalizeJobRow } from "../../../src/lib/jobs/rows";
import { analyzeJob } from "./analysis";

const read = (jobDescription: string, jobTitle?: string) =>
  analyzeJob(normalizeJobRow({ id: "j", jobTitle, jobDescription }));

it("reads a posting of the usual length", () => {
  expect(read(samplePosting)).toMatchObject({
    jobTitle: "Senior Backend Engineer, Payments",
    engineeringSegment: "Backend",
    salaryYearly: { low: 155_000, high: 185_000 },
    jobRequirements: [{ code: "drug_test" }, { code: "dod_background_check", reason: "Background check" }],
  });
});

it.each([
  ["We pay €60,000 – €75,000.", undefined, undefined],
  ["A salary of £85,000", undefined, undefined],
  ["CA$90,000 - CA$110,000, or $90k to $110k CAD", undefined, undefined],
  ["Salary: CAD $90,000 - $110,000", undefined, undefined],
  ["Salary (CAD): $90,000 - $110,000", undefined, undefined],
  ["Salary: A$120k - $140k", undefined, undefined],
  ["San Jose, CA $150k - $180k", 150_000, 180_000],
  ["US$150k - US$180k", 150_000, 180_000],
  ["$45/hr on a contract", 93_600, 93_600],
  ["Compensation: $140k plus a budget of $2,500 a year", 140_000, 140_000],
  ["A sign-on bonus of $25,000, and $90k to $110k a year", 90_000, 110_000],
  ["A sign-on bonus of $25,000", undefined, undefined],
  ["We raised $50M last year, $1.2B in all, and match your 401(k).", undefined, undefined],
])("finds the salary in %j", (text, low, high) => {
  const { salaryYearly } = read(text);
  expect([salaryYearly?.low, salaryYearly?.high]).toEqual([low, high]);
});

it.each([
  ["Engineering Manager, Data Platform", "", "Management"],
  ["Security Engineer, Cloud", "", "Security"],
  ["Senior Software Engineer", "React and PostgreSQL", "Full Stack"],
  ["Software Developer", "Java", "Backend"],
  ["Embedded Software Engineer", "Java", "Other"],
])("puts a %s with %j into its segment", (title, text, segment) => {
  expect(read(text, title).engineeringSegment).toBe(segment);
});
