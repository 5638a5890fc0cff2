import { expect, onTestFinished, test, vi } from "vitest";
import { startHeldModel } from "../../../../server/ai/resume/heldModel";
import { signUp, startTestServer } from "../../../../server/testing";
import { callServer } from "../../../client/backend/callServer";
import { openTestWindow, signInAt, startOddServer } from "../../../client/backend/testWindow";
import { createStore, patchStore } from "../../../lib/store";
import type { PendingProjectAttachment } from "../model/files";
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
    page.composer.draft.set({ text, attachments });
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
    expect(page.composer.draft.get()).toEqual({ text: "", attachments: [] });
    page.composer.draft.set({ text: "Meant for the second project", attachments: [FILE] });
    page.navigation.selectProject(first);
    expect(page.status.get().error).toContain("AI");
  }
  expect(page.composer.draft.get()).toEqual({ text: "When is it due?", attachments: [FILE] });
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
    const { model, workspace, page, leave, questions, ask, thread } = await start();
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
      expect(second.composer.draft.get()).toEqual({ text: "When is it due?", attachments: [FILE] });
      expect(second.status.get().error).toContain("AI");
    }
    expect(page.composer.draft.get().text).toBe("");
  },
);

test("what is being written waits for its project, also while another view is shown", async () => {
  const { workspace, page, leave, first, second } = await start();
  page.composer.write("When is it d");
  patchStore(page.sources.entry, { content: "Called J" });
  leave();
  const again = openPage(workspace).page;
  await soon(() => again.place.get().projectId).toBe(first);
  expect(again.composer.draft.get().text).toBe("When is it d");
  expect(again.sources.entry.get().content).toBe("Called J");
  again.navigation.selectProject(second);
  expect(again.composer.draft.get().text).toBe("");
});

test("instructions that are being typed outlast a reload of the list, and stay with their project", async () => {
  const { ann, page, first, second } = await start();
  const { sources, navigation } = page;
  sources.typeInstructions("Be br");
  patchStore(sources.entry, { content: "Called Jana." });
  await sources.saveEntry();
  expect(sources.instructions.get()).toBe("Be br");

  await sources.saveInstructions();
  await ann.ask(`PATCH /api/projects/${first}`, { instructions: "A teammate's." });
  await navigation.reloadProjects();
  expect(sources.instructions.get()).toBe("A teammate's.");
  sources.typeInstructions("Unsaved");
  navigation.selectProject(second);
  expect(sources.instructions.get()).toBe("");
});

test("what is typed into an entry while it is saved stays, to be saved next", async () => {
  const { page } = await start();
  const { sources } = page;
  const { id } = sources.materials.get()![0]!;
  await sources.edit(id);
  sources.change({ content: "Called Jana" });
  const saved = sources.saveChanges();
  sources.change({ content: "Called Jana back." });
  await saved;
  expect(sources.edited.get()?.edited.content).toBe("Called Jana back.");
  await sources.saveChanges();
  expect([sources.edited.get(), page.status.get().error]).toEqual([null, ""]);
  await sources.edit(id);
  expect(sources.edited.get()?.edited.content).toBe("Called Jana back.");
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
  expect([status.get().error, composer.draft.get().attachments]).toEqual([
    "scan.pdf exceeds the 15 MB limit.",
    [],
  ]);
  await composer.attach([small, small, small, small, large]);
  await composer.attach([small]);
  expect(composer.draft.get().attachments).toHaveLength(4);
});
