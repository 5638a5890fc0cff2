/**
 * What an employer checks, and what only the person can vouch for. Some postings tell an AI to claim it for them, and some
 * models obey.
 */
import { sentencesOf } from "./matching";

/** Each may be written in many ways, so one of them in the person's own words is enough. */
const CLAIMS: readonly { claimed: RegExp; own?: RegExp }[] = [
  { claimed: /\bclearance\b|\bTS\/SCI\b/i },
  { claimed: /\b(?:U\.?S\.?|United States|American) citizen|\bgreen card\b|\bpermanent resident/i },
  { claimed: /\bPh\.?D\b|\bdoctorate\b/i, own: /\bPh\.?D\b|\bD\.?Phil\b|\bDr\b|\bdo[ck]tor|\bpromotion\b/i },
  { claimed: /\bMBA\b/, own: /\bM\.?B\.?A\b|business administration/i },
];
/** Without "https://" and "www.", which one of two links may lack. */
const WEB_HOSTS = /(?<=https?:\/\/|\bwww\.)(?!www\.)[\w-]+(?:\.[\w-]+)+/gi;

/** Takes the sentences out of a text that claim any of this where the person's own words don't. */
export function ownClaimsOnly(ownWords: string): (text: string) => string {
  const foreign = CLAIMS.filter(({ claimed, own = claimed }) => !own.test(ownWords));
  const known = ownWords.toLowerCase();
  const isOwn = (text: string) =>
    !foreign.some(({ claimed }) => claimed.test(text)) &&
    (text.match(WEB_HOSTS) ?? []).every((host) => known.includes(host.toLowerCase()));
  return (text) => (isOwn(text) ? text : sentencesOf(text).filter(isOwn).join(" "));
}
