import { expect, test } from "vitest";
import type { PromptPreset } from "../../lib/records/prompts";
import { patchStore } from "../../lib/store";
import { testStorage } from "../../lib/testStorage";
import { keepUnsavedChanges } from "../closing";
import { openQuestion } from "../question";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import {
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  removePrompt,
  savePromptAppState,
  savePromptLock,
} from "./library";
import { prompts } from "./prompts";

async function openLibrary(options?: Parameters<typeof openRoot>[0]) {
  const root = await openRoot(options);
  const mara = await root.signUp("Mara Lind");
  await mara.ask("PUT /api/workspace/profiles/p-1", { profile: { id: "p-1" } });
  const backend = { id: "backend", title: "Backend", text: "Stress APIs.", segments: ["Backend"] };
  await mara.ask("PUT /api/prompts/profiles/p-1", {
    state: { gptPromptPresets: [backend], gptPromptActivePresetIdByProfileId: { "p-1": "backend" } },
  });
  root.signIn(mara);
  await root.enter();
  const stored = async () => {
    const { state } = await mara.ask("GET /api/app-state/settings?includePrompts=1");
    return state;
  };
  return { ...root, mara, stored };
}

const titles = () =>
  prompts.get().gptPromptPresets.flatMap(({ profileId, title }) => (profileId ? [title] : []));

test("prompts that were never loaded are not replaced", async () => {
  const { network, stored } = await openLibrary();
  network.fail();
  await ensurePromptLibraryLoaded("p-1");
  network.mend();
  await savePromptAppState(
    [{ id: "x", title: "Mine", text: "", profileId: "p-1", segments: [], isCatchAll: false }],
    "p-1",
  );
  expect(toast.get()).toEqual({ message: "Prompt save failed.", variant: "error" });
  const { gptPromptPresets } = await stored();
  expect(gptPromptPresets.map(({ id }: { id: string }) => id)).toContain("backend");
});

test("a profile's prompts come once, and an edit keeps the texts that were not loaded", async () => {
  const { network, stored } = await openLibrary();
  expect(prompts.get().gptPromptActivePresetIdByProfileId).toEqual({ "p-1": "backend" });
  await Promise.all([ensurePromptLibraryLoaded("p-1"), ensurePromptLibraryLoaded("p-1")]);
  expect(network.count("GET /api/prompts/profiles/p-1")).toBe(1);
  expect(titles()).toContain("Backend");

  const renamed = prompts
    .get()
    .gptPromptPresets.map((prompt) => (prompt.id === "backend" ? { ...prompt, title: "APIs" } : prompt));
  patchStore(prompts, { gptPromptPresets: renamed });
  await savePromptAppState(renamed, "p-1");
  expect(titles()).toContain("APIs");
  expect((await loadPromptPresetBody("backend"))?.text).toBe("Stress APIs.");
  const { gptPromptPresets, gptPromptActivePresetIdByProfileId } = await stored();
  expect(gptPromptPresets).toContainEqual(
    expect.objectContaining({ id: "backend", title: "APIs", text: "Stress APIs." }),
  );
  expect(gptPromptActivePresetIdByProfileId).toEqual({ "p-1": "backend" });
});

test("what is typed while prompts are being saved stays, and is saved next", async () => {
  const { network, stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  const rename = (title: string) =>
    patchStore(prompts, {
      gptPromptPresets: prompts.get().gptPromptPresets.map((prompt) => ({ ...prompt, title })),
    });
  rename("First");
  const answer = network.hold("PUT /api/prompts/profiles/p-1");
  const saving = savePromptAppState(prompts.get().gptPromptPresets, "p-1");
  const letGo = await answer;
  rename("Second");
  letGo();
  await saving;
  expect(new Set(titles())).toEqual(new Set(["Second"]));
  await savePromptAppState(prompts.get().gptPromptPresets, "p-1");
  expect((await stored()).gptPromptPresets).toMatchObject([{ title: "Second" }, { title: "Second" }]);
});

test("a save keeps what others did to the prompts meanwhile, and asks where both wrote", async () => {
  const { mara, stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  await loadPromptPresetBody("backend");
  // On the laptop, which was opened before and after.
  const { gptPromptPresets } = await stored();
  const [catchAll] = gptPromptPresets.filter(({ isCatchAll }: PromptPreset) => isCatchAll);
  const edit = (id: string, fields: Partial<PromptPreset>) => {
    const edited = prompts
      .get()
      .gptPromptPresets.map((prompt) => (prompt.id === id ? { ...prompt, ...fields } : prompt));
    patchStore(prompts, { gptPromptPresets: edited });
    return savePromptAppState(edited, "p-1");
  };
  const elsewhere = (...changed: object[]) =>
    mara.ask("PUT /api/prompts/profiles/p-1", {
      state: { gptPromptPresets: changed, gptPromptLock: { salt: "1", hash: "1" } },
    });
  const mobile = { id: "mobile", title: "Mobile", text: "Phones.", segments: ["Mobile"] };

  await elsewhere(
    { id: "backend", title: "Backend", text: "Theirs.", segments: ["Backend"] },
    catchAll,
    mobile,
  );
  await loadPromptPresetBody(catchAll.id);
  await edit(catchAll.id, { text: "Mine." });
  expect(titles()).toContain("Mobile");
  expect((await stored()).gptPromptPresets).toMatchObject([
    { text: "Theirs." },
    { text: "Mine." },
    { text: "Phones." },
  ]);
  expect((await stored()).gptPromptLock).toEqual({ salt: "1", hash: "1" });

  await elsewhere({ id: "backend", title: "Backend", text: "Theirs again." }, catchAll);
  const saving = edit("backend", { text: "Mine too." });
  const question = await until(openQuestion, Boolean);
  expect(question?.text).toContain("Theirs again.");
  question?.answer(true);
  await saving;
  const { gptPromptPresets: last } = await stored();
  expect(last).toMatchObject([{ text: "Mine too." }, { isCatchAll: true }]);
});

test("a removal is stored at once, without what else is being edited", async () => {
  const { stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  const edited = prompts.get().gptPromptPresets.map((prompt) => ({ ...prompt, title: "Draft" }));
  patchStore(prompts, { gptPromptPresets: edited });
  await removePrompt(edited.find(({ id }) => id === "backend")!);
  expect(titles()).toEqual(["Draft"]);
  expect((await stored()).gptPromptPresets).toMatchObject([{ title: "Default (all other roles)" }]);
});

test("a lock is saved at once, with all that was not saved yet, and outlasts a save that names none", async () => {
  const { mara, stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  const edited = prompts.get().gptPromptPresets.map((prompt) => ({ ...prompt, title: "Draft" }));
  patchStore(prompts, { gptPromptPresets: edited });
  const lock = { salt: "00", hash: "ff" };
  await savePromptLock(lock);
  expect((await stored()).gptPromptPresets).toContainEqual(
    expect.objectContaining({ title: "Draft", text: "Stress APIs." }),
  );
  await mara.ask("PUT /api/prompts", { state: { gptPrompt: "From an older window" } });
  expect((await stored()).gptPromptLock).toEqual(lock);
});

test("on entry, the star of a prompt that is gone moves to the profile's catch-all", async () => {
  const { mara, openElsewhere, signIn, enter } = await openLibrary();
  await mara.ask("PUT /api/prompts/profiles/p-1", {
    state: { gptPromptPresets: [], gptPromptActivePresetIdByProfileId: { "p-1": "backend" } },
  });
  openElsewhere();
  signIn(mara);
  await enter();
  await until(prompts, (state) => state.gptPromptActivePresetIdByProfileId["p-1"] === "preset-catchall-p-1");
});

test("a prompt's text that nobody saved is there again after the window was closed, beside a teammate's change", async () => {
  const { mara, signIn, enter, openElsewhere } = await openLibrary({ storage: testStorage() });
  await ensurePromptLibraryLoaded("p-1");
  await loadPromptPresetBody("backend");
  const change = (fields: Partial<PromptPreset>) =>
    prompts.get().gptPromptPresets.map((one) => (one.id === "backend" ? { ...one, ...fields } : one));
  patchStore(prompts, { gptPromptPresets: change({ text: "Stress APIs and queues." }) });
  keepUnsavedChanges();

  const { state } = await mara.ask("GET /api/prompts/profiles/p-1");
  const renamed = state.gptPromptPresets.map((one: PromptPreset) => ({ ...one, title: `${one.title} 2` }));
  await mara.ask("PUT /api/prompts/profiles/p-1", { state: { gptPromptPresets: renamed } });
  openElsewhere();
  signIn(mara);
  await enter();
  await ensurePromptLibraryLoaded("p-1");
  const shown = prompts.get().gptPromptPresets.find(({ id }) => id === "backend");
  expect(shown).toMatchObject({ title: "Backend 2", text: "Stress APIs and queues." });
  // Else the editor would fetch the stored text in its place.
  expect(shown?.textLoaded).not.toBe(false);
});
