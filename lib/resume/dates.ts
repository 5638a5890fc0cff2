/** The dates of a resume, as people write them in whichever language. */
import { allLanguages, inAnyLanguage, wordsOf } from "../languages/languages";

const untilNow = inAnyLanguage((language) => language.untilNow);
export const goesOn = (written: string) => untilNow.test(written) || /至今|现在|現在/.test(written);

const LOCALES = "en es fr de pt it nl sv da nb fi pl cs hr sl ro hu tr id fil ca el ru uk".split(" ");
const STYLES: Intl.DateTimeFormatOptions[] = [
  { month: "long" },
  { month: "short" },
  { month: "long", day: "numeric" },
];
let names: Set<string>[] | undefined;
/** "März", "août", "lutego", by month. */
function monthNames(): Set<string>[] {
  if (names) return names;
  const formats = LOCALES.flatMap((locale) => STYLES.map((style) => new Intl.DateTimeFormat(locale, style)));
  names = Array.from({ length: 12 }, (_, month) => {
    const day = new Date(2000, month, 15);
    return new Set(
      formats.map(
        (format) =>
          format
            .format(day)
            .toLowerCase()
            .match(/\p{L}+/gu)
            ?.at(-1) ?? "",
      ),
    );
  });
  return names;
}

const LEAST_LETTERS = 3;
/** "Sept" and "Dez." are short for one. */
function monthNamed(written: string): number | undefined {
  // German calendars have it so, and Intl doesn't.
  const words =
    written
      .toLowerCase()
      .replace("mrz", "märz")
      .match(/\p{L}+/gu) ?? [];
  const isShortFor = (name: string) =>
    words.some((word) => word.length >= LEAST_LETTERS && name.startsWith(word));
  return monthNames().findIndex((month) => [...month].some(isShortFor)) + 1 || undefined;
}

const YEAR = /(?<!\d)(?:19|20)\d\d(?!\d)/;
export const hasYear = (text: string) => YEAR.test(withFullYears(text));
/** "March 2017 – present", "Summers 2010–2012", "seit 10/2019" */
export const isDates = (text: string) => /^\D{0,15}(?:\d{1,2}[./]){0,2}(?:19|20)\d\d.{0,20}$/.test(text);

const SPAN = `${YEAR.source}[^&,]{1,15}?(?:${YEAR.source}|${untilNow.source})`;
const ANY_SPAN = new RegExp(SPAN, "iu");
export const hasSpan = (text: string) => ANY_SPAN.test(withFullYears(text));
const DATED = new RegExp(`^.{0,15}${SPAN}|${SPAN}[^\\p{L}\\p{N}]*$`, "iu");
/** "Cook, Larder (March 2015 - today)": a job's title has its dates before it or behind it. */
export const isDated = (text: string) => DATED.test(withFullYears(text));

const DATE_WORDS = new Set(allLanguages.flatMap(({ smallWords }) => wordsOf(smallWords)));
/** "Seit März 2018", "2015 – 2019, 4 yrs": neither a job nor an employer. */
export function isNoMoreThanDates(text: string): boolean {
  const words = text
    .replace(/(?<!\d)\d{1,2}\+?\s+\p{L}+/gu, " ")
    .replaceAll(new RegExp(untilNow, "giu"), " ")
    .toLowerCase()
    .match(/\p{L}+/gu);
  return !words?.some((word) => !DATE_WORDS.has(word) && !monthNamed(word));
}

/** Counted from the year 0, for "Mar 2022", "3/22", "01.03.2022", "2022-03" and "2022", which stands for its middle. */
export function monthOf(written: string): number | undefined {
  if (goesOn(written)) return Number.POSITIVE_INFINITY;
  const date = withFullYears(written).replace(/\d{1,2}\.(?=\d{1,2}\.\d{4})/, "");
  const year = YEAR.exec(date)?.[0];
  if (!year) return undefined;
  const rest = date.replace(year, " ");
  const month = monthNamed(rest) ?? Number(/\d+/.exec(rest)?.[0]);
  return Number(year) * 12 + (month >= 1 && month <= 12 ? month : 7) - 1;
}

/** "03/18" as "03/2018", and "31.12.23" as "31.12.2023". Nobody's work began before 1950. */
export const withFullYears = (text: string) =>
  text.replace(
    /(?<![\d/.])((?:0?[1-9]|1[0-2])\/|(?:0[1-9]|[12]\d|3[01])\.(?:0[1-9]|1[0-2])\.)(\d{2})(?![\d/]|\.\d)/g,
    (_date, month, year) => `${month}${Number(year) < 50 ? 20 : 19}${year}`,
  );

const ENGLISH_MONTHS =
  " january february march april may june july august september october november december";
/** Before a year: "März", "marzo de", "dez/". */
const MONTH = /(?<!\p{L})(\p{L}{3,})(?:\.? (?:del? )?|\/)(?=(?:19|20)\d\d(?!\d))/gu;

const spans = allLanguages.flatMap(({ untilNow, spans }) => (spans ? [{ ...spans, untilNow }] : []));
const inAny = (word: "since" | "until" | "untilNow") => spans.map((words) => words[word]).join("|");
const DATE = String.raw`(?:\d{1,2}[/.])?${YEAR.source}`;
const SINCE = String.raw`(?<!\p{L})(?:${inAny("since")}) (?=${DATE}(?! ?-))`;
const UNTIL = String.raw`(?<=\d ?)(?:${inAny("until")}) (?=${DATE})`;
const UNTIL_NOW = String.raw`(?<=\d ?)(?:[-–—~→/]|${inAny("until")}) ?(?:\p{L}{1,2} )?(?:${inAny("untilNow")})(?!\p{L})`;
/** "01.03.2018", "01/03/2018", "1er 3/2018" */
const DAY = String.raw`(?<!\d)\d{1,2}(?:er|º)?(?:\. ?|\/| de | )(?=\d{1,2}[/.]${YEAR.source})`;
const SPAN_ABROAD = new RegExp([SINCE, UNTIL, UNTIL_NOW, DAY].join("|"), "iu");

/** The dates of other languages as English has them: "März 2018 bis heute" is "3/2018 - present". English ones stay. */
export function inFigures(text: string): string {
  const months = [...text.matchAll(MONTH)].map(([, name = ""]) => name);
  const isForeign = (name: string) => !ENGLISH_MONTHS.includes(` ${name.toLowerCase()}`) && monthNamed(name);
  if (!months.some(isForeign) && !SPAN_ABROAD.test(text)) return text;
  return text
    .replace(MONTH, (written, name) => {
      const month = monthNamed(name);
      return month ? `${month}/` : written;
    })
    .replace(new RegExp(DAY, "giu"), "")
    .replace(new RegExp(UNTIL, "giu"), "- ")
    .replace(new RegExp(SINCE, "giu"), "since ")
    .replace(new RegExp(UNTIL_NOW, "giu"), "- present");
}
