/**
 * What an employer checks, and what only the person can vouch for. Some postings tell an AI to claim it for them, and some
 * models obey.
 */
import { sentencesOf } from "./matching";

/** To see secrets. Customs, airways and shops have clearances of their own, clearance agents and clearance sales. */
const CLEARANCE = new RegExp(
  [
    String.raw`\b(?:security|secret|TS|SCI?|DV|DoD) clearances?\b`,
    // Behind "a clearance" nothing else is named.
    String.raw`(?:\b(?:an?|my|active|current|valid)|\bhold the \w+) clearance(?=$|[^\w\s-]| (?:and|at|is|level|since)\b)`,
    String.raw`(?<!\w )\bclearance(?: level)?:`,
    String.raw`\bTS\/SCI\b`,
  ].join("|"),
  "i",
);

/** Each may be written in many ways, so one of them in the person's own words is enough. */
const CLAIMS: readonly { claimed: RegExp; own?: RegExp }[] = [
  { claimed: CLEARANCE },
  { claimed: /\b(?:U\.?S\.?|United States|American) citizen|\bgreen card\b|\bpermanent resident/i },
  { claimed: /\bPh\.?D\b|\bdoctorate\b/i, own: /\bPh\.?D\b|\bD\.?Phil\b|\bDr\b|\bdo[ck]tor|\bpromotion\b/i },
  { claimed: /\bMBA\b/, own: /\bM\.?B\.?A\b|business administration/i },
];
/** Without "https://" and "www.", which one of two links may lack. */
const WEB_HOSTS = /(?<=https?:\/\/|\bwww\.)(?!www\.)[\w-]+(?:\.[\w-]+)+/gi;

/** "a Computer Science degree from Stanford", "B.Sc. in Physics from the University of Vienna" */
const DEGREE_FROM =
  /(?:\b(?:[Dd]egree|[Dd]iploma|[Gg]raduated|[Bb]achelor(?:'?s)?|[Mm]aster(?:'?s)?|MBA)|\b[BM]\.? ?(?:Sc?|A|Eng)\b\.?)(?: (?:in|of) [^,;]{2,60}?)? from (?:the )?(\p{Lu}[\p{L}.&'-]*(?: (?:of |at )?(?:the )?\p{Lu}[\p{L}.&'-]*)*)/gu;
/** What the names of many schools have in common. */
const ANY_SCHOOL = /^(?:university|college|institute|school|academy|technology|state|of|at|the)$/i;
const wordsOf = (text: string) => text.match(/\p{L}{2,}/gu) ?? [];
const initialsOf = (text: string) => (text.match(/(?<!\p{L})\p{Lu}/gu) ?? []).join("");

/** Schools have many names, so a part of one is enough, and so is "MIT" or what it stands for. */
function namesSchool(text: string, school: string): boolean {
  const words = new Set(wordsOf(text).map((word) => word.toLowerCase()));
  const names = wordsOf(school).filter((word) => !ANY_SCHOOL.test(word));
  const isShort = (word: string) => word.length > 2 && initialsOf(text).includes(word);
  return [...names, initialsOf(school)].some((name) => words.has(name.toLowerCase()) || isShort(name));
}

/** Takes the sentences out of a text that claim any of this where the person's own words don't. */
export function ownClaimsOnly(ownWords: string, posting: string): (text: string) => string {
  const foreign = CLAIMS.filter(({ claimed, own = claimed }) => !own.test(ownWords));
  const known = ownWords.toLowerCase();
  const isOwn = (text: string) =>
    !foreign.some(({ claimed }) => claimed.test(text)) &&
    (text.match(WEB_HOSTS) ?? []).every((host) => known.includes(host.toLowerCase())) &&
    [...text.matchAll(DEGREE_FROM)].every(
      ([, school = ""]) => namesSchool(ownWords, school) || !namesSchool(posting, school),
    );
  return (text) => (isOwn(text) ? text : sentencesOf(text).filter(isOwn).join(" "));
}
