/** Reads an uploaded or pasted resume, in whichever of the usual orders its lines stand. */
import { findTechnologies } from "../../../src/lib/jobs/posting/postingText";
import { cleanResumeTextList } from "../../../src/lib/resume/text";
import { sentencesOf } from "../matching";
import type { Career, Position } from "./career";
import { isSectionName, type Line, NOTHING, type Section, writtenLines } from "./printedLines";
import { beginsWithDeed, namesRole } from "./words";

/** "Mercy General, Columbus", but "Meridian Data, Inc." */
const COMPANY = /^.+?(?=$|, (?!(?:Inc|LLC|LLP|Ltd|PLC|Co|Corp|S\.)(?!\p{L})))/u;
const NAMES_BOTH = /^(.+?) (?:·|at|bei|chez|@) (.+)$/;
const BETWEEN_NAMES = /\s+[|–—-]\s+|,\s+|\s+\(/;

/** "Nurse · Mercy General, Columbus", "Engineer at Acme", "Acme | Engineer". */
function namesIn(heading: string): Pick<Position, "role" | "company" | "heading"> {
  const [, before, behind] = NAMES_BOTH.exec(heading) ?? [];
  const [first = "", second = ""] = before && behind ? [before, behind] : heading.split(BETWEEN_NAMES);
  const isTurned = namesRole(second) && !namesRole(first);
  const [role, place] = isTurned ? [second, first] : [first, second];
  const company = before || (place && namesRole(role)) ? COMPANY.exec(place)![0] : "";
  return { role: company && role, company, heading: company || heading };
}

/** Most resumes begin with it. */
function nameIn(firstLine: string): string {
  const name = /^\p{Lu}[\p{L}'-]+(?: \p{Lu}[\p{L}'-]+){1,2}(?=$|,| [|·–-])/u.exec(firstLine)?.[0] ?? "";
  return namesRole(name) || isSectionName(name) ? "" : name;
}

/** Most words of a sentence begin small, and few of an address or a title. */
function isProse(text: string): boolean {
  const words = text.match(/\p{L}{2,}/gu) ?? [];
  return words.length >= 5 && words.filter((word) => /^\p{Ll}/u.test(word)).length >= words.length / 2;
}

const LONGEST_TITLE = 120;
const MOST_TITLES = 3;
/** "Columbus, Ohio", "Lincoln Middle School", "Teatro de la Ciudad" */
const NAMES =
  /^(?:\p{Lu}[\p{L}.'’-]*,? (?:(?:&|d\p{Ll}{1,2}|l[ae]s?|of|the|e|y|et|and|und|van|von|zu) ){0,2}){1,6}\p{Lu}[\p{L}.'’-]*$/u;

const withoutDates = ({ text, dates = "" }: Line) =>
  text.replace(dates, "").replace(/^[\s:,|·–—-]+|[\s:,|·–—(-]+$/g, "");

const isDate = (line?: Line) => line?.dates !== undefined && line.text === line.dates;

/** The lines under the heading of the person's jobs; all where there is none. */
function workIn(lines: readonly Line[]): readonly Line[] {
  const work = lines.slice(lines.findIndex(({ section }) => section === "work") + 1);
  const end = work.findIndex(({ section }) => section);
  return end < 0 ? work : work.slice(0, end);
}

export function careerOfText(resumeText: string): Career {
  const lines = writtenLines(resumeText);
  const named = /^Name: *(.+)/m.exec(resumeText)?.[1];
  const name = named && named !== NOTHING.name ? named : nameIn(lines[0]?.text ?? "");
  let positions: Position[] = [];
  const career = {
    ...{ name, location: "", summary: [] as string[], skills: [] as string[], education: [] as string[] },
    certifications: [] as Career["certifications"],
  };
  const work = workIn(lines);
  const isListed = work.some(({ isMarked }) => isMarked);
  // Whoever writes employer, role and dates on three lines does so for each role.
  const firstDates = work.findIndex(({ dates }) => dates);
  const titleHeight = firstDates > MOST_TITLES ? 1 : Math.max(0, firstDates);
  const isAboveDates = (index: number) =>
    lines.slice(index + 1, index + 1 + titleHeight).some(({ dates }) => dates);
  let section: Section = "summary";
  let titles: Line[] = [];

  const isNamed = (text: string) => name !== "" && text.startsWith(name);
  const isWork = () => section === "work" || section === "unpaid";
  const begin = (dates = "") => {
    const heading = titles.map(withoutDates).filter(Boolean).join(", ");
    positions.push({
      ...namesIn(heading),
      dates: dates.replace(/^\((.*)\)$/, "$1"),
      isJob: section !== "unpaid",
      lines: [],
    });
  };
  const isTitle = ({ text, isMarked, isApart, dates }: Line, index: number) => {
    if (isMarked || text.length > LONGEST_TITLE || /[.!?:;,]$/.test(text)) return false;
    if (dates) return isWork() || text !== dates;
    if (isProse(text)) return false;
    if (isAboveDates(index)) return true;
    if (titles.length > 0 && (NAMES.test(text) || titles.every(isDate))) return true;
    if (isWork()) return isApart || isListed;
    return !isNamed(text) && namesIn(text).company !== "";
  };

  for (const [index, line] of lines.entries()) {
    const { text } = line;
    if (line.section) {
      // "Nurse since 2014" above the first heading is no role of its own.
      if (section === "summary") positions = positions.filter(({ lines }) => lines.length > 0);
      [section, titles] = [line.section, []];
    }
    if (!text || section === "others") continue;
    if (section === "skills") {
      career.skills.push(...cleanResumeTextList(text.replace(/^[^:]*:/, "").split(/[,;|]/)));
    } else if (section === "education") {
      career.education.push(text);
    } else if (section === "certifications") {
      career.certifications.push({ name: text, detail: "" });
    } else if (isTitle(line, index)) {
      const isNext = line.isApart || (line.dates && line.dates !== text && titles.some(({ dates }) => dates));
      if (isNext || titles.length === 0) titles = [];
      else positions.pop();
      titles.push(line);
      begin(titles.find(({ dates }) => dates)?.dates);
    } else if (line.isMarked || positions.length > 0 || isWork() || beginsWithDeed(text)) {
      titles = [];
      if (positions.length === 0) begin();
      positions.at(-1)!.lines.push(...sentencesOf(text));
    } else if ((isProse(text) || text.endsWith(".")) && !isNamed(text)) {
      career.summary.push(...sentencesOf(text));
    }
  }
  if (career.skills.length > 0) return { ...career, positions };
  const told = [...career.summary, ...positions.flatMap(({ lines }) => lines)];
  return { ...career, positions, skills: findTechnologies(told.join("\n")) };
}
