import { asPattern, singleSpaced } from "../../values";
import { canonicalTechName, MAX_TECH_STACK, type TechnologyName } from "./catalogue";
import { TECH_ALIASES, TECH_STACK_CATALOG } from "./technologies";

/** What can be told from the plain text of a job posting. */

/** Longer lines are cut, which keeps the time for them short. */
const LONGEST_HEADING = 500;

/** Headings, emphasis and links, as a posting has them that was copied out of a chat or an editor. */
function withoutMarkdown(line: string): string {
  return (
    line
      .trim()
      .slice(0, LONGEST_HEADING)
      .replace(/^\s*(?:#{1,6}|>)\s+|\s+#+\s*$/g, "")
      .replace(/\[([^\]]+)\]\([^)\s]*\)/g, "$1")
      // "Techniker*in" emphasises nothing.
      .replace(/(?<!\p{L})(\*{1,3}|_{2,3}|`)(?=\S)(.*?\S)\1/gu, "$2")
  );
}

/** A short label for the role: the first line that says something. */
export function roleLabelFromText(text: string): string {
  const lines = text.split(/[\r\n•]+/).map((line) => singleSpaced(withoutMarkdown(line)));
  const label = lines.find((line) => line.length > 3) ?? singleSpaced(text).slice(0, 120);
  return label
    .replace(/^[-–—\s]+/, "")
    .slice(0, 100)
    .trim();
}

/** Names that are also everyday words. In running text they count only when spelled like this. */
const EVERYDAY_NAMES = new Set(
  (
    "Agile Airflow Angular Apex Appian Bash Bootstrap C Celery Consul Cypress Dart Electron Express Fiber Flask Flutter Gin " +
    "Go Helm Jest Looker Loki Node Oracle Phoenix Playwright R REST Rails Ray React Ruby Rust Sass Scala Spark Swift " +
    "Tableau Tailwind Unity Vault Vite Vue"
  ).split(" "),
);
const everydayWords = new Set([...EVERYDAY_NAMES].map((name) => name.toLowerCase()));
/** "Go-to-market", "R&D", "C$130k", "React to incidents", "Spark plugs", "Go quickly", "Tableau de bord", "Phoenix, AZ". */
const NOT_MEANT_AS_NAME =
  /^(?:[-&$]|\s+(?:[Tt]o|the|an?|your|plugs?|[a-z]+ly|d|d[eu]s?|sur)\b|,\s+(?:AZ|Arizona)\b)/;
/** "X-Ray". */
const BEHIND_LETTER = /(?<!\p{L})\p{L}-$/u;
/** "Apache Kafka" and "Apache 2.0" are no web server. */
const NOT_MEANT_AS_SERVER = /^[ -](?!Web|Server)(?:\p{Lu}|\d)/u;

/** Short forms that mean other things in a posting: registered nurses, security clearances, languages. */
const AMBIGUOUS_ALIASES = ["elastic", "es", "nest", "py", "rn", "tf", "ts"];

/** Ways to write a name that a text has beside the catalogue's own. */
const SPELLINGS_IN_TEXT: Readonly<Record<string, TechnologyName>> = {
  "amazon web services": "AWS",
  argocd: "Argo CD",
  flink: "Apache Flink",
  "nest.js": "NestJS",
  powerbi: "Power BI",
  pyspark: "Apache Spark",
  restful: "REST API",
  sklearn: "scikit-learn",
  spark: "Apache Spark",
  tailwind: "Tailwind CSS",
  tailwindcss: "Tailwind CSS",
};

const TECHNOLOGY_IN_TEXT = (() => {
  const spellings = [
    ...TECH_STACK_CATALOG,
    ...Object.values(TECH_ALIASES).flat(),
    ...Object.keys(SPELLINGS_IN_TEXT),
  ];
  const names = [...new Set(spellings.map((name) => name.toLowerCase()))]
    .filter((name) => !AMBIGUOUS_ALIASES.includes(name))
    .sort((a, b) => b.length - a.length)
    .map(asPattern);
  return new RegExp(`(?<![\\w.&]|series )(?:${names.join("|")})(?![\\w+#])`, "gi");
})();

/** "Réduction" holds no "R". The pattern leaves this to us, for it takes twice as long with the letters of all languages. */
const LETTER_AT_START = /^\p{L}/u;
const LETTER_AT_END = /\p{L}$/u;

/** The technologies that a text names, in the order in which they first appear. */
export function findTechnologies(text: string, limit = MAX_TECH_STACK): TechnologyName[] {
  const found = new Set<TechnologyName>();
  for (const { 0: spelling, index } of text.matchAll(TECHNOLOGY_IN_TEXT)) {
    if (found.size >= limit) break;
    const written = spelling.toLowerCase();
    const after = text.slice(index + spelling.length, index + spelling.length + 12);
    const isInWord = LETTER_AT_START.test(after) || LETTER_AT_END.test(text.charAt(index - 1));
    if (isInWord) continue;
    const isEveryday = everydayWords.has(written);
    if (isEveryday && !EVERYDAY_NAMES.has(spelling)) continue;
    if (isEveryday && NOT_MEANT_AS_NAME.test(after)) continue;
    if (isEveryday && BEHIND_LETTER.test(text.slice(Math.max(0, index - 3), index))) continue;
    if (written === "apache" && NOT_MEANT_AS_SERVER.test(after)) continue;
    const name = SPELLINGS_IN_TEXT[written] ?? canonicalTechName(spelling);
    if (name) found.add(name);
  }
  return [...found];
}

/** Licences, rooms, dock workers, helmets, freight, calm and quick people, in postings without any other technology. */
const NAMES_IN_OTHER_TRADES: readonly TechnologyName[] = [
  "C",
  "R",
  "Docker",
  "Helm",
  "Express.js",
  "Rust",
  "Agile",
];

export function technologiesOfPosting(posting: string): TechnologyName[] {
  const found = findTechnologies(posting);
  return found.every((name) => NAMES_IN_OTHER_TRADES.includes(name)) ? [] : found;
}
