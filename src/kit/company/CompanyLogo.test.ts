/*
 * Runs the logo loader against a local server that fails, then lacks the logo, then has it.
 */
import { expect, it } from "vitest";
import { openTestWindow, signInAt, startOddServer } from "#client/backend/testWindow";
import { loadBackendCompanyLogo } from "./CompanyLogo";

it("asks once for a logo that the server does not have, and again after a failure", async () => {
  openTestWindow();
  let status = 500;
  const { url, requests } = await startOddServer((response) => {
    response.statusCode = status;
    response.end();
  });
  signInAt(url);
  // The 404 is remembered, so the third pass returns null without a request.
  for (status of [500, 404, 200]) expect(await loadBackendCompanyLogo(url, "tide.test")).toBeNull();
  expect(requests).toHaveLength(2);
  expect(await loadBackendCompanyLogo(url, "harbour.test")).toMatch(/^blob:/);
});
