import { beforeAll, expect, test } from "vitest";
import { until } from "./application";
import { openConversation } from "./chat";
import { shareApplication } from "./shareApplication";
import { enterSample, fill, openView, press, see } from "./user";

// What is done in the chat by dragging, dropping, pasting and scrolling.
const application = shareApplication({ sample: true });
const page = () => application.current.page;

beforeAll(async () => {
  await enterSample(application.current);
  await openView(page(), "Chat");
  await see(page(), "Good call.");
});

async function middleOf(selector: string): Promise<[x: number, y: number]> {
  const element = await page().locator(selector).waitHandle();
  const { x, y } = await element.clickablePoint();
  return [x, y];
}

async function drag(from: [number, number], to: [number, number]): Promise<void> {
  const { mouse } = page();
  await mouse.move(...from);
  await mouse.down();
  await mouse.move(...to, { steps: 6 });
  // A drop is taken only where the drag has been seen before.
  await mouse.move(to[0] + 1, to[1]);
  await mouse.up();
}

test("a conversation that is dragged to the starred ones goes before the row it is dropped on, else to the front", async () => {
  const row = (section: string, name: string) => `section[aria-label="${section}"] ::-p-text(${name})`;
  const starred = () =>
    page().$$eval('[aria-label="Starred"] li', (rows) => rows.map(({ textContent }) => textContent).join());
  const steps: [from: string, onto: string, order: RegExp][] = [
    [row("Channels", "general"), row("Starred", "Drag channels"), /^general$/],
    [row("Direct messages", "Theo Almeida"), row("Starred", "Starred"), /Theo.*general/],
    [row("Channels", "offers"), row("Starred", "general"), /Theo.*offers.*general/],
    [row("Starred", "general"), row("Starred", "Theo Almeida"), /general.*Theo.*offers/],
  ];
  for (const [from, onto, order] of steps) {
    await drag(await middleOf(from), await middleOf(onto));
    await until(`the order ${order}`, async () => order.test(await starred()));
  }
});

test("the composer is as tall as it was dragged, within its limits, in other channels too", async () => {
  const hasHeight = (height: number) =>
    page().waitForFunction(
      (wanted) => document.querySelector("textarea")?.offsetHeight === wanted,
      {},
      height,
    );
  const dragHandle = async (up: number) => {
    const [x, y] = await middleOf('[aria-label="Resize message composer"]');
    await drag([x, y], [x, y - up]);
  };
  await dragHandle(-100);
  await hasHeight(96);
  await dragHandle(400);
  await hasHeight(320);
  await openConversation(page(), "offers");
  await hasHeight(320);
});

test("pasted and dropped files wait in the composer, as many as a message takes", async () => {
  const bring = (how: "paste" | "drop", names: string[]) =>
    page().$eval(
      "textarea",
      (area, how, names) => {
        const data = new DataTransfer();
        for (const name of names) data.items.add(new File([name], name, { type: "text/plain" }));
        const event = { bubbles: true, cancelable: true, clipboardData: data, dataTransfer: data };
        area.dispatchEvent(how === "paste" ? new ClipboardEvent(how, event) : new DragEvent(how, event));
      },
      how,
      names,
    );
  await bring("paste", ["blob", "blob"]);
  await page().waitForSelector('[aria-label^="Remove pasted-"][aria-label$="-2.txt"]');
  await bring("drop", ["a.txt", "b.txt", "c.txt"]);
  await page().waitForSelector('[aria-label="Remove b.txt"]');
  expect(await page().$('[aria-label="Remove c.txt"]')).toBeNull();
  await press(page(), "Send message");
  await page().waitForSelector("article ::-p-text(b.txt)");
  await page().waitForSelector('[aria-label="Remove b.txt"]', { hidden: true });
});

test("a divider's calendar offers the days with messages, and brings the chosen one to the top", async () => {
  await openConversation(page(), "general");
  await fill(
    page(),
    "Message #general",
    Array.from({ length: 40 }, (_, index) => `Line ${index}`).join("\n"),
  );
  await page().keyboard.press("Enter");
  await page().waitForSelector("article ::-p-text(Line 39)");
  const days = await page().$$eval("[data-day]", (dividers) =>
    dividers.map((it) => it.getAttribute("data-day")),
  );
  const divider = `[aria-label="Messages"] [data-day="${days[1]}"]`;

  await page().locator(`[aria-label="Messages"] [data-day="${days[0]}"] button`).click();
  await page().waitForSelector('[aria-label="Jump to a day"] button:disabled');
  const day = `[aria-label="Jump to a day"] [data-day="${days[1]}"] button`;
  // The next day may lie on the calendar's next page.
  if (!(await page().$(day))) await press(page(), "Go to the Next Month");
  await page().locator(day).click();
  await until("the day at the top", () =>
    page().$eval(divider, (shown) => {
      const listTop = shown.closest('[role="log"]')?.getBoundingClientRect().top ?? 0;
      return Math.abs(shown.getBoundingClientRect().top - listTop) < 2;
    }),
  );
});
