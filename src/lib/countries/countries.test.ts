import { expect, test } from "vitest";
import { buildCountryOptions, buildRegionOptions, countryByCode, getRegionFieldLabel } from "./countries";

test("countries and their regions are found by code", () => {
  expect(countryByCode("de")).toEqual({
    code: "DE",
    abbreviation: "DEU",
    label: "Germany",
    flagSrc: "./flags/de.svg",
  });
  expect([countryByCode(" us"), countryByCode(""), countryByCode("XX")]).toEqual([null, null, null]);
  const options = buildCountryOptions();
  expect([options.length, options[0].label, options.at(-1)?.label]).toEqual([49, "United States", "Qatar"]);
  expect(buildRegionOptions(" ca ")).toHaveLength(13);
  expect(buildRegionOptions("NZ")).toEqual([]);
  expect(["gb", "IN", "constructor"].map(getRegionFieldLabel)).toEqual([
    "Country / region",
    "State / province",
    "State / province",
  ]);
});
