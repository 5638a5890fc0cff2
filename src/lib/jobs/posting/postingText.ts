import { singleSpaced } from "../../values";
import { canonicalTechName, MAX_TECH_STACK, type TechnologyName } from "./catalogue";
import { TECH_ALIASES, TECH_STACK_CATALOG } from "./technologies";

/** What can be told from the plain text of a job posting. */

/** Longer lines are cut, which keeps the time for them short. */
const LONGEST_HEADING = 500;

/** Headings, emphasis and links, as a posting has them that was copied out of a chat or an editor. */
function withoutMarkdown(line: string): string {
  return line
    .trim()
    .slice(0, LONGEST_HEADING)
    .replace(/^\s*(?:#{1,6}|>)\s+|\s+#+\s*$/g, "")
    .replace(/\[([^\]]+)\]\([^)\s]*\)/g, "$1")
    .replace(/(\*{1,3}|_{2,3}|`)(?=\S)(.*?\S)\1/g, "$2");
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
    "Agile Angular Apex Appian Bash Bootstrap C Celery Consul Cypress Dart Electron Express Fiber Flask Flutter Gin " +
    "Go Helm Jest Looker Loki Node Oracle Phoenix Playwright R REST Rails Ray React Ruby Rust Sass Scala Swift Unity " +
    "Vault Vite"
  ).split(" "),
);
const everydayWords = new Set([...EVERYDAY_NAMES].map((name) => name.toLowerCase()));
/** "Go-to-market", "R&D", "React to incidents", "Phoenix, AZ". */
const NOT_MEANT_AS_NAME = /^(?:[-&]|\s+to\b|,\s+(?:AZ|Arizona)\b)/;

/** Short forms that mean other things in a posting: registered nurses, security clearances, languages. */
const AMBIGUOUS_ALIASES = ["elastic", "es", "nest", "py", "rn", "tf", "ts"];

const TECHNOLOGY_IN_TEXT = (() => {
  const spellings = [...TECH_STACK_CATALOG, ...Object.values(TECH_ALIASES).flat()];
  const names = [...new Set(spellings.map((name) => name.toLowerCase()))]
    .filter((name) => !AMBIGUOUS_ALIASES.includes(name))
    .sort((a, b) => b.length - a.length)
    .map((name) => name.replace(/[.+]/g, "\\$&"));
  return new RegExp(`(?<![\\w.&]|series )(?:${names.join("|")})(?![\\w+#])`, "gi");
})();

/** The technologies that a text names, in the order in which they first appear. */
export function findTechnologies(text: string, limit = MAX_TECH_STACK): TechnologyName[] {
  const found = new Set<TechnologyName>();
  for (const { 0: spelling, index } of text.matchAll(TECHNOLOGY_IN_TEXT)) {
    if (found.size >= limit) break;
    const after = index + spelling.length;
    const isEveryday = everydayWords.has(spelling.toLowerCase());
    if (isEveryday && !EVERYDAY_NAMES.has(spelling)) continue;
    if (isEveryday && NOT_MEANT_AS_NAME.test(text.slice(after, after + 12))) continue;
    const name = canonicalTechName(spelling);
    if (name) found.add(name);
  }
  return [...found];
}
