/** A resume leaves out who did it, and a letter or an answer doesn't. */

const PAST_VERB =
  /^(?:co-|re-)?(?:\p{L}{2,}ed|led|built|rebuilt|ran|wrote|rewrote|cut|drove|grew|made|set|took|won|brought|taught|kept|held|oversaw|spoke|sold|found|began|gave|put|split|chose|drew)(?![\p{L}-])/iu;
const NO_VERB =
  /^(?:experienced|skilled|seasoned|certified|dedicated|motivated|distributed|embedded|advanced)/i;

export const beginsWithDeed = (text: string) => PAST_VERB.test(text) && !NO_VERB.test(text);

export const withFullStop = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`);

/** "Built it" as "At Acme, I built it". Without a place, it begins with "I". */
export function asOwnDeed(text: string, place: string): string {
  return `${place && `At ${place}, `}I ${text[0].toLowerCase()}${text.slice(1)}`;
}
