import { expect, it } from "vitest";
import { EMPTY_COLUMN_FILTERS } from "../../jobs/list/filterRules";
import type { ApplicationResult } from "../../records/applications";
import { startOddServer } from "../testWindow";
import { registerAccount } from "./account";
import {
  deleteJob,
  downloadApplicationDocument,
  fetchJobsPage,
  fetchJobsProfileActivity,
  saveApplicationDocumentCopy,
  updateApplicationsApplied,
  updateJob,
} from "./jobs";
import { fetchProfilePresets } from "./presets";

const me = "c 1";
const ids = (count: number) => Array.from({ length: count }, (_, index) => `p${index}`);
const document = { fileName: "a.pdf", mimeType: "application/pdf", data: new Uint8Array([1, 2]) };
const result = (fields: Partial<ApplicationResult>): ApplicationResult => ({ resumeJson: {}, ...fields });

type Call = (url: string) => Promise<unknown>;

it.each<[expected: string, body: object | null, call: Call]>([
  [
    "PATCH /api/jobs/j",
    { clientId: me, patch: { tags: ["a"] }, analyzeJd: false },
    (url) => updateJob(url, me, "j", { tags: ["a"] }, { skipJdAnalysis: true }),
  ],
  ["DELETE /api/jobs/j", { clientId: me }, (url) => deleteJob(url, me, "j")],
  [
    "PATCH /api/jobs/applications/batch-applied",
    { clientId: me, jobIds: ["j"], patch: { applied: null } },
    (url) => updateApplicationsApplied(url, me, ["j"], { applied: null }),
  ],
  [
    "PUT /api/jobs/applications/j/p/document-copy",
    {
      clientId: me,
      fileName: "a.pdf",
      mimeType: "application/pdf",
      base64: "AQI=",
      result: result({ source: "preset" }),
    },
    (url) => saveApplicationDocumentCopy(url, me, "j", "p", document, result({ source: "preset" })),
  ],
  [
    "PUT /api/jobs/applications/j/p/document-copy",
    {
      clientId: me,
      fileName: "a.pdf",
      mimeType: "application/pdf",
      sourcePresetId: "r",
      result: result({ source: "preset", presetResumeId: " r " }),
    },
    (url) =>
      saveApplicationDocumentCopy(
        url,
        me,
        "j",
        "p",
        document,
        result({ source: "preset", presetResumeId: " r " }),
      ),
  ],
  ["GET /api/profiles/presets", null, (url) => fetchProfilePresets(url, [" "])],
  [
    `GET /api/profiles/presets?profileIds=${ids(8).join("%2C")}&metadataOnly=1`,
    null,
    (url) => fetchProfilePresets(url, [...ids(8), " p0 ", ""], { metadataOnly: true }),
  ],
  ["POST /api/profiles/presets/list", { profileIds: ids(9) }, (url) => fetchProfilePresets(url, ids(9))],
  [
    "POST /api/profiles/presets/list",
    { profileIds: ["p0"], metadataOnly: true, knownPresets: [] },
    (url) => fetchProfilePresets(url, ["p0"], { metadataOnly: true, knownPresets: [] }),
  ],
])("%s", async (expected, body, call) => {
  const { url, requests } = await startOddServer();
  await call(url);
  expect(requests).toMatchObject([{ address: expected }]);
  expect(requests[0].body ? JSON.parse(requests[0].body) : null).toEqual(body);
});

it("asks for a page of jobs by every filter, and by day where the server cannot sort otherwise", async () => {
  const { url, requests } = await startOddServer((response, { address }) => {
    if (address.includes("sortKey=salary")) response.statusCode = 400;
    response.end('{"error":"This sortKey is not supported.","total":3}');
  });
  const page = await fetchJobsPage({
    serverUrl: url,
    clientId: me,
    page: 1,
    pageSize: 10,
    searchQuery: "",
    sort: { key: "salary", dir: "asc" },
    columnFilters: { ...EMPTY_COLUMN_FILTERS, createdAt: "2026/06/01", tags: "a,b" },
    timeZone: "America/New_York",
  });
  expect(page.total).toBe(3);
  const [first, second] = requests.map(({ address }) => new URL(address.split(" ")[1], url).searchParams);
  expect(Object.fromEntries(second)).toEqual({
    ...{ clientId: me, page: "1", pageSize: "10", search: "", sortKey: "createdAt", sortDir: "asc" },
    ...{ createdAtFrom: "1780286400000", createdAtTo: "1780372800000", tags: "a,b" },
    ...{ url: "", owner: "", platform: "", posting: "", company: "", techStack: "", techStackAny: "" },
    ...{ location: "", exportFormat: "", applied: "", engineeringSegment: "", jobRequirement: "" },
    ...{ salaryTier: "", atsTier: "" },
  });
  expect([...first.keys()]).toEqual([...second.keys()]);
  expect(await fetchJobsProfileActivity(url, me, [])).toEqual({});
  expect(requests).toHaveLength(2);
});

it("keeps the name and the type of a downloaded document", async () => {
  const { url } = await startOddServer((response, { address }) => {
    if (address.includes("/named/"))
      response.setHeader("Content-Disposition", 'inline; FILENAME="Ann Lee.pdf"; x=1');
    response.end("%PDF");
  });
  expect(await downloadApplicationDocument(url, me, "named", "p")).toMatchObject({
    fileName: "Ann Lee.pdf",
    mimeType: "application/octet-stream",
  });
  expect((await downloadApplicationDocument(url, me, "j", "p")).fileName).toBeUndefined();
});

it("signs up with the country as nationality, and without an empty region", async () => {
  const { url, requests } = await startOddServer((response) => response.end('{"ok":true,"token":""}'));
  const form = {
    ...{ email: "a@b.c", password: "p", fullName: "Ann", avatar: { mimeType: "image/png", dataBase64: "" } },
    ...{ calendarTimezone: "UTC", locationCountryCode: " FR ", locationRegionCode: "", locationCity: "Lyon" },
    ...{ captchaId: "", captchaAnswer: "" },
  };
  await expect(registerAccount(url, form)).rejects.toThrow("Authentication failed.");
  const sent = JSON.parse(requests[0].body);
  expect([sent.nationalityCode, "locationRegionCode" in sent]).toEqual(["FR", false]);
});
