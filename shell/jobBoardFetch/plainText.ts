/**
 * Markup as text. Pages come from anywhere, so every pattern here ends in "or the end of the page": a tag that is never
 * closed is found at the first try, and no page can make the search go back and forth.
 */
const TAG = /<[a-z/!?][^>]*(?:>|$)/gi;
const CODE = /<(script|style)(?![\w-])[^>]*(?:>|$)[\s\S]*?(?:<\/\1(?![\w-])[^>]*(?:>|$)|$)/gi;
const LIST_ITEM = /<li(?![\w-])[^>]*(?:>|$)\s*/gi;
const LINE_END = /<(?:br|\/(?:p|div|section|article|li|ul|ol|tr|dd|dt|title|h[1-6]))(?![\w-])[^>]*(?:>|$)/gi;

/** In this order: text that was escaped twice turns into markup too. */
const escapedMarkup: readonly [entity: RegExp, character: string][] = [
  [/&nbsp;/gi, " "],
  [/&amp;/gi, "&"],
  [/&lt;/gi, "<"],
  [/&gt;/gi, ">"],
  [/&quot;/gi, '"'],
  [/&#39;|&#x27;/gi, "'"],
];

const unescapeMarkup = (html: string) =>
  escapedMarkup.reduce((text, [entity, character]) => text.replace(entity, character), html);

const namedCharacters: Readonly<Record<string, string>> = {
  amp: "&",
  lt: "<",
  gt: ">",
  quot: '"',
  apos: "'",
  nbsp: " ",
  ndash: "–",
  mdash: "—",
  hellip: "…",
  bull: "•",
  middot: "·",
  lsquo: "‘",
  rsquo: "’",
  ldquo: "“",
  rdquo: "”",
  laquo: "«",
  raquo: "»",
  copy: "©",
  reg: "®",
  trade: "™",
  euro: "€",
  pound: "£",
  szlig: "ß",
};

const accents: Readonly<Record<string, string>> = {
  grave: "\u0300",
  acute: "\u0301",
  circ: "\u0302",
  tilde: "\u0303",
  uml: "\u0308",
  ring: "\u030a",
  caron: "\u030c",
  cedil: "\u0327",
};

const windowsCharacters = new TextDecoder("windows-1252");

function characterOf(code: number): string {
  // Old editors numbered quotes and dashes as Windows does, and browsers follow them.
  if (code >= 0x80 && code < 0xa0) return windowsCharacters.decode(Uint8Array.of(code));
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : "";
}

function decodeCharacters(text: string): string {
  return text.replace(/&(?:#x([\da-f]{1,6})|#(\d{1,7})|([a-z]{2,8}));/gi, (entity, hex, decimal, name) => {
    if (hex) return characterOf(Number.parseInt(hex, 16));
    if (decimal) return characterOf(Number(decimal));
    if (Object.hasOwn(namedCharacters, name)) return namedCharacters[name];
    const accent = name.slice(1);
    return Object.hasOwn(accents, accent) ? (name[0] + accents[accent]).normalize("NFC") : entity;
  });
}

/** What is left when the tags go; entities that stand for one character become it last, so none can open a tag. */
const textBetweenTags = (html: string) => decodeCharacters(html.replace(CODE, " ").replace(TAG, " "));

/** The text of markup in one line. */
export function stripHtml(html: string): string {
  return textBetweenTags(unescapeMarkup(html)).replace(/\s+/g, " ").trim();
}

/** The text of markup with a line for each paragraph and each item of a list. */
export function htmlToReadableText(html: string): string {
  const lines = unescapeMarkup(html).replace(LIST_ITEM, "\n- ").replace(LINE_END, "\n");
  return textBetweenTags(lines)
    .replace(/\s+/g, (space) => (space.includes("\n") ? "\n" : " "))
    .trim();
}

/** The text when it says more than a heading or a notice would, else "". */
export function substantialText(text: string, longerThan: number): string {
  return text.length > longerThan ? text : "";
}

/** A posting as the description field takes it: its title, a blank line, what it says. */
export function postingText(title: string, description: string, longerThan: number): string {
  return substantialText([stripHtml(title), description].filter(Boolean).join("\n\n").trim(), longerThan);
}
