import { afterAll, beforeAll, expect, test } from "vitest";
import { TEST_ANSWER } from "../server/ai/resume/heldModel";
import { startTestModel } from "../server/ai/testModel";
import type { TestWindow } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { addJob, inRow, openJobs, readDownload, seeCredits, signInAna } from "./tailoring";
import { press, see } from "./user";

const { mock, serverArgs, serverVariables } = await startTestModel();
afterAll(() => mock.stop());
const application = shareApplication({ serverArgs: ["--captcha", "off", ...serverArgs], serverVariables });
const page = () => application.current.page;

/** The model takes until this settles. */
let thinking = Promise.resolve();
mock.onMessage(/./, async () => {
  await thinking;
  return { content: JSON.stringify(TEST_ANSWER) };
});

function holdAnswers(): () => void {
  let letGo = () => {};
  thinking = new Promise((resolve) => {
    letGo = resolve;
  });
  return letGo;
}

let ana: TestWindow;
beforeAll(async () => {
  ana = await signInAna(application.current);
});

async function tailor(jobTitle: string): Promise<void> {
  await addJob(ana, jobTitle);
  await inRow(page(), jobTitle, "Tailor resume").click();
}

test("a wrong key is told in one message, costs nothing and blocks nothing", async () => {
  mock.nextRequestError(401);
  await tailor("Refused Job");
  await see(page(), "The AI service refused the server's key.");
  await inRow(page(), "Refused Job", "Staged").wait();
  await seeCredits(page(), 40);
  expect(mock.getRequests()).toHaveLength(1);
  await press(page(), "Auto on new jobs settings");
  await press(page(), "Close auto-fill settings");
});

test.each([
  ["a double click", (title: string) => inRow(page(), title, "Tailor resume").click({ count: 2 })],
  [
    "the fill",
    async (title: string) => {
      await inRow(page(), title, "Select row").click();
      await press(page(), "Fill empty chips");
    },
  ],
])("a chip beyond the table's edge comes into sight when %s starts it", async (way, start) => {
  const title = `Started by ${way}`;
  const letGo = holdAnswers();
  await addJob(ana, title);
  await see(page(), title);
  await page().$eval(".job-table-area", (area) => area.scrollTo({ left: 0 }));
  await start(title);
  await page()
    .locator('[aria-label="Cancel generation"]')
    .filter((button) => {
      const { left, top, width, height } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    })
    .wait();
  await application.current.desktop.clickTrayMenu("Stop batch");
  await inRow(page(), title, "Staged").wait();
  await seeCredits(page(), 40);
  letGo();
});

test("the tray shows the work and can stop it", async () => {
  const { desktop } = application.current;
  const images = new Set<string | undefined>();
  const letGo = holdAnswers();
  await tailor("Stopped Job");
  await see(page(), "Writing resume...");
  await seeCredits(page(), 39);
  await page().waitForSelector('nav ::-p-text(Tailoring resumes), nav [data-tooltip="Tailoring resumes"]');
  await until("the tray's progress", async () => (await desktop.tray())?.title === "10%");
  expect((await desktop.tray())?.toolTip).toBe("Kestrova: Generating...");
  await until("the tray's icon to move", async () => images.add((await desktop.tray())?.image).size > 2);

  await desktop.clickTrayMenu("Stop batch");
  await inRow(page(), "Stopped Job", "Staged").wait();
  await seeCredits(page(), 40);
  await until("the tray at rest", async () => (await desktop.tray())?.toolTip === "Kestrova");
  letGo();
});

test("whoever quits during a generation comes back to it, and gets the resume", async () => {
  const gptPromptPresets = [
    { id: "all", title: "All", text: "Write as usual.", isCatchAll: true },
    { id: "brief", title: "Brief", text: "Write very briefly for <<PASTE JD HERE>>", segments: ["Mobile"] },
  ];
  const letGo = holdAnswers();
  await tailor("Patient Job");
  await see(page(), "Writing resume...");
  await ana.ask("PUT /api/prompts/profiles/ana", {
    state: { gptPromptPresets, gptPromptActivePresetIdByProfileId: { ana: "brief" } },
  });
  await application.current.restart();
  await openJobs(page());
  await inRow(page(), "Patient Job", "Cancel generation").wait();
  letGo();
  await inRow(page(), "Patient Job", "Download generated resume").click();
  expect(await readDownload(application.current, "Ana-Ruiz.pdf")).toMatch(
    /Keeps money moving.*Tidewater Pay.*Settled payments with Kafka/s,
  );
  await seeCredits(page(), 39);
});

test("a single job is tailored by the starred prompt", async () => {
  await tailor("Starred Job");
  await inRow(page(), "Starred Job", "Download generated resume").wait();
  expect(JSON.stringify(mock.getRequests().at(-1)?.body)).toMatch(
    /Terraform.*Write very briefly for.*Starred Job/,
  );
});
