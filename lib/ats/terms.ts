import { atsStopWords, hardSkillTerms, softSkillTerms, synonymGroups } from "./vocabulary";

/**
 * A text in lower case on one line, with no marks left but those that belong to the names of technologies. Letters lose
 * their accents: with a blank in their place, "intérêts" would ask for "ts", and "apprécié" for "ci".
 */
export function normalizeAtsText(text: string): string {
  return text
    .toLowerCase()
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/[–—]/g, "-")
    .replace(/[^a-z0-9'.#+/ -]/g, " ")
    .replace(/ {2,}/g, " ")
    .trim();
}

/** A normalised text in which terms are counted. */
export interface AtsText {
  text: string;
  /** Where each word stands: a term is then only compared where its first word does. */
  places?: ReadonlyMap<string, readonly number[]>;
}

/** For a text in which many terms are looked for. */
export function indexAtsText(rawText: string): AtsText {
  const text = normalizeAtsText(rawText);
  const places = new Map<string, number[]>();
  for (let at = 0; at < text.length; at++) {
    // "node.js" has two places: one for "node", one for "js".
    const word = wordAt(text, at);
    if (!word) continue;
    const known = places.get(word);
    if (known) known.push(at);
    else places.set(word, [at]);
    at += word.length;
  }
  return { text, places };
}

function isWordCharacter(text: string, at: number): boolean {
  const code = text.charCodeAt(at);
  return (code >= 97 && code <= 122) || (code >= 48 && code <= 57);
}

/** The letters and digits from this place on. */
function wordAt(text: string, start: number): string {
  let end = start;
  while (isWordCharacter(text, end)) end++;
  return text.slice(start, end);
}

// Counting. A spelling is taken apart once, since the dictionary's are looked up in every text

interface Spelling {
  text: string;
  firstWord: string;
  /** Whether a word has to end right before it, and right after it. */
  isBounded: { before: boolean; after: boolean };
}

/** A term stands between word boundaries. Where it begins or ends with a mark ("c#", ".net"), the mark is the boundary. */
function toSpelling(text: string): Spelling {
  return {
    text,
    firstWord: wordAt(text, 0),
    isBounded: { before: isWordCharacter(text, 0), after: isWordCharacter(text, text.length - 1) },
  };
}

const NOWHERE: readonly number[] = [];

function countSpelling({ text, places }: AtsText, { text: term, firstWord, isBounded }: Spelling): number {
  if (term.length < 2) return 0;
  const isIndexed = places !== undefined && firstWord !== "";
  const starts = isIndexed ? (places.get(firstWord) ?? NOWHERE) : allPlaces(text, term);
  if (isIndexed && firstWord === term) return starts.length;
  let count = 0;
  let free = 0;
  for (const start of starts) {
    const end = start + term.length;
    if (start < free || !text.startsWith(term, start)) continue;
    if (!isIndexed && isBounded.before && isWordCharacter(text, start - 1)) continue;
    if (isBounded.after && isWordCharacter(text, end)) continue;
    count++;
    free = end;
  }
  return count;
}

function allPlaces(text: string, term: string): number[] {
  const places: number[] = [];
  for (let at = text.indexOf(term); at >= 0; at = text.indexOf(term, at + 1)) places.push(at);
  return places;
}

function countSpellings(text: AtsText, spellings: readonly Spelling[]): number {
  let count = 0;
  for (const spelling of spellings) count += countSpelling(text, spelling);
  return count;
}

export function countTermOccurrences(text: AtsText, term: string): number {
  return countSpelling(text, toSpelling(term));
}

/** The other names of each term. One that stands in two groups keeps those of the later group. */
export const synonymMap: ReadonlyMap<string, readonly string[]> = new Map(
  synonymGroups.flatMap((group) =>
    group.map((term) => [term, group.filter((other) => other !== term)] as const),
  ),
);

function withSynonyms(term: string): Spelling[] {
  return [term, ...(synonymMap.get(term) ?? [])].map(toSpelling);
}

export function countTermWithSynonyms(text: AtsText, term: string): number {
  return countSpellings(text, withSynonyms(term));
}

/** Plurals and verb forms under which a skill may stand in a resume. */
export function termVariants(term: string): string[] {
  const variants = [term];
  if (!term.endsWith("s")) variants.push(`${term}s`);
  else if (term.length > 3) variants.push(term.slice(0, -1));
  if (term.endsWith("ing") && term.length > 5) variants.push(term.slice(0, -3));
  if (term.endsWith("ed") && term.length > 4) variants.push(term.slice(0, -2));
  return variants;
}

const skillVariants = new Map<string, Spelling[][]>();

/** How often a dictionary skill stands in a text, in its most frequent form. */
export function countSkill(text: AtsText, skill: string): number {
  const variants = skillVariants.get(skill) ?? termVariants(skill).map(withSynonyms);
  skillVariants.set(skill, variants);
  let most = 0;
  for (const spellings of variants) most = Math.max(most, countSpellings(text, spellings));
  return most;
}

// The terms of a posting

export type TermCategory = "hard" | "soft" | "other";

export interface JobTerm {
  term: string;
  /** Occurrences in the posting, synonyms included. */
  jdCount: number;
  category: TermCategory;
}

/** Both dictionaries in the order in which they are looked up; a term of both is a hard one. */
const dictionary = new Map<string, { term: string; category: TermCategory; spellings: Spelling[] }>();
for (const [category, terms] of [
  ["hard", hardSkillTerms],
  ["soft", softSkillTerms],
] as const) {
  for (const term of terms) {
    if (!dictionary.has(term)) dictionary.set(term, { term, category, spellings: withSynonyms(term) });
  }
}

interface CountedWord {
  text: string;
  count: number;
  isFiller: boolean;
}

/** The words in their order; one that comes again is the same record again. */
function countWords(words: readonly string[]): CountedWord[] {
  const known = new Map<string, CountedWord>();
  return words.map((text) => {
    let word = known.get(text);
    if (!word) {
      word = { text, count: 0, isFiller: text.length < 2 || atsStopWords.has(text) };
      known.set(text, word);
    }
    word.count++;
    return word;
  });
}

/** The dictionary skills of a posting, then the words and word pairs that it repeats. */
export function extractJobTerms(jobDescription: AtsText): JobTerm[] {
  const terms: JobTerm[] = [];
  for (const { term, category, spellings } of dictionary.values()) {
    const jdCount = countSpellings(jobDescription, spellings);
    if (jdCount > 0) terms.push({ term, jdCount, category });
  }

  const words = countWords(jobDescription.text.split(" ")).filter(({ isFiller }) => !isFiller);
  const pairs = new Map<string, number>();
  for (let index = 1; index < words.length; index++) {
    const [first, second] = [words[index - 1]!, words[index]!];
    if (first.count < 2 || second.count < 2) continue;
    const pair = `${first.text} ${second.text}`;
    pairs.set(pair, (pairs.get(pair) ?? 0) + 1);
  }
  const repeated = new Set([
    ...words.filter(({ text, count }) => count >= 3 && text.length >= 3).map(({ text }) => text),
    ...[...pairs.keys()].filter((pair) => pairs.get(pair) !== 1),
  ]);
  for (const term of repeated) {
    if (dictionary.has(term)) continue;
    // A pair that only met because the words between it were dropped does not stand in the text.
    const jdCount = countTermWithSynonyms(jobDescription, term);
    if (jdCount > 0) terms.push({ term, jdCount, category: "other" });
  }
  return terms;
}
