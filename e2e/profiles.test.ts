import { beforeAll, expect, test } from "vitest";
import { type Json, joinGroup, PASSWORD, shareProfile, signUp, type TestWindow } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { fill, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

/** Maya runs the group, Theo works in it. Both have other windows; this one is Maya's first, and then Theo's. */
let maya: TestWindow;
let theo: TestWindow;

beforeAll(async () => {
  const { serverAddress } = application.current;
  maya = await signUp(serverAddress, "Maya Ruiz");
  theo = await signUp(serverAddress, "Theo Almeida");
  await joinGroup(maya, theo);
  await setMember(theo, "", { role: "profile_manager" });
  await signIn("maya.ruiz@example.com");
});

async function signIn(email: string): Promise<void> {
  await fill(page(), "Email", email);
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await openWorkspace();
}

async function openWorkspace(): Promise<void> {
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await press(page(), "Jump into workspace");
  await see(page(), "Your resume profiles");
}

const setMember = (person: TestWindow, part: "" | "/allocations", fields: object) =>
  maya.ask(`PATCH /api/groups/${maya.orgId}/members/${person.clientId}${part}`, fields);

const profilesOf = async (person: TestWindow): Promise<Json[]> =>
  (await person.ask("GET /api/workspace/profiles")).state.profiles;

const openCard = (text: string) => page().locator(`main button ::-p-text(${text})`).click();

/** Types into what has the focus, and on with Tab. */
async function type(...texts: string[]): Promise<void> {
  for (const [index, text] of texts.entries()) {
    if (index > 0) await page().keyboard.press("Tab");
    await page().keyboard.type(text);
  }
}

/** Tabs on to the button that begins so, and presses it. */
async function pressByKeys(label: string): Promise<void> {
  await until(`the focus on "${label}"`, async () => {
    await page().keyboard.press("Tab");
    return page().evaluate(
      (text) =>
        document.activeElement?.matches("button") && document.activeElement.textContent?.startsWith(text),
      label,
    );
  });
  await page().keyboard.press("Enter");
}

/** Back up to the editor's tabs, and one to the right. */
async function goToNextTab(): Promise<void> {
  await page().keyboard.down("Shift");
  await until("the focus on the tabs", async () => {
    await page().keyboard.press("Tab");
    return page().evaluate(() => document.activeElement?.role === "tab");
  });
  await page().keyboard.up("Shift");
  await page().keyboard.press("ArrowRight");
}

async function save(): Promise<void> {
  await pressByKeys("Save profile");
  await page().waitForSelector("button[aria-disabled]:focus:not([aria-busy]) ::-p-text(Save profile)");
}

test("a profile is filled in without a mouse, and is there after a reload", async () => {
  await openCard("New profile");
  await page().waitForSelector('input[placeholder^="Name as it appears"]:focus');
  await type("Maya Ruiz", "Backend");
  await goToNextTab();
  await pressByKeys("Add role");
  await page().waitForSelector('input[placeholder="Job title"]:focus');
  await type("Staff Engineer", "Atlas");
  await see(page(), "atlassian.com");
  await page().keyboard.press("Enter");
  await type("", "Jan 2022");
  await goToNextTab();
  await pressByKeys("Add school");
  await page().waitForSelector('input[placeholder="School or university"]:focus');
  await type("University of Porto", "MSc");
  await save();
  expect(await profilesOf(maya)).toMatchObject([
    {
      fullName: "Maya Ruiz",
      name: "Backend",
      experience: [{ role: "Staff Engineer", company: "Atlassian", companyDomain: "atlassian.com" }],
      education: [{ institution: "University of Porto", degree: "MSc" }],
    },
  ]);

  await page().reload();
  await openWorkspace();
  await openCard("1 role");
  await press(page(), "Experience");
  await see(page(), "Jan 2022");
});

test("a save that fails is tried again with nothing retyped", async () => {
  await press(page(), "Overview");
  await fill(page(), "Phone", "+351 210 000 000");
  await application.current.stopServer();
  await press(page(), "Save profile");
  await see(page(), "Could not reach the server");
  await application.current.startServer();
  await see(page(), "Unsaved changes - save before going back");
  await save();
  expect(await profilesOf(maya)).toMatchObject([{ contact: { phone: "+351 210 000 000" } }]);
});

test("people are invited only to a list that could be read, and the invitation waits for the save", async () => {
  const [{ id }] = await profilesOf(maya);
  await application.current.stopServer();
  await press(page(), "Sharing & access");
  await page().waitForSelector('::-p-aria([name="Retry"])');
  expect(await page().$('[placeholder^="Search by name"]')).toBeNull();
  await application.current.startServer();
  await press(page(), "Retry");

  await press(page(), "Share with Theo Almeida");
  await page().locator('::-p-aria([name="View profile for Theo Almeida"][role="switch"])').click();
  await see(page(), "Unsaved access changes - save before going back");
  expect(await profilesOf(theo)).toEqual([]);
  await save();
  expect(await profilesOf(theo)).toMatchObject([{ id, sharePermissions: { canView: true, canEdit: false } }]);
});

test("a teammate is told, comes from the notice to the profile, and may do there what the owner allows", async () => {
  await press(page(), "Open profile for Maya Ruiz");
  await press(page(), "Sign out");
  await signIn("theo.almeida@example.com");
  await page().locator('button[aria-label^="Notifications, "]').click();
  await page().locator('[role="dialog"] ::-p-text(Profile shared with you)').click();
  await see(page(), "Identity preview");
  expect(await page().$('[role="tablist"][aria-label="Profile sections"]')).toBeNull();
  expect(await page().$('::-p-aria([name="Save profile"])')).toBeNull();

  const [{ id }] = await profilesOf(maya);
  await shareProfile(maya, id, theo, "canView", "canEdit");
  await press(page(), "Overview");
  await fill(page(), "Email", "maya@example.com");
  // Maya changes something else meanwhile: it appears, and what Theo typed stays.
  const [profile] = await profilesOf(maya);
  const contact = { ...profile.contact, address: "Rua das Flores 12" };
  await maya.ask(`PUT /api/workspace/profiles/${id}`, { profile: { ...profile, contact } });
  await page().waitForSelector('input[value="Rua das Flores 12"]');
  await save();
  expect(await profilesOf(maya)).toMatchObject([
    { contact: { address: "Rua das Flores 12", email: "maya@example.com" } },
  ]);
});

test("a profile is handed over to whoever has room for it, and the quota ends what can be made", async () => {
  await press(page(), "All profiles");
  await see(page(), "Limit reached");
  await setMember(maya, "/allocations", { profileQuota: 2 });
  await setMember(theo, "/allocations", { profileQuota: 1 });
  await page().reload();
  await openWorkspace();
  await openCard("New profile");
  await page().waitForSelector('input[placeholder^="Name as it appears"]:focus');
  await type("Theo Almeida");
  await save();

  await press(page(), "Sharing & access");
  await press(page(), "Transfer profile ownership");
  await page().locator('::-p-aria([name="Maya Ruiz"][role="option"])').click();
  await press(page(), "Transfer profile");
  await see(page(), "You will lose owner controls unless they share it back.");
  await page().locator('[role="dialog"] ::-p-aria([name="Transfer profile"])').click();
  await see(page(), "Profile ownership transferred to Maya Ruiz.");
  await page().waitForFunction(() => !document.querySelector("main")?.textContent?.includes("Theo Almeida"));
  await until("Maya to own both", async () => {
    const owned = await profilesOf(maya);
    return owned.length === 2 && owned.every(({ profileAccess }) => profileAccess === "owner");
  });

  await openCard("New profile");
  await press(page(), "All profiles");
  await see(page(), "Limit reached");
  await see(page(), "1/1");
});
