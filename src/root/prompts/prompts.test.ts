import { beforeEach, expect, test, vi } from "vitest";
import { hasDraft } from "#client/drafts";
import type { PromptPreset } from "#lib/records/prompts";
import { testStorage } from "#lib/testStorage";
import { joinGroup } from "../../../server/testing";
import { openQuestion } from "../question";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import {
  draftPrompts,
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  removePrompt,
  savePromptAppState,
  savePromptLock,
} from "./library";
import { prompts } from "./prompts";

beforeEach(() => void vi.stubGlobal("localStorage", testStorage()));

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

const written = () => draftPrompts("p-1").get();
const titles = () => written().map(({ title }) => title);
const write = (fields: Partial<PromptPreset>, id?: string) =>
  draftPrompts("p-1").set((list) =>
    list.map((prompt) => (!id || prompt.id === id ? { ...prompt, ...fields } : prompt)),
  );
const save = () => savePromptAppState(written(), "p-1");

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

  write({ title: "APIs" }, "backend");
  await save();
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
  write({ title: "First" });
  const answer = network.hold("PUT /api/prompts/profiles/p-1");
  const saving = save();
  const letGo = await answer;
  write({ title: "Second" });
  letGo();
  await saving;
  expect(new Set(titles())).toEqual(new Set(["Second"]));
  await save();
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
    write(fields, id);
    return save();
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

test("a prompt that was removed elsewhere goes with the next save, and stays away", async () => {
  const { mara, stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  const [catchAll] = (await stored()).gptPromptPresets.filter(({ isCatchAll }: PromptPreset) => isCatchAll);
  await mara.ask("PUT /api/prompts/profiles/p-1", { state: { gptPromptPresets: [catchAll] } });
  for (const title of ["Others", "All others"]) {
    write({ title }, catchAll.id);
    await save();
    expect(titles()).toEqual([title]);
  }
  expect(hasDraft("prompts p-1")).toBe(false);
});

test("a removal is stored at once, without what else is being edited", async () => {
  const { stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  write({ title: "Draft" });
  await removePrompt(written().find(({ id }) => id === "backend")!);
  expect(titles()).toEqual(["Draft"]);
  expect((await stored()).gptPromptPresets).toMatchObject([{ title: "Default (all other roles)" }]);
});

test("a lock is saved at once, with all that was not saved yet, and outlasts a save that names none", async () => {
  const { mara, stored } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  write({ title: "Draft" });
  const lock = { salt: "00", hash: "ff" };
  await savePromptLock(lock);
  expect((await stored()).gptPromptPresets).toContainEqual(
    expect.objectContaining({ title: "Draft", text: "Stress APIs." }),
  );
  await mara.ask("PUT /api/prompts", { state: { gptPrompt: "Stress APIs first." } });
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

test("a prompt that is being written is there after another group and a crash, beside a teammate's change", async () => {
  const { mara, signUp, signIn, enter, openElsewhere } = await openLibrary();
  await ensurePromptLibraryLoaded("p-1");
  await loadPromptPresetBody("backend");
  write({ text: "Stress APIs and queues." }, "backend");

  const ownGroup = mara.orgId;
  await joinGroup(await signUp("Theo Almeida"), mara);
  signIn(mara);
  await enter();
  expect(hasDraft("prompts p-1")).toBe(false);
  await mara.enter(ownGroup);
  signIn(mara);
  await enter();
  await ensurePromptLibraryLoaded("p-1");
  expect(written()).toContainEqual(expect.objectContaining({ text: "Stress APIs and queues." }));

  const { state } = await mara.ask("GET /api/prompts/profiles/p-1");
  const renamed = state.gptPromptPresets.map((one: PromptPreset) => ({ ...one, title: `${one.title} 2` }));
  await mara.ask("PUT /api/prompts/profiles/p-1", { state: { gptPromptPresets: renamed } });
  openElsewhere();
  signIn(mara);
  await enter();
  await ensurePromptLibraryLoaded("p-1");
  const shown = written().find(({ id }) => id === "backend");
  expect(shown).toMatchObject({ title: "Backend 2", text: "Stress APIs and queues." });
  // Else the editor would wait for the stored text.
  expect(shown?.textLoaded).not.toBe(false);
  await save();
  expect(hasDraft("prompts p-1")).toBe(false);
});
