import { expect, test } from "vitest";
import { call, type Json, openWindow, startTestServer } from "../testing";
import { fillWithSample } from "./sample";

test("the sample opens in the middle of a team's work", async () => {
  let welcome = "";
  const { url } = await startTestServer({
    async fill(server) {
      welcome = await fillWithSample(server);
    },
  });
  const [, email, password] = /as (\S+) with the password (\S+)$/.exec(welcome) ?? [];
  const owner = openWindow(url, (await call(url, "POST /api/auth/login", { email, password })).body);

  const { selectedProfileId: profileId } = (await owner.ask("GET /api/app-state/settings")).state;
  const count = async (filter: string) =>
    (await owner.ask(`GET /api/jobs?profileId=${profileId}&${filter}`)).total;
  const filters =
    "applied=applied applied=not-applied atsTier=staged atsTier=8 tags=Remote location=ASIA".split(" ");
  for (const filter of filters) expect(await count(filter), filter).toBeGreaterThan(5);

  const { jobs, applications } = await owner.ask(`GET /api/jobs?profileId=${profileId}&pageSize=200`);
  const kinds = new Set(applications.map(({ contentKind }: Json) => contentKind));
  expect(kinds).toEqual(new Set(["resume_json", "preset_json", "preset_pdf_copy"]));
  const logo = await owner.call(`GET /api/companies/logo/${jobs[0].companyDomain}`);
  expect(logo.headers.get("Content-Type")).toBe("image/png");
  const soon = new Date(Date.now() + 60 * 60 * 1000).toISOString();
  const calendar = `rangeStartIso=${new Date().toISOString()}&rangeEndIso=${soon}`;
  expect((await owner.ask(`GET /api/workspace/interviews?${calendar}`)).state.interviews).not.toEqual([]);
});
