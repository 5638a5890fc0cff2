import { expect, it } from "vitest";
import { startOddServer } from "../testWindow";
import { registerAccount } from "./account";
import { fetchProfilePresets } from "./presets";

const ids = (count: number) => Array.from({ length: count }, (_, index) => `p${index}`);

type Call = (url: string) => Promise<unknown>;

it.each<[expected: string, body: object | null, call: Call]>([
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
