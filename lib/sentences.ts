/** Word processors have line ends of their own. */
const LINE_ENDS = /[\n\v\f\r\u0085\u2028\u2029]+/;
/** "3.5" and "node.js" end no sentence, nor does a short form before a figure: "févr. 2020". */
const SENTENCE_ENDS = /(?<=[.!?])\s+(?=[\p{Lu}"“])/u;

/** The same in all scripts: most have no capitals, and full-width marks no blank behind them. */
const SPOKEN_ENDS = /(?<=[.!?؟]\s|[。！？])\s*(?=[\p{Lu}\p{Lo}\d"“「])/u;

/** What was said in a call: a question is one also behind "That was plan B." */
export function spokenSentencesOf(text: string): string[] {
  return text
    .split(LINE_ENDS)
    .flatMap((line) => line.replace(/^\s*[-*•–]\s+/, "").split(SPOKEN_ENDS))
    .map((sentence) => sentence.trim())
    .filter(Boolean);
}

/** Short forms that stand before a name, in the languages in which resumes are written. */
const SHORT_FORMS = `abt approx apt assoc av ave avda avv blvd bzw ca co col corp dept dip dipl dott dpto dr dra ed eng env
  esp est etw evtl ext fr ft gen ggf gov hon hr hrs inc ing jr lic lt ltd max maj min mind mlle mme mr mrs ms mt pos prof rd ref
  rep rev sen sgt sig sr sra st ste str tel tlf univ vgl vs`;
/** "St.", "z. B.", "U.S.", "am 2." */
const UNFINISHED = new RegExp(
  `(?<![\\p{L}\\p{N}'’])(?:\\p{L}|\\d{1,2}|${SHORT_FORMS.split(/\s+/).join("|")})\\.$`,
  "iu",
);

/** "tägl.", "gepr.", "Nachtr.": no word ends where a syllable begins. */
const CUT_SHORT = /\p{Ll}(?:[bcdfgkptvz][lr]|hrl)\.$/u;

const isCutShort = (piece: string) => UNFINISHED.test(piece) || CUT_SHORT.test(piece);

/** Also where all is typed small: "load trucks. drive the forklift". Not so "janv. 2025". */
export const hasSentenceEnd = (line: string) =>
  line
    .split(/(?<=[.!?])\s+(?!\d)/)
    .slice(0, -1)
    .some((piece) => !isCutShort(piece));

/** Written lines and their sentences, without list marks. One that goes on behind a short form stays whole. */
export function sentencesOf(text: string): string[] {
  return withoutListMarks(text.split(LINE_ENDS)).flatMap((line) => {
    const sentences: string[] = [];
    let before = "";
    for (const piece of line.split(SENTENCE_ENDS)) {
      if (isCutShort(before)) sentences.push(`${sentences.pop()} ${piece}`);
      else sentences.push(piece);
      before = piece;
    }
    return sentences.filter(Boolean);
  });
}

/**
 * A pasted line may bring several: "- ● Cut infections". "-30% costs" begins with none, nor does "**Led**". Word's come
 * from fonts of signs, so that they are letters of any kind here, with a tab behind them.
 */
const LIST_MARKS =
  /^(?:\s*(?:[\p{So}\p{Co}•∙‣⁃·»]\uFE0F?|[^\s\d](?=\t)|[-–—+*](?=\s)|[-–*](?![\d*–-])))+\s*/u;
const NUMBER = /^\s*(\d{1,2})[.)]\s+/;

/** 0 where none is. */
const numberOf = (line: string) => Number(NUMBER.exec(line)?.[1] ?? 0);

/** The lines of a text, trimmed and without what makes a list of them. */
export function withoutListMarks(lines: readonly string[]): string[] {
  const numbers = new Set(lines.map(numberOf).filter(Boolean));
  return lines.map((line) => {
    const number = numberOf(line);
    // "2. Platz im Wettbewerb" is no second entry.
    const isCounted = number > 0 && (numbers.has(number - 1) || numbers.has(number + 1));
    return line.replace(isCounted ? NUMBER : LIST_MARKS, "").trim();
  });
}

export const isListed = (line: string) => withoutListMarks([line])[0] !== line;

/** Tried only where a run of marks begins, or a long run would be read anew from each of them. */
export const withoutEndMarks = (text: string) => text.replace(/(?<![.!?])[.!?]+$/, "").trim();
