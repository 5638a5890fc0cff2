/** Lines and sentences, without their bullets. "3.5" and "node.js" end none. */
export function sentencesOf(text: string): string[] {
  return text
    .split(/\n+|(?<=[.!?])\s+(?=[\p{Lu}\d"“])/u)
    .map((sentence) => sentence.replace(/^\s*[-*•–]\s+/, "").trim())
    .filter(Boolean);
}
