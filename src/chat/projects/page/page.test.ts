import { expect, onTestFinished, test, vi } from "vitest";
import { callServer } from "#client/backend/callServer";
import { openTestWindow, signInAt, startOddServer } from "#client/backend/testWindow";
import { beginDrafts } from "#client/drafts";
import type { CaptionGroup } from "#lib/records/projects";
import { createStore, patchStore } from "#lib/store";
import { startHeldModel } from "../../../../server/ai/resume/heldModel";
import { signUp, startTestServer } from "../../../../server/testing";
import type { PendingProjectAttachment } from "../model/files";
import { NO_CAPTION_GROUP } from "./projectActions";
import { createProjectsPage } from "./projectsPage";
import type { ProjectQuestion } from "./questions";

const ANSWER = JSON.stringify({ answer: "On Monday.", sources: [] });
const FILE: PendingProjectAttachment = {
  id: "f1",
  fileName: "task.txt",
  mimeType: "text/plain",
  dataBase64: btoa("Due on Monday."),
  size: 14,
  status: "ready",
  progress: 100,
};
type Page = ReturnType<typeof createProjectsPage>;

const composed = ({ composer }: Page) => ({
  text: composer.draft.get().get().text,
  files: composer.attachments.get(),
});
const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 10_000 });

function openPage(
  workspace: { serverUrl: string; clientId: string; orgId: string },
  questions = createStore<readonly ProjectQuestion[]>([]),
) {
  vi.stubGlobal("requestAnimationFrame", () => 0);
  vi.stubGlobal("document", { body: {} });
  const page = createProjectsPage({
    questions,
    workspace: createStore(workspace),
    ask: (address, ...sent) => callServer(workspace, address, ...sent),
    sendEdit: (send) => send(),
    interviews: createStore([]),
    profiles: createStore([]),
  });
  const leave = page.follow();
  onTestFinished(leave);
  return { page, leave, questions };
}

/** Two projects with a note each; the page opens on the first. */
async function start() {
  const model = await startHeldModel();
  const { url: serverUrl } = await startTestServer({ model: model.settings });
  onTestFinished(model.stop);
  const ann = await signUp(serverUrl, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Ann" } });
  async function addProject(name: string): Promise<string> {
    const { id } = (await ann.ask("POST /api/projects", { name, profileId: "p1" })).data.project;
    await ann.ask(`POST /api/projects/${id}/materials`, { type: "note", content: `Note of ${name}` });
    return id;
  }
  const [second, first] = [await addProject("Second"), await addProject("First")];
  const { clientId, orgId, token } = ann;
  openTestWindow();
  signInAt(serverUrl, { clientId, orgId, accessToken: token });
  const workspace = { serverUrl, clientId, orgId };
  const { page, leave, questions } = openPage(workspace);
  await soon(() => page.sources.materials.get()).toMatchObject([{ title: "Note of First" }]);

  async function ask(text: string, ...attachments: PendingProjectAttachment[]) {
    page.composer.write(text);
    page.composer.attachments.set(attachments);
    const sent = page.chats.send();
    // Before there is a chat for it.
    expect([thread(page.place.get().chatId), page.chats.thinking.get()]).toEqual([[text], true]);
    await soon(model.waiting).toBe(1);
    return { sent, chatId: page.place.get().chatId };
  }
  const thread = (chatId: string, shown = page) =>
    shown.chats.threads.get()[chatId].map(({ content }) => content);
  return { model, ann, workspace, page, leave, questions, first, second, ask, thread };
}

test("the first message stays while its answer is awaited, and the answer does not follow into another project", async () => {
  const { model, page, first, second, ask, thread } = await start();
  const { sent, chatId } = await ask("When is it due?");
  await page.loadSessionMessages(first, chatId);
  expect([thread(chatId), page.chats.thinking.get()]).toEqual([["When is it due?"], true]);

  const late = page.loadProjectMaterials(first);
  page.navigation.selectProject(second);
  expect(page.chats.thinking.get()).toBe(false);
  model.finish(ANSWER);
  await Promise.all([sent, late]);
  expect(page.place.get()).toMatchObject({ projectId: second, chatId: "" });
  await soon(() => page.sources.materials.get()).toMatchObject([{ title: "Note of Second" }]);
  await soon(() => thread(chatId)).toEqual(["When is it due?", "On Monday."]);
});

test.each([
  ["at once", false],
  ["when the person is back in its project", true],
])("a failed send gives text and files back %s, and leaves no empty chat", async (_, leaves) => {
  const { model, page, first, second, ask } = await start();
  const { sent } = await ask("When is it due?", FILE);
  if (leaves) page.navigation.selectProject(second);
  model.stop();
  await sent;
  expect(page.status.get().error).toContain("AI");
  if (leaves) {
    expect(composed(page)).toEqual({ text: "", files: [] });
    page.composer.write("Meant for the second project");
    page.composer.attachments.set([FILE]);
    page.navigation.selectProject(first);
    expect(page.status.get().error).toContain("AI");
  }
  expect(composed(page)).toEqual({ text: "When is it due?", files: [FILE] });
  expect(page.place.get()).toMatchObject({ projectId: first, chatId: "" });
  await page.loadProjectSessions(first);
  expect(page.known.get().sessionsByProjectId[first]).toEqual([]);
});

test.each([
  ["its answer", true],
  ["text and file", false],
])(
  "whoever leaves the page while an answer is awaited finds the question, then %s",
  async (_, isAnswered) => {
    const { model, workspace, leave, questions, ask, thread } = await start();
    const { sent, chatId } = await ask("When is it due?", FILE);
    leave();
    const second = openPage(workspace, questions).page;
    expect([second.place.get().chatId, second.chats.thinking.get(), second.busy.get()]).toEqual([
      chatId,
      true,
      true,
    ]);
    expect(thread(chatId, second)).toEqual(["When is it due?"]);

    if (isAnswered) model.finish(ANSWER);
    else model.stop();
    await sent;
    await soon(second.busy.get).toBe(false);
    if (isAnswered) {
      await soon(() => thread(chatId, second)).toEqual(["When is it due?", "On Monday."]);
      await soon(questions.get).toEqual([]);
    } else {
      expect(composed(second)).toEqual({ text: "When is it due?", files: [FILE] });
      expect(second.status.get().error).toContain("AI");
    }
    expect(composed(second).text).toBe(isAnswered ? "" : "When is it due?");
  },
);

test("what is being written waits in its own project, also through a quit, and a question until it is answered", async () => {
  const { model, workspace, page, leave, first, second, ask } = await start();
  const write = (shown: Page, word: string) => {
    shown.composer.write(`Question ${word}`);
    patchStore(shown.sources.entry.get(), { title: `Title ${word}`, content: `Entry ${word}` });
    patchStore(shown.sources.instructions.get(), { instructions: `Instructions ${word}` });
  };
  const written = ({ composer, sources }: Page) =>
    [composer.draft, sources.entry, sources.instructions].flatMap((draft) =>
      Object.values(draft.get().get()),
    );
  const words = (word: string) =>
    ["Question", "Title", "Entry", "Instructions"].map((one) => `${one} ${word}`);

  write(page, "one");
  page.navigation.openSources();
  page.navigation.openPortal();
  expect(written(page)).toEqual(words("one"));
  page.navigation.selectProject(second);
  expect(written(page)).toEqual(["", "", "", ""]);
  write(page, "two");
  page.navigation.selectProject(first);
  expect(written(page)).toEqual(words("one"));

  const { sent } = await ask("When is it due?");
  leave();
  beginDrafts(Date.now());
  const again = openPage(workspace).page;
  await soon(() => again.place.get().projectId).toBe(first);
  expect(composed(again).text).toBe("When is it due?");
  again.navigation.selectProject(second);
  expect(written(again)).toEqual(words("two"));
  model.stop();
  await sent;
});

test("an entry is filed where it was written, and its kind stays for the next", async () => {
  const { ann, page, first, second } = await start();
  const { sources, navigation } = page;
  patchStore(sources.entryKind, { type: "ticket", materialRole: "canonical" });
  patchStore(sources.entry.get(), { content: "Called Jana." });
  const saved = sources.saveEntry();
  navigation.selectProject(second);
  patchStore(sources.entry.get(), { content: "Called Jon." });
  await saved;
  expect(sources.entry.get().get().content).toBe("Called Jon.");
  navigation.selectProject(first);
  expect(sources.entry.get().get()).toEqual({ title: "", content: "" });
  expect(sources.entryKind.get()).toEqual({ type: "ticket", materialRole: "canonical" });
  const contents = async (id: string) =>
    (await ann.ask(`GET /api/projects/${id}/materials`)).data.materials.map(
      ({ content }: { content: string }) => content,
    );
  expect(await contents(first)).toContain("Called Jana.");
  expect(await contents(second)).toEqual(["Note of Second"]);
});

test("an entry that was sent without an answer, and removed since, is written anew", async () => {
  const { ann, page, first } = await start();
  patchStore(page.sources.entry.get(), { content: "Call Jana." });
  const send = fetch;
  vi.stubGlobal("fetch", async (...request: Parameters<typeof fetch>) => {
    await send(...request);
    throw new TypeError("Failed to fetch");
  });
  await page.sources.saveEntry();
  vi.stubGlobal("fetch", send);

  const address = `/api/projects/${first}/materials` as const;
  const listed = async () => (await ann.ask(`GET ${address}`)).data.materials;
  const [lost] = await listed();
  await ann.ask(`DELETE ${address}/${lost.id}`);
  await page.sources.saveEntry();
  expect(await listed()).toMatchObject([{ content: "Call Jana." }, { content: "Note of First" }]);
});

test("instructions that nobody is typing follow a teammate's; typed ones outlast a reload of the list", async () => {
  const { ann, page, first } = await start();
  const { sources, navigation } = page;
  const instructions = () => sources.instructions.get().get().instructions;
  patchStore(sources.instructions.get(), { instructions: "Be brief." });
  await navigation.reloadProjects();
  expect(instructions()).toBe("Be brief.");

  await sources.saveInstructions();
  await ann.ask(`PATCH /api/projects/${first}`, { instructions: "A teammate's." });
  await navigation.reloadProjects();
  expect(instructions()).toBe("A teammate's.");
});

test("what is typed into an entry is there when it is edited again, and stays while it is saved", async () => {
  const { page } = await start();
  const { sources } = page;
  const { id } = sources.materials.get()![0]!;
  const type = (content: string) => patchStore(sources.edited.get()!.draft, { content });
  const text = () => sources.edited.get()?.draft.get().content;
  await sources.edit(id);
  type("Called J");
  sources.closeEditor();
  beginDrafts(Date.now());
  await sources.edit(id);
  expect(text()).toBe("Called J");

  type("Called Jana");
  const saved = sources.saveChanges();
  type("Called Jana back.");
  await saved;
  expect(text()).toBe("Called Jana back.");
  await sources.saveChanges();
  expect([sources.edited.get(), page.status.get().error]).toEqual([null, ""]);
  await sources.edit(id);
  expect(text()).toBe("Called Jana back.");
});

test("deleting leads to the portal and to the next project; the device remembers what is left", async () => {
  const { ann, page, workspace, first, second } = await start();
  const newChat = async () =>
    (await ann.ask(`POST /api/projects/${first}/chat/sessions`, {})).data.session.id;
  const [kept, deleted] = [await newChat(), await newChat()];
  await page.loadProjectSessions(first);
  page.navigation.openChat(first, deleted);
  await page.chats.deleteChat(first, deleted);
  expect(page.place.get().chatId).toBe("");
  expect(page.known.get().sessionsByProjectId[first]).toMatchObject([{ id: kept }]);

  page.composer.write("Nobody needs to know");
  await page.actions.deleteSelected();
  await soon(() => page.sources.materials.get()).toMatchObject([{ title: "Note of Second" }]);
  const silent = await startOddServer(() => {});
  const { page: reopened } = openPage({ ...workspace, serverUrl: silent.url });
  expect(reopened.project.get()?.id).toBe(second);
  expect(Object.keys(reopened.known.get().materialsByProjectId)).toEqual([second]);
});

test("one file that is too large refuses its batch, and what has no room is passed over", async () => {
  openTestWindow();
  const { composer, status } = openPage({ serverUrl: "", clientId: "", orgId: "" }).page;
  const [small, large] = [
    new File(["a"], "a.txt"),
    new File([new Uint8Array(15 * 1024 ** 2 + 1)], "scan.pdf"),
  ];
  await composer.attach([small, large]);
  expect([status.get().error, composer.attachments.get()]).toEqual(["scan.pdf exceeds the 15 MB limit.", []]);
  await composer.attach([small, small, small, small, large]);
  await composer.attach([small]);
  expect(composer.attachments.get()).toHaveLength(4);
});

test("an interview proposes a name for its project, but not in place of one that was typed", () => {
  const { actions } = openPage({ serverUrl: "", clientId: "", orgId: "" }).page;
  actions.captionGroups.set(
    ["Acme", "Bolt"].map((companyName) => ({ id: companyName, companyName }) as CaptionGroup),
  );
  const nameAfter = (anchorId: string) => {
    actions.chooseAnchor(anchorId);
    return actions.form.get().name;
  };
  expect(["Acme", NO_CAPTION_GROUP, "Bolt"].map(nameAfter)).toEqual(["Acme", "Acme", "Bolt"]);
  patchStore(actions.form, { name: "Harbour" });
  expect(nameAfter("Acme")).toBe("Harbour");
});
