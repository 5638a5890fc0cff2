/** A resume leaves out who did it, and speech doesn't. Only the grammar changes here, never what is said. */

/** One line of the person's own. */
export interface Deed {
  text: string;
  /** "" for what they say of themselves. */
  company: string;
  /** The line before it, where "its" or "their" points back there. */
  antecedent?: Deed;
}

const ROLE_WORDS =
  /\b(?:engineer|developer|programmer|architect|designer|manager|lead|director|analyst|scientist|researcher|consultant|specialist|administrator|officer|coordinator|writer|advocate|tester|intern|founder|head)\b/i;

export function namesRole(text: string): boolean {
  return ROLE_WORDS.test(text);
}

const PAST_VERB =
  /^(?:\p{L}{2,}ed|led|built|rebuilt|ran|wrote|rewrote|cut|drove|grew|made|set|took|won|brought|taught|kept|held|oversaw|spoke|sold|found|began|gave|put|split|chose|drew)\b/iu;
const NO_VERB =
  /^(?:experienced|skilled|seasoned|certified|dedicated|motivated|distributed|embedded|advanced|\S+-)/i;
const THIRD_PERSON =
  /(^|,? and )(look|seek|prefer|like|love|enjoy|want|know|care|write|speak|bring|work)s\b/gi;

export const isFirstPerson = (text: string) => /^(?:I|My)\b/.test(text);
export const beginsWithDeed = (text: string) => PAST_VERB.test(text) && !NO_VERB.test(text);
export const withStop = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`);

/** Not of a name that goes on in capitals: "AWS", "Backend Engineer". */
const lowerFirst = (text: string) =>
  text.replace(/^\p{Lu}(?=\p{Ll}+\b(?! \p{Lu}))/u, (first) => first.toLowerCase());

function aboutMe(text: string): string {
  if (text.search(THIRD_PERSON) === 0) return `I ${lowerFirst(text.replace(THIRD_PERSON, "$1$2"))}`;
  if (/^(?:over |more than )?\S+ years\b/i.test(text)) return `I have ${lowerFirst(text)}`;
  if (/^(?:at home|experienced|skilled|fluent|comfortable|based) (?:in|with)\b/i.test(text)) {
    return `I'm ${lowerFirst(text)}`;
  }
  if (!namesRole(text.split(" ", 4).join(" "))) return text;
  const noun = lowerFirst(text.replace(/^an? /i, ""));
  return `I'm ${/^[aeiou]/i.test(noun) ? "an" : "a"} ${noun}`;
}

/** A line that can't be turned into "I …" without guessing is given as it stands. */
function spoken({ text, company }: Deed, previous?: Deed): string {
  const isNewPlace = company && company !== previous?.company;
  if (isFirstPerson(text)) return text;
  if (beginsWithDeed(text)) {
    return `${isNewPlace ? `At ${company}, ` : ""}I ${text[0]?.toLowerCase()}${text.slice(1)}`;
  }
  if (!company) return aboutMe(text);
  return `${isNewPlace ? `From my work at ${company}` : "Also there"}: ${text}`;
}

export function inFirstPerson(deeds: readonly Deed[]): string {
  const told = [...new Set(deeds.flatMap((deed) => (deed.antecedent ? [deed.antecedent, deed] : [deed])))];
  return told.map((deed, index) => withStop(spoken(deed, told[index - 1]))).join(" ");
}
