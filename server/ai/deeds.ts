/** The person's own lines, in a letter or aloud. Only their grammar changes here, never what they say. */
import { findTechnologies } from "../../src/lib/jobs/posting/postingText";
import type { Career, Position } from "./career/career";
import { beginsWithDeed, namesRole } from "./career/words";

/** One line of the person's own. */
export interface Deed {
  text: string;
  /** Null for what they say of themselves. */
  position: Position | null;
  /** "Built a ledger", which "I" may stand before, or does already. */
  isDone: boolean;
  /** The line before it, where "its" or "their" points back there. */
  antecedent?: Deed;
  /** Not meant for others' ears. */
  isPrivate?: boolean;
}

const FIRST_PERSON = /^I(?: \p{Ll}|['’](?:m|ve|d)\b)/u;
const LABELLED_LIST = /^[\p{L} ]{1,20}: [^\s,]+(?: [^\s,]+){0,2}(?:, ?[^\s,]+(?: [^\s,]+){0,2})*$/u;
/** "Tools: Go, Kafka" tells nothing that was done, and "Duties: check-in, complaints" does. */
const isListOfTools = (text: string) => LABELLED_LIST.test(text) && findTechnologies(text).length > 0;

const firstWords = (title: string) => title.toLowerCase().split(/\s*[,(|/·–—]| - /, 1)[0]!;

/** What the person calls themselves: "Registered Nurse" is nothing that they did. */
const titlesOf = ({ positions, certifications }: Career) =>
  [...positions.flatMap(({ role, heading }) => [role, heading]), ...certifications.map(({ name }) => name)]
    .map(firstWords)
    .filter(Boolean);

/** Whether "I" stands before a line, or may be put there. */
function toldWith(career: Career): (text: string) => boolean {
  const titles = titlesOf(career);
  // A cook "cooked".
  const isTitle = (text: string) =>
    titles.some((title) => text.toLowerCase().startsWith(title) && !/^\p{L}/u.test(text.slice(title.length)));
  return (text) => FIRST_PERSON.test(text) || (beginsWithDeed(text) && !isTitle(text));
}

/** What they did, the newest position first. */
export function deedsOf(career: Career): Deed[] {
  const isDone = toldWith(career);
  const isCertification = (text: string) => career.certifications.some(({ name }) => name === text);
  return career.positions.flatMap((position) => {
    const deeds: Deed[] = [];
    for (const text of position.lines) {
      if (isListOfTools(text) || isCertification(text)) continue;
      const antecedent = /^\S+ (?:its|their|it)\b/.test(text) ? deeds.at(-1) : undefined;
      deeds.push({ text, position, isDone: isDone(text), antecedent });
    }
    return deeds;
  });
}

/** What they say of themselves. A title alone is no sentence. */
export function sayingsOf(career: Career): Deed[] {
  const isDone = toldWith(career);
  const titles = career.positions.flatMap(({ role, heading }) => [withFullStop(role), withFullStop(heading)]);
  return career.summary
    .filter((text) => !titles.includes(withFullStop(text)))
    .map((text) => ({ text, position: null, isDone: isDone(text) }));
}

/** For whoever tells nothing of their jobs: what these were. */
export const jobsOf = ({ positions }: Career): Deed[] =>
  positions
    .filter(({ heading }) => heading)
    .map(({ role, company, heading, dates }) => {
      const names = role && company ? `${role}, ${company}` : heading;
      return { text: dates ? `${names} (${dates})` : names, position: null, isDone: false };
    });

/** Chinese and Japanese lines do without. */
export const withFullStop = (text: string) =>
  /(?:[.!?。！？]["')]?|\p{sc=Han}|\p{sc=Hira}|\p{sc=Kana})$/u.test(text) ? text : `${text}.`;

/** But "iOS" as it is. */
export const withCapital = (text: string) =>
  text.replace(/^\p{Ll}(?!\p{Ll}*\p{Lu})/u, (first) => first.toUpperCase());

const asSentence = (text: string) => withFullStop(withCapital(text.replace(/(?<![\s,;:])[\s,;:]+$/, "")));

const withAntecedents = (deeds: readonly Deed[]) => [
  ...new Set(deeds.flatMap((deed) => (deed.antecedent ? [deed.antecedent, deed] : [deed]))),
];

/** A paragraph for each employer, with their lines as they were written. */
export function asLists(deeds: readonly Deed[]): string[] {
  const listed = withAntecedents(deeds);
  const positions = [...new Set(listed.map(({ position }) => position))];
  return positions.map((position) => {
    const lines = listed
      .filter((deed) => deed.position === position)
      .map(({ text }) => `- ${asSentence(text)}`);
    return [...(position?.heading ? [`${position.heading}:`] : []), ...lines].join("\n");
  });
}

/** Where there is no employer, profiles say this in the place of one. */
const NO_EMPLOYER = /^(?:freelance\w*|self[- ]employed|independent(?: \w+)?|contractor|consultant)$/i;

/** "Staff Engineer at Acme". Where nothing tells the two apart, as the person wrote it. */
export function nameOf({ role, company, heading }: Position): string {
  if (!role) return heading;
  return company && !NO_EMPLOYER.test(company) ? `${role} at ${company}` : role;
}

const THIRD_PERSON =
  /(^|,? and )(look|seek|prefer|like|love|enjoy|want|know|care|write|speak|bring|work)s\b/gi;

/** Not of a name that goes on in capitals: "AWS", "Backend Engineer". */
const lowerFirst = (text: string) =>
  text.replace(/^\p{Lu}(?=\p{Ll}+\b(?! \p{Lu}))/u, (first) => first.toLowerCase());

function aboutMe(text: string): string {
  if (text.search(THIRD_PERSON) === 0) return `I ${lowerFirst(text.replace(THIRD_PERSON, "$1$2"))}`;
  if (/^(?:over |more than )?\S+ years?\b/i.test(text)) return `I have ${lowerFirst(text)}`;
  if (/^(?:at home|experienced|skilled|fluent|comfortable|based) (?:in|with)\b/i.test(text)) {
    return `I'm ${lowerFirst(text)}`;
  }
  if (/^(?:I|My)\b/.test(text) || !namesRole(text.split(" ", 4).join(" "))) return text;
  const noun = lowerFirst(text.replace(/^an? /i, ""));
  return `I'm ${/^[aeiou]/i.test(noun) ? "an" : "a"} ${noun}`;
}

/**
 * A line that can't be turned into "I …" without guessing is given as it stands. Among places with names (`areNamed`) each
 * needs one: what was done at the next would seem to be done at the last.
 */
function spoken({ text, position, isDone, isPrivate }: Deed, isNewPlace: boolean, areNamed: boolean): string {
  if (isPrivate) return `(Your own note: ${withFullStop(text)})`;
  if (!position && !isDone) return withFullStop(aboutMe(text));
  const { company = "", heading = "" } = position ?? {};
  if (!isDone) return `${isNewPlace && heading ? `${heading}: ` : ""}${asSentence(text)}`;
  const named = company ? `At ${company}, ` : areNamed && heading && `${heading}: `;
  const where = NO_EMPLOYER.test(heading) ? "Working for myself, " : named || "";
  const told = FIRST_PERSON.test(text) ? text : `I ${text.charAt(0).toLowerCase()}${text.slice(1)}`;
  return withFullStop(`${isNewPlace ? where : ""}${told}`);
}

/** `place` was named just before. */
export function inFirstPerson(deeds: readonly Deed[], place: Position | null = null): string {
  const told = withAntecedents(deeds);
  const areNamed = place !== null || told.some(({ position }) => position?.company);
  const placeBefore = (index: number) => (index > 0 ? told[index - 1]!.position : place);
  return told.map((deed, index) => spoken(deed, deed.position !== placeBefore(index), areNamed)).join(" ");
}
