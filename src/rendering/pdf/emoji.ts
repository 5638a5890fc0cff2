/**
 * What no font prints in one colour: emoji, the marks that vary them, and the private signs that word processors leave in
 * a text. Some emoji are plain signs as well, such as ☕ and ⚡, and stay.
 */
const emoji =
  /(?![\u25fd-\u26ab])(?:[\p{Emoji_Presentation}\p{Co}\u{1f000}-\u{1faff}\u{e0020}-\u{e007f}]|\u200d|\u20e3|\ufe0e|\ufe0f)/u;

/** Nothing begins in the middle of a run, which keeps the time for a long one linear. */
const run = `(?<!${emoji.source} ?)${emoji.source}(?: ?${emoji.source})*`;

/** Emoji with the separators and blanks that would stand alone without them. */
const leftOut = [
  // At a line's end
  ` ?(?:[|•·–—-] ?)?${run} *$`,
  // As a label or bullet
  `(?<=^|[|•·] |\\()${run} *(?:[:|•·]|[–—-](?= ))? *`,
  // Between words
  ` ${run}(?=[ ,.;:!?)])`,
  run,
].map((pattern) => new RegExp(pattern, "gmu"));

function withoutEmoji(text: string): string {
  return leftOut.reduce((rest, pattern) => rest.replace(pattern, ""), text);
}

/** A copy of a record whose texts hold no emoji, so that a field with nothing else in it counts as empty. */
export function withoutEmojiDeep<Content>(content: Content): Content {
  if (content === undefined) return content;
  return JSON.parse(JSON.stringify(content), (_key, value) =>
    typeof value === "string" ? withoutEmoji(value) : value,
  );
}
