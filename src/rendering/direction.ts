/** Hebrew and Arabic run from right to left. What stands between bars, as a contact line has it, has a direction each. */

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
export const LEFT_TO_RIGHT_MARK = "\u200e";
export const RIGHT_TO_LEFT_MARK = "\u200f";
export const ITEM_SEPARATOR = /( [|•·] )/;

export const hasRightToLeft = (text: string) => RIGHT_TO_LEFT.test(text);

/** The first letter decides, or a mark before it. */
export function runsRightToLeft(text: string): boolean {
  const [first = ""] = text.match(/[\p{L}\u200e\u200f]/u) ?? [];
  return first === RIGHT_TO_LEFT_MARK || hasRightToLeft(first);
}

/** Among such letters "C++" would read "++C": a mark ties the signs to their name. */
export function withNamesWhole(text: string): string {
  if (!hasRightToLeft(text)) return text;
  return text
    .replace(/[a-z](?:\+\+|#)/gi, `$&${LEFT_TO_RIGHT_MARK}`)
    .replace(/(?<=[\s(])\.NET\b/g, `${LEFT_TO_RIGHT_MARK}$&`);
}
