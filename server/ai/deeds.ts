/** A resume leaves out who did it, and a letter or an answer doesn't. */

const PAST_VERB =
  /^(?:co-|re-)?(?:\p{L}{2,}ed|led|built|rebuilt|ran|wrote|rewrote|cut|drove|grew|made|set|took|won|brought|taught|kept|held|oversaw|spoke|sold|found|began|gave|put|split|chose|drew)(?![\p{L}-])/iu;
const NO_VERB =
  /^(?:experienced|skilled|seasoned|certified|dedicated|motivated|distributed|embedded|advanced)/i;

export const beginsWithDeed = (text: string) => PAST_VERB.test(text) && !NO_VERB.test(text);

export const withFullStop = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`);

/** Where there is no employer, profiles say this in the place of one. */
const NO_EMPLOYER = /^(?:freelance\w*|self[- ]employed|independent(?: \w+)?|contractor|consultant)$/i;

/** "Built it" as "At Acme, I built it". Without a place, it begins with "I". */
export function asOwnDeed(text: string, place: string): string {
  const where = NO_EMPLOYER.test(place) ? "Working for myself, " : place && `At ${place}, `;
  return `${where}I ${text.charAt(0).toLowerCase()}${text.slice(1)}`;
}
