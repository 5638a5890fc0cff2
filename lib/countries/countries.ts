import { ownEntry, trimmedText } from "../values";
import { type Country, countryCatalog } from "./catalog";
import { COUNTRY_REGIONS } from "./regions";

/** Preselected when somebody signs up. */
export const DEFAULT_COUNTRY_CODE = "US";

export interface CountryRegion {
  code: string;
  label: string;
  countryCode: string;
}

export interface CountryOption {
  value: string;
  label: string;
  abbreviation?: string;
  iconSrc?: string;
  otherNames?: readonly string[];
}

const countriesByCode = new Map(
  countryCatalog.filter(({ code }) => code).map((country) => [country.code, country]),
);

const regionFieldLabels: Readonly<Record<string, string>> = {
  US: "State",
  CA: "Province",
  AU: "State / territory",
  GB: "Country / region",
  DE: "State",
  BR: "State",
  MX: "State",
};

export function countryByCode(code: string | null | undefined): Country | null {
  return countriesByCode.get((code ?? "").toUpperCase()) ?? null;
}

export function buildCountryOptions(): CountryOption[] {
  return [...countriesByCode.values()].map(({ code, label, abbreviation, flagSrc, otherNames }) => ({
    value: code,
    label,
    abbreviation,
    iconSrc: flagSrc,
    otherNames,
  }));
}

function regionKey(countryCode: string | null | undefined): string {
  return trimmedText(countryCode).toUpperCase();
}

export function getCountryRegions(countryCode: string | null | undefined): CountryRegion[] {
  const key = regionKey(countryCode);
  const regions = Object.entries(ownEntry(COUNTRY_REGIONS, key) ?? {});
  return regions.map(([code, label]) => ({ code, label, countryCode: key }));
}

export function buildRegionOptions(countryCode: string | null | undefined): CountryOption[] {
  return getCountryRegions(countryCode).map(({ code, label }) => ({ value: code, label }));
}

export function countryHasRegions(countryCode: string | null | undefined): boolean {
  return ownEntry(COUNTRY_REGIONS, regionKey(countryCode)) !== undefined;
}

export function getRegionFieldLabel(countryCode: string | null | undefined): string {
  return ownEntry(regionFieldLabels, regionKey(countryCode)) ?? "State / province";
}
