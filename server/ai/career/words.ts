/** What English lines begin with, and which roles are known by their words. */

const ROLE_WORDS =
  /\b(?:engineer|developer|programmer|architect|designer|manager|lead|director|analyst|scientist|researcher|consultant|specialist|administrator|officer|coordinator|writer|advocate|tester|intern|founder|head)\b/i;

export function namesRole(text: string): boolean {
  return ROLE_WORDS.test(text);
}

const PAST_VERB =
  /^(?:co-|re-)?(?:\p{L}{2,}(?<!e)ed|led|built|rebuilt|ran|wrote|rewrote|cut|drove|grew|made|set|took|won|brought|taught|kept|held|oversaw|spoke|sold|found|began|gave|put|split|chose|drew)(?![\p{L}-])/iu;
/** What the person is, and what others did for them. */
const NO_DEED =
  /^(?:experienced|skilled|seasoned|certified|licen[sc]ed|registered|qualified|accredited|insured|dedicated|committed|motivated|interested|distributed|embedded|advanced|assisted living|united|awarded|named|voted|elected|nominated|promoted|honou?red)(?!\p{L})|^\S+ (?:to|as|for|by)(?!\p{L})/iu;

/** "Built a ledger", which "I" may stand before. */
export const beginsWithDeed = (text: string) => PAST_VERB.test(text) && !NO_DEED.test(text);
