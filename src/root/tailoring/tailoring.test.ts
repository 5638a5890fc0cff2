import { expect, onTestFinished, test, vi } from "vitest";
import { patchStore } from "#lib/store";
import { startHeldModel } from "../../../server/ai/resume/heldModel";
import { testProfile } from "../../../server/ai/resume/testProfile";
import type { ServerOptions } from "../../../server/app";
import { joinGroup, shareProfile } from "../../../server/testing";
import { docxText, readDocxXml } from "../../rendering/testing/readDocuments";
import { ensureExportFile, exportBlobs } from "../exports/exportFiles";
import { jobsInputs as jobs } from "../jobs/forJobs";
import { refreshJobs } from "../jobs/list/loading";
import { loadJobsByIdsFromServer } from "../jobs/records/jobs";
import { navigation } from "../navigation/navigation";
import type { Outside } from "../outside";
import { saveGeneratedResumeAsPreset } from "../presets/adding";
import { closePresetPicker, presetPicker } from "../presets/picker";
import { profiles } from "../profiles/profiles";
import { openQuestion } from "../question";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { leaveWorkspace } from "../workspace/load";
import { changeProfileAutoFill } from "./autoFill";
import { chipInputs } from "./forTailoring";
import { cancelChipBuild, generateRow } from "./generating";
import { dismissRowProfileExport, saveEditedChipResume } from "./results";
import { findResult } from "./saving";
import { fillSelectedJobs, setPresetAtsThreshold } from "./smartFill";
import { genProgress, tailorCredits } from "./tailoringState";

const START = "POST /api/ai/resume/generate/async";
const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });
const said = () => toast.get()?.message;
const posting = (id: string, more = {}) => ({
  id,
  jobTitle: "Engineer",
  jobDescription: "We use Go.",
  ...more,
});

/** Ana's window, with so many jobs, and a resumes folder in memory. */
async function openTailoring(jobIds: string[], serverOptions?: Partial<ServerOptions>) {
  const files = new Map<string, ArrayBuffer>();
  const bridge: Outside["bridge"] = {
    getResumesDir: async () => "/resumes",
    fileExists: async (path) => files.has(path),
    async deleteFile(path) {
      files.delete(path);
      return true;
    },
    async saveBlob(bytes, path) {
      files.set(path, bytes as ArrayBuffer);
      return { ok: true };
    },
  };
  const root = await openRoot({ bridge }, serverOptions);
  const ana = await root.signUp("Ana Ruiz");
  await ana.ask("PUT /api/workspace/profiles/ana", { profile: testProfile });
  await ana.ask("PUT /api/workspace/profiles/twin", { profile: { ...testProfile, id: "twin" } });
  for (const id of jobIds) await ana.ask("POST /api/jobs", { job: posting(id) });
  root.signIn(ana);
  await root.enter();
  jobs.profiles.setSelectedProfileIds(["ana"]);
  await until(
    jobs.page,
    ({ remoteJobsBusy, totalFiltered }) => !remoteJobsBusy && totalFiltered === jobIds.length,
  );
  await until(tailorCredits, ({ remaining }) => remaining === 40);
  const save = (jobId: string, profileId: string, result: object) =>
    ana.ask("PUT /api/jobs/applications", { jobId, profileId, result });
  return { ...root, ana, files, save };
}

async function withHeldModel(jobIds: string[]) {
  const model = await startHeldModel();
  onTestFinished(model.stop);
  return { model, ...(await openTailoring(jobIds, { model: model.settings })) };
}

test("a chip that is tailored again keeps its slot, and a cancelled run does not end the next one", async () => {
  const { model, ana, network, save } = await withHeldModel(["a", "b"]);
  await save("a", "ana", { resumeJson: { name: "Before" } });
  await loadJobsByIdsFromServer(["a"]);
  void generateRow("a");
  await soon(() => expect(model.waiting()).toBe(1));
  await save("b", "ana", { resumeJson: { name: "Other" } });
  await loadJobsByIdsFromServer(["b"]);
  void generateRow("a");
  expect(Object.keys(genProgress.get())).toEqual(["a::ana"]);

  const restart = network.hold(START);
  cancelChipBuild("a", "ana");
  expect([said(), genProgress.get()]).toEqual(["Stopped in-flight generation for that chip.", {}]);
  void generateRow("a");
  (await restart)();
  await soon(() => {
    model.finish();
    expect(findResult("a", "ana")?.resumeJson.headline).toBe("Payments Engineer");
  });
  expect([network.count(START), (await ana.ask("GET /api/tailor-credits")).remaining]).toEqual([2, 39]);
});

test("smart fill leaves out a waiting chip that was cancelled, counts failures, and holds the list still", async () => {
  const { model, network } = await withHeldModel(["a", "b", "c", "d"]);
  jobs.batch.selectRows(["a", "b", "c", "d"], true);
  const filling = fillSelectedJobs();
  await soon(() => expect(model.waiting()).toBe(3));
  expect(genProgress.get()["d::ana"].message).toBe("Waiting...");
  cancelChipBuild("d", "ana");
  network.forget();
  refreshJobs();

  // Two of them get a resume, and the third gets nonsense twice.
  model.say("no { resume");
  model.finish();
  await soon(() => expect(model.waiting()).toBe(1));
  expect(network.count("GET /api/jobs")).toBe(0);
  model.finish("nonsense");
  await filling;
  expect(said()).toMatch(
    /^Smart fill: 2 generated\. 1 chip\(s\) could not be filled\. The AI model did not answer/,
  );
  expect([findResult("d", "ana"), genProgress.get(), tailorCredits.get().remaining]).toEqual([
    undefined,
    {},
    38,
  ]);
  await soon(() => expect(network.count("GET /api/jobs")).toBe(1));
});

test("a fill that is stopped does not claim that there was nothing to fill", async () => {
  const { model } = await withHeldModel(["a"]);
  jobs.batch.selectRows(["a"], true);
  const filling = fillSelectedJobs();
  await soon(() => expect(model.waiting()).toBe(1));
  cancelChipBuild("a", "ana");
  await filling;
  expect(said()).toBe("Stopped in-flight generation for that chip.");
});

test("credits that run out during a fill open one picker at its end, and none in another candidate's table", async () => {
  const ids = ["a", "b", "c", "d"];
  const { network } = await openTailoring(ids);
  patchStore(navigation, { activeTab: "jobs" });
  await saveGeneratedResumeAsPreset(
    "ana",
    { resumeJson: { name: "Ana Ruiz", headline: "Cook" } },
    "Cook",
    {},
  );
  setPresetAtsThreshold(100);
  jobs.batch.selectRows(ids, true);
  const offered = new Set<string | undefined>();
  onTestFinished(presetPicker.subscribe(() => offered.add(presetPicker.get()?.rowId)));
  /** Answers at the start that there are some. */
  const runOut = () => {
    let asked = 0;
    network.fail((address) =>
      address === "GET /api/tailor-credits" && asked++ > 0
        ? Response.json({ remaining: 0, limit: 40 })
        : undefined,
    );
  };
  runOut();
  await fillSelectedJobs();
  expect([...offered]).toEqual(["d"]);
  expect(said()).toMatch(/^Smart fill: 1 suggested\. Daily tailor credits are used up/);

  closePresetPicker();
  offered.clear();
  runOut();
  const filling = fillSelectedJobs();
  jobs.profiles.setSelectedProfileIds(["twin"]);
  await filling;
  expect([...offered]).toEqual([]);
});

/** A preset fills the chip of job "a", once its letter comes. */
async function fillWithHeldLetter() {
  const { network, save } = await openTailoring(["a"]);
  const resumeJson = { name: "Ana Ruiz", headline: "Engineer", summary: ["Engineer who uses Go."] };
  await saveGeneratedResumeAsPreset("ana", { resumeJson }, "Engineer", {});
  setPresetAtsThreshold(0);
  jobs.batch.selectRows(["a"], true);
  const letter = network.hold("POST /api/ai/cover-letter/tailor");
  const filling = fillSelectedJobs();
  const letGo = await letter;
  return { save, filling, letGo };
}

test("a preset whose letter comes after its chip was cancelled does not replace what was tailored since", async () => {
  const { filling, letGo } = await fillWithHeldLetter();
  cancelChipBuild("a", "ana");
  void generateRow("a");
  await soon(() => expect(findResult("a", "ana")).toBeDefined());
  letGo();
  await filling;
  expect(findResult("a", "ana")?.source).toBe("generated");
});

test("a fill leaves alone what a colleague has put into a chip and the window has missed", async () => {
  const { filling, letGo, save } = await fillWithHeldLetter();
  await save("a", "ana", { resumeJson: { headline: "By hand" } });
  letGo();
  await filling;
  expect([openQuestion.get(), said()]).toEqual([null, "No empty chips needed filling."]);
  expect(findResult("a", "ana")?.resumeJson.headline).toBe("By hand");
});

test("the tailor button says that a colleague has changed the resume meanwhile, and the chip shows theirs", async () => {
  const { model, ana, save } = await withHeldModel(["a"]);
  void generateRow("a");
  await soon(() => expect(model.waiting()).toBe(1));
  await save("a", "ana", { resumeJson: { headline: "By hand" } });
  model.finish();
  await soon(() => expect(said()).toMatch(/^This resume was changed meanwhile/));
  await soon(() => expect(findResult("a", "ana")?.resumeJson.headline).toBe("By hand"));
  expect((await ana.ask("GET /api/tailor-credits")).remaining).toBe(40);
});

test("a chip whose run failed while the window was away says so, and one that never started is free again", async () => {
  const { model, ana, enter } = await withHeldModel(["a", "b", "c", "d"]);
  jobs.batch.selectRows(["a", "b", "c", "d"], true);
  void fillSelectedJobs();
  await soon(() => expect(model.waiting()).toBe(3));
  const feed = await ana.openFeed();
  leaveWorkspace();
  model.say("no { resume");
  model.finish();
  await soon(() => expect(model.waiting()).toBe(1));
  model.finish("nonsense");
  await feed.next("generation.failed");

  await enter();
  await soon(() => expect(said()).toMatch(/could not be tailored: The AI model did not answer/));
  await soon(() => expect([genProgress.get(), tailorCredits.get().remaining]).toEqual([{}, 38]));
  await soon(() => expect(["a", "b", "c", "d"].filter((id) => findResult(id, "ana"))).toHaveLength(2));
});

test("a server that cannot be asked has not used up anybody's credits", async () => {
  const { network } = await openTailoring(["a"]);
  network.fail((address) => (address === "GET /api/tailor-credits" ? "cut" : undefined));
  await generateRow("a");
  expect(said()).not.toMatch(/used up/);
  expect([toast.get()?.variant, tailorCredits.get().remaining, genProgress.get()]).toEqual(["error", 40, {}]);
});

test("a list that was on its way does not erase a fresh result, and a teammate's appears by itself", async () => {
  const { ana, network, signUp } = await openTailoring(["a", "b"]);
  const older = network.hold("POST /api/jobs/by-ids");
  const loading = loadJobsByIdsFromServer(["a"]);
  const letGo = await older;
  void generateRow("a");
  await soon(() => expect(findResult("a", "ana")).toBeDefined());
  letGo();
  await loading;
  expect(findResult("a", "ana")?.atsScore).toBeGreaterThan(0);

  const theo = await signUp("Theo Almeida");
  await joinGroup(ana, theo);
  await shareProfile(ana, "ana", theo, "canView", "canApply");
  await theo.ask(START, { jobId: "b", profileId: "ana" });
  await soon(() => expect(findResult("b", "ana")?.resumeJson.name).toBe("Ana Ruiz"));
  await theo.ask("DELETE /api/jobs/applications/b/ana", {});
  await soon(() => expect(findResult("b", "ana")).toBeUndefined());
});

test("auto-fill takes every new job that its rules match, however many come, and no old one", async () => {
  const { ana, clock, signUp } = await openTailoring(["old"]);
  const theo = await signUp("Theo Almeida");
  await joinGroup(ana, theo);
  changeProfileAutoFill("twin", { enabled: true, searchQuery: "engineer" });
  const ids = ["n1", "n2", "n3", "n4", "n5", "n6", "n7"];
  await ana.ask("POST /api/jobs/old/analyze-jd", {});
  await theo.ask("POST /api/jobs", { job: posting("cook", { jobTitle: "Cook" }) });
  for (const id of ids) await theo.ask("POST /api/jobs", { job: posting(id) });
  await soon(() => {
    clock.pass(800);
    expect(ids.filter((id) => findResult(id, "twin"))).toEqual(ids);
  });
  expect([findResult("old", "twin"), findResult("cook", "twin")]).toEqual([undefined, undefined]);
});

test("a chip's file is its own, holds its present text, and goes with the chip, its profile or its job", async () => {
  const { files, save } = await openTailoring(["job-12345678"]);
  const id = "job-12345678";
  navigation.set((state) => ({ ...state, activeTab: "profiles" }));
  for (const profileId of ["ana", "twin"]) {
    await save(id, profileId, { resumeJson: { headline: `Of ${profileId}` }, renderTheme: "x/../../y" });
  }
  await loadJobsByIdsFromServer([id]);
  jobs.rows.changeRow(id, { exportFormat: "docx" });
  const read = async (profileId: string) => {
    const path = (await ensureExportFile(id, profileId)) ?? "";
    return [
      path,
      /Of \w+/.exec(docxText(await readDocxXml(new Blob([files.get(path) ?? ""]))))?.[0].slice(0, 6),
    ];
  };
  expect(await Promise.all([read("ana"), read("twin")])).toEqual([
    ["/resumes/Ana-Ruiz-job12345.docx", "Of ana"],
    ["/resumes/Ana-Ruiz-job12345-twin.docx", "Of twi"],
  ]);

  expect(await ensureExportFile(id, "ana", { forcePdf: true })).toBe("/resumes/Ana-Ruiz-job12345.pdf");
  expect(exportBlobs.get()[`${id}::ana`].path).toMatch(/docx$/);
  const edits = { base: { headline: "Of ana" }, edited: { headline: "Of now" } };
  await saveEditedChipResume(id, "ana", edits, findResult(id, "ana")?.generatedAt);
  expect([(await read("ana"))[1], files.has("/resumes/Ana-Ruiz-job12345.pdf")]).toEqual(["Of now", false]);
  // Changed on another device.
  await save(id, "ana", { resumeJson: { headline: "Of far" } });
  await loadJobsByIdsFromServer([id]);
  expect((await read("ana"))[1]).toBe("Of far");

  const removal = dismissRowProfileExport(id, "ana");
  openQuestion.get()?.answer(true);
  await removal;
  expect([...files.keys()]).toEqual(["/resumes/Ana-Ruiz-job12345-twin.docx"]);
  profiles.set((known) => known.filter((profile) => profile.id !== "twin"));
  await soon(() => expect(files.size).toBe(0));
  await save(id, "ana", { resumeJson: { headline: "Of new" } });
  await loadJobsByIdsFromServer([id]);
  expect((await read("ana"))[1]).toBe("Of new");
  jobs.rows.removeRow(id);
  await soon(() => expect(files.size).toBe(0));
});

test("a resume that can't be written in its format has a chip that says why", async () => {
  const { save } = await openTailoring(["a"]);
  patchStore(navigation, { activeTab: "jobs" });
  await save("a", "ana", { resumeJson: { name: "प्रिया शर्मा" } });
  await loadJobsByIdsFromServer(["a"]);
  const { files } = chipInputs;
  await soon(() => expect(files.get().exportFaults["a::ana"]).toContain("Please export as DOCX"));
  jobs.rows.changeRow("a", { exportFormat: "docx" });
  await soon(() => expect(files.get().exportFaults["a::ana"]).toBe(""));
  expect(files.get().exportBlobs["a::ana"]?.path).toMatch(/docx$/);
});

test("one's own PDF is safe from the tailor button, and leaves no file in its name that can't be downloaded", async () => {
  const { ana, files, network } = await openTailoring(["a"]);
  await ana.ask("PUT /api/jobs/applications/a/ana/document-copy", {
    fileName: "mine.pdf",
    base64: btoa("%PDF-1.4 mine"),
    result: { resumeJson: { name: "Candidate Name" }, source: "preset", contentKind: "preset_pdf_copy" },
  });
  await loadJobsByIdsFromServer(["a"]);
  network.fail((address) => (address.endsWith("/document") ? Response.json({}, { status: 404 }) : undefined));
  expect(jobs.generation.get().rowGenerateLocked).toEqual({ a: true });
  await expect(ensureExportFile("a", "ana")).rejects.toThrow();
  expect(files.size).toBe(0);
  network.mend();
  expect(await ensureExportFile("a", "ana")).toMatch(/^\/resumes\/Ana-Ruiz-asset-\w{12}\.pdf$/);
});
