import { beforeAll, expect, test } from "vitest";
import { joinGroup, PASSWORD, signUp, type TestWindow } from "../server/testing";
import { until } from "./application";
import { drag } from "./calendar";
import { shareApplication } from "./shareApplication";
import { fill, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

let theo: TestWindow;
let maya: TestWindow;

/** Theo works elsewhere; Maya, whom he let into his group, sits before the window. */
beforeAll(async () => {
  const { serverAddress } = application.current;
  theo = await signUp(serverAddress, "Theo Almeida");
  maya = await signUp(serverAddress, "Maya Ruiz");
  await joinGroup(theo, maya);
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Theo Almeida's workspace)").click();
  await press(page(), "Jump into workspace");
  await seeUnread(0);
});

async function share(name: string): Promise<void> {
  const id = name.toLowerCase();
  await theo.ask(`PUT /api/workspace/profiles/${id}`, {
    profile: { id, name },
    profileShareSync: {
      profileId: id,
      shares: [{ collaboratorClientId: maya.clientId, canView: true, canApply: true }],
    },
  });
}

async function seeUnread(count: number): Promise<void> {
  const label = count > 0 ? `Notifications, ${count} unread` : "Notifications";
  await page().waitForSelector(`button[aria-label="${label}"]`);
}

const notices = async () => (await application.current.desktop.notifications()).map(({ title }) => title);

test("a profile that a teammate shares is told once: by a toast, in the inbox and on the desktop", async () => {
  await share("Backend");
  await see(page(), "You can use the profile “Backend” now.");
  await seeUnread(1);
  await until("the notice", async () => (await notices()).length > 0);

  await press(page(), "Notifications, 1 unread");
  await page().locator('[role="dialog"] ::-p-text(Profile shared with you)').click();
  await seeUnread(0);
  expect(await notices()).toEqual(["Profile shared with you: Backend"]);
});

test("the notice of a new role leads to the group's manager", async () => {
  await theo.ask(`PATCH /api/groups/${theo.orgId}/members/${maya.clientId}`, { role: "profile_manager" });
  await until("the notice", async () => (await notices()).includes("Group role updated"));
  await application.current.desktop.clickNotification("Group role updated");
  await see(page(), "Group manager");
});

test("what waits in each group stays right through reading, switching and a lost connection", async () => {
  const seeAtTile = (group: string, count: number) =>
    page().waitForFunction(
      (group, text) => {
        const tile = document.querySelector(`nav [aria-label^="${group}"]`)?.parentElement;
        return tile?.textContent?.includes(text);
      },
      {},
      group,
      `${count} unread`,
    );
  await share("Frontend");
  await share("Platform");
  await seeAtTile("Theo Almeida's workspace", 2);
  await press(page(), "Maya Ruiz's workspace");
  await seeUnread(0);
  await seeAtTile("Theo Almeida's workspace", 2);

  // The two, and those of the tests before.
  await until("both notices", async () => (await notices()).length === 4);

  await application.current.stopServer();
  await application.current.startServer();
  await share("Security");
  await seeAtTile("Theo Almeida's workspace", 3);
  await until("the notice of what was missed", async () => (await notices()).length > 4);

  await press(page(), "Theo Almeida's workspace");
  await seeUnread(3);
  await press(page(), "Notifications, 3 unread");
  const placeOf = (selector: string) =>
    page().$eval(selector, (element) => {
      const { x, y, height } = element.getBoundingClientRect();
      return { x, y: y + height / 2 };
    });
  const bell = await placeOf(".inbox-button");
  const notice = await placeOf('[role="dialog"][aria-label="Notifications"] li');
  await drag(page(), { ...notice, x: notice.x + 200 }, { ...notice, x: notice.x + 80 });
  await seeUnread(2);
  expect(await placeOf(".inbox-button"), "a swipe moves the notice alone").toEqual(bell);
  await press(page(), "Clear all");
  await see(page(), "No notifications yet.");
  expect(await notices()).toHaveLength(5);
});

test("however much happens at once, only the newest four toasts are in sight", async () => {
  const credits = `/api/groups/${theo.orgId}/members/${maya.clientId}/credits` as const;
  for (let amount = 1; amount <= 20; amount++) await theo.ask(`POST ${credits}/grant`, { amount });
  await see(page(), "You have 20 more tailor credits today.");
  const toasts = await page().$$eval('[aria-label="Activity notifications"] li', (list) =>
    list.map(({ textContent }) => /You have (\d+)/.exec(textContent)?.[1]),
  );
  expect(toasts).toEqual(["20", "19", "18", "17"]);
});
