import { asList, asRecord, asText, firstText, parseJsonOrNull } from "#lib/values";
import { htmlToReadableText, postingText, stripHtml, substantialText } from "./plainText";

/**
 * Ways to find the posting in the source of a page, each "" when it finds none. As in `plainText.ts` no pattern may be
 * able to search the same stretch again and again.
 */

interface ScriptElement {
  /** The start tag after its name. */
  attributes: string;
  content: string;
}

const SCRIPT = /<script(?![\w-])([^>]*)(?:>|$)([\s\S]*?)(?:<\/script|$)/gi;

function scriptElements(html: string): ScriptElement[] {
  return Array.from(html.matchAll(SCRIPT), ([, attributes = "", content = ""]) => ({ attributes, content }));
}

/** The first text in parsed JSON, in the order of its source, that stands under a fitting key and is fit itself. */
function findText(
  json: unknown,
  isKey: (key: string) => boolean,
  isFit: (text: string) => boolean = () => true,
): string {
  // Not by recursion: the page decides how deep its data goes.
  const waiting: [key: string, value: unknown][] = [["", json]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [key, value] = next;
    if (typeof value === "string" && isKey(key) && isFit(value)) return value;
    if (typeof value !== "object" || value === null) continue;
    for (const entry of Object.entries(value).reverse()) waiting.push(entry);
  }
  return "";
}

const isBetween = (least: number, most: number) => (text: string) =>
  text.length >= least && text.length <= most;

/** All records in parsed JSON, in the order of its source, however deep they lie. */
function* recordsIn(json: unknown): Generator<Record<string, unknown>> {
  const waiting = [json];
  while (waiting.length > 0) {
    const value = waiting.pop();
    if (typeof value !== "object" || value === null) continue;
    if (!Array.isArray(value)) yield asRecord(value);
    for (const entry of Object.values(value).reverse()) waiting.push(entry);
  }
}

/**
 * What the page tells search engines about the posting: the first, since similar ones may follow. That first one can be a
 * teaser, though, and the whole posting come later, under the same title.
 */
export function extractJsonLdJob(html: string): string {
  let best = { title: "", text: "" };
  for (const { attributes, content } of scriptElements(html)) {
    if (!/\stype\s*=\s*(["'])application\/ld\+json\1/i.test(attributes)) continue;
    for (const record of recordsIn(parseJsonOrNull(content.trim()))) {
      const types = [record["@type"], record.type].flatMap((type) => [asText(type), ...asList(type)]);
      if (!types.some((type) => asText(type).includes("JobPosting"))) continue;
      const title = firstText(record.title, record.name);
      const text = postingText(title, htmlToReadableText(asText(record.description)), 120);
      const isWhole = title === best.title && text.length > best.text.length;
      if (text && (!best.text || isWhole)) best = { title, text };
    }
  }
  return best.text;
}

const metaDescriptions = [
  /\sproperty\s*=\s*["']og:description["']/i,
  /\sname\s*=\s*["']description["']/i,
] as const;

/** What the page tells those who link to it. */
export function extractOgDescription(html: string): string {
  const starts = Array.from(html.matchAll(/<meta(?![\w-])[^>]*(?:>|$)/gi));
  for (const description of metaDescriptions) {
    for (const { 0: tag, index } of starts) {
      const named = tag.match(description);
      if (!named) continue;
      const nameEnd = (named.index ?? 0) + named[0].length;
      const content = tag.slice(nameEnd).match(/\scontent\s*=\s*(["'])/i);
      if (!content) continue;
      // The text may hold a ">", so it is read from the page and not from the tag.
      const start = index + nameEnd + (content.index ?? 0) + content[0].length;
      const end = html.indexOf(content[1]!, start);
      return substantialText(stripHtml(html.slice(start, end < 0 ? undefined : end)), 150);
    }
  }
  return "";
}

const DESCRIPTION_BLOCK =
  /\sdata-automation\s*=\s*["']jobAdDescription["']|^<div(?=\s)[\s\S]*\sitemprop\s*=\s*["']description["']/i;

/** The longest of the blocks that the page marks as the description. */
export function extractMainJobBlocks(html: string): string {
  const closing = /<\/div(?![\w-])/gi;
  let longest = "";
  let end = 0;
  for (const { 0: tag, index } of html.matchAll(/<[a-z][^>]*(?:>|$)/gi)) {
    // A block within the last one ends with it and holds less.
    if (index < end || !DESCRIPTION_BLOCK.test(tag)) continue;
    const start = index + tag.length;
    closing.lastIndex = start;
    end = closing.exec(html)?.index ?? html.length;
    const text = end - start > 200 ? stripHtml(html.slice(start, end)) : "";
    if (text.length > Math.max(200, longest.length)) longest = text;
  }
  return longest;
}

const escapedCharacters: Readonly<Record<string, string>> = { n: "\n", r: "\r", t: "\t" };

function decodeEscapes(text: string): string {
  return text.replace(/\\(?:u([\da-f]{4})|([\s\S]))/gi, (_pair, code, character) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : (escapedCharacters[character] ?? character),
  );
}

/** The description in the data from which the page draws itself, or in any data that its source holds. */
export function extractAshbyLike(html: string): string {
  const [, pageData] = html.match(/<script\s+id="__NEXT_DATA__"[^>]*(?:>|$)([\s\S]*?)(?:<\/script|$)/i) ?? [];
  const known = findText(parseJsonOrNull(pageData ?? ""), (key) => key === "description");
  const description = known && substantialText(stripHtml(known), 120);
  if (description) return description;
  const [, written = ""] = html.match(/"description"\s*:\s*"((?:[^"\\]|\\[\s\S]){200,12000})"/) ?? [];
  return substantialText(stripHtml(decodeEscapes(written)), 120);
}

/** The description in the data of the page's scripts, under the first of the keys that leads to one. */
export function extractDescriptionFromJsonScripts(html: string, keys: readonly string[]): string {
  for (const { content } of scriptElements(html)) {
    if (!isBetween(500, 500_000)(content) || !/job|posting|description/i.test(content)) continue;
    const data = parseJsonOrNull(content);
    for (const wanted of keys) {
      const isWanted = (key: string) => key.toLowerCase() === wanted.toLowerCase();
      const text = stripHtml(findText(data, isWanted, isBetween(200, 20_000)));
      if (text.length > 200) return text;
    }
  }
  return "";
}

/**
 * Its first line is the page's title, which names the role, and often the site behind it: "Cook | Acme". Where another line
 * names the role alone, that one takes its place.
 */
export function wholePageText(html: string): string {
  const [title = "", ...lines] = htmlToReadableText(html).slice(0, 80_000).split("\n");
  const role = lines.find((line) => title.startsWith(line) && /^ [|–—-] /.test(title.slice(line.length)));
  return substantialText([role ?? title, ...lines].join("\n"), 200);
}
