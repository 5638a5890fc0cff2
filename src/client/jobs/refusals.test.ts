/*
 * Checks that a missing job is told from a missing route when both share status 404.
 */
import { expect, test } from "vitest";
import { ApiClientError, JobApiError } from "#lib/backend/errors";
import { isJobNotFoundError, isRouteMissingError } from "./refusals";

test("missing things are told apart by the server's words", () => {
  const request = { url: "/api/jobs/1", method: "PATCH" };
  const gone = new JobApiError(404, "Job not found: 1", request);
  expect([isJobNotFoundError(gone), isRouteMissingError(gone)]).toEqual([true, false]);
  // Status and words fit here too, but without a code only a JobApiError is judged by its words.
  expect(
    isJobNotFoundError(new ApiClientError("job not found", { ...request, kind: "http", status: 404 })),
  ).toBe(false);
});
