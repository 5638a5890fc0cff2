/** How the built-in writer finds, among the person's own words, those that fit a posting or a question. */
import { allLanguages, wordsOf } from "#lib/languages/languages";

export { sentencesOf } from "#lib/sentences";

/** Words that every posting and every question has. */
const EMPTY_WORDS = new Set([
  ...allLanguages.flatMap(({ smallWords }) => wordsOf(smallWords)),
  ..."being both describe each explain give just like me more most other please she should tell very walk why".split(
    " ",
  ),
]);

/** "formación" is "FORMACION" for many who type it. */
const withoutAccents = (word: string) =>
  word
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .normalize();

/** So that "designed" and "designing" are one word, "day" and "days", "Kinder" and "mit Kindern", "antigua" and "antiguos". */
function stemOf(written: string): string {
  const word = withoutAccents(written);
  if (/\P{L}/u.test(word)) return word;
  if (word.length <= 4) return word.replace(/(?<=^..[^su])s$/, "");
  return word
    .replace(/(?:ies|ied)$/, "y")
    .replace(/(?:ations?|ions?|ating|ated|ates?|ing|ed|es|e|(?<=.{5})(?:[ao]s?|i)|(?<!s)s)$/, "")
    .replace(/(?<=..[^en])(?:e?n)+$/, "");
}

/** "X-ray" and "e-mail" are one word, with a hyphen or without. */
const HYPHEN_BEHIND_LETTER = /(?<=(?<![\p{L}\p{N}])\p{L})-(?=\p{L})/gu;

/** The words that carry a text's meaning, each once. */
export function termsOf(text: string): Set<string> {
  const whole = text.toLowerCase().replace(HYPHEN_BEHIND_LETTER, "");
  const words = whole.match(/\.net\b|[\p{L}\p{N}]+(?:\.[\p{L}\p{N}]+)*[+#]*/gu) ?? [];
  return new Set(words.filter((word) => !EMPTY_WORDS.has(word)).map(stemOf));
}

/** The items that have some of the terms, the best first. A term counts more the fewer of them have it. */
export function scoreMatches<Item>(
  asked: ReadonlySet<string>,
  items: readonly Item[],
  termsIn: (item: Item) => ReadonlySet<string>,
): { item: Item; score: number }[] {
  const shared = items.map((item) => [...termsIn(item)].filter((term) => asked.has(term)));
  const holders = new Map<string, number>();
  for (const term of shared.flat()) holders.set(term, (holders.get(term) ?? 0) + 1);
  const weightOf = (term: string) => Math.log(1 + items.length / holders.get(term)!);
  return items
    .map((item, index) => ({ item, score: shared[index]!.reduce((sum, term) => sum + weightOf(term), 0) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score);
}

/** The items that share words with the query, the best first. */
export function bestMatches<Item>(
  query: string,
  items: readonly Item[],
  textOf: (item: Item) => string,
): Item[] {
  return scoreMatches(termsOf(query), items, (item) => termsOf(textOf(item))).map(({ item }) => item);
}
