/*
 * Starts a real test server filled with the sample, signs in as the owner and checks through the
 * API that the data hangs together. openSample takes the clock as a parameter, so the interview
 * test can replay the filling at awkward instants.
 */
import { expect, test } from "vitest";
import { call, type Json, openWindow, startTestServer } from "../testing";
import { fillWithSample } from "./sample";

async function openSample(now = Date.now) {
  let welcome = "";
  const { url } = await startTestServer({
    now,
    async fill(server) {
      welcome = await fillWithSample(server);
    },
  });
  // Reads the credentials out of the welcome sentence, so a new wording in fillWithSample has to
  // keep this pattern matching.
  const [, email, password] = /as (\S+) with the password (\S+)$/.exec(welcome) ?? [];
  return openWindow(url, (await call(url, "POST /api/auth/login", { email, password })).body);
}

test("the sample opens in the middle of a team's work", async () => {
  const owner = await openSample();
  const { selectedProfileId: profileId } = (await owner.ask("GET /api/app-state/settings")).state;
  const count = async (filter: string) =>
    (await owner.ask(`GET /api/jobs?profileId=${profileId}&${filter}`)).total;
  const filters =
    "applied=applied applied=not-applied atsTier=staged atsTier=8 tags=Remote location=ASIA".split(" ");
  // Each filter must leave at least six postings, so that none of these views looks empty.
  for (const filter of filters) expect(await count(filter), filter).toBeGreaterThan(5);

  const { jobs, applications } = await owner.ask(`GET /api/jobs?profileId=${profileId}&pageSize=200`);
  const kinds = new Set(applications.map(({ contentKind }: Json) => contentKind));
  expect(kinds).toEqual(new Set(["resume_json", "preset_json", "preset_pdf_copy"]));
  const logo = await owner.call(`GET /api/companies/logo/${jobs[0].companyDomain}`);
  expect(logo.headers.get("Content-Type")).toBe("image/png");
});

// The instants are in UTC, but the owner's calendar is in Stockholm: 22:01 on Saturday is 00:01 on
// Sunday there, and 00:40 on 28 March is twenty minutes before the clocks go forward.
test.each([
  ["as the week begins", "2026-06-13T22:01:00Z"],
  ["just before Monday's first interview", "2026-06-15T07:22:00Z"],
  ["in the night of a clock change", "2027-03-28T00:40:00Z"],
  ["in the last minute of a year that ends on a Saturday", "2033-12-31T22:59:00Z"],
])("its interviews tell a story that can be, %s", async (_when, instant) => {
  const now = Date.parse(instant);
  const owner = await openSample(() => now);
  const { interviews } = (await owner.ask("GET /api/workspace/interviews")).state;
  const startOf = ({ scheduleIso }: Json) => Date.parse(scheduleIso);
  // If no interview lay ahead, the minimum would be Infinity and the upper bound below would fail.
  const minutesToNext =
    (Math.min(...interviews.map(startOf).filter((start: number) => start > now)) - now) / 60_000;
  expect(minutesToNext).toBeGreaterThan(30);
  expect(minutesToNext).toBeLessThan(60);

  // Interviews without a rowId belong to no posting, so they have no application to compare with.
  const rounds = interviews.filter(({ rowId }: Json) => rowId);
  expect(rounds.some(({ roundNumber }: Json) => roundNumber > 3)).toBe(true);
  const { applications } = await owner.ask("POST /api/jobs/by-ids", {
    jobIds: rounds.map(({ rowId }: Json) => rowId),
  });
  for (const round of rounds) {
    const parent = rounds.find(({ id }: Json) => id === round.parentInterviewId);
    const { appliedAt } = applications.find(
      ({ jobId, profileId }: Json) => jobId === round.rowId && profileId === round.profileId,
    );
    // A follow-up is arranged after its parent round began, a first round after the application
    // was sent.
    expect(round.createdAt).toBeGreaterThan(parent ? startOf(parent) : appliedAt);
    expect(round.createdAt).toBeLessThan(Math.min(now, startOf(round)));
  }
});
