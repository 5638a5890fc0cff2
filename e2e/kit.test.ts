import { afterAll, beforeAll, expect, test } from "vitest";
import { openGalleries } from "./galleries";
import { press, see } from "./user";

let galleries: Awaited<ReturnType<typeof openGalleries>>;
beforeAll(async () => {
  galleries = await openGalleries();
  await galleries.show("kit");
});
afterAll(() => galleries.close());

const keys = async (...names: Parameters<typeof galleries.page.keyboard.press>[0][]) => {
  for (const name of names) await galleries.page.keyboard.press(name);
};
const focused = () =>
  galleries.page.evaluate(() => document.activeElement?.ariaLabel || document.activeElement?.textContent);
const open = (role: string) => galleries.page.$$eval(`[role=${role}]`, (layers) => layers.length);
const textOf = (label: string) =>
  galleries.page.$eval(`[aria-label="${label}"]`, (field) => field.textContent);

test("Escape closes the top layer alone, and the focus goes back to where it came from", async () => {
  await press(galleries.page, "Popover");
  await press(galleries.page, "Role");
  expect([await open("dialog"), await open("listbox")]).toEqual([1, 1]);
  await keys("Escape");
  expect([await open("dialog"), await open("listbox")]).toEqual([1, 0]);
  expect(await focused()).toBe("Role");
  await keys("Escape");
  expect(await open("dialog")).toBe(0);
  expect(await focused()).toBe("Popover");
});

test("a select is chosen from by its first letters, and a long one searched", async () => {
  await press(galleries.page, "Popover");
  await galleries.page.focus('[aria-label="Role"]');
  await keys("ArrowDown");
  await galleries.page.keyboard.type("profile m");
  await keys("Enter");
  expect(await textOf("Role")).toContain("profile manager");
  await keys("Escape");

  for (const [typed, country] of [
    ["ire", "Ireland"],
    ["cote d", "Côte d'Ivoire"],
    ["usa", "United States"],
    ["uk", "United Kingdom"],
  ]) {
    await galleries.page.focus('[aria-label="Select country"]');
    await keys("ArrowDown");
    await galleries.page.keyboard.type(typed);
    await keys("Enter");
    expect(await textOf("Select country")).toContain(country);
    expect(await focused()).toBe("Select country");
  }
});

test.each(["Select country", "Select timezone", "Profile", "Role"])(
  "Tab closes the list %s, and goes on",
  async (label) => {
    if (label === "Role") await press(galleries.page, "Popover");
    await galleries.page.focus(`[aria-label="${label}"]`);
    await keys("Tab");
    const next = await focused();
    await galleries.page.focus(`[aria-label="${label}"]`);
    await keys("Enter");
    expect(await open("listbox")).toBe(1);
    await keys("Tab");
    expect([await open("listbox"), await focused()]).toEqual([0, next]);
    await keys("Escape");
  },
);

test("what is cut off is told whole by its tooltip, from right to left too", async () => {
  for (const start of ["Senior Backend", "کارشناس ارشد"]) {
    await galleries.page.hover(`::-p-text(${start})`);
    await galleries.page.waitForSelector(`[role=tooltip] ::-p-text(${start})`);
  }
});

test("a time zone is found by its city, which need not be a common one", async () => {
  await press(galleries.page, "Select timezone");
  await see(galleries.page, "Use device timezone");
  await galleries.page.keyboard.type("kabul");
  await see(galleries.page, "Kabul");
  await keys("Enter");
  expect(await textOf("Select timezone")).toBe("KabulUTC+04:30");
});

test("whoever leaves a list without a choice is back at its button", async () => {
  await press(galleries.page, "Profile");
  await galleries.page.waitForSelector('[placeholder="Filter profiles"]:focus');
  await keys("Escape");
  expect(await focused()).toBe("Profile");
});

test("Tab stays in a dialog, which a double click opens as well", async () => {
  await galleries.page.locator("::-p-aria([name='Dialog'][role='button'])").click({ count: 2 });
  await see(galleries.page, "Save view");
  const stops: unknown[] = [];
  for (let step = 0; step < 4; step++) {
    await keys("Tab");
    stops.push(await focused());
  }
  expect(stops).toEqual(["Cancel", "Save", "Close", ""]);
  await keys("Escape");
});

test("an Enter that is held answers no dialog that it opened, and opens none that it answered", async () => {
  const holdEnter = async () => {
    for (let repeats = 0; repeats < 4; repeats++) await galleries.page.keyboard.down("Enter");
    await galleries.page.keyboard.up("Enter");
  };
  await galleries.page.focus("::-p-aria([name='Dialog'][role='button'])");
  await holdEnter();
  expect(await open("dialog")).toBe(1);
  await keys("Tab");
  expect(await focused()).toBe("Cancel");
  await holdEnter();
  expect(await open("dialog")).toBe(0);
});

test("a card that Escape has closed stays closed until somebody comes to its element anew", async () => {
  const { page } = galleries;
  const button = (await page.$("::-p-aria([name='Hover card'][role='button'])"))!;
  const cardIsOpen = async () => {
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
    return (await button.evaluate((element) => element.getAttribute("aria-describedby"))) !== null;
  };
  await button.focus();
  expect(await cardIsOpen()).toBe(true);
  await keys("Escape");
  expect(await cardIsOpen()).toBe(false);
  await keys("Enter", "Escape");
  expect([await open("dialog"), await focused(), await cardIsOpen()]).toEqual([0, "Hover card", false]);

  // The pointer rests there while the dialog comes and goes.
  await button.hover();
  expect(await cardIsOpen()).toBe(true);
  await button.click();
  expect([await open("dialog"), await cardIsOpen()]).toEqual([1, false]);
  await keys("Escape");
  expect([await open("dialog"), await cardIsOpen()]).toEqual([0, false]);
  await page.mouse.move(0, 0);
  await button.hover();
  expect(await cardIsOpen()).toBe(true);
});
