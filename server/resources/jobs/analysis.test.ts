/*
 * Checks what analyzeJob reads from the text and title of a posting (requirements, salary and
 * segment) and when withoutOldReading drops an earlier reading. The tables pair short wordings
 * with the expected result, mostly ones that a simpler pattern would misread.
 */
import { expect, it } from "vitest";
import { samplePosting } from "#lib/ats/samples";
import { normalizeJobRow } from "#lib/jobs/rows";
import { analyzeJob, withoutOldReading } from "./analysis";

/**
 * The title may be left out; analyzeJob then looks for one in the description.
 */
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

// A denial must cancel its own requirement and no other: the clearance that isn't needed leaves
// the citizenship in the same sentence standing.
it.each([
  ["U.S. citizenship is not required. No drug test, and we do not participate in E-Verify.", []],
  ["You do not need to be a U.S. citizen, and drug testing is not part of our process.", []],
  ["A security clearance isn't needed, but you must be a U.S. citizen.", ["us_citizen"]],
  [
    "U.S. citizens only; relocation is not required. Nobody starts without a drug test.",
    ["drug_test", "us_citizen"],
  ],
  ["We cannot sponsor visas.", ["other"]],
])("finds what %j asks for", (text, codes) => {
  // The codes come in the order of the REQUIREMENTS table, not of the text, so drug_test stands
  // before us_citizen even where citizenship is named first.
  expect((read(text).jobRequirements ?? []).map(({ code }) => code)).toEqual(codes);
});

it("lets go of what an old posting said when another takes its place, not when a word is corrected", () => {
  const before = read(samplePosting);
  // The changed row still carries the old readings, as no new analysis runs here. What is missing
  // afterwards was taken out by withoutOldReading.
  const after = (jobDescription: string) => withoutOldReading(before, { ...before, jobDescription });
  expect(after("We look for a cook who bakes bread in our kitchen.")).not.toHaveProperty("techStack");
  // Given a text, replace changes the first match alone, so nearly all three-word phrases survive,
  // far above the third that marks the same posting.
  expect(after(samplePosting.replace("the", "a"))).toMatchObject({ salaryYearly: before.salaryYearly });
});

// Two undefined values mean that no salary may be found, as with other currencies, bonuses and
// funding. Hourly pay counts 2,080 hours a year: $45 becomes 93,600, and $32 to $40 becomes 66,560
// to 83,200.
it.each([
  ["We pay €60,000 – €75,000.", undefined, undefined],
  ["A salary of £85,000", undefined, undefined],
  ["CA$90,000 - CA$110,000, or $90k to $110k CAD", undefined, undefined],
  ["Salary: CAD $90,000 - $110,000", undefined, undefined],
  ["Salary (CAD): $90,000 - $110,000", undefined, undefined],
  ["Salary: A$120k - $140k", undefined, undefined],
  ["San Jose, CA $150k - $180k", 150_000, 180_000],
  ["US$150k - US$180k", 150_000, 180_000],
  ["$150–200k", 150_000, 200_000],
  ["$90,000 - $100k", 90_000, 100_000],
  ["Salary: $90,000 USD - $100k USD", 90_000, 100_000],
  ["USD 90,000 to 100,000", 90_000, 100_000],
  ["Our salary is between $90,000 and $100,000", 90_000, 100_000],
  ["$170k — $235k • Offers Equity", 170_000, 235_000],
  ["140k–180k USD", 140_000, 180_000],
  ["$140K/yr - $165K/yr", 140_000, 165_000],
  ["$200k + equity", 200_000, 200_000],
  ["$120k base, and $150k - 401(k) aside", 120_000, 120_000],
  ["You close $50–100k deals. $80,000 - $90,000", 80_000, 90_000],
  ["$45/hr on a contract", 93_600, 93_600],
  ["$32 - $40 an hour - Full-time", 66_560, 83_200],
  ["Compensation: $140k plus a budget of $2,500 a year", 140_000, 140_000],
  ["A sign-on bonus of $25,000, and $90k to $110k a year", 90_000, 110_000],
  ["A sign-on bonus of $25,000", undefined, undefined],
  ["We raised $50M last year, $1.2B in all, and match your 401(k).", undefined, undefined],
])("finds the salary in %j", (text, low, high) => {
  const { salaryYearly } = read(text);
  // A single amount fills both bounds, so "$200k + equity" expects 200,000 twice.
  expect([salaryYearly?.low, salaryYearly?.high]).toEqual([low, high]);
});

// The words before the comma weigh more than those behind it, which keeps "Payments Platform" from
// turning a backend role into DevOps. Tools decide only for plain titles, so the embedded engineer
// stays "Other" despite Java.
it.each([
  ["Engineering Manager, Data Platform", "", "Management"],
  ["Security Engineer, Cloud", "", "Security"],
  ["Senior Software Engineer", "React and PostgreSQL", "Full Stack"],
  ["Software Developer", "Java", "Backend"],
  ["Web Developer, Python and FastAPI", "Some React", "Backend"],
  ["Embedded Software Engineer", "Java", "Other"],
  ["Senior Backend Engineer, Payments Platform", "", "Backend"],
  ["Software Engineer (Cloud Security)", "", "Security"],
])("puts a %s with %j into its segment", (title, text, segment) => {
  // Tools in the title go before those in the text: Python and FastAPI make the web developer
  // "Backend" although the description mentions React.
  expect(read(text, title).engineeringSegment).toBe(segment);
});
