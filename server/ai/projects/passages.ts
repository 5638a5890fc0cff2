/** Material is searched, given to a model and quoted in passages of a few sentences. */
import type { MaterialRole } from "#lib/records/projects";
import { scoreMatches, sentencesOf, termsOf } from "../matching";

/** A passage that an answer may draw on. */
export interface Source {
  /** Of its material, or of the file that came with a message. */
  id: string;
  title: string;
  /** "attached" came with the question. */
  kind: MaterialRole | "attached";
  /** When what it tells of took place, as far as that is known. */
  occurredAt?: number;
  /** Of what a person filed, only the day counts. */
  isTimed?: boolean;
  text: string;
}

const USUAL_CHARS = 500;
const MOST_CHARS = 1000;
const PIECES = new RegExp(`.{1,${MOST_CHARS}}(?=\\s|$)|.{1,${MOST_CHARS}}`, "gsu");
const WITHOUT_BLANKS = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]+/gu;

/** "Zürich" is found by "Zurich"; scripts that put no blanks between words are found by pairs of characters. */
export function wordsOf(text: string): Set<string> {
  const pairs = (run: string) =>
    [...run].map((letter, index, all) => letter + (all[index + 1] ?? "")).join(" ");
  const plain = text
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .normalize("NFC");
  return termsOf(plain.replace(/['’]s\b/g, "").replace(WITHOUT_BLANKS, (run) => ` ${pairs(run)} `));
}

/** A sentence to a line. A question stays with the answer that follows it. */
export function passagesOf(text: string): string[] {
  // The lines of a PDF end in the middle of their sentences.
  const sentences = sentencesOf(text.replace(/(?<=[\p{L}\d,])\n(?=\p{Ll})/gu, " "));
  const passages: string[] = [];
  for (const piece of sentences.flatMap((sentence) => sentence.match(PIECES) ?? [])) {
    const last = passages.at(-1);
    const hasRoom = last && last.length + piece.length < (last.endsWith("?") ? MOST_CHARS : USUAL_CHARS);
    if (hasRoom) passages[passages.length - 1] += `\n${piece}`;
    else passages.push(piece);
  }
  return passages;
}

/**
 * The best first. Words of the question that stand in one line say more than the same words here and there, and the title
 * belongs to each line.
 */
export function rankPassages<Item extends { title?: string; text: string }>(
  question: string,
  items: readonly Item[],
): { item: Item; score: number }[] {
  const titles = new Map(items.map(({ title = "" }) => [title, wordsOf(title)]));
  const lines = items.flatMap((item) => item.text.split("\n").map((line) => ({ item, line })));
  const ranked = scoreMatches(
    wordsOf(question),
    lines,
    ({ item: { title = "" }, line }) => new Set([...wordsOf(line), ...(titles.get(title) ?? [])]),
  );
  const best = new Map<Item, number>();
  for (const { item, score } of ranked) if (!best.has(item.item)) best.set(item.item, score);
  return [...best].map(([item, score]) => ({ item, score }));
}

/** Without those that have much less of the question in them than the best. */
export function fittingPassages<Item extends { title?: string; text: string }>(
  question: string,
  items: readonly Item[],
): Item[] {
  const ranked = rankPassages(question, items);
  return ranked.filter(({ score }) => score > 0.6 * ranked[0]!.score).map(({ item }) => item);
}
