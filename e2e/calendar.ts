/** What a person does in the calendar with the pointer, and the Google that the sample's owner connects there. */
import type { Page } from "puppeteer-core";
import { consent, startTestGoogle, type TestMail } from "../server/resources/google/testGoogle";
import { type Application, type ApplicationOptions, until } from "./application";
import { press } from "./user";

const HOUR_HEIGHT = 72;
const HOUR_MS = 3_600_000;

export interface Point {
  x: number;
  y: number;
}

/** Where a time lies in the shown week, on the 24-hour clock. Sunday is day 0. */
export function pointAt(page: Page, day: number, hours: number): Promise<Point> {
  return page.$$eval(
    "[data-day]",
    (columns, index, offset) => {
      const { x, y, width } = columns[index].getBoundingClientRect();
      return { x: x + width / 2, y: y + offset };
    },
    day,
    hours * HOUR_HEIGHT,
  );
}

export async function drag(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 4 });
  await page.mouse.up();
}

/** Opens the details of one of the sample's past or present interviews. Its week may have ended since the sample was made. */
export async function openSampleInterview(page: Page, label: string): Promise<void> {
  const block = `[data-day] [aria-label*="${label}"]`;
  await page.waitForSelector(".mini-day.has-events");
  await until(`the week of "${label}"`, async () => (await page.$(block)) ?? press(page, "Previous week"));
  await page.locator(block).click();
}

/** Asks the server in the name of whoever the page is signed in as, as another window of theirs would. */
export async function borrowSession(page: Page, makeRequest: () => Promise<void>) {
  const [request] = await Promise.all([
    page.waitForRequest(
      (sent) => sent.url().includes("/api/workspace/interviews") && sent.method() === "GET",
    ),
    makeRequest(),
  ]);
  const headers = { ...request.headers(), "Content-Type": "application/json" };
  return async (address: string, body?: object) => {
    const [method, path] = address.split(" ");
    return (
      await fetch(new URL(path, request.url()), { method, headers, body: JSON.stringify(body) })
    ).json();
  };
}

export const GOOGLE_ADDRESS = "mara@mail.example";

const MAIL = [
  ["Jana Weiss", "Your interview: times and video link"],
  ["Lumen Pay Recruiting", "Next steps after the technical screen"],
  ["Theo Brandt", "Notes from our mock interview"],
  ["Fathom Studio", "We have received your application"],
  ["Orchard Robotics", "Take-home exercise, due on Friday"],
  ["Halcyon Cloud", "Could we move our call by half an hour?"],
  ["Meridian Grid", "Travel details for your visit"],
];

/** An account with a few things around today, and the server's settings that lead to it. */
export async function startSampleGoogle() {
  const now = Date.now();
  const dateIn = (days: number) => new Date(now + days * 24 * HOUR_MS).toISOString().slice(0, 10);
  const event = (summary: string, days: number, from: string, to: string) => ({
    id: `${summary}-${days}`,
    summary,
    start: { dateTime: `${dateIn(days)}T${from}:00Z` },
    end: { dateTime: `${dateIn(days)}T${to}:00Z` },
  });
  const events = [
    ...[-3, -1, 0, 2, 4].map((days) =>
      event(days % 2 ? "Lunch with Jonas" : "Team check-in", days, "11:30", "12:15"),
    ),
    { id: "conference", summary: "Careers fair", start: { date: dateIn(-1) }, end: { date: dateIn(2) } },
  ];
  const mail = MAIL.map(
    ([name, subject], index): TestMail => ({
      id: `thread-${index}`,
      from: `${name} <sender${index}@mail.example>`,
      subject,
      at: now - (1 + index * 9) * HOUR_MS,
      labelIds: ["INBOX", "UNREAD"],
    }),
  );
  const google = await startTestGoogle({ [GOOGLE_ADDRESS]: { events, mail } });
  const { url, clientId, clientSecret } = google.settings;
  const serverVariables: ApplicationOptions["serverVariables"] = {
    KESTROVA_SERVER_GOOGLE_URL: url,
    KESTROVA_SERVER_GOOGLE_CLIENT_ID: clientId,
    KESTROVA_SERVER_GOOGLE_CLIENT_SECRET: clientSecret,
  };
  return { ...google, serverVariables };
}

/** Presses "Connect Google", and agrees on the page that the system's browser is sent to. */
export async function connectGoogle({ page, desktop }: Pick<Application, "page" | "desktop">): Promise<void> {
  await press(page, "Connect Google");
  const { value: authUrl } = await until("Google's page", async () =>
    (await desktop.handedOver()).findLast(({ value }) => value.includes("/o/oauth2/")),
  );
  await consent(authUrl, GOOGLE_ADDRESS);
  await page.locator(`::-p-aria([name="Disconnect ${GOOGLE_ADDRESS}"])`).wait();
}
