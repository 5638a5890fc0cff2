/** The lines of a resume of which only the text is known: what a page has cut is put together, headings and dates are found. */
import { resumeFromPlainText } from "../../../src/lib/resume/content";
import { withoutListMarks } from "../../../src/lib/sentences";
import { EMPTY_SMALL_WORDS } from "../language";
import { UNTIL_NOW } from "../resume/profileResume";

export type Section = "summary" | "work" | "unpaid" | "skills" | "education" | "certifications" | "others";

const SECTION_NAMES: Readonly<Record<Section, string>> = {
  summary: `summary|profile|about(?: ?me)?|profil|kurzprofil|über mich|perfil|resumen|sobre m[ií]m?|à propos|
    resumo|profilo`,
  unpaid: `projects?|volunteer(?:ing)?(?: work| experience)?|research(?: experience)?|projekte|ehrenamt|proyectos|projets|bénévolat|
    projetos|voluntariado|progetti|volontariato`,
  work: `jobs|experience|employment|history|berufserfahrung|berufspraxis|werdegang|experiencia|trayectoria|
    expériences?|experiência|esperienz[ae]`,
  skills: `skills|competenc(?:ies|es)|technologies|tools|kenntnisse|fähigkeiten|habilidades|competencias|compétences|
    competências|competenze`,
  education: `school|education|training|studies|ausbildung|studium|bildungsweg|weiterbildung|formación|educación|estudios|formations?|
    études|diplômes|formação|educação|istruzione|formazione`,
  certifications: `certifications?|certificates?|licen[sc]es?|licensure|credentials|admissions?|zertifikate|certificaciones|
    certificados|certificats|certificações|certificazioni`,
  others: `others?|contact|objective|references|interests|hobbies|languages|awards|personal (?:details|data|information)|referenzen|interessen|
    sprachen|persönliche daten|objetivo|referencias|intereses|idiomas|références|loisirs|langues|referências|interesses|
    obiettivo|referenze|interessi|lingue`,
};

/** In Romance languages it stands behind the word. */
const ADJECTIVE = String.raw`(?:acad[eéê]mi|laboral|lavorativ|prof+es+ion|profis+ion)\p{L}*`;

/** "Work Experience", "LICENSES & CERTIFICATIONS", "Skills: Excel, SAP" */
const HEADINGS = Object.entries(SECTION_NAMES).map(
  ([section, names]) =>
    [
      section as Section,
      new RegExp(
        `^(?:\\p{L}+ )?(?:${names.replace(/\s*\n\s*/g, "")})(?: ${ADJECTIVE})?(?: (?:&|and|und|y|et|e) [\\p{L} ]{1,30})?(?:$|\\s*:\\s*)`,
        "iu",
      ),
    ] as const,
);

export const isSectionName = (text: string) => HEADINGS.some(([, pattern]) => pattern.test(text));

const LONGEST_HEADING = 60;
const SPACED_OUT = /^(?:\p{Lu}{1,3} ){2,}\p{Lu}{1,3}$/u;

/** "W O R K E X P E RI E N C E" is known by its end. */
function closedUp(line: string): string {
  if (line.length > LONGEST_HEADING || !SPACED_OUT.test(line)) return line;
  const word = line.replaceAll(" ", "");
  return Array.from(word, (_letter, at) => word.slice(at)).find(isSectionName) ?? line;
}

/** A narrow column puts them on two lines. */
const CUT_DATES = new RegExp(String.raw`(\d\d ?[-–—])\n(?=\d|${UNTIL_NOW.source})`, "giu");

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
const SEASONS =
  `spring|summers?|autumn|fall|winter|frühjahr|frühling|sommer|herbst|primavera|veranos?|otoño|invierno|
  printemps|étés?|automne|hiver|verão|verões|outono|inverno|estate|autunno|
  season|spielzeit|temporada|saison|stagione`.replace(/\s+/g, "");
/** A theatre's or a school's: "2018/19" */
const SEASON_YEARS = String.raw`(?:19|20)\d\d/(?:\d\d)?\d\d`;
const DATE = String.raw`(?:(?:(?<!\p{L})(?:${MONTHS}|${SEASONS})\.?,? (?:de )?|\d{1,2}[./])?(?:${SEASON_YEARS}|(?:19|20)\d\d)|(?<![\d/])\d{1,2}/\d\d)(?!\d)`;
const SINCE = "(?:since|seit|desde|depuis|dal)";
/** "04/2015 - today", "since 2019", and a year that stands apart: "Loom (2020)". */
const DATES = new RegExp(
  [
    String.raw`\(?${DATE}\s*(?:[-–—~]|to|until|bis|à|au?|al)\s*(?:${DATE}|(?:la )?${UNTIL_NOW.source}|(?=\)|$))\)?(?: \(\d+ [^)]{1,30}\))?`,
    `(?<=^|[,(|·–—-] ?)${SINCE} ${DATE}|${SINCE} ${DATE}$`,
    String.raw`(?<=^|[,|·–—-] ?)${DATE}$|\(${DATE}\)`,
    String.raw`^(?:(?:${SEASONS}) )?${SEASON_YEARS}(?!\d)`,
  ].join("|"),
  "iu",
);

const CONTACT_OR_LABEL = /\S@\S|https?:\/\/|linkedin\.com|^(?:headline|telefon|phone|tel|mobile):/i;

export interface Line {
  text: string;
  /** Where it is the heading of one. */
  section?: Section;
  isMarked: boolean;
  /** Behind an empty line or a heading. */
  isApart: boolean;
  dates?: string;
}

/** What stands in a plain text where a resume says nothing. */
export const NOTHING = resumeFromPlainText("");

const LONGEST_SMALL_WORD = 12;
/** No sentence ends with a comma or a small word. */
const isOpen = (text: string) =>
  /[,&/-]$/.test(text) ||
  EMPTY_SMALL_WORDS.has(/\p{L}+$/u.exec(text.slice(-LONGEST_SMALL_WORD))?.[0].toLowerCase() ?? "");

/** The lines as they were written: what a page had no room for on one line is put together again. */
export function writtenLines(text: string): Line[] {
  const printed = text
    .replace(CUT_DATES, "$1 ")
    .split("\n")
    .map((line) => closedUp(line.trim()));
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
    const isLater = last && !isMarked && !section && !dates && !previous!.dates && !/[.!?]$/.test(last);
    const isSmall = /^\P{Lu}/u.test(text);
    const isWord = !text.includes(" ");
    const hadNoRoom = (last?.length ?? 0) + text.split(" ", 1)[0]!.length >= width * 0.85;
    const goesOn = previous?.isMarked
      ? isSmall || hadNoRoom
      : hadNoRoom && (isSmall || isWord || isOpen(last ?? ""));
    if (!line || CONTACT_OR_LABEL.test(line) || NOTHING.summary?.includes(line)) {
      last = undefined;
    } else if (previous && isLater && goesOn) {
      previous.text += (!previous.text || /^\p{L}-$/u.test(last!.slice(-2)) ? "" : " ") + text;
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
