import { technologiesOfPosting } from "#lib/jobs/posting/postingText";
import { sentencesOf } from "../matching";

/** A posting as the built-in writer reads it. */
export interface Posting {
  role: string;
  company: string;
  /** Without the lines that the window puts before it. */
  text: string;
  technologies: string[];
  /** What it says about the company. */
  about: string[];
  /** What it expects of whoever takes the job. */
  demands: string[];
}

const HEADER_LINES = /^(?:Job title|Meeting (?:type|mode|link)|Company name|Interview languages):.*$/gm;
const DEMAND =
  /^(?:own|design|build|lead|develop|maintain|drive|run|improve|deliver)\b|\b(?:you(?: will|'ll) (?!join)|experience|responsib|require|must)/i;
const ABOUT_US = /^(?:we(?: are|'re| build| make| help| run)|our (?:mission|product|platform|customers))\b/i;
const RECRUITING = /\b(?:hiring|looking for|seeking|offer|salary|apply)\b/i;

export function readPosting(jobDescription: string): Posting {
  const header = (label: string) =>
    new RegExp(`^${label}: *(.+)`, "m").exec(jobDescription)?.[1]?.trim() ?? "";
  const company = header("Company name");
  const text = jobDescription.replace(HEADER_LINES, "").trim();
  const sentences = sentencesOf(text).filter(
    (sentence) => sentence.split(" ").length >= 5 && !RECRUITING.test(sentence),
  );
  const about = sentences.filter(
    (sentence) => (company && sentence.startsWith(company)) || ABOUT_US.test(sentence),
  );
  return {
    role: header("Job title"),
    company,
    text,
    technologies: technologiesOfPosting(text),
    about,
    demands: sentences.filter((sentence) => DEMAND.test(sentence) && !about.includes(sentence)),
  };
}
