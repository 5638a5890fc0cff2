import { samplePosting } from "#lib/ats/samples";
import { normalizeJobRow } from "#lib/jobs/rows";
import { builtInResume, scoreOf } from "./builtInResume";
import { testProfile } from "./testProfile";

const NOW = Date.UTC(2026, 5, 1);
const job = normalizeJobRow({ jobTitle: "Senior Backend Engineer", jobDescription: samplePosting });
const resume = await builtInResume(testProfile, job, NOW);

/** What the writer is measured against: scoring its result once. It may cost five times that. */
export const baseline = () => scoreOf(resume, job, NOW);

export const writeResumeAndLetter = () => builtInResume(testProfile, job, NOW);
