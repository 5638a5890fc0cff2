/** Lines and sentences, without their bullets. "3.5" and "node.js" end none; word processors have line ends of their own. */
export function sentencesOf(text: string): string[] {
  return text
    .split(/[\n\v\f\r\u0085\u2028\u2029]+|(?<=[.!?])\s+(?=[\p{Lu}\d"“])/u)
    .map((sentence) => sentence.replace(/^\s*[-*•–]\s+/, "").trim())
    .filter(Boolean);
}

/** Tried only where a run of marks begins, or a long run would be read anew from each of them. */
export const withoutEndMarks = (text: string) => text.replace(/(?<![.!?])[.!?]+$/, "").trim();
