/** What a resume says and no letter does: time off, why a job ended, pay, referees, the person's health and family. */
import { inAnyLanguage } from "#lib/languages/languages";
import { hasSpan, isNoMoreThanDates } from "#lib/resume/dates";

/** "Elternzeit-Vertretung" and "Jobseeker's Allowance Adviser" are jobs. */
const TIME_OFF = inAnyLanguage(({ untold }) => `(?:${untold.timeOff})(?![-'’])`);
/** Of what stands as a job's title, with its dates or without: "2012 - 2015 Parental leave". */
export function isTimeOff(title: string): boolean {
  const { index } = TIME_OFF.exec(title) ?? {};
  return index !== undefined && isNoMoreThanDates(title.slice(0, index));
}

const ADDRESS = /\S@\S|https?:|www\./i;
const PHONE_NUMBER = /(?:\d[ ().+/-]{0,3}){9}/;
/** "03/2015 - 12/2019" has as many digits. */
export const hasPhoneNumber = (text: string) => PHONE_NUMBER.test(text) && !hasSpan(text);

const UNTOLD = inAnyLanguage(({ untold }) => untold.lines);
export const isUntold = (line: string) => UNTOLD.test(line) || ADDRESS.test(line) || hasPhoneNumber(line);
