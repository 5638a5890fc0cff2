import { expect, test } from "vitest";
import { call, joinGroup, openWindow, PASSWORD, signUp } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { fill, openView, press, see } from "./user";

// People sign in again and again here, and the security check is tried elsewhere.
const application = shareApplication({ serverArgs: ["--captcha", "off"] });

const EMAIL = "maya.ruiz@example.com";
const page = () => application.current.page;
const isThere = (selector: string) => page().waitForSelector(selector);

async function signIn(): Promise<void> {
  await fill(page(), "Email", EMAIL);
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await see(page(), "Pick a group");
}

async function openWorkspace(group = "Maya Ruiz's workspace"): Promise<void> {
  await page().locator(`main button ::-p-text(${group})`).click();
  await press(page(), "Jump into workspace");
  await isThere('nav[aria-label="Main navigation"]');
}

async function signOut(): Promise<void> {
  await press(page(), "Open profile for Maya Ruiz");
  await press(page(), "Sign out");
  await see(page(), "Welcome back");
}

const themeMode = () => page().evaluate(() => document.documentElement.dataset.themeMode);

/** A sign-in of the same person on another device. */
async function signInElsewhere() {
  const { serverAddress } = application.current;
  const { body } = await call(serverAddress, "POST /api/auth/login", { email: EMAIL, password: PASSWORD });
  return openWindow(serverAddress, body);
}

test("the first sign-in leads to the groups, and from there into the workspace", async () => {
  await signUp(application.current.serverAddress, "Maya Ruiz");
  await signIn();
  await openWorkspace();
  await see(page(), "Group Owner");
});

test("a collapsed sidebar opens under the pointer, and no button moves away from it", async () => {
  const jobs = () =>
    page().$$eval('nav[aria-label="Main navigation"] button', (buttons) => {
      const { left, top, width } = buttons[2].getBoundingClientRect();
      return { left, top, isWide: width > 100 };
    });
  await press(page(), "Collapse sidebar");
  await page().mouse.move(600, 400);
  await until("the sidebar to be narrow", async () => !(await jobs()).isWide);
  const { left, top } = await jobs();
  await page().mouse.move(left + 10, top + 10);
  await until("the sidebar to open", async () => (await jobs()).isWide);
  expect(await jobs()).toEqual({ left, top, isWide: true });
  await press(page(), "Pin sidebar open");
});

test("whoever presses a button by keyboard is on it again once it can be pressed again, however soon", async () => {
  await page().keyboard.press("Tab");
  const keepsFocus = (offMs: number) =>
    page().evaluate(async (offMs) => {
      const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
      const button = document.activeElement as HTMLButtonElement;
      button.disabled = true;
      await pause(offMs);
      button.disabled = false;
      await pause(100);
      return document.activeElement === button;
    }, offMs);
  for (const offMs of [0, 10, 15, 20, 25, 100])
    expect([offMs, await keepsFocus(offMs)]).toEqual([offMs, true]);
});

test("settings are there at the next sign-in, on a device that remembers nothing", async () => {
  await press(page(), "Switch to light mode");
  await page().waitForFunction(() => !document.documentElement.dataset.themeToggle);
  await signOut();
  await page().evaluate(() => localStorage.clear());
  await page().reload();
  expect(await themeMode()).toBe("dark");
  await signIn();
  await until("the light mode", async () => (await themeMode()) === "light");
});

test("what was changed just before quitting is there at the next start, and on the server soon after", async () => {
  const jobsAreShown = 'nav [aria-current="page"] ::-p-text(Kestrova)';
  const elsewhere = await signInElsewhere();
  await openWorkspace();
  await openView(page(), "Kestrova");
  await isThere(jobsAreShown);
  await press(page(), "Switch to dark mode");
  await isThere('[data-theme-mode="dark"]');
  await press(page(), "Add job row");
  await fill(page(), "Target role label (table & search)", "Harbour pilot");
  await application.current.restart();

  await signIn();
  await until("the dark mode to be saved", async () => {
    return (await elsewhere.ask("GET /api/auth/settings")).settings.appearanceMode === "dark";
  });
  await openWorkspace();
  await isThere(jobsAreShown);
  await until("the view to be saved", async () => {
    return (await elsewhere.ask("GET /api/app-state/settings")).state.activeTab === "jobs";
  });
  await press(page(), "Add job row");
  const typed = await isThere('::-p-aria([name="Target role label (table & search)"][role="textbox"])');
  expect(await typed?.evaluate((field) => (field as HTMLInputElement).value)).toBe("Harbour pilot");
  await press(page(), "Cancel");
});

test("a server that is gone at the entry is waited for, and then all is there", async () => {
  await page().reload();
  const elsewhere = await signInElsewhere();
  await elsewhere.ask("PATCH /api/auth/settings", { navLayout: "top" });
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await application.current.stopServer();
  await press(page(), "Jump into workspace");
  await see(page(), "Connection lost... Retrying...");
  await application.current.startServer();
  await page().waitForFunction(() => {
    const navigation = document.querySelector('nav[aria-label="Main navigation"]')?.getBoundingClientRect();
    return navigation && navigation.width > navigation.height;
  });
  await page().waitForFunction(() => !document.body.textContent?.includes("Connection lost"));
});

test("another group opens from the rail, with the role one has there", async () => {
  const { serverAddress } = application.current;
  const theo = await signUp(serverAddress, "Theo Almeida");
  const elsewhere = await signInElsewhere();
  await joinGroup(theo, elsewhere);
  await page().reload();
  await openWorkspace();
  await press(page(), "Theo Almeida's workspace");
  await see(page(), "Job Application Support");
});

test("whoever the server no longer knows signs in again", async () => {
  const elsewhere = await signInElsewhere();
  // This ends the sessions on all other devices.
  const passwords = { currentPassword: PASSWORD, newPassword: `${PASSWORD}!` };
  await elsewhere.ask("POST /api/auth/change-password", passwords);
  // The window finds out by itself.
  await see(page(), "Welcome back");
});

test("the way in, to the settings and out again needs no pointer", async () => {
  const { keyboard } = page();
  const tabTo = (label: string) =>
    until(label, async () => {
      await keyboard.press("Tab");
      return page().evaluate((label) => {
        const { ariaLabel, textContent } = document.activeElement!;
        return (ariaLabel || textContent) === label;
      }, label);
    });

  // The address is still there, for nobody signed out.
  await keyboard.type(`${PASSWORD}!`);
  await keyboard.press("Enter");
  await see(page(), "Pick a group");
  await tabTo("Maya Ruiz's workspace");
  await keyboard.press("Enter");
  await see(page(), "Group Owner");
  await tabTo("Open profile for Maya Ruiz");
  await keyboard.press("Enter");
  await tabTo("Zoom in");
  await keyboard.press("Enter");
  await see(page(), "90%");
  await tabTo("Sign out");
  await keyboard.press("Enter");
  await see(page(), "Welcome back");
});
