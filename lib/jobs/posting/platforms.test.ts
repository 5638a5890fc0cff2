import { expect, test } from "vitest";
import { resolveJobPlatform } from "./platforms";

test.each([
  [{ jobPlatform: " greenhouse " }, "Greenhouse"],
  [{ jobPlatform: "Others", url: "https://jobs.lever.co/acme" }, "Others"],
  [{ jobPlatform: "Acme's own", url: "" }, "Others"],
  [{ url: "jobs.ashbyhq.com/acme/1" }, "Ashby"],
  [{ url: "https://acme.lever.co" }, "Lever"],
  [{ url: "https://www.greenhouse.io/acme/jobs/1" }, "Greenhouse"],
  [{ url: "https://acme.wd5.myworkdayjobs.com/en-US/x" }, "Workday"],
  [{ url: "https://www.rippling.com/careers/1" }, "Rippling"],
  [{ url: "https://apply.workable.com/acme" }, "Workable"],
  [{ url: "https://careers-acme.icims.com/jobs/1" }, "iCIMS"],
  [{ url: "https://acme.test/?via=jobs.lever.co" }, "Others"],
  [{}, "Others"],
])("%j is on %s", (row, platform) => expect(resolveJobPlatform(row)).toBe(platform));
