/**
 * What an employer checks, and what only the person can vouch for. Some postings tell an AI to claim it for them, and some
 * models obey.
 */
import { sentencesOf } from "./matching";

const CLAIMS = [
  /\bclearance\b|\bTS\/SCI\b/gi,
  /\b(?:U\.?S\.?|United States|American) citizen|\bgreen card\b|\bpermanent resident/gi,
  /\b(?:Ph\.?D|doctorate|MBA)\b/gi,
  /\bhttps?:\/\/\S+|\bwww\.\S+/gi,
];

/** Takes the sentences out of a text that claim any of this where the person's own words don't. */
export function ownClaimsOnly(ownWords: string): (text: string) => string {
  const own = ownWords.toLowerCase();
  const isOwn = (text: string) =>
    CLAIMS.every((claim) => (text.match(claim) ?? []).every((found) => own.includes(found.toLowerCase())));
  return (text) => (isOwn(text) ? text : sentencesOf(text).filter(isOwn).join(" "));
}
