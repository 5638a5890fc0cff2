/** The person's lines as speech. Only the grammar changes here, never what is said. */
import { asOwnDeed, beginsWithDeed, withFullStop } from "../deeds";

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

const THIRD_PERSON =
  /(^|,? and )(look|seek|prefer|like|love|enjoy|want|know|care|write|speak|bring|work)s\b/gi;

export const isFirstPerson = (text: string) => /^(?:I|My)\b/.test(text);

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
  if (beginsWithDeed(text)) return asOwnDeed(text, isNewPlace ? company : "");
  if (!company) return aboutMe(text);
  return `${isNewPlace ? `From my work at ${company}` : "Also there"}: ${text}`;
}

export function inFirstPerson(deeds: readonly Deed[]): string {
  const told = [...new Set(deeds.flatMap((deed) => (deed.antecedent ? [deed.antecedent, deed] : [deed])))];
  return told.map((deed, index) => withFullStop(spoken(deed, told[index - 1]))).join(" ");
}
