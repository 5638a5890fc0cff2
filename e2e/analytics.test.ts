import { expect, test } from "vitest";
import { PASSWORD, signUp } from "../server/testing";
import { boardAtRest, clickOn, gripOf, middleOf, widget } from "./analytics";
import { until } from "./application";
import { drag } from "./calendar";
import { shareApplication } from "./shareApplication";
import { enterSample, fill, openView, press, see, slideEnds } from "./user";

const application = shareApplication({ sample: true });
const page = () => application.current.page;

async function openBoard(): Promise<void> {
  await openView(page(), "Analytics");
  await boardAtRest(page());
}

const seeRowCount = (count: string) =>
  page().waitForSelector(`[aria-label="Row details"] footer ::-p-text( of ${count})`);

const placeOf = (title: string) =>
  page().$eval(widget(title), (element) => element.parentElement!.style.transform);

test("a marker opens its rows, unless the map was dragged by it", async () => {
  await enterSample(application.current);
  await openBoard();
  // The dates are those of the figures.
  await press(page(), "1D");
  await page().waitForFunction(() => {
    const [from, to] = document.querySelectorAll('button:is([aria-label^="From "], [aria-label^="To "])');
    return from.textContent === to.textContent;
  });
  // The one period that no midnight changes.
  await press(page(), "All");
  await boardAtRest(page());
  const marker = `${widget("Jobs by location")} [data-location="EU"]`;
  const from = await middleOf(page(), marker);
  await drag(page(), from, { x: from.x + 30, y: from.y + 10 });
  expect((await middleOf(page(), marker)).x).toBeGreaterThan(from.x + 20);
  expect(await page().$('[aria-label="Row details"]')).toBeNull();

  const legend = await page().$eval(widget("Jobs by location"), ({ textContent }) => textContent);
  const [, count] = /Europe: (\d+)/.exec(legend)!;
  await clickOn(page(), marker);
  await see(page(), `${count} rows · Count · EU`);
  await seeRowCount(count);
  await press(page(), "Back to dashboard");
});

test("a bar opens its rows, and a row its job", async () => {
  await clickOn(page(), `${widget("Applications by tech stack")} .recharts-bar-rectangle path`);
  const chosen = page().locator('[aria-label="Chart X-axis segments"] [aria-current="true"]');
  await seeRowCount(await chosen.map(({ lastElementChild }) => lastElementChild!.textContent).wait());
  const link = page().locator('[aria-label="Row details"] tbody button');
  const title = await link.map(({ textContent }) => textContent).wait();
  await link.click();
  await page().waitForSelector(`[role="dialog"] input[value="${title}"]`);
  await slideEnds(page());
  await page().keyboard.press("Escape");
});

test("the rows stay as one looks at them through a refresh, and come by themselves when the server is back", async () => {
  await openBoard();
  const requests: string[] = [];
  page().on("request", (request) => {
    if (request.method() === "GET") requests.push(request.url());
  });
  const detailRequests = () => requests.filter((url) => url.includes("/api/analytics/details")).length;
  await clickOn(page(), `${widget("Applications by tech stack")} button`);
  const filter = '[aria-label="Row details"] thead input';
  await page().locator(filter).fill("a");
  const shown = () => page().$eval('[aria-label="Row details"] footer', ({ textContent }) => textContent);
  const before = await shown();

  requests.length = 0;
  await press(page(), "Refresh");
  await until("the rows anew", () => detailRequests() > 0);
  await boardAtRest(page());
  expect(await page().$eval(filter, (input) => (input as HTMLInputElement).value)).toBe("a");
  expect(await shown()).toBe(before);

  requests.length = 0;
  await press(page(), "3M");
  await until("the rows of another period", () => detailRequests() > 0);
  await boardAtRest(page());
  const urls = requests.filter((url) => url.includes("/api/analytics/details"));
  expect(new Set(urls).size, "none was asked for twice").toBe(urls.length);

  await application.current.stopServer();
  await press(page(), "1M");
  await see(page(), "Connection lost");
  await application.current.startServer();
  await page().waitForSelector('[aria-label="Row details"] tbody tr');
  await press(page(), "Back to dashboard");
});

test("a widget is moved without a chart being drawn again, another is hidden, and both stay so", async () => {
  await openBoard();
  await press(page(), "Widgets");
  await press(page(), "Show ATS score distribution");
  await press(page(), "Close widgets panel");
  await press(page(), "Customize layout");
  await boardAtRest(page());
  const first = await placeOf("Jobs submitted");
  const changes = await page().evaluateHandle(() => {
    const seen: MutationRecord[] = [];
    const observer = new MutationObserver((records) => seen.push(...records));
    const all = { subtree: true, childList: true, attributes: true };
    for (const chart of document.querySelectorAll("svg.recharts-surface")) observer.observe(chart, all);
    return seen;
  });
  await drag(
    page(),
    await middleOf(page(), gripOf("Jobs submitted")),
    await middleOf(page(), gripOf("Apply conversion")),
  );
  await boardAtRest(page());
  expect(await changes.evaluate((seen) => seen.length)).toBe(0);
  await press(page(), "Done editing");
  const moved = await placeOf("Jobs submitted");
  expect(moved).not.toBe(first);

  await application.current.restart();
  await enterSample(application.current);
  await openBoard();
  expect(await placeOf("Jobs submitted")).toBe(moved);
  expect(await page().$(widget("ATS score distribution"))).toBeNull();
});

test("an empty workspace shows zeros, and says where there is nothing to draw", async () => {
  await signUp(application.current.serverAddress, "Ida Brandt");
  await press(page(), "Open profile for Mara Lindqvist");
  await press(page(), "Sign out");
  await see(page(), "Welcome back");
  await fill(page(), "Email", "ida.brandt@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Ida Brandt's workspace)").click();
  await press(page(), "Jump into workspace");
  await openBoard();
  const textOf = (title: string) => page().$eval(widget(title), ({ textContent }) => textContent);
  expect(await textOf("Jobs submitted")).toMatch(/\.0$/);
  expect(await textOf("Apply conversion")).toMatch(/-$/);
  expect(await textOf("Jobs by location")).toContain("No location-tagged jobs in this period");
  expect(await textOf("Applications by tech stack")).toContain("No data for this period");
});
