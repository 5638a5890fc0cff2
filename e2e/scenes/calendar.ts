import { connectGoogle, drag, GOOGLE_ADDRESS, openSampleInterview, pointAt } from "../calendar";
import type { Scenes } from "../scenes";
import { fill, openView, press, see } from "../user";

export const calendarScenes: Scenes = {
  async "calendar-week"(page) {
    await openView(page, "Interviews");
    await see(page, "Mock interview with Theo");
  },
  async "calendar-inbox"(page, _owner, application) {
    await connectGoogle(application);
    await see(page, "Careers fair");
    await press(page, `Unread mail for ${GOOGLE_ADDRESS}`);
    await see(page, "Travel details");
  },
  async "calendar-interview"(page) {
    await press(page, "Close inbox");
    await openSampleInterview(page, "Live Coding");
    await page.waitForSelector('[data-tooltip="Register next round interview"]');
  },
  "calendar-next-round": (page) => press(page, "Register next round"),
  async "calendar-new"(page) {
    await press(page, "Cancel");
    await press(page, "New interview");
    await fill(page, "Job title", "Staff Platform Engineer");
  },
  async "calendar-hold"(page) {
    await press(page, "Cancel");
    // A week that is free, whatever the hour is.
    await press(page, "Next week");
    await press(page, "Next week");
    await drag(page, await pointAt(page, 1, 16), await pointAt(page, 1, 17.5));
    await see(page, "Reserve time");
  },
  async "calendar-day"(page) {
    await press(page, "Cancel");
    await press(page, "Today");
    await page.locator("[role=tabpanel] button ::-p-text(Wed)").click();
    await press(page, "Day");
    await press(page, "Add or remove calendar time zones");
    await see(page, "Primary zone");
  },
  async "calendar-month"(page) {
    await press(page, "Close time zone panel");
    await press(page, "Month");
  },
};
