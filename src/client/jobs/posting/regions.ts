import { JOB_REGION_CODES, type JobRegionCode } from "#lib/records/jobs";
import { asList } from "#lib/values";

interface JobRegion {
  value: JobRegionCode;
  /** Short, for chips and tables. */
  label: string;
  title: string;
  iconSrc: string;
}

export const jobRegions: readonly JobRegion[] = [
  { value: "US", label: "US", title: "United States", iconSrc: "regions/us.svg" },
  { value: "LATAM", label: "LA", title: "Latin America", iconSrc: "regions/latam.svg" },
  { value: "EU", label: "EU", title: "Europe", iconSrc: "regions/eu.svg" },
  { value: "ASIA", label: "AS", title: "Asia", iconSrc: "regions/asia.svg" },
];

/** The location filter of the job table. */
export const jobRegionFilterOptions = [{ value: "", label: "All regions" }, ...jobRegions];

/** The choices of the job editor and the rule builders, which show the codes themselves. */
export const JOB_REGION_OPTIONS = jobRegions.map(({ value, iconSrc }) => ({ value, label: value, iconSrc }));

/** Those entries of a list that are the code of a region, in the list's order. */
export function knownRegionCodes(list: unknown): JobRegionCode[] {
  return asList(list).flatMap((entry) => JOB_REGION_CODES.filter((code) => code === entry));
}

/** A region's full name for its code in any letter case; any other text stays as it is. */
export function regionTitleForCode(code: string): string {
  return jobRegions.find((region) => region.value === code.trim().toUpperCase())?.title ?? code;
}
