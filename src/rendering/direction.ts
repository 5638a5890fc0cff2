/** Hebrew and Arabic run from right to left. What stands between bars, as a contact line has it, has a direction each. */

const LETTERS = "\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc";
const RIGHT_TO_LEFT = new RegExp(`[${LETTERS}]`);
const RIGHT_TO_LEFT_STRETCH = new RegExp(`([${LETTERS}](?:[^a-z\u200e]*[${LETTERS}])?)`, "i");
const LATIN_STRETCH = new RegExp(`([a-z\u200e](?:[^${LETTERS}]*[a-z\\d\u200e])?)`, "i");
export const LEFT_TO_RIGHT_MARK = "\u200e";
export const RIGHT_TO_LEFT_MARK = "\u200f";
export const ITEM_SEPARATOR = /( [|•·] )/;

export const hasRightToLeft = (text: string) => RIGHT_TO_LEFT.test(text);

/** Fewer are a place or a name. */
const LEAST_WORDS_OF_SENTENCE = 3;

/** The first letter decides, or a mark before it. A Hebrew sentence that begins with "Kafka" is known by its other words. */
export function runsRightToLeft(text: string): boolean {
  const [first = ""] = text.match(/[\p{L}\u200e\u200f]/u) ?? [];
  if (first === RIGHT_TO_LEFT_MARK || hasRightToLeft(first)) return true;
  if (first === LEFT_TO_RIGHT_MARK || !hasRightToLeft(text)) return false;
  const words = text.split(/\s/).filter((word) => /\p{L}/u.test(word));
  const turned = words.filter(hasRightToLeft).length;
  return turned >= LEAST_WORDS_OF_SENTENCE && turned > words.length / 2;
}

/** What makes a part of this text run as the whole does, whatever word the part begins with. */
export function directionMark(text: string): string {
  if (ITEM_SEPARATOR.test(text)) return "";
  return runsRightToLeft(text) ? RIGHT_TO_LEFT_MARK : hasRightToLeft(text) ? LEFT_TO_RIGHT_MARK : "";
}

export const startsAtRight = (text: string) => directionMark(text) === RIGHT_TO_LEFT_MARK;

/** The text cut where its letters turn round. Signs and digits between two directions go with that of the whole. */
export function directedStretches(text: string): { text: string; isRightToLeft: boolean }[] {
  const isRightToLeft = runsRightToLeft(text);
  const stretches = text.split(isRightToLeft ? LATIN_STRETCH : RIGHT_TO_LEFT_STRETCH);
  return stretches
    .map((stretch, index) => ({ text: stretch, isRightToLeft: isRightToLeft === (index % 2 === 0) }))
    .filter((stretch) => stretch.text);
}

/** Among such letters "C++" would read "++C": a mark ties the signs to their name. */
export function withNamesWhole(text: string): string {
  if (!hasRightToLeft(text) && !runsRightToLeft(text)) return text;
  return text
    .replace(/[a-z](?:\+\+|#)/gi, `$&${LEFT_TO_RIGHT_MARK}`)
    .replace(/(?<=[\s(])\.NET\b/g, `${LEFT_TO_RIGHT_MARK}$&`);
}
