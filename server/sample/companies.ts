/*
 * Lists the sample's employers and derives their web addresses. Each entry pairs a name with a
 * phrase, a hiring platform and its regions, and the postings are drawn from this table. domainOf
 * and postingUrl work from the name instead of a stored address, and both reduce it with slugOf,
 * so the domain and the posting links of one company agree.
 */
import type { AtsPlatform } from "#lib/records/ats";
import type { JobRegionCode } from "#lib/records/jobs";

/** Who hires in the sample workspace. The product follows the name: "Lumen Pay moves …". */
export type SampleCompany = [
  name: string,
  product: string,
  platform: AtsPlatform,
  ...regions: JobRegionCode[],
];

/**
 * The order inside an entry matters. The phrase is put between the name and a full stop, so it
 * starts with a verb in lower case and ends without punctuation. The first region is the one a
 * posting prefers, and at least one has to be there although the type would accept none: the
 * region is looked up to find the cities and the pay.
 */
export const SAMPLE_COMPANIES: SampleCompany[] = [
  [
    "Northwind Health",
    "runs the records of 1,900 clinics, from the first call to the last invoice",
    "Greenhouse",
    "US",
  ],
  [
    "Lumen Pay",
    "moves money between eleven million people who have never seen a bank branch",
    "Lever",
    "US",
    "LATAM",
  ],
  [
    "Orchard Robotics",
    "builds the robots that pick apples at night, when they are cool and nobody is in the way",
    "Workday",
    "EU",
    "US",
  ],
  [
    "Fathom Studio",
    "makes an editor in which teams write, draw and argue on one page",
    "Greenhouse",
    "US",
    "EU",
  ],
  ["Halcyon Cloud", "rents out servers that are up when others are not", "Ashby", "LATAM", "US"],
  [
    "Parcel & Post",
    "delivers what small shops sell, the same day, by bicycle wherever it can",
    "Others",
    "US",
    "EU",
  ],
  [
    "Meridian Grid",
    "balances the power of forty thousand roofs and batteries, second by second",
    "Others",
    "EU",
  ],
  [
    "Tidewater Labs",
    "sells lab time by the minute to biologists who cannot afford a lab",
    "Lever",
    "ASIA",
    "US",
  ],
  ["Bastion Works", "finds intruders in company networks before they find the backups", "Greenhouse", "US"],
  [
    "Juniper Travel",
    "plans train journeys through thirty countries and books them in one go",
    "Workable",
    "EU",
  ],
  ["Copperline", "connects factories to the people who keep them running", "Workday", "US"],
  ["Verge Medical", "makes insulin pumps that talk to a phone and never need to", "iCIMS", "LATAM", "US"],
  ["Atlas Freight", "tells eight thousand truck drivers where the next load waits", "Greenhouse", "US"],
  ["Opal Systems", "turns maintenance manuals into answers", "Ashby", "US", "EU"],
  [
    "Kite Avionics",
    "writes the software that lands small aircraft when the pilot cannot",
    "Lever",
    "EU",
    "US",
  ],
  ["Quillfinder", "searches the archives of nine hundred newspapers", "Others", "US"],
  ["Sable Bank", "is a bank without branches for three million households", "Workday", "US", "LATAM"],
  ["Marlow & Finch", "designs checkouts that people finish", "Greenhouse", "EU"],
  ["Cobalt Harbor", "tracks every container between Rotterdam and Singapore", "Workable", "EU", "ASIA"],
  ["Thistle & Rye", "brings the bread of 600 bakeries to the door before breakfast", "Lever", "EU"],
  [
    "Brightwater Energy",
    "forecasts what a wind farm will deliver tomorrow at four",
    "Greenhouse",
    "EU",
    "US",
  ],
  ["Pocket Ledger", "does the books of two hundred thousand self-employed people", "Ashby", "US"],
  ["Redwood Claims", "settles insurance claims in hours instead of weeks", "Workday", "US"],
  [
    "Larkspur Learning",
    "teaches eleven million children to read, each at their own pace",
    "Greenhouse",
    "US",
    "ASIA",
  ],
  ["Velvet Fork", "runs the kitchens, tables and tills of 5,000 restaurants", "Rippling", "US", "LATAM"],
  ["Ember Mobility", "keeps 30,000 shared scooters charged and off the pavement", "Lever", "EU"],
  ["Foxglove Bio", "predicts how proteins fold, and which of them heal", "Greenhouse", "US", "EU"],
  ["Tern Aero", "flies medicine to islands that have no airport", "Ashby", "EU", "ASIA"],
  ["Willowbank Insurance", "insures farms by satellite", "iCIMS", "US"],
  ["Cedar Loop", "resells furniture that was made to last", "Workable", "EU"],
  ["Sundial Labs", "schedules operating theatres so that nobody waits in a corridor", "Greenhouse", "US"],
  ["Harvest Table", "brings 900 farms and their customers together every Thursday", "Rippling", "US"],
  ["Kindred Care", "helps families look after their parents from another city", "Lever", "US", "EU"],
  ["Paper Lantern Games", "makes quiet games for loud trains", "Ashby", "ASIA", "US"],
  ["Tejo Mobility", "sells one ticket for every bus, tram and ferry of a city", "Workable", "EU", "LATAM"],
  ["Andes Data", "builds warehouses of data for retailers from Bogotá to Santiago", "Greenhouse", "LATAM"],
  ["Kumo Commerce", "runs the shops of 40,000 brands in Japan and Korea", "Workday", "ASIA"],
  ["Baobab Telecom", "brings the internet to villages by balloon and by boat", "Others", "EU", "ASIA"],
  [
    "Silver Birch Legal",
    "reads contracts so that lawyers can read the interesting ones",
    "Lever",
    "US",
    "EU",
  ],
  ["Pelican Storage", "keeps copies of things that must never be lost", "Greenhouse", "US"],
  ["Rosewood Analytics", "tells hotels what a room is worth tonight", "Workable", "LATAM", "US"],
  ["Blue Heron Water", "finds leaks in city pipes by listening", "Ashby", "EU"],
  ["Ironbark Systems", "keeps mines safe with sensors that outlive their batteries", "Workday", "ASIA", "US"],
  ["Maple Street Credit", "lends to people whom formulas overlook", "Greenhouse", "US"],
];

/**
 * Keeps only the letters a to z of the lowered name, so spaces, signs, digits and accented letters
 * vanish: "Marlow & Finch" becomes "marlowfinch". Two names that differ only in those would share
 * a slug, and with it a domain, and a name without such letters would give an empty one.
 */
const slugOf = (name: string) => name.toLowerCase().replace(/[^a-z]+/g, "");

/**
 * The ending .example is reserved by standard, so the domain cannot belong to a real company with
 * a similar name.
 */
export function domainOf(name: string): string {
  return `${slugOf(name)}.example`;
}

/** Where each service shows a posting. */
export function postingUrl(name: string, platform: AtsPlatform, title: string, number: number): string {
  // Two postings with the same company and title differ only in their number, so the caller has to
  // pass a new one for each.
  const slug = slugOf(name);
  // Each run of other characters becomes one hyphen, so "Engineer, Data & Search" gives
  // "engineer-data-search". Digits stay here, unlike in the slug. Only two of the addresses below
  // use these words; the others know a posting by its number alone.
  const words = title.toLowerCase().replace(/[^a-z0-9]+/g, "-");
  // All the addresses are built and one is picked. The Record type asks for an entry per platform,
  // so a platform added to AtsPlatform fails the type check here until it has its own form.
  const urls: Record<AtsPlatform, string> = {
    Greenhouse: `https://boards.greenhouse.io/${slug}/jobs/${number}`,
    Lever: `https://jobs.lever.co/${slug}/${number}`,
    Ashby: `https://jobs.ashbyhq.com/${slug}/${number}`,
    Workday: `https://${slug}.wd5.myworkdayjobs.com/careers/job/${words}_R-${number}`,
    Rippling: `https://ats.rippling.com/${slug}/jobs/${number}`,
    Workable: `https://apply.workable.com/${slug}/j/${number}`,
    iCIMS: `https://careers-${slug}.icims.com/jobs/${number}/job`,
    Others: `https://careers.${slug}.example/${words}-${number}`,
  };
  return urls[platform];
}
