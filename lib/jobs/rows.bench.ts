import { samplePosting } from "../ats/samples";
import { normalizeJobRow } from "./rows";

const rows = Array.from({ length: 1000 }, (_, index) => ({
  id: `job-${index}`,
  ownerClientId: "client-1",
  createdAt: "2026-03-05T10:00:00Z",
  createdAtMs: 1_772_704_800_000 + index,
  jobTitle: "Senior Backend Engineer",
  companyName: `Company ${index}`,
  companyDomain: "company.test",
  tags: ["Remote", "Priority"],
  techStack: ["golang", "PostgreSQL", "Kafka", "k8s", "AWS"],
  engineeringSegment: "Backend",
  jobRequirements: [{ code: "us_citizen", reason: "Citizenship required" }],
  jobLocations: ["US", "EU"],
  url: `https://jobs.company.test/${index}`,
  jobDescription: samplePosting,
  suggestedSalaryRange: "$155k - $185k",
  bestAtsScore: 72,
}));
const json = JSON.stringify(rows);

export const baseline = () => JSON.parse(json);

export const normalizeThousandRows = () => rows.map((row) => normalizeJobRow(row));
