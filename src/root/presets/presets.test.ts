import { expect, test } from "vitest";
import { makeProgressKey } from "#lib/jobs/rows";
import { patchStore } from "#lib/store";
import { setHiddenSectionsForProfile } from "../exports/exportSettings";
import { loadJobsByIdsFromServer } from "../jobs/records/jobs";
import { changeRows, findRow, resultsByRowAndProfile, rows } from "../jobs/records/workingCopies";
import { navigation } from "../navigation/navigation";
import { openQuestion } from "../question";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { saveGeneratedResumeAsPreset } from "./adding";
import { applyPresetToChip } from "./apply";
import { fetchAndMergeRemotePresets, getProfilePresets, presetContents } from "./library";
import { applyPresetResumeToRow, openPresetPickerForStagedChip, presetPicker } from "./picker";

const written = {
  resumeJson: {
    name: "Mara Lind",
    headline: "Engineer | PostgreSQL | Target role: Platform | Backend",
    volunteer: [{ organization: "A party" }],
    experience: [{ companyName: "Quill", bullets: ["Moved the ledger to PostgreSQL."] }],
    coverLetter: { paragraphs: ["Dear first employer,"] },
  },
};
const save = () => saveGeneratedResumeAsPreset("p1", written, "Backend", { fileBase: "Backend Engineer" });

async function openWorkspace() {
  const files = new Map<string, Uint8Array>();
  const root = await openRoot({
    bridge: {
      getResumesDir: async () => "/resumes",
      fileExists: async (path) => files.has(path),
      readFile: async (path) => files.get(path)!,
      saveBlob: async (bytes, path) => ({ ok: !!files.set(path, new Uint8Array(bytes)) }),
    },
  });
  const mara = await root.signUp("Mara Lind");
  await mara.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Backend" } });
  for (const id of ["Alder", "Birch"]) {
    const job = {
      id,
      url: `https://jobs.example/${id}`,
      companyName: id,
      jobDescription: "We run PostgreSQL.",
    };
    await mara.ask("POST /api/jobs", { job });
  }
  root.signIn(mara);
  await root.enter();
  await loadJobsByIdsFromServer(["Alder", "Birch"]);
  return { ...root, mara };
}

const letterOf = (rowId: string) =>
  resultsByRowAndProfile.get()[makeProgressKey(rowId, "p1")].resumeJson.coverLetter;

test("no job gets the letter or the title of another, nor what was hidden, even when its own letter can't be written", async () => {
  const { network } = await openWorkspace();
  setHiddenSectionsForProfile("p1", ["volunteer"]);
  await save();
  const [{ id, resumeJson }] = getProfilePresets("p1");
  expect(resumeJson).not.toHaveProperty("coverLetter");
  expect(resumeJson).toMatchObject({ headline: "Engineer | PostgreSQL", volunteer: [] });

  expect(await applyPresetToChip("Alder", "p1", id)).toBe("applied");
  expect(letterOf("Alder")?.paragraphs?.[0]).toBe("Dear Alder hiring team,");
  expect(toast.get()?.message).toBe("Selected preset (Backend) with a job-tailored cover letter.");

  network.fail((address) =>
    address.includes("cover-letter") ? new Response("{}", { status: 424 }) : undefined,
  );
  expect(await applyPresetToChip("Birch", "p1", id)).toBe("applied");
  expect(letterOf("Birch")).toBeUndefined();
  expect(toast.get()?.message).toBe("Preset applied; cover letter could not be tailored for this job.");
  // The device that sent the PDF has it.
  expect(network.count(`GET /api/profiles/p1/presets/${id}/document`)).toBe(0);
});

test("a preset that was stored is saved though the listing fails, and its twin is asked about", async () => {
  const { network } = await openWorkspace();
  network.fail((address) =>
    address === "GET /api/profiles/presets" ? new Response("{}", { status: 400 }) : undefined,
  );
  await save();
  expect(toast.get()).toEqual({ message: "Saved to Backend preset library.", variant: "success" });

  const again = save();
  (await until(openQuestion, Boolean))?.answer(false);
  await again;
  expect(toast.get()?.message).toBe('Same content is already saved as "Backend" in the preset library.');
  expect(getProfilePresets("p1")).toMatchObject([{ fileName: "Backend-Engineer.pdf" }]);
});

test("the presets of many profiles are asked for in a request's body: their ids don't fit into an address", async () => {
  const { network } = await openWorkspace();
  await fetchAndMergeRemotePresets(Array.from({ length: 9 }, (_, index) => `p${index}`));
  expect(network.count("POST /api/profiles/presets/list")).toBe(1);
});

test("a preset that a teammate has removed is not applied", async () => {
  const { mara } = await openWorkspace();
  await save();
  const [{ id }] = getProfilePresets("p1");
  await mara.ask(`DELETE /api/profiles/p1/presets/${id}`, {});
  expect(await applyPresetToChip("Alder", "p1", id)).toBe("failed");
  expect(toast.get()?.message).toContain("no longer available");
  expect(resultsByRowAndProfile.get()).toEqual({});
});

test("a saved resume whose content can't be fetched is not applied as something else", async () => {
  const { network } = await openWorkspace();
  await save();
  const [{ id }] = getProfilePresets("p1");
  presetContents.get().forget("p1", id);
  network.fail((address) =>
    address === `GET /api/profiles/p1/presets/${id}` ? new Response("{}", { status: 400 }) : undefined,
  );
  expect(await applyPresetToChip("Alder", "p1", id)).toBe("failed");
  expect(resultsByRowAndProfile.get()).toEqual({});
});

test("a resume that came while the picker was open is replaced only after a question", async () => {
  const { mara } = await openWorkspace();
  await save();
  const [{ id }] = getProfilePresets("p1");
  patchStore(navigation, { activeTab: "jobs" });
  const choose = async (jobId: string, isReplaced: boolean) => {
    await openPresetPickerForStagedChip(jobId, "p1");
    const result = { resumeJson: { headline: "Written by hand" } };
    await mara.ask("PUT /api/jobs/applications", { jobId, profileId: "p1", result });
    const choice = applyPresetResumeToRow(id);
    const question = await until(openQuestion, Boolean);
    expect(question?.text).toContain("Resume now says: “Written by hand”");
    question?.answer(isReplaced);
    await choice;
    expect(presetPicker.get()).toBeNull();
    const { application } = await mara.ask(`GET /api/jobs/applications/${jobId}/p1`);
    const shown = resultsByRowAndProfile.get()[makeProgressKey(jobId, "p1")];
    expect(shown.resumeJson).toEqual(application.resumeJson);
    return application.source;
  };
  expect([await choose("Alder", false), await choose("Birch", true)]).toEqual([undefined, "preset"]);
});

test("the picker opens only in the sight of the jobs, and ranks anew when the posting changes", async () => {
  await openWorkspace();
  await save();
  patchStore(navigation, { activeTab: "copilot" });
  await openPresetPickerForStagedChip("Alder", "p1");
  expect(presetPicker.get()).toBeNull();
  patchStore(navigation, { activeTab: "jobs" });
  rows.set([findRow("Alder")!]);
  await openPresetPickerForStagedChip("Alder", "p1");
  const missing = () => presetPicker.get()?.candidates?.[0].breakdown?.missingKeywords;
  await until(presetPicker, () => missing()?.length === 0);
  changeRows((row) => ({ ...row, jobDescription: "We run Kafka." }));
  await until(presetPicker, () => missing()?.length === 1);
  expect(missing()).toEqual(["kafka"]);
  patchStore(navigation, { activeTab: "copilot" });
  expect(presetPicker.get()).toBeNull();
});
