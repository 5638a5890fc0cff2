/*
 * Makes up the job table of the sample. samplePostings spreads the ages; posting then draws an
 * opening and a company, has describe write the text, and passes the row through normalizeJobRow
 * and then analyzeJob. All chance comes from the one Dice that is handed down, so if it gives a
 * fixed sequence, an added or moved draw changes whatever is drawn after it.
 */
import { createId } from "#lib/ids";
import { normalizeJobRow } from "#lib/jobs/rows";
import type { JobRegionCode, JobRow } from "#lib/records/jobs";
import { dayKeyInZone } from "#lib/time/zonedDates";
import { analyzeJob } from "../resources/jobs/analysis";
import { domainOf, postingUrl, SAMPLE_COMPANIES } from "./companies";
import type { Dice } from "./random";
import { SAMPLE_OPENINGS, type SampleRole } from "./roles";

const POSTINGS = 312;
const HOUR_MS = 60 * 60 * 1000;
/** About eighteen a week, for four months. */
const GAP_MS = 9.3 * HOUR_MS;

interface Region {
  cities: string[];
  /** Of the pay in the United States. */
  share: number;
}
const REGIONS: Record<JobRegionCode, Region> = {
  US: { cities: ["New York", "Denver", "Austin", "Seattle", "Chicago", "Boston"], share: 1 },
  EU: {
    cities: ["Berlin", "Lisbon", "Amsterdam", "Stockholm", "Dublin", "Kraków"],
    share: 0.62,
  },
  LATAM: { cities: ["São Paulo", "Bogotá", "Mexico City", "Buenos Aires"], share: 0.45 },
  ASIA: { cities: ["Singapore", "Tokyo", "Bengaluru", "Taipei"], share: 0.55 },
};

const BENEFITS = [
  "Thirty days of vacation, and colleagues who make you take them.",
  "Health, dental and vision insurance for you and your family.",
  "A budget of $2,000 a year for books, courses and conferences.",
  "Sixteen weeks of parental leave for every parent.",
  "Equity with a ten-year exercise window.",
  "A four-day week in July and August.",
  "A desk that fits you, at home or with us.",
];
const CONDITIONS: [share: number, text: string][] = [
  [0.08, "We cannot sponsor visas for this position."],
  [0.06, "Outside our own countries we employ people through Deel."],
];
/**
 * Tried only for postings in the United States, on top of the general ones. Each share is the
 * chance of its own line, so a posting may get several or none.
 */
const CONDITIONS_IN_THE_US: typeof CONDITIONS = [
  [0.2, "All offers depend on a background check."],
  [0.14, "We take part in E-Verify."],
  [0.08, "You will need to be a US citizen, since some of our customers are public agencies."],
  [0.06, "An active security clearance is a plus, and will be needed within a year."],
  [0.06, "A drug test is part of the last step."],
];
const TAGS: [share: number, tag: string][] = [
  [0.16, "Priority"],
  [0.12, "Referral"],
  [0.08, "Contract"],
  [0.06, "Dream job"],
];

/** Before the newest few, there are busy days and quiet ones. */
const inWaves = (index: number) => index - 2.2 * (1 - Math.cos(Math.max(0, index - 3) / 2.6));

/** Newest first. */
export function samplePostings(dice: Dice, ownerIds: readonly string[], now: number): JobRow[] {
  // The added hour keeps the newest posting from being brand new. With a roll of 0.5 the first is
  // 0.5 * 9.3 + 1, or 5.65 hours old.
  const ages = Array.from(
    { length: POSTINGS },
    (_, index) => (inWaves(index) + dice.roll()) * GAP_MS + HOUR_MS,
  );
  return ages.map((age, index) =>
    posting(dice, dice.pick(ownerIds), workingHour(dice, now - age, now), index),
  );
}

/** People look for jobs by day. What came in within the last hours stays where it is. */
function workingHour(dice: Dice, instant: number, now: number): number {
  if (now - instant < 12 * HOUR_MS) return instant;
  // The time moves to between 7:00 and 18:00 of the same UTC day, so the posting keeps its date;
  // its day key is read in UTC as well.
  const midnight = new Date(instant).setUTCHours(0, 0, 0, 0);
  return midnight + dice.between(7 * 60, 18 * 60) * 60_000;
}

function posting(dice: Dice, ownerClientId: string, createdAtMs: number, index: number): JobRow {
  const { role, jobTitle } = dice.pick(SAMPLE_OPENINGS);
  const [companyName, product, platform, ...regions] = dice.pick(SAMPLE_COMPANIES);
  // The first region is preferred. With two regions and an even pick it comes out at 0.65 + 0.35 /
  // 2, about 83 times in 100.
  const region = dice.chance(0.65) ? regions[0] : dice.pick(regions);
  const workMode = dice.pick(["Remote", "Remote", "Hybrid", "On site"]);
  const tags = TAGS.filter(([share]) => dice.chance(share)).map(([, tag]) => tag);
  // The step of 37 gives each index its own posting number. Only a remote job may list all regions
  // of the company; the text and the pay still follow the single region drawn above.
  const row = normalizeJobRow({
    id: createId(),
    ownerClientId,
    createdAt: dayKeyInZone(createdAtMs, "UTC"),
    createdAtMs,
    jobTitle,
    companyName,
    companyDomain: domainOf(companyName),
    tags: workMode === "On site" ? tags : [workMode, ...tags],
    jobLocations: workMode === "Remote" && dice.chance(0.3) ? regions : [region],
    url: postingUrl(companyName, platform, jobTitle, 4_100_000 + index * 37),
    jobDescription: describe(dice, {
      role,
      jobTitle,
      companyName,
      product,
      workMode,
      region: REGIONS[region!],
    }),
  });
  return analyzeJob(row);
}

interface Opening {
  role: SampleRole;
  jobTitle: string;
  companyName: string;
  product: string;
  workMode: string;
  region: Region;
}

function describe(dice: Dice, { role, jobTitle, companyName, product, workMode, region }: Opening): string {
  const technologies = dice.some(role.technologies, dice.between(4, 7));
  // A copy, because the duties use it up. Each % takes the next name, or the first technology
  // again once none is left.
  const named = [...technologies];
  const duties = dice
    .some(role.duties, 4)
    .map((duty) => duty.replaceAll("%", () => named.shift() ?? technologies[0]!));
  // Has to follow the duties: with five technologies and three % signs, two remain and become the
  // required skills. If none remain, all are listed.
  const known = named.length > 0 ? named : technologies;
  const years = dice.between(3, 8);
  const bullets = (lines: string[]) => lines.map((line) => `- ${line}`).join("\n");
  // Compares the object itself, so region has to be the entry from REGIONS and not a copy.
  const possible = region === REGIONS.US ? [...CONDITIONS_IN_THE_US, ...CONDITIONS] : CONDITIONS;
  const conditions = possible.filter(([share]) => dice.chance(share)).map(([, text]) => text);

  return [
    `${jobTitle} at ${companyName}`,
    `${companyName} ${product}. We are ${dice.between(4, 90) * 10} people, and ${workMode === "Remote" ? "most of us work from home" : `our desks stand in ${dice.pick(region.cities)}`}.`,
    `The job\nYou will join the team that ${dice.pick(role.teams)}. It has ${dice.between(4, 9)} people, runs what it builds, and ships several times a day.`,
    `What you will do\n${bullets(duties)}`,
    `What you bring\n${bullets([`${years}+ years of experience in a similar role.`, `Strong skills in ${listed(known)} are required.`, ...role.skills])}`,
    `What we offer\n${bullets([...pay(dice, role, region), ...dice.some(BENEFITS, 3)])}`,
    ...(conditions.length > 0 ? [conditions.join(" ")] : []),
    `${companyName} hires people of every origin, age, faith and gender. If a line above made you hesitate, write to us anyway.`,
  ].join("\n\n");
}

function listed(words: string[]): string {
  return words.length > 1 ? `${words.slice(0, -1).join(", ")} and ${words.at(-1)}` : words.join("");
}

/** One in eight says nothing about money, and a few pay by the hour. */
function pay(dice: Dice, role: SampleRole, { share }: Region): string[] {
  // An empty list adds no bullet to the offer.
  if (dice.chance(0.12)) return [];
  const [lowest, highest] = role.pay.map((thousands) => thousands * share);
  // Thousands a year, in steps of 5 and from the lower half of the range. A role of 100 to 160 at
  // a share of 0.62 runs from 62 to 99.2; a roll of 0.5 gives 71.3, so low is 70, and a draw of 5
  // puts high at 95.
  const low = Math.round((lowest! + dice.roll() * (highest! - lowest!) * 0.5) / 5) * 5;
  const high = low + dice.between(3, 7) * 5;
  // The same 70 and 95 would read $34 - $46 per hour.
  if (dice.chance(0.05)) {
    return [
      `$${Math.round(low / 2.08)} - $${Math.round(high / 2.08)} per hour, for a contract of six months.`,
    ];
  }
  return [`A salary of $${low}k - $${high}k, depending on experience.`];
}
