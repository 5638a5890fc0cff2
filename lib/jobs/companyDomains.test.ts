import { expect, test } from "vitest";
import {
  companyInitial,
  guessCompanyDomain,
  guessLogoDomain,
  logoServiceUrls,
  resolveCompanyDomain,
  resolveRowCompanyDomain,
  usableCompanyDomain,
} from "./companyDomains";

test.each([
  [" WWW.Acme.io ", "www.acme.io"],
  ["boards.greenhouse.io", null],
  ["www.jobs.lever.co", null],
  ["12345.com", null],
  ["unknown.com", null],
  ["example.org", null],
  ["acme", null],
  ["-acme.com", null],
  [`${"a".repeat(250)}.com`, null],
  [undefined, null],
])("domain %j is usable as %j", (text, domain) => expect(usableCompanyDomain(text)).toBe(domain));

test.each([
  ["Acme, Inc.", "acme.com"],
  ["Northwind Global Services", "northwind.com"],
  ["Global", "global.com"],
  ["The Home Depot", "the.com"],
  ["Johnson & Johnson", "johnson.com"],
  ["Wolters-Kluwer N.V.", "wolterskluwer.com"],
  ["Müller & Söhne", "muller.com"],
  ["Ørsted A/S", "orsted.com"],
  ["HTTPS://www.Acme.co.uk/jobs?id=1", "acme.co.uk"],
  ["Company Ltd.", null],
  ["  ", null],
])("company %j probably lives at %j", (name, domain) => expect(guessCompanyDomain(name)).toBe(domain));

test("a guess may be a job board for a profile's logo, but not for a job's", () => {
  const hints = { company: "lever.co", domain: "jobs.lever.co" };
  expect(guessLogoDomain(hints)).toBe("lever.co");
  expect(resolveCompanyDomain(hints)).toBeNull();
  expect(resolveCompanyDomain({ company: "Acme GmbH", domain: "jobs.lever.co" })).toBe("acme.com");
});

test("a row's own domain wins over the stored one, and that over the one found since", () => {
  const find = (companyDomain?: string, stored?: string) =>
    resolveRowCompanyDomain(
      { rowId: "a", companyDomain },
      { a: "found.com" },
      { a: { companyDomain: stored } },
    );
  expect([find("own.com", "stored.com"), find("lever.co", "stored.com"), find()]).toEqual([
    "own.com",
    "stored.com",
    "found.com",
  ]);
});

test("the logo service is asked for a valid domain, when it is set up", () => {
  const service = { baseUrl: "https://logos.test", token: "pk" };
  expect(logoServiceUrls({ company: "Acme", size: "xs" }, service)).toEqual([
    "https://logos.test/acme.com?token=pk&size=32&format=png&fallback=404",
  ]);
  expect(logoServiceUrls({ domain: "localhost" }, service)).toEqual([]);
  expect(logoServiceUrls({ company: "Acme" }, { ...service, token: "" })).toEqual([]);
});

test("a company's initial skips its article", () => {
  expect(["The  Acme", "Theory", "«7 Seas»", "…"].map(companyInitial)).toEqual(["A", "T", "7", "?"]);
});
