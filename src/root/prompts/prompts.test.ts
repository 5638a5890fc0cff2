import { expect, test } from "vitest";
import { patchStore } from "../../lib/store";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import {
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  savePromptAppState,
  savePromptLock,
} from "./library";
import { prompts } from "./prompts";

async function openLibrary() {
  const root = await openRoot();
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

const titles = () => prompts.get().gptPromptPresets.map(({ title }) => title);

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

test("what is typed while the library is being saved stays", async () => {
  const { network } = await openLibrary();
  await ensurePromptLibraryLoaded();
  const answer = network.hold("PUT /api/prompts");
  const saving = savePromptAppState({ gptPrompt: "Stay short." });
  const letGo = await answer;
  const renamed = prompts.get().gptPromptPresets.map((prompt) => ({ ...prompt, title: "APIs" }));
  patchStore(prompts, { gptPromptPresets: renamed });
  letGo();
  await saving;
  expect(new Set(titles())).toEqual(new Set(["APIs"]));
  expect(prompts.get().gptPrompt).toBe("Stay short.");

  network.fail((address) => (address === "PUT /api/prompts" ? Response.json({ state: {} }) : undefined));
  await savePromptAppState({});
  expect(new Set(titles())).toEqual(new Set(["APIs"]));
});

test("a lock is saved at once, without the prompts, and outlasts a save that names none", async () => {
  const { mara, stored } = await openLibrary();
  const lock = { salt: "00", hash: "ff" };
  await savePromptLock(lock);
  expect((await stored()).gptPromptPresets).toContainEqual(expect.objectContaining({ text: "Stress APIs." }));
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
