import { beforeAll, expect, test } from "vitest";
import { joinGroup, PASSWORD, shareProfile, signUp, type TestWindow } from "../server/testing";
import { normalResume } from "../src/rendering/testing/resumes";
import { until } from "./application";
import { openConversation } from "./chat";
import { endInterview, prepareAgent } from "./copilot";
import { shareApplication } from "./shareApplication";
import { fill, isWithinReach, openView, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

/** Maya types at this window, and Theo sits down at it once. Each has another one elsewhere. */
const MAYA = "Maya Ruiz";
const THEO = "Theo Almeida";
const elsewhere: Record<string, TestWindow> = {};
let seated = MAYA;

beforeAll(async () => {
  const { serverAddress } = application.current;
  const maya = await signUp(serverAddress, MAYA);
  const theo = await signUp(serverAddress, THEO);
  Object.assign(elsewhere, { [MAYA]: maya, [THEO]: theo });
  const home = maya.orgId;
  await admit(theo, maya);
  await maya.enter(home);
  await admit(maya, theo);

  const profile = { id: "backend", name: "Backend", fullName: MAYA };
  await maya.ask("PUT /api/workspace/profiles/backend", { profile });
  await shareProfile(maya, "backend", theo, "canView", "canEdit", "canApply", "canInterview");
  await maya.ask("POST /api/jobs", { job: { id: "pilot", jobTitle: "Pilot", jobDescription: "Tides." } });
  const result = { resumeJson: { ...normalResume, headline: "Sailor" } };
  await maya.ask("PUT /api/jobs/applications", { jobId: "pilot", profileId: "backend", result });
  const scheduleIso = new Date().toISOString();
  await maya.ask("POST /api/interviews", { profileId: "backend", title: "Mate", scheduleIso });
  const { project } = (await maya.ask("POST /api/projects", { name: "Harbour", profileId: "backend" })).data;
  const at = `/api/projects/${project.id}` as const;
  await maya.ask(`POST ${at}/materials`, { type: "note", title: "Call", content: "They pay well." });
  await maya.ask(`POST ${at}/shares`, { collaboratorClientId: theo.clientId });
  const news = { name: "news", description: "", visibility: "global" };
  const { channel } = (await maya.ask("POST /api/chat/channels", news)).data;
  await maya.ask(`POST /api/chat/channels/${channel.id}/messages`, { body: "Lunch is at noon." });

  await signIn(MAYA);
  await enter();
});

async function admit(owner: TestWindow, guest: TestWindow): Promise<void> {
  await joinGroup(owner, guest);
  await owner.ask(`PATCH /api/groups/${owner.orgId}/members/${guest.clientId}`, { role: "profile_manager" });
}

async function signIn(name: string): Promise<void> {
  seated = name;
  await fill(page(), "Email", `${name.toLowerCase().replace(" ", ".")}@example.com`);
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
}

const HOME = "Maya Ruiz's workspace";

/** From the group picker. */
async function enter(): Promise<void> {
  await page().emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  await pressText("main button", HOME);
  await press(page(), "Jump into workspace");
  await seeGroup(HOME);
}

async function changeGroup(name: string): Promise<void> {
  await press(page(), name);
  await seeGroup(name);
}

/** A group opens with the view in which it was left. */
const seeGroup = (name: string) =>
  page().waitForSelector(`body:has(nav [aria-label="${name}"][aria-current]) .workspace-view`);

const pressText = (within: string, text: string) =>
  page().locator(`${within} ::-p-text(${text})`).filter(isWithinReach).click();

/** The other one writes, and the notice of it leads from whatever is open into the chat. */
async function pressNotice(subject: string): Promise<void> {
  const colleague = seated === MAYA ? THEO : MAYA;
  const { ask } = elsewhere[colleague];
  const { clientId: peerClientId } = elsewhere[seated];
  const { channel } = (await ask("POST /api/chat/dms", { peerClientId })).data;
  // The notice before may still be there, and can't be pressed when this one comes.
  const body = `Leave ${subject}!`;
  await ask(`POST /api/chat/channels/${channel.id}/messages`, { body });
  await pressText('[aria-label="Activity notifications"]', body);
  await page().waitForSelector(`h2 ::-p-text(${colleague})`);
}

/** Goes to a view, and on by these buttons and tabs. */
async function go(view: string, ...labels: string[]): Promise<void> {
  await openView(page(), view);
  for (const label of labels) await press(page(), label);
}

async function openInterview(action: string): Promise<void> {
  await go("Interviews");
  // Early in the morning it begins above the hours that are shown first.
  const interview = await page().waitForSelector("[data-day] ::-p-text(Mate)");
  await interview?.evaluate((element) => element.scrollIntoView({ block: "center" }));
  await interview?.click();
  await press(page(), action);
}

async function openProject(...tabs: string[]): Promise<void> {
  await go("Projects");
  await pressText('[aria-label="Project list"]', "Harbour");
  for (const tab of tabs) await press(page(), tab);
}

/** Presses these, and waits until no dialog is open any more. */
const pressing =
  (...labels: string[]) =>
  async () => {
    for (const label of labels) await press(page(), label);
    await page().waitForSelector("[aria-modal]", { hidden: true });
  };

interface Form {
  open(): Promise<void>;
  /** The label of what is typed into. */
  field: string;
  /** What stands there by itself; without, nothing. */
  text?: string;
  /** Saves or discards what was typed. Without, the draft is there for as long as its interview. */
  end?(): Promise<void>;
  /** What was typed is what stands there by itself from then on. */
  isSavedEdit?: true;
  /** Nobody else has such a form. */
  isOwn?: true;
}

const JOB_TITLE = "Target role label (table & search)";

const FORMS: Record<string, Form> = {
  // First, since a notice that is still there would lie over its row.
  "an edited resume": {
    async open() {
      await go("Kestrova", "Runs");
      // After a start its file is made anew, and the chip shows that for a moment.
      await page().waitForSelector('[aria-label="Download generated resume"]');
      await page().locator('tbody [aria-label^="Review"]').filter(isWithinReach).click();
      await press(page(), "Edit resume and cover letter");
    },
    field: "Headline",
    text: "Sailor",
    end: pressing("Cancel", "Close review"),
  },
  "a new job": {
    open: () => go("Kestrova", "Runs", "Add job row"),
    field: JOB_TITLE,
    end: pressing("Save row"),
  },
  "an edited job": {
    async open() {
      await go("Kestrova", "Runs");
      await pressText("tbody", "Pilot");
    },
    field: JOB_TITLE,
    text: "Pilot",
    end: pressing("Cancel"),
  },
  "a prompt": {
    open: () => go("Kestrova", "Prompt"),
    field: "Prompt name",
    text: "Default (all other roles)",
    end: pressing("Save"),
    isSavedEdit: true,
  },
  "a new interview": {
    open: () => go("Interviews", "New interview"),
    field: "Job title",
    end: pressing("Register"),
  },
  "an edited interview": {
    open: () => openInterview("Edit interview"),
    field: "Job title",
    text: "Mate",
    end: pressing("Cancel"),
  },
  "a hold": { open: () => go("Interviews", "New hold"), field: "Label", end: pressing("Reserve") },
  "an interview's preparation": {
    open: () => openInterview("Jump to interview"),
    field: "Paste the full resume text for this interview.",
  },
  "a profile": {
    async open() {
      await go("Profiles");
      await (await page().$("main [data-profile]"))?.click();
    },
    field: "Phone",
    end: pressing("All profiles", "Leave without saving"),
  },
  "an edited message": {
    async open() {
      await go("Chat");
      await openConversation(page(), "news");
      await page().locator("article ::-p-text(Lunch is at noon.)").hover();
      await press(page(), "More actions");
      await press(page(), "Edit message");
    },
    field: "Edit message",
    text: "Lunch is at noon.",
    end: pressing("Cancel"),
    isOwn: true,
  },
  "a question to a project": {
    open: () => openProject(),
    field: "New chat in Harbour",
    async end() {
      await press(page(), "Send message");
      await page().waitForSelector('[aria-label="Answer"]');
    },
  },
  "a journal entry": {
    open: () => openProject("Sources", "Journal by day"),
    field: "Entry content",
    async end() {
      await pressText("button", "Save to");
      await page().waitForSelector("article ::-p-text(a journal entry)");
    },
  },
  "a project's instructions": {
    async open() {
      await openProject("Sources", "Journal by day");
      await pressText("summary", "Project instructions");
    },
    field: "Instructions for this project's chats",
    end: pressing("Save instructions"),
    isSavedEdit: true,
  },
  "an edited source": {
    open: () => openProject("Sources", "All sources", "Edit material"),
    field: "Title",
    text: "Call",
    end: pressing("Cancel"),
  },
  // In the other group, where no interview is open in the Co-pilot.
  "a preparation without an interview": {
    async open() {
      await changeGroup("Theo Almeida's workspace");
      await go("Co-pilot", "New Copilot Session");
    },
    field: "Paste the candidate resume text.",
    async end() {
      await page().locator('textarea[aria-label="Job description"]').fill("Tides.");
      await prepareAgent(page());
      await endInterview(page());
    },
  },
};

/** Waits until the form's field has this text. */
async function shows({ field }: Form, text = ""): Promise<void> {
  const selector = `::-p-aria([name="${field}"][role="textbox"])`;
  await until(`"${text}" in "${field}"`, async () => {
    const found = await page().waitForSelector(selector);
    return found?.evaluate((element, text) => (element as HTMLTextAreaElement).value === text, text);
  });
}

/** Opens one form after the other, in the same order. From a dialog, a notice leads on. */
async function visitAll(visit: (form: Form, name: string) => Promise<void>): Promise<void> {
  for (const [name, form] of Object.entries(FORMS)) {
    if (form.isOwn && seated !== MAYA) continue;
    await form.open();
    await visit(form, name);
    if (await page().$("[aria-modal]")) await pressNotice(name);
  }
  await changeGroup(HOME);
}

test("what is typed is there again after a notice, another view, another group and the group picker", async () => {
  await visitAll(async (form, name) => {
    await shows(form, form.text);
    await fill(page(), form.field, name);
  });
  await press(page(), "Create a group (partner access)");
  await enter();
  await visitAll(shows);
});

test("whoever signs in on the device next sees nothing of it", async () => {
  await application.current.crash();
  await enter();
  // It ends the session here.
  const passwords = { currentPassword: PASSWORD, newPassword: PASSWORD };
  await elsewhere[MAYA].ask("POST /api/auth/change-password", passwords);
  await see(page(), "Welcome back");
  await signIn(THEO);
  await enter();
  await visitAll((form) => shows(form, form.text));
});

test("after that crash of the page, the session's end and a quit, it is there again for its person", async () => {
  await application.current.restart();
  await signIn(MAYA);
  await enter();
  await visitAll(shows);
});

test("it is gone when it was saved or discarded", async () => {
  await visitAll(async (form, name) => {
    if (!form.end) return;
    await form.end();
    await form.open();
    await shows(form, form.isSavedEdit ? name : form.text);
  });
  // A form shows a saved edit either way, so the device is asked whether the draft of it has gone, too.
  const kept = await page().evaluate(() => {
    const drafts = Object.entries(localStorage).filter(([key]) => key.startsWith("form-draft:"));
    return JSON.stringify(drafts);
  });
  expect(Object.keys(FORMS).filter((name) => kept.includes(name))).toEqual(["an interview's preparation"]);
});
