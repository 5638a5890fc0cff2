import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, test } from "vitest";
import { joinGroup, PASSWORD, signUp, type TestWindow } from "../server/testing";
import { shareApplication } from "./shareApplication";
import { fill, press, see } from "./user";

process.env.KESTROVA_SERVER_CAPTCHA = "off";
const application = shareApplication();
const page = () => application.current.page;

/** A company's careers site, with one posting. */
const site = createServer((_request, response) => {
  const posting = {
    "@type": "JobPosting",
    title: "Staff Platform Engineer",
    description: `<p>Kubernetes, Go and Terraform for harbours.</p>${"<p>You run what you build.</p>".repeat(20)}`,
  };
  response.setHeader("Content-Type", "text/html");
  response.end(`<script type="application/ld+json">${JSON.stringify(posting)}</script>`);
});
afterAll(() => void site.close());

let maya: TestWindow;
let theo: TestWindow;

/** Maya sits before the window, in her own group; Theo, whom she let in, works elsewhere. */
beforeAll(async () => {
  const { serverAddress } = application.current;
  await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve));
  maya = await signUp(serverAddress, "Maya Ruiz");
  theo = await signUp(serverAddress, "Theo Almeida");
  await joinGroup(maya, theo);
  await maya.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Backend" } });
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await press(page(), "Jump into workspace");
  await page().locator('nav[aria-label="Main navigation"] ::-p-text(Kestrova)').click();
  await see(page(), "0 results");
});

/** The postings in the table, from top to bottom. */
const _postings = () =>
  page().$$eval("tbody tr[data-row-id]", (rows) => rows.map((row) => row.textContent ?? ""));

test("postings come in by their address and by paste", async () => {
  await press(page(), "Add job row");
  await fill(
    page(),
    "Job URL (same row; edit to try another link)",
    `127.0.0.1:${(site.address() as AddressInfo).port}/1`,
  );
  await press(page(), "Fetch from URL");
  await page().waitForSelector('input[value="Staff Platform Engineer"]');
  await press(page(), "Save row");
  await see(page(), "1-1 of 1");
  await see(page(), "Terraform");
});
