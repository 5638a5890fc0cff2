import { expect, it } from "vitest";
import { startOddServer } from "../testWindow";
import { registerAccount } from "./account";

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
