import type { Page } from "puppeteer-core";
import { boardAtRest, clickOn, widget } from "../analytics";
import type { Scenes } from "../scenes";
import { openView, press, see } from "../user";

/** What the board lacks at first. */
const FURTHER_WIDGETS = [
  "Jobs published",
  "Total applications",
  "Applications / day",
  "Org jobs published over time",
  "Applications by profile",
  "Jobs by location (list)",
];

const scrolledTo = (title: string) => async (page: Page) => async () => {
  await boardAtRest(page);
  await page.$eval(widget(title), (element) => element.scrollIntoView());
};

export const analyticsScenes: Scenes = {
  async "analytics-board"(page) {
    await openView(page, "Analytics");
    return scrolledTo("Jobs submitted")(page);
  },
  "analytics-platforms": scrolledTo("Platform: jobs vs applied vs interviews"),
  "analytics-timing": scrolledTo("Interview timing funnel"),
  async "analytics-rows"(page) {
    await boardAtRest(page);
    // The first bars are a hairline high.
    await clickOn(page, `${widget("ATS score distribution")} .recharts-bar-rectangle:nth-child(3) path`);
    await page.locator("nav ::-p-text(80-89)").click();
    await see(page, "Rows per page");
  },
  async "analytics-widgets"(page) {
    await press(page, "Back to dashboard");
    await press(page, "Widgets");
    for (const title of FURTHER_WIDGETS) await press(page, `Show ${title}`);
    return scrolledTo("Jobs published")(page);
  },
  async "analytics-further"(page) {
    await press(page, "Close widgets panel");
    return scrolledTo("Applications by profile")(page);
  },
  async "analytics-editing"(page) {
    await press(page, "Customize layout");
    await press(page, "Reset layout");
    return scrolledTo("Jobs submitted")(page);
  },
  async "analytics-year"(page) {
    await press(page, "Done editing");
    await press(page, "1Y");
    return scrolledTo("Applications over time")(page);
  },
};
