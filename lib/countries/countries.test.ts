import { expect, test } from "vitest";
import { buildCountryOptions, buildRegionOptions, countryByCode, getRegionFieldLabel } from "./countries";

test("countries and their regions are found by code", () => {
  expect(countryByCode("de")).toEqual({
    code: "DE",
    abbreviation: "DEU",
    label: "Germany",
    flagSrc: "./flags/de.svg",
    otherNames: [],
  });
  expect([countryByCode(" us"), countryByCode(""), countryByCode("XX")]).toEqual([null, null, null]);
  const labels = buildCountryOptions().map(({ label }) => label);
  expect([labels[0], ...labels.slice(48, 50), labels.at(-1)]).toEqual([
    "United States",
    "Qatar",
    "Afghanistan",
    "Zimbabwe",
  ]);
  expect(buildRegionOptions(" ca ")).toHaveLength(13);
  expect(buildRegionOptions("NZ")).toEqual([]);
  expect(["gb", "IN", "constructor"].map(getRegionFieldLabel)).toEqual([
    "Country / region",
    "State / province",
    "State / province",
  ]);
});
