/** A resume as the built-in writer reads it: who the person is, and what they did where. */
import { findTechnologies } from "../../../src/lib/jobs/posting/postingText";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { cleanResumeText, cleanResumeTextList } from "../../../src/lib/resume/text";
import { asRecord } from "../../../src/lib/values";
import { entriesOf } from "../application/facts";
import { beginsWithDeed } from "../deeds";
import { sentencesOf } from "../matching";
import type { Briefing } from "./briefing";
import { namesRole } from "./firstPerson";

export interface Position {
  role: string;
  company: string;
  deeds: string[];
}

export interface Career {
  name: string;
  location: string;
  summary: string[];
  /** The newest first. */
  positions: Position[];
  skills: string[];
  education: string[];
}

function careerOfResume(resume: ResumeContent): Career {
  return {
    name: cleanResumeText(resume.name),
    location: cleanResumeText(asRecord(resume.contact).address),
    summary: cleanResumeTextList(resume.summary).flatMap(sentencesOf),
    positions: entriesOf(resume.experience).map(({ roleTitle, companyName, bullets }) => ({
      role: cleanResumeText(roleTitle),
      company: cleanResumeText(companyName),
      deeds: cleanResumeTextList(bullets),
    })),
    skills: entriesOf(resume.skills).flatMap(({ items }) => cleanResumeTextList(items)),
    education: entriesOf(resume.education)
      .map(({ degree, institution }) => cleanResumeTextList([degree, institution]).join(", "))
      .filter(Boolean),
  };
}

const HEADING =
  /^(?:(?:professional|work|technical|core|key|relevant) )?(summary|profile|about(?: me)?|experience|employment|history|projects|skills|education|certifications?)\s*:?$/i;
const BULLET = /^[-*•–]\s+/;
const CONTACT_OR_LABEL = /\S@\S|https?:\/\/|linkedin\.com|^(?:name|headline):/i;
/** Fewer words are a heading, a place or a date, unless they are a whole sentence: "Mentored five engineers." */
const LEAST_DEED_WORDS = 5;

/** "Staff Engineer · Acme, Berlin", "Engineer at Acme (2020)", "Acme | Engineer". */
function positionIn(line: string): Position | null {
  if (BULLET.test(line) || line.endsWith(".") || line.length > 120) return null;
  const [first = "", second = ""] = line.split(/\s+(?:[·|–—@-]|at)\s+|,\s+|\s+\(/);
  const [role, company] = namesRole(first) ? [first, second] : [second, first];
  return namesRole(role) && company && !/^\d/.test(company) ? { role, company, deeds: [] } : null;
}

/** Most resumes begin with it. */
function nameIn(firstLine: string): string {
  const name = /^\p{Lu}[\p{L}'-]+(?: \p{Lu}[\p{L}'-]+){1,2}(?=$|,| [|·–-])/u.exec(firstLine)?.[0] ?? "";
  return namesRole(name) || HEADING.test(name) ? "" : name;
}

function careerOfText(text: string): Career {
  const lines = text.split("\n").map((line) => line.trim());
  const career: Career = {
    name: /^Name: *(.+)/m.exec(text)?.[1] ?? nameIn(lines[0] ?? ""),
    location: "",
    summary: [],
    positions: [],
    skills: [],
    education: [],
  };
  let section = "summary";
  let position: Position | null = null;
  const begin = (next: Position) => {
    career.positions.push(next);
    return next;
  };

  for (const line of lines.filter((line) => line && !CONTACT_OR_LABEL.test(line))) {
    const heading = HEADING.exec(line)?.[1]?.toLowerCase();
    const bare = line.replace(BULLET, "");
    const opened = career.name && line.startsWith(career.name) ? null : positionIn(line);
    if (heading) {
      section = /profile|about/.test(heading) ? "summary" : heading;
      position = null;
    } else if (section === "skills") {
      career.skills.push(...cleanResumeTextList(bare.replace(/^[^:]*:/, "").split(/[,;|]/)));
    } else if (section === "education" || section.startsWith("certif")) {
      career.education.push(bare);
    } else if (opened) {
      position = begin(opened);
    } else if (
      bare !== line ||
      (bare.match(/\p{L}{2,}/gu)?.length ?? 0) >= LEAST_DEED_WORDS ||
      (line.endsWith(".") && beginsWithDeed(line))
    ) {
      if (!position && section === "summary" && bare === line && !beginsWithDeed(line)) {
        career.summary.push(...sentencesOf(bare));
      } else {
        position ??= begin({ role: "", company: "", deeds: [] });
        position.deeds.push(...sentencesOf(bare));
      }
    }
  }
  return career.skills.length > 0 ? career : { ...career, skills: findTechnologies(text) };
}

export function careerOf({ resume, resumeText }: Briefing): Career {
  return resume ? careerOfResume(resume) : careerOfText(resumeText);
}
