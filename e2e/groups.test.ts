/*
 * Plays the life of a group in one browser window, while other people act through the server's
 * API. The tests build on each other and have to run in this order: the membership, the allowances
 * and the page that one leaves open are where the next begins. Maya signs in once before them all,
 * first goes into Theo's group and then runs her own, hands it to Priya, and at last signs in
 * again to find her settings.
 */
import { beforeAll, expect, test } from "vitest";
import { PASSWORD, signUp, type TestWindow } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { fill, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
/**
 * Read anew at each call, since the shared application is not there yet when the module loads.
 */
const page = () => application.current.page;

/** Theo works elsewhere; Maya sits before the window, and has another one. Each runs a group of their own. */
let theo: TestWindow;
let maya: TestWindow;
/** Joins Maya's group. */
let priya: TestWindow;

/**
 * Ends at the choice of a group, which is also where a fresh sign-in lands after the reload in the
 * last test.
 */
async function signIn(): Promise<void> {
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await see(page(), "Pick a group");
}

const choose = (group: string) => page().locator(`main li button ::-p-text(${group})`).click();

beforeAll(async () => {
  const { serverAddress } = application.current;
  maya = await signUp(serverAddress, "Maya Ruiz");
  theo = await signUp(serverAddress, "Theo Almeida");
  await signIn();
});

test("somebody asks to join a group, hears of the answer and goes in", async () => {
  await choose("Theo Almeida's workspace");
  await press(page(), "Send join request");
  await page().waitForSelector("button:disabled ::-p-text(Request pending)");

  const requests = `/api/groups/${theo.orgId}/join-requests` as const;
  const [request] = (await theo.ask(`GET ${requests}`)).requests;
  // Theo answers through the API, so the page has to learn of it without any step of its own.
  await theo.ask(`POST ${requests}/${request.id}/resolve`, { approve: true });
  await page().waitForSelector('[data-tooltip="Invitation update"]');
  await press(page(), "My invitations");
  await see(page(), "Accepted");
  await press(page(), "Back to all groups");
  // The mark has to go once the invitations were looked at. The page is asked repeatedly, as this
  // may take a moment.
  await page().waitForFunction(() => !document.querySelector('[data-tooltip="Invitation update"]'));

  await choose("Theo Almeida's workspace");
  await press(page(), "Jump into workspace");
  await see(page(), "Job Application Support");
  // Back to her own group, where the next test looks for the partner access.
  await press(page(), "Maya Ruiz's workspace");
  await see(page(), "Group Owner");
});

test("a manager lets somebody in and says what they may do", async () => {
  const { serverAddress } = application.current;
  priya = await signUp(serverAddress, "Priya Raman");
  // The request is there before the group's options are opened, which is why their label says that
  // they need attention.
  await priya.ask(`POST /api/groups/${maya.orgId}/join-requests`, {});
  await press(page(), "Create a group (partner access)");
  await press(page(), "Group options - needs attention");
  await press(page(), "Manage");

  await press(page(), "Approve");
  await see(page(), "Join request approved.");
  await press(page(), "Role for Priya Raman");
  await press(page(), "Profile Manager");
  await see(page(), "Member role updated.");
  await fill(page(), "Profile slots for Priya Raman", "2");
  await press(page(), "Save allowances for Priya Raman");
  await see(page(), "Member allowances saved.");
  await fill(page(), "Grant credits today for Priya Raman", "5");
  await page().keyboard.press("Enter");
  await see(page(), "Granted 5 credit(s) to Priya Raman for today (45 available).");

  // Asked of the server in Priya's session, so that the role and the 2 slots are known to be
  // stored and not merely shown. She joined last and is therefore expected at the end of the list.
  const { members } = await priya.ask(`GET /api/groups/${maya.orgId}/members`);
  expect(members.at(-1)).toMatchObject({ role: "profile_manager", profileQuota: 2 });

  // Whoever asks while the page is open appears on it.
  await theo.ask(`POST /api/groups/${maya.orgId}/join-requests`, {});
  await press(page(), "Reject");
  await see(page(), "Join request rejected.");

  // Both of her windows answer the same request, and one is too late.
  const requests = `/api/groups/${maya.orgId}/join-requests` as const;
  await theo.ask(`POST ${requests}`, {});
  await page().waitForSelector('::-p-aria([name="Reject"])');
  const { id } = (await maya.ask(`GET ${requests}`)).requests.at(-1);
  // Either answer may be the first. The test does not care which, and only expects the request to
  // leave the page.
  await Promise.all([
    press(page(), "Reject"),
    maya.call(`POST ${requests}/${id}/resolve`, { approve: false }),
  ]);
  await page().waitForSelector('::-p-aria([name="Reject"])', { hidden: true });
});

test("profiles that were made since the page opened go only after a question", async () => {
  // Her two profiles fill the 2 slots that the test before gave her.
  await priya.enter(maya.orgId);
  for (const id of ["p1", "p2"])
    await priya.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  const countProfiles = async () => (await priya.ask("GET /api/workspace/profiles")).state.profiles.length;

  await press(page(), "Direct messages for Priya Raman");
  await press(page(), "Save allowances for Priya Raman");
  await see(page(), "Member allowances saved.");
  // The page has read the group again, and then she makes another.
  await see(page(), "2/2 used");
  await fill(page(), "Profile slots for Priya Raman", "3");
  await press(page(), "Save allowances for Priya Raman");
  await see(page(), "2/3 used");
  // Made after the page has shown "2/3 used". With three profiles a limit of 2 is one too few, and
  // the question has to name that one.
  await priya.ask("PUT /api/workspace/profiles/p3", { profile: { name: "p3" } });

  await fill(page(), "Profile slots for Priya Raman", "2");
  await press(page(), "Save allowances for Priya Raman");
  await see(page(), "Reducing Priya Raman to 2 profile slot(s) will remove 1 newest profile(s).");
  // Cancelling must remove nothing, hence the count of 3. The field still holds 2, so saving again
  // brings the same question without typing.
  await press(page(), "Cancel");
  expect(await countProfiles()).toBe(3);
  await press(page(), "Save allowances for Priya Raman");
  await press(page(), "Remove profiles");
  await see(page(), "Allowances saved. Removed 1 profile(s) over the new limit.");
  // The server is counted again, because the message alone would not prove that a profile went.
  expect(await countProfiles()).toBe(2);
});

test("what goes beyond the caps of the group is refused in the server's words", async () => {
  await fill(page(), "Profile slots for Priya Raman", "60");
  await press(page(), "Save allowances for Priya Raman");
  await see(page(), "Profile allowances exceed the group profile cap.");
  // The cap is tried from the other side: now it is the cap that would fall below what the members
  // were given.
  await fill(page(), "Profile cap", "5");
  await press(page(), "Save capacity");
  await see(page(), "The group profile cap cannot be set below the total already allocated to members.");
});

test("whoever hands a group over finds themselves among its members", async () => {
  await press(page(), "Transfer group ownership from Maya Ruiz");
  await page().locator('::-p-aria([name="Priya Raman"][role="option"])').click();
  await see(page(), "You will become Job Application Support.");
  await press(page(), "Transfer ownership");
  await see(page(), "Ownership transferred to Priya Raman.");
  await see(page(), "Pick a group");
  // Without the ownership Maya is an ordinary member, and the options of the group are no longer
  // offered to her.
  expect(await page().$('[aria-label^="Group options"]')).toBeNull();
});

test("what is chosen in the settings follows the account", async () => {
  await press(page(), "Open profile for Maya Ruiz");
  await press(page(), "Orchid");
  await press(page(), "Top Bar");
  await press(page(), "Zoom in");
  await press(page(), "App timezone");
  await fill(page(), "Search city or region…", "Lisbon");
  await page().keyboard.press("Enter");
  // The reload below must not overtake the saving. The theme called Orchid on the page is stored
  // as "violet".
  await until("the settings to be saved", async () => {
    const { settings } = await maya.ask("GET /api/auth/settings");
    return settings.colorTheme === "violet" && settings.calendarTimezone === "Europe/Lisbon";
  });

  // With the browser's own storage emptied, what shows up after signing in can only come from the
  // account.
  await page().evaluate(() => localStorage.clear());
  await page().reload();
  await signIn();
  await page().waitForSelector('[data-color-theme="violet"]');
  await press(page(), "Open profile for Maya Ruiz");
  await see(page(), "90%");
  await see(page(), "Lisbon");
  await page().waitForSelector('[aria-label="Top Bar"]:checked');
});
