/** A resume as the built-in writer reads it: who the person is, and what they did where. */
import { findTechnologies } from "../../src/lib/jobs/posting/postingText";
import type { ResumeContent } from "../../src/lib/records/resume";
import { resumeFromPlainText } from "../../src/lib/resume/content";
import { cleanResumeText, cleanResumeTextList } from "../../src/lib/resume/text";
import { withoutListMarks } from "../../src/lib/sentences";
import { asList, asRecord } from "../../src/lib/values";
import { sentencesOf } from "./matching";
import { UNTIL_NOW } from "./resume/profileResume";

export interface Position {
  role: string;
  company: string;
  /** What the person's lines stand under, in their own words. Where nothing tells role and company apart, it is all there is. */
  heading: string;
  /** As they were written. */
  dates: string;
  lines: string[];
}

export interface Career {
  name: string;
  location: string;
  summary: string[];
  /** The newest first. */
  positions: Position[];
  skills: string[];
  education: string[];
  certifications: { name: string; detail: string }[];
}

const entriesOf = (list: unknown) => asList(list).map(asRecord);

/** The texts of each entry on a line. */
const linesOf = (list: unknown, ...fields: string[]) =>
  entriesOf(list)
    .map((entry) => cleanResumeTextList(fields.map((field) => entry[field])).join(", "))
    .filter(Boolean);

/** What counts for somebody without a job yet. */
const unpaidWork = ({ volunteer, sideProjects, research }: ResumeContent): Position[] =>
  [
    ...entriesOf(volunteer).map((entry) => ({ ...entry, heading: entry.organization || entry.role })),
    ...entriesOf(sideProjects).map((entry) => ({ ...entry, heading: entry.name })),
    ...entriesOf(research).map((entry) => ({ ...entry, heading: entry.title })),
  ].map(({ heading, ...entry }) => ({
    role: "",
    company: "",
    heading: cleanResumeText(heading),
    dates: "",
    lines: sentencesOf(cleanResumeText(asRecord(entry).detail)),
  }));

function careerOfSections(resume: ResumeContent): Career {
  const jobs = entriesOf(resume.experience).map(({ roleTitle, companyName, dateRange, bullets }) => {
    const [role, company, dates] = [roleTitle, companyName, dateRange].map(cleanResumeText) as [
      string,
      string,
      string,
    ];
    return { role, company, heading: company || role, dates, lines: cleanResumeTextList(bullets) };
  });
  return {
    name: cleanResumeText(resume.name),
    location: cleanResumeText(asRecord(resume.contact).address),
    summary: cleanResumeTextList(resume.summary).flatMap(sentencesOf),
    positions: jobs.length > 0 ? jobs : unpaidWork(resume),
    skills: entriesOf(resume.skills).flatMap(({ items }) => cleanResumeTextList(items)),
    education: linesOf(resume.education, "degree", "institution", "end"),
    certifications: entriesOf(resume.certifications)
      .map(({ name, detail }) => ({ name: cleanResumeText(name), detail: cleanResumeText(detail) }))
      .filter(({ name }) => name),
  };
}

// A resume of which only the text is known

type Section = "summary" | "work" | "skills" | "education" | "certifications" | "others";

const SECTION_NAMES: Readonly<Record<Section, string>> = {
  summary: `summary|profile|objective|about(?: me)?|profil|kurzprofil|über mich|perfil|resumen|objetivo|sobre m[ií]m?|à propos|
    resumo|profilo|obiettivo`,
  work: `experience|employment|history|projects?|volunteer(?:ing)?|volunteer (?:work|experience)|research|berufserfahrung|berufspraxis|
    werdegang|projekte|ehrenamt|experiencia(?: laboral| profesional)?|trayectoria|proyectos|voluntariado|
    expériences?(?: professionnelles?)?|projets|bénévolat|experiência(?: profissional)?|projetos|
    esperienz[ae](?: professional[ei]| lavorativ[ae])?|progetti|volontariato`,
  skills: `skills|competenc(?:ies|es)|technologies|tools|kenntnisse|fähigkeiten|habilidades|competencias|compétences|
    competências|competenze`,
  education: `education|training|studies|ausbildung|studium|bildungsweg|weiterbildung|formación|educación|estudios|formations?|
    études|diplômes|formação|educação|istruzione|formazione`,
  certifications: `certifications?|certificates?|licen[sc]es?|licensure|credentials|admissions?|zertifikate|certificaciones|
    certificados|certificats|certificações|certificazioni`,
  others: `references|interests|hobbies|languages|awards|personal (?:details|data|information)|referenzen|interessen|sprachen|
    persönliche daten|referencias|intereses|idiomas|références|loisirs|langues|referências|interesses|referenze|interessi|
    lingue`,
};

/** "Work Experience", "LICENSES & CERTIFICATIONS", "Skills: Excel, SAP" */
const HEADINGS = Object.entries(SECTION_NAMES).map(
  ([section, names]) =>
    [
      section as Section,
      new RegExp(
        `^(?:\\p{L}+ )?(?:${names.replace(/\s*\n\s*/g, "")})(?: (?:&|and|und|y|et|e) [\\p{L} ]{1,30})?(?:$|\\s*:\\s*)`,
        "iu",
      ),
    ] as const,
);

const MONTHS = [
  ...new Set(
    ["en", "es", "fr", "de", "pt", "it"].flatMap((language) =>
      Array.from({ length: 12 }, (_, month) => {
        const name = new Date(2000, month, 15).toLocaleString(language, { month: "long" });
        return [name, name.slice(0, 4), name.slice(0, 3)];
      }).flat(),
    ),
  ),
].join("|");
const DATE = String.raw`(?:(?:(?<!\p{L})(?:${MONTHS})\.?,? (?:de )?|\d{1,2}[./])?(?:19|20)\d\d|(?<![\d/])\d{1,2}/\d\d)(?!\d)`;
/** "04/2015 - today", "since 2019", and a year that stands apart: "Loom (2020)". */
const DATES = new RegExp(
  [
    String.raw`\(?${DATE}\s*(?:[-–—~]|to|until|bis|à|au?|al)\s*(?:${DATE}|(?:la )?${UNTIL_NOW.source}|(?=\)|$))\)?`,
    `(?:since|seit|desde|depuis|dal) ${DATE}`,
    String.raw`(?<=^|[,|·–—-] ?)${DATE}$|\(${DATE}\)`,
  ].join("|"),
  "iu",
);

const CONTACT_OR_LABEL = /\S@\S|https?:\/\/|linkedin\.com|^(?:headline|telefon|phone|tel|mobile):/i;

const ROLE_WORDS =
  /\b(?:engineer|developer|programmer|architect|designer|manager|lead|director|analyst|scientist|researcher|consultant|specialist|administrator|officer|coordinator|writer|advocate|tester|intern|founder|head)\b/i;

export function namesRole(text: string): boolean {
  return ROLE_WORDS.test(text);
}

/** "Mercy General, Columbus", but "Meridian Data, Inc." */
const COMPANY = /^.+?(?=$|, (?!(?:Inc|LLC|LLP|Ltd|PLC|Co|Corp|S\.)(?!\p{L})))/u;
const NAMES_BOTH = /^(.+?) (?:·|at|bei|chez|@) (.+)$/;
const BETWEEN_NAMES = /\s+[|–—-]\s+|,\s+|\s+\(/;

/** "Nurse · Mercy General, Columbus", "Engineer at Acme", "Acme | Engineer". */
function positionUnder(heading: string, dates = ""): Position {
  const [, before, behind] = NAMES_BOTH.exec(heading) ?? [];
  const [first = "", second = ""] = before && behind ? [before, behind] : heading.split(BETWEEN_NAMES);
  const isTurned = namesRole(second) && !namesRole(first);
  const [role, place] = isTurned ? [second, first] : [first, second];
  const company = before || (place && namesRole(role)) ? COMPANY.exec(place)![0] : "";
  return { role: company && role, company, heading: company || heading, dates, lines: [] };
}

/** Most resumes begin with it. */
function nameIn(firstLine: string): string {
  const name = /^\p{Lu}[\p{L}'-]+(?: \p{Lu}[\p{L}'-]+){1,2}(?=$|,| [|·–-])/u.exec(firstLine)?.[0] ?? "";
  return namesRole(name) || HEADINGS.some(([, pattern]) => pattern.test(name)) ? "" : name;
}

/** Most words of a sentence begin small, and few of an address or a title. */
function isProse(text: string): boolean {
  const words = text.match(/\p{L}{2,}/gu) ?? [];
  return words.length >= 4 && words.filter((word) => /^\p{Ll}/u.test(word)).length >= words.length / 2;
}

interface Line {
  text: string;
  /** Where it is the heading of one. */
  section?: Section;
  isMarked: boolean;
  /** Behind an empty line or a heading. */
  isApart: boolean;
  dates?: string;
}

/** What stands in a plain text where a resume says nothing. */
const NOTHING = resumeFromPlainText("");

/** The lines as they were written: what a page had no room for on one line is put together again. */
function writtenLines(text: string): Line[] {
  const printed = text.split("\n").map((line) => line.trim());
  const bare = withoutListMarks(printed);
  // A line of contact details may be longer than the page's text.
  const width = Math.max(...printed.map((line) => (/[|@]/.test(line) ? 0 : line.length)));
  const lines: Line[] = [];
  let last: string | undefined;
  for (const [index, line] of printed.entries()) {
    const text = bare[index]!;
    const isMarked = text !== line;
    const previous = lines.at(-1);
    const [section, heading] = (!isMarked && HEADINGS.find(([, pattern]) => pattern.test(line))) || [];
    const dates = DATES.exec(line)?.[0];
    const isWrapped = last !== undefined && last.length + text.split(" ", 1)[0]!.length >= width * 0.85;
    const goesOn =
      previous &&
      last &&
      !previous.dates &&
      !isMarked &&
      !section &&
      !dates &&
      !/[.!?]$/.test(last) &&
      (isWrapped || (previous.isMarked && /^\P{Lu}/u.test(text)));
    if (!line || CONTACT_OR_LABEL.test(line) || NOTHING.summary?.includes(line)) {
      last = undefined;
    } else if (goesOn) {
      previous.text += (/(?:\p{L}-|^)$/u.test(previous.text) ? "" : " ") + text;
      last = text;
    } else {
      lines.push({
        text: heading ? text.replace(heading, "") : text,
        section,
        isMarked,
        isApart: !last,
        dates,
      });
      last = section && !lines.at(-1)!.text ? undefined : line;
    }
  }
  return lines;
}

const LONGEST_TITLE = 120;

const withoutDates = ({ text, dates = "" }: Line) =>
  text.replace(dates, "").replace(/^[\s,|·–—-]+|[\s,|·–—(-]+$/g, "");

export function careerOfText(resumeText: string): Career {
  const lines = writtenLines(resumeText);
  const named = /^Name: *(.+)/m.exec(resumeText)?.[1];
  const name = named && named !== NOTHING.name ? named : nameIn(lines[0]?.text ?? "");
  const positions: Position[] = [];
  const career: Career = {
    ...{ name, location: "", positions },
    ...{ summary: [], skills: [], education: [], certifications: [] },
  };
  const isListed = lines.some(({ isMarked }) => isMarked);
  let section: Section = "summary";
  let titles: Line[] = [];

  const isTitle = ({ text, isMarked, isApart, dates }: Line, next?: Line) => {
    if (isMarked || text.length > LONGEST_TITLE || /[.!?:;,]$/.test(text)) return false;
    if (dates) return true;
    if (isProse(text)) return false;
    if (next?.dates && next.dates === next.text) return true;
    if (section === "work") return isApart || isListed;
    return !(name && text.startsWith(name)) && positionUnder(text).company !== "";
  };

  for (const [index, line] of lines.entries()) {
    const { text } = line;
    if (line.section) [section, titles] = [line.section, []];
    if (!text || section === "others") continue;
    if (section === "skills") {
      career.skills.push(...cleanResumeTextList(text.replace(/^[^:]*:/, "").split(/[,;|]/)));
    } else if (section === "education") {
      career.education.push(text);
    } else if (section === "certifications") {
      career.certifications.push({ name: text, detail: "" });
    } else if (isTitle(line, lines[index + 1])) {
      const isNext = line.isApart || (line.dates && line.dates !== text && titles.some(({ dates }) => dates));
      if (isNext || titles.length === 0) titles = [];
      else positions.pop();
      titles.push(line);
      const dates = titles.find(({ dates }) => dates)?.dates;
      positions.push(positionUnder(titles.map(withoutDates).filter(Boolean).join(", "), dates));
    } else if (line.isMarked || positions.length > 0 || section === "work") {
      titles = [];
      if (positions.length === 0)
        positions.push({ role: "", company: "", heading: "", dates: "", lines: [] });
      positions.at(-1)!.lines.push(...sentencesOf(text));
    } else if (isProse(text)) {
      career.summary.push(...sentencesOf(text));
    }
  }
  return career.skills.length > 0 ? career : { ...career, skills: findTechnologies(resumeText) };
}

/** Of an uploaded resume, all lines stand in the summary as they were printed. */
export function careerOf(resume: ResumeContent): Career {
  const { name, headline: _headline, contact: _contact, coverLetter: _letter, summary, ...sections } = resume;
  if (Object.values(sections).some((section) => asList(section).length > 0)) return careerOfSections(resume);
  const career = careerOfText(cleanResumeTextList(summary).join("\n"));
  return name === NOTHING.name ? career : { ...career, name: cleanResumeText(name) };
}
