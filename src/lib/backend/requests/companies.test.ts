import { expect, it } from "vitest";
import { openTestWindow, signInAt, startOddServer } from "../testWindow";
import { fetchCompanyLogo, searchCompanies } from "./companies";

it("asks for suggestions from the second letter on, and for logos, in the name of who is signed in", async () => {
  openTestWindow();
  let answer = '{"results":[{"name":"Tide & Co","domain":"tide.test"}]}';
  const { url, requests } = await startOddServer((response) => response.end(answer));
  signInAt(url);

  expect(await searchCompanies(url, " t ")).toEqual({ enabled: true, results: [] });
  expect(await searchCompanies(url, " tide & ")).toEqual({
    enabled: true,
    results: [{ name: "Tide & Co", domain: "tide.test" }],
  });
  answer = '{"enabled":false}';
  expect(await searchCompanies(url, "tide")).toEqual({ enabled: false, results: [] });
  expect((await fetchCompanyLogo(url, "tide.test")).type).toBe("image/png");

  expect(requests.map(({ address, headers }) => [address, headers.authorization])).toEqual([
    ["GET /api/companies/search?q=tide+%26&strategy=typeahead", "Bearer token-1"],
    ["GET /api/companies/search?q=tide&strategy=typeahead", "Bearer token-1"],
    ["GET /api/companies/logo/tide.test", "Bearer token-1"],
  ]);
});
