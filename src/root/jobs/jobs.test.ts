import { expect, onTestFinished, test } from "vitest";
import { subscribeActivityEvents } from "#client/notifications/activity";
import { newFilterRule } from "#lib/jobs/list/filters";
import { normalizeJobRow } from "#lib/jobs/rows";
import { patchStore, type Readable } from "#lib/store";
import type { Server } from "../../../server/frame/server";
import { type Json, joinGroup, PASSWORD, type TestWindow } from "../../../server/testing";
import { navigation } from "../navigation/navigation";
import { outside } from "../outside";
import { selectProfiles } from "../profiles/profiles";
import { openQuestion } from "../question";
import { connection } from "../session/connection";
import { session } from "../session/session";
import { signOut, switchOrganization } from "../session/signIn";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { leaveWorkspace } from "../workspace/load";
import { handleBatchAction } from "./actions/batch";
import { openJobInKestrova, openJobRow } from "./actions/opening";
import { jobsInputs as jobs } from "./forJobs";
import { applyFeedFilters, jobList } from "./list/jobList";
import { refreshJobs } from "./list/loading";
import { resultsByRowAndProfile } from "./records/workingCopies";

const RESUME = { name: "Mara Lind", summary: ["Builds services in Go."] };

const addJob = async (person: TestWindow, job: object): Promise<Json> =>
  (await person.ask("POST /api/jobs", { job: { jobDescription: "We use Go.", ...job } })).job;

const tailor = (person: TestWindow, jobId: string, profileId = "p1") =>
  person.ask("PUT /api/jobs/applications", { jobId, profileId, result: { resumeJson: RESUME } });

/** Mara works in her own group, which Theo has joined. */
async function openJobs(...given: object[]) {
  const root = await openRoot();
  const theo = await root.signUp("Theo Almeida");
  const mara = await root.signUp("Mara Lind");
  await joinGroup(mara, theo);
  await mara.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Backend" } });
  for (const job of given) await addJob(mara, job);
  root.signIn(mara);
  await root.enter();
  await isLoaded(given.length);
  return { ...root, theo, mara };
}

const isLoaded = (total: number) =>
  until(jobs.page, ({ remoteJobsBusy, totalFiltered }) => !remoteJobsBusy && totalFiltered === total);
const idsShown = () => jobs.page.get().pageRows.map(({ id }) => id);
const shown = (id: string) => jobs.page.get().pageRows.find((row) => row.id === id);
const isShown = (...ids: string[]) => until(jobs.page, () => idsShown().join() === ids.join());
const isTold = (text: string) => until(toast as Readable<Json>, (told) => told?.message.includes(text));
const isOnServer = async (person: TestWindow, id: string) =>
  (await person.ask("POST /api/jobs/by-ids", { jobIds: [id] })) as Json;

test("the list follows its search, its filters and its pages", async () => {
  const { network } = await openJobs(
    ...["a", "b", "c", "d"].map((id, index) => ({ id, jobTitle: `Cook ${id}`, createdAtMs: 9000 - index })),
    { id: "e", jobTitle: "Baker", tags: ["Remote"], createdAtMs: 5 },
  );
  jobs.list.setPageSize(2);
  await isShown("a", "b");
  jobs.list.setPage(3);
  await isShown("e");
  network.forget();
  jobs.list.setSearchInput("cook");
  jobs.list.commitJobSearch();
  jobs.list.toggleSort("jobTitle");
  jobs.list.toggleSort("jobTitle");
  await isShown("d", "c");
  expect(network.count("GET /api/jobs")).toBe(1);
  expect(jobs.page.get()).toMatchObject({ totalFiltered: 4, totalPages: 2 });
  expect(jobs.rows.get().availableTags).toEqual(["Remote"]);
});

test("rules and the switch for new jobs look through all pages", async () => {
  const { theo } = await openJobs(
    ...Array.from({ length: 7 }, (_, index) => ({
      id: `j${index}`,
      companyName: index % 2 ? "Acme" : "Bolt",
    })),
  );
  jobs.list.setPageSize(2);
  await isLoaded(7);
  const acme = newFilterRule({ field: "company", value: "acme" });
  const filterExpression = { op: "and" as const, rules: [acme], groups: [] };
  applyFeedFilters({ columnFilters: jobList.get().columnFilters, filterExpression });
  await isLoaded(3);
  expect(jobs.page.get().totalPages).toBe(2);
  jobs.list.setPage(2);
  expect(idsShown()).toHaveLength(1);
  jobs.rows.addRow();
  await jobs.editor.saveJob({ url: "", jobDescription: "", jobLocations: ["US"], companyName: "Bolt" });
  expect(toast.get()?.message).toBe("The job is saved, but your filters hide it.");

  jobs.list.setFilterExpression({ op: "and", rules: [], groups: [] });
  jobs.list.setSearchInput("acme");
  jobs.list.commitJobSearch();
  await isLoaded(3);
  const seen = new Set<number>();
  const stop = jobs.page.subscribe(() => seen.add(jobs.page.get().totalFiltered));
  jobs.rows.addRow();
  await jobs.editor.saveJob({ url: "", jobDescription: "", jobLocations: ["US"], companyName: "Bolt" });
  stop();
  expect(seen).not.toContain(4);

  jobs.feeds.resetFeed();
  jobs.newJobs.setShowNewJobsOnly(true);
  await isLoaded(0);
  await addJob(theo, { id: "late" });
  await isShown("late");
  jobs.rows.changeRow("late", { tags: ["Seen"] });
  jobs.newJobs.removeJobBookmark("late");
  expect(idsShown()).toEqual([]);
});

test("of thousands of jobs, rules find the last, a file knows it, and all can be selected", async () => {
  const servers: Server[] = [];
  const fill = async (server: Server) => {
    servers.push(server);
  };
  const root = await openRoot({}, { fill });
  const mara = await root.signUp("Mara Lind");
  const [{ data, write }] = servers;
  write(() => {
    for (let index = 0; index < 5100; index++) {
      const id = `j${index}`;
      const row = normalizeJobRow({ id, url: `acme.test/${index}`, createdAtMs: 9000 - index });
      data.jobs.put({ orgId: mara.orgId, id, row: index < 5099 ? row : { ...row, tags: ["Rare"] } });
    }
  });
  root.signIn(mara);
  await root.enter();
  await isLoaded(5100);
  root.network.forget();
  for (const value of ["r", "rar", "rare"]) {
    jobs.list.setFilterExpression({
      op: "and",
      rules: [newFilterRule({ field: "tags", value })],
      groups: [],
    });
  }
  await isLoaded(1);
  expect(idsShown()).toEqual(["j5099"]);
  expect(root.network.count("GET /api/jobs")).toBe(2);
  // A colleague's change comes into the list that is held.
  await mara.ask("PATCH /api/jobs/j7", { patch: { tags: ["rare"] } });
  await isShown("j7", "j5099");
  expect(root.network.count("GET /api/jobs")).toBe(2);

  await jobs.files.importCsv(new File(["url,jobDescription\nacme.test/5099,"], "jobs.csv"));
  expect(toast.get()?.message).toMatch("Imported 0 new, updated 0, skipped 1");

  const ids = Array.from({ length: 5100 }, (_, index) => `j${index}`);
  jobs.batch.selectRows(ids, true);
  await jobs.files.exportSelectedRowsCsv();
  expect(toast.get()?.message).toMatch(/^Exported 0 selected.* and 5090 more\.$/);
});

test("a server that cannot sort by a column still gives the list, by day", async () => {
  const { network } = await openJobs({ id: "a", createdAtMs: 1 }, { id: "b", createdAtMs: 2 });
  network.forget();
  network.fail((address) =>
    address === "GET /api/jobs" && network.count(address) === 1
      ? Response.json({ error: "This sortKey is not supported." }, { status: 400 })
      : undefined,
  );
  jobs.list.toggleSort("salary");
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy);
  expect(idsShown()).toEqual(["a", "b"]);
  expect(jobs.page.get().remoteJobsError).toBeNull();
});

test("a feed brings its view back, on another device too", async () => {
  const { mara, signIn, enter, openElsewhere } = await openJobs(
    { id: "a", companyName: "Acme", tags: ["Remote"] },
    { id: "b", companyName: "Acme" },
    { id: "c", tags: ["Remote"] },
  );
  jobs.list.setSearchInput("acme");
  jobs.list.commitJobSearch();
  jobs.list.changeColumnFilter("tags", "Remote");
  await isShown("a");
  for (const name of ["Remote at Acme", "REMOTE AT ACME "]) {
    jobs.feeds.saveFeed(name, jobs.feeds.get().currentSnapshot);
  }
  jobs.feeds.resetFeed();
  await isLoaded(3);

  await signOut();
  openElsewhere();
  const login = { email: "mara.lind@example.com", password: PASSWORD };
  signIn({ ...mara, token: (await mara.ask("POST /api/auth/login", login)).token });
  await enter();
  await isLoaded(3);
  const { feeds } = jobs.feeds.get();
  expect(feeds.map(({ name }) => name)).toEqual(["REMOTE AT ACME"]);
  jobs.feeds.applyFeed(feeds[0].id);
  await isShown("a");
  expect(jobs.list.get()).toMatchObject({ searchInput: "acme", columnFilters: { tags: "Remote" } });
});

test("what colleagues do is there at once, and what is being typed stays", async () => {
  const { theo, mara } = await openJobs({ id: "old", createdAtMs: 1 });
  await addJob(theo, { id: "new", jobTitle: "Cook", tags: ["Remote"] });
  await isShown("new", "old");
  expect(jobs.page.get().totalFiltered).toBe(2);
  expect(jobs.newJobs.get().unseenJobIds).toEqual(new Set(["new"]));

  jobs.rows.setModalRowId("new");
  const opened = jobs.editor.get().job;
  await theo.ask("PATCH /api/jobs/new", { patch: { jobTitle: "Chef", tags: [] } });
  await until(jobs.page, () => shown("new")?.jobTitle === "Chef" && !shown("new")?.tags);
  expect(jobs.editor.get().job).toBe(opened);

  // A job that no filter lets through does not come, and one that is gone takes its place in the count along.
  jobs.list.changeColumnFilter("tags", "Remote");
  await isLoaded(0);
  await addJob(theo, { id: "other" });
  await addJob(mara, { id: "fitting", tags: ["Remote"] });
  await isShown("fitting");
  await mara.ask("DELETE /api/jobs/fitting", {});
  await isLoaded(0);
});

test("a job that goes elsewhere, and that no filter lets through, changes no count", async () => {
  const { mara, clock, network } = await openJobs({ id: "a", tags: ["Remote"] }, { id: "b" });
  jobs.list.changeColumnFilter("tags", "Remote");
  await isLoaded(1);
  network.forget();
  await mara.ask("DELETE /api/jobs/b", {});
  const isAsked = () => {
    clock.pass(1000);
    return network.count("GET /api/jobs");
  };
  await expect.poll(isAsked).toBe(1);
  await isLoaded(1);
});

test("a colleague's job comes through a filter as soon as its description is read", async () => {
  const { theo, clock } = await openJobs();
  jobs.list.changeColumnFilter("techStack", "Go");
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy);
  await addJob(theo, { id: "j" });
  const isThere = () => {
    clock.pass(1000);
    return idsShown();
  };
  await expect.poll(isThere).toEqual(["j"]);
});

test("a job of somebody who has just joined bears their name", async () => {
  const { mara, signUp } = await openJobs();
  await until(jobs.workspace, ({ orgMembers }) => orgMembers.length === 2);
  const nils = await signUp("Nils Berg");
  await joinGroup(mara, nils);
  await addJob(nils, { id: "j" });
  await until(jobs.workspace, ({ orgMembers }) =>
    orgMembers.some(({ fullName }) => fullName === "Nils Berg"),
  );
});

test("the jobs of a colleague's file appear together", async () => {
  const { theo, clock } = await openJobs();
  for (let job = 1; job <= 8; job++) await addJob(theo, { id: `${job}` });
  await isLoaded(5);
  clock.pass(1000);
  await isShown("8", "7", "6", "5", "4", "3", "2", "1");
  expect(jobs.newJobs.get().unseenJobIds.size).toBe(8);
});

test("a list that was on its way when a colleague added a job does not hide it", async () => {
  const { theo, network } = await openJobs({ id: "old", createdAtMs: 1 });
  const answer = network.hold("GET /api/jobs");
  jobs.list.toggleSort("url");
  const letGo = await answer;
  await addJob(theo, { id: "new" });
  await until(jobs.page, () => idsShown().includes("new"));
  letGo();
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy && idsShown().includes("new"));
});

test("a job is written down, changed field by field, and removed", async () => {
  const { mara, theo } = await openJobs();
  jobs.rows.addRow();
  const fields = {
    url: "acme.test/1",
    jobLocations: ["EU" as const],
    jobDescription: "We use Go.",
    tags: [],
  };
  await jobs.editor.saveJob({ ...fields, jobTitle: "Cook", companyName: "Acme" });
  expect(jobs.editor.get()).toMatchObject({ job: null, isSaving: false });
  const [id] = idsShown();
  await until(jobs.page, () => shown(id)?.techStack?.join() === "Go");
  expect(jobs.page.get().totalFiltered).toBe(1);
  expect(jobs.newJobs.get().unseenJobIds.size).toBe(0);

  jobs.rows.setModalRowId(id);
  await theo.ask(`PATCH /api/jobs/${id}`, { patch: { tags: ["Remote"] } });
  await until(jobs.page, () => shown(id)?.tags?.join() === "Remote");
  await jobs.editor.saveJob({ ...fields, jobTitle: "Cook", tags: ["Urgent"] });
  const [stored] = (await isOnServer(mara, id)).jobs;
  expect(stored).toMatchObject({ jobTitle: "Cook", companyName: "", tags: ["Urgent", "Remote"] });

  jobs.rows.removeRow(id);
  await isLoaded(0);
  expect((await isOnServer(mara, id)).jobs).toEqual([]);

  patchStore(navigation, { activeTab: "jobs" });
  jobs.rows.addRow();
  leaveWorkspace();
  expect(jobs.editor.get().job).toBeNull();
});

test("a save that ends late leaves alone what is being written down by then", async () => {
  const { network } = await openJobs();
  patchStore(navigation, { activeTab: "jobs" });
  jobs.rows.addRow();
  const answer = network.hold("POST /api/jobs");
  const saving = jobs.editor.saveJob({ url: "", jobDescription: "", jobLocations: ["US"], jobTitle: "Cook" });
  const letGo = await answer;
  patchStore(navigation, { activeTab: "interviews" });
  patchStore(navigation, { activeTab: "jobs" });
  jobs.rows.addRow();
  const { job } = jobs.editor.get();
  letGo();
  // Its form has gone, but its draft hears of it all the same.
  expect(await saving).toBe(true);
  expect(jobs.editor.get()).toMatchObject({ job, isSaving: false });
});

test("a job that is loaded late takes nobody away from the one that they are writing down", async () => {
  const { network } = await openJobs({ id: "shown", createdAtMs: 2 }, { id: "other", createdAtMs: 1 });
  jobs.list.setPageSize(1);
  await isLoaded(2);
  const answer = network.hold("POST /api/jobs/by-ids");
  const opening = openJobRow("other");
  const letGo = await answer;
  jobs.rows.addRow();
  letGo();
  await opening;
  expect(jobs.editor.get().isNew).toBe(true);
});

test("saving a new job once more, after an answer that never came, keeps what colleagues made of it", async () => {
  const { mara, theo, network } = await openJobs();
  jobs.rows.addRow();
  const id = jobs.editor.get().job?.id ?? "";
  const save = (fields: object) =>
    jobs.editor.saveJob({ url: "", jobLocations: ["EU"], jobDescription: "We use Go.", ...fields });
  network.lose("POST /api/jobs");
  expect(await save({ jobTitle: "Cook", companyName: "Acme", tags: ["fintech"] })).toBe(false);
  await theo.ask(`PATCH /api/jobs/${id}`, { patch: { tags: ["fintech", "visa"] } });

  expect(await save({ jobTitle: "Baker", companyName: undefined, tags: ["fintech", "urgent"] })).toBe(true);
  await until(jobs.page, () => shown(id)?.techStack?.join() === "Go");
  expect((await isOnServer(mara, id)).jobs[0]).toMatchObject({
    jobTitle: "Baker",
    companyName: "",
    tags: ["fintech", "urgent", "visa"],
  });
  await isLoaded(1);

  // After a quit its text is still in the form, and it is made anew by whoever has removed it since.
  jobs.rows.removeRow(id);
  await isLoaded(0);
  jobs.rows.addRow();
  const again = { url: "", jobLocations: ["EU" as const], jobDescription: "", jobTitle: "Baker" };
  expect(await jobs.editor.saveJob(again, undefined, id)).toBe(true);
  expect((await isOnServer(mara, idsShown()[0]!)).jobs).toMatchObject([{ jobTitle: "Baker" }]);
});

test("quick tagging loses no tag to an older answer", async () => {
  const { mara } = await openJobs({ id: "j" });
  for (const tags of [["a"], ["a", "b"], ["a", "b", "c"]]) jobs.rows.changeRow("j", { tags });
  const seen = new Set<string>();
  jobs.page.subscribe(() => seen.add(shown("j")?.tags?.join() ?? ""));
  await until(jobs.page, () => seen.size > 0);
  await expect.poll(async () => (await isOnServer(mara, "j")).jobs[0].tags).toEqual(["a", "b", "c"]);
  expect([...seen]).toEqual(["a,b,c"]);
});

test("an answer that a colleague's change has overtaken takes nothing of it back", async () => {
  const { theo, network } = await openJobs({ id: "j" });
  for (const [mine, seen, theirs, both] of [
    [["mine"], [], ["theirs"], "theirs,mine"],
    [["theirs", "mine", "late"], ["theirs", "mine", "late"], ["mine"], "mine"],
  ] as const) {
    const held = network.hold("PATCH /api/jobs/j");
    jobs.rows.changeRow("j", { tags: [...mine] });
    const letGo = await held;
    await theo.ask("PATCH /api/jobs/j", { patch: { tags: theirs }, base: { patch: { tags: seen } } });
    const { id } = await addJob(theo, {});
    await until(jobs.page, () => shown(id) !== undefined);
    letGo();
    await until(jobs.page, () => shown("j")?.tags?.join() === both);
  }
});

test("who applied is sent once the clicks have come to rest, for the profile that was clicked", async () => {
  const { mara, clock, network, enter } = await openJobs({ id: "one" }, { id: "two" }, { id: "three" });
  await mara.ask("PUT /api/workspace/profiles/p2", { profile: { id: "p2", name: "Frontend" } });
  jobs.rows.changeAppliedState("one", true);
  await isTold("Generate or suggest a resume for this job");
  for (const id of ["one", "two"]) await tailor(mara, id);
  jobs.list.setPageSize(20);
  await isLoaded(3);
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy);

  network.forget();
  for (const applied of [true, false, true]) jobs.rows.changeAppliedState("one", applied);
  expect(shown("one")?.applied).toBe(true);
  selectProfiles({ selectedProfileIds: ["p2"] });
  clock.pass(400);
  const appliedOn = async (id: string) =>
    (await isOnServer(mara, id)).applications.map(({ profileId, applied }: Json) => [profileId, applied]);
  await expect.poll(() => appliedOn("one")).toEqual([["p1", true]]);
  expect(network.count("PATCH /api/jobs/applications/one/p1")).toBe(1);

  // Nobody waits for it who leaves.
  selectProfiles({ selectedProfileIds: ["p1"] });
  jobs.rows.changeAppliedState("one", false);
  leaveWorkspace();
  await expect.poll(() => appliedOn("one")).toEqual([["p1", false]]);
  await enter();

  // A server that cannot change many at once is told of one after the other.
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy);
  network.fail((address) =>
    address.endsWith("batch-applied")
      ? Response.json({ error: "Route not found" }, { status: 404 })
      : undefined,
  );
  jobs.batch.selectRows(["one", "two"], true);
  jobs.batch.setBatchChoices({ batchApplied: "applied" });
  await jobs.batch.handleBatchAction("setApplied");
  clock.pass(400);
  for (const id of ["one", "two"]) await expect.poll(() => appliedOn(id)).toEqual([["p1", true]]);
});

test("what was clicked as the connection broke arrives later, and a status that is refused is taken back", async () => {
  const { mara, clock, network } = await openJobs({ id: "one" }, { id: "two" });
  for (const id of ["one", "two"]) await tailor(mara, id);
  refreshJobs();
  await until(resultsByRowAndProfile, (results) => Object.keys(results).length === 2);

  network.fail();
  jobs.rows.changeAppliedState("two", true);
  // Both are on their way as it breaks: the last one counts.
  for (const applied of [false, true]) {
    jobs.rows.changeAppliedState("one", applied);
    clock.pass(400);
  }
  jobs.rows.changeRow("one", { tags: ["a"] });
  await until(connection, ({ connectionRetrying }) => connectionRetrying);
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  network.mend();
  // Newer than the click.
  await mara.ask("PATCH /api/jobs/applications/two/p1", { patch: { applied: false } });
  clock.pass(5000);
  await until(jobs.page, () => shown("two")?.applied === false);
  await expect
    .poll(() => isOnServer(mara, "one"))
    .toMatchObject({ jobs: [{ tags: ["a"] }], applications: [{ applied: true }] });

  await until(connection, ({ isLost }) => !isLost);
  network.fail((address) =>
    address.startsWith("PATCH") ? Response.json({ error: "No." }, { status: 403 }) : undefined,
  );
  jobs.rows.changeAppliedState("one", false);
  expect(shown("one")?.applied).toBe(false);
  clock.pass(400);
  await until(jobs.page, () => shown("one")?.applied === true);
});

test("what was clicked just before the window went arrives at the next start, unless another status came since", async () => {
  const ids = ["one", "two", "three"];
  const { mara, network, signIn, enter, openElsewhere } = await openJobs(...ids.map((id) => ({ id })));
  for (const id of ids) await tailor(mara, id);
  refreshJobs();
  await until(resultsByRowAndProfile, (results) => Object.keys(results).length === 3);
  const isStored = network.hold("PATCH /api/jobs/three");
  jobs.rows.changeRow("three", { tags: ["typo"] });
  await isStored;
  network.fail();
  jobs.rows.changeRow("three", { tags: [] });
  jobs.rows.changeAppliedState("one", true);
  jobs.rows.changeAppliedState("three", true);
  jobs.rows.changeAppliedState("two", true);
  jobs.rows.changeAppliedState("two", false);
  for (const tags of [["a"], ["a", "b"]]) jobs.rows.changeRow("two", { tags });
  const { storage } = outside;
  openElsewhere();
  // It was the same device.
  Object.assign(outside, { storage });
  network.mend();
  await mara.ask("PATCH /api/jobs/applications/three/p1", { patch: { applied: false } });
  await mara.ask("PATCH /api/jobs/two", { patch: { tags: ["theirs"] } });

  signIn(mara);
  await enter();
  await until(jobs.page, () => shown("one")?.applied === true && shown("two")?.applied === false);
  await expect.poll(() => storage?.getItem("kestrova.unsaved.v1")).toBe("{}");
  expect((await isOnServer(mara, "three")).applications[0].applied).toBe(false);
  const tagsOf = async (id: string) => (await isOnServer(mara, id)).jobs[0].tags;
  expect([await tagsOf("two"), await tagsOf("three")]).toEqual([["a", "b", "theirs"], undefined]);
});

test("the selection lasts over pages, and spares what belongs to others", async () => {
  const { theo, mara } = await openJobs({ id: "own", createdAtMs: 5 }, { id: "last", createdAtMs: 1 });
  await addJob(theo, { id: "foreign" });
  jobs.list.setPageSize(1);
  await isShown("foreign");
  jobs.batch.selectRows(["foreign"], true);
  jobs.list.setPage(2);
  await isShown("own");
  await jobs.batch.handleBatchAction("selectPage");
  expect(jobs.batch.get().batchSelectedCount).toBe(2);

  jobs.batch.setBatchChoices({ batchLocations: ["ASIA"] });
  await jobs.batch.handleBatchAction("setLocation");
  expect(toast.get()?.variant).not.toBe("error");
  expect((await isOnServer(mara, "own")).jobs[0].jobLocations).toEqual(["ASIA"]);

  void jobs.batch.handleBatchAction("removeSelected");
  const question = await until(openQuestion, Boolean);
  expect(question).toMatchObject({
    title: "Remove 1 selected job row?",
    text: "This cannot be undone. 1 row was skipped because it belongs to another client.",
  });
  question?.answer(true);
  await isShown("last");
  expect(jobs.page.get().totalFiltered).toBe(2);
});

test("jobs that are removed on an earlier page move up what is shown", async () => {
  await openJobs(...["a", "b", "c", "d"].map((id, index) => ({ id, createdAtMs: 9 - index })));
  jobs.list.setPageSize(1);
  await isShown("a");
  jobs.batch.selectRows(["a"], true);
  jobs.list.setPage(3);
  await isShown("c");
  void jobs.batch.handleBatchAction("removeSelected");
  (await until(openQuestion, Boolean))?.answer(true);
  await isShown("d");
});

test("a resume that was made anew elsewhere takes nothing of the old one along", async () => {
  const { mara } = await openJobs({ id: "j" });
  const result = () => resultsByRowAndProfile.get()["j::p1"];
  const tailorAnew = async (fields: object) => {
    const resumeJson = { ...RESUME, summary: [] };
    await mara.ask("PUT /api/jobs/applications", {
      jobId: "j",
      profileId: "p1",
      result: { resumeJson, ...fields },
    });
    refreshJobs();
    await isLoaded(1);
  };
  await tailorAnew({ presetResumeTag: "Backend" });
  expect(result()).toHaveProperty("presetResumeTag");
  await tailorAnew({});
  expect(result()).not.toHaveProperty("presetResumeTag");
  await mara.ask("DELETE /api/jobs/applications/j/p1", {});
  refreshJobs();
  await isLoaded(1);
  expect(result()).toBeUndefined();
});

test("a file adds what is new and completes one's own jobs, on the server too", async () => {
  const { mara, theo } = await openJobs({ id: "own", url: "acme.test/1", jobDescription: "" });
  await addJob(theo, { id: "foreign", url: "bolt.test/1", jobDescription: "" });
  await isLoaded(2);
  const lines = ["url,jobDescription", "acme.test/1,Cook", "https://bolt.test/1/,Baker", "new.test/1,Pilot"];
  const imported = jobs.files.importCsv(new File([lines.join("\n")], "jobs.csv"));
  const question = await until(openQuestion, Boolean);

  question?.answer(true);
  await imported;
  expect(toast.get()?.message).toBe(
    "Imported 1 new, updated 1, skipped 1 duplicate(s) from 3 in file. Saved 2 to server.",
  );
  const { jobs: stored } = await mara.ask("GET /api/jobs");
  const ids = stored.map(({ id }: Json) => id);
  const descriptions = (await mara.ask("POST /api/jobs/by-ids", { jobIds: ids })).jobs.map(
    ({ url, jobDescription }: Json) => [url, jobDescription],
  );
  expect(new Map(descriptions)).toEqual(
    new Map([
      ["acme.test/1", "Cook"],
      ["bolt.test/1", ""],
      ["new.test/1", "Pilot"],
    ]),
  );
});

test("each job that stands in the file too has its own question, however alike they are", async () => {
  const alike = (id: string) => ({ id, url: `acme.test/${id}`, jobDescription: "" });
  await openJobs(alike("1"), alike("2"));
  const lines = ["url;jobDescription", "acme.test/1;Köchin", "acme.test/2;Köchin"];
  const file = new File([Buffer.from(lines.join("\n"), "latin1")], "jobs.csv");
  const imported = jobs.files.importCsv(file);
  for (const isWanted of [false, true]) {
    const question = await until(openQuestion, Boolean);
    question?.answer(isWanted);
  }
  await imported;
  await until(jobs.page, () => shown("2")?.jobDescription === "Köchin");
  expect(shown("1")?.jobDescription).toBe("");
});

test("an imported job comes first, under its title, and what the file held in vain is named", async () => {
  await openJobs({ id: "earlier" });
  const lines = [
    "url,Notes,applied,jobDescription",
    'new.test/1,Call back,yes,"Harbour Pilot\nSteers ships."',
  ];
  await jobs.files.importCsv(new File([lines.join("\n")], "jobs.csv"));
  expect(toast.get()).toMatchObject({
    variant: "info",
    message: expect.stringMatching(/Ignored column: Notes\. "applied" was not kept for 1 job/),
  });
  await isLoaded(2);
  expect(jobs.page.get().pageRows[0].jobTitle).toBe("Harbour Pilot");
});

/** Mara is in her own group, and a member of Theo's too. */
async function openWithSecondGroup(...given: object[]) {
  const opened = await openJobs(...given);
  const ida = await opened.signUp("Ida Berg");
  const ownGroup = opened.mara.orgId;
  await joinGroup(ida, opened.mara);
  await opened.mara.enter(ownGroup);
  opened.signIn(opened.mara);
  return { ...opened, ida };
}

const MANY_JOBS = Array.from({ length: 40 }, (_, index) => `job${index}`);

test("a file goes whole into the group that it was meant for, also when its person moves on", async () => {
  const { network, theo, ida } = await openWithSecondGroup();
  const lines = Array.from({ length: 40 }, (_, index) => `new.test/${index},Pilot`);
  const firstSave = network.hold("POST /api/jobs");
  const imported = jobs.files.importCsv(new File([["url,jobDescription", ...lines].join("\n")], "jobs.csv"));
  const letGo = await firstSave;
  const switched = switchOrganization(ida.orgId);
  letGo();
  await Promise.all([imported, switched]);
  expect((await theo.ask("GET /api/jobs")).total).toBe(40);
  expect((await ida.ask("GET /api/jobs")).total).toBe(0);
});

test("a file whose question is still open when the group changes is given up", async () => {
  const { ida } = await openWithSecondGroup({ id: "own", url: "acme.test/1", jobDescription: "" });
  const lines = ["url,jobDescription", "acme.test/1,Cook", "new.test/1,Pilot"];
  const imported = jobs.files.importCsv(new File([lines.join("\n")], "jobs.csv"));
  await until(openQuestion, Boolean);
  await switchOrganization(ida.orgId);
  await imported;
  expect((await ida.ask("GET /api/jobs")).total).toBe(0);
});

test("clicks arrive in their order, however often the line breaks and whatever ends the session", async () => {
  const ids = MANY_JOBS.slice(0, 8);
  const { mara, ida, clock, network, signIn, enter } = await openWithSecondGroup(
    ...ids.map((id) => ({ id })),
  );
  const { orgId } = mara;
  for (const id of ids) await tailor(mara, id);
  refreshJobs();
  await until(resultsByRowAndProfile, (results) => Object.keys(results).length === ids.length);

  // One tag is taken away again, and only the request that added it is lost.
  let cuts = 1;
  network.fail((address) => (address.startsWith("PATCH") && cuts-- > 0 ? "cut" : undefined));
  for (const tags of [["typo"], []]) jobs.rows.changeRow("job0", { tags });
  await until(connection, ({ isLost }) => isLost);
  await until(connection, ({ isLost }) => !isLost);

  // The line is there for one answer, and breaks again.
  network.fail((address) => (address === "GET /health" ? undefined : "cut"));
  for (const id of ids) {
    jobs.rows.changeAppliedState(id, true);
    jobs.rows.changeRow(id, { tags: id === "job0" ? [] : ["mine"] });
  }
  network.forget();
  const passTime = () => clock.pass(1000);
  const isTriedAgain = () => {
    passTime();
    return network.count("PATCH /api/jobs/job7") > 1;
  };
  await expect.poll(isTriedAgain).toBe(true);
  const refusal = { code: "AUTH_TOKEN_EXPIRED", error: "Sign in again." };
  network.fail((address) =>
    address === "GET /health" ? undefined : Response.json(refusal, { status: 401 }),
  );
  const isSignedOut = () => {
    passTime();
    return session.get() === null;
  };
  await expect.poll(isSignedOut).toBe(true);

  network.mend();
  network.forget();
  await mara.enter(ida.orgId);
  signIn(mara);
  await enter();
  clock.pass(60_000);
  await isLoaded(0);
  expect(network.count("PATCH /api/jobs/job7")).toBe(0);
  await switchOrganization(orgId);
  const stored = async () => {
    await mara.enter(orgId);
    const { jobs: rows, applications } = await mara.ask("POST /api/jobs/by-ids", { jobIds: ids });
    return [rows.map(({ tags = [] }: Json) => tags.join()), applications.map(({ applied }: Json) => applied)];
  };
  await expect.poll(stored).toEqual([["", ...ids.slice(1).map(() => "mine")], ids.map(() => true)]);
});

test("what was clicked stays in sight until the server has it, which is as soon as a long outage is over", async () => {
  const ids = MANY_JOBS.slice(0, 6);
  const { mara, clock, network } = await openJobs(...ids.map((id) => ({ id })));
  for (const id of ids) await tailor(mara, id);
  refreshJobs();
  await until(resultsByRowAndProfile, (results) => Object.keys(results).length === ids.length);
  const seen: string[] = [];
  const look = () => {
    const statuses = Object.values(resultsByRowAndProfile.get()).flatMap(({ applied }) => applied ?? []);
    if (seen.at(-1) !== statuses.join()) seen.push(statuses.join());
  };
  onTestFinished(resultsByRowAndProfile.subscribe(look));

  // The answer to the first click comes after the second.
  const [first] = ids as [string];
  const held = network.hold(`PATCH /api/jobs/applications/${first}/p1`);
  jobs.rows.changeAppliedState(first, true);
  clock.pass(400);
  const letGo = await held;
  jobs.rows.changeAppliedState(first, false);
  clock.pass(400);
  letGo();
  const stored = async () => {
    const { applications } = await mara.ask("POST /api/jobs/by-ids", { jobIds: ids });
    return applications.map(({ applied }: Json) => applied);
  };
  await expect.poll(stored).toContain(false);
  expect(seen).toEqual(["true", "false"]);

  network.fail();
  for (const id of ids) {
    jobs.rows.changeAppliedState(id, true);
    clock.pass(400);
    await until(connection, ({ isLost, connectionRetrying }) => isLost && !connectionRetrying);
    clock.pass(60_000);
  }
  const before = seen.length;
  // Then it is there for one answer at a time.
  for (let round = 0; round < 12; round++) {
    let answers = 1;
    network.fail((address) => (address === "GET /health" && answers-- > 0 ? undefined : "cut"));
    await until(connection, ({ connectionRetrying }) => !connectionRetrying);
    clock.pass(5000);
    await until(connection, ({ isLost }) => !isLost);
    await until(connection, ({ isLost }) => isLost);
    clock.pass(5000);
    await until(connection, ({ connectionRetrying }) => connectionRetrying);
  }
  network.mend();
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  clock.pass(5000);
  await expect.poll(stored).toEqual(ids.map(() => true));
  await until(jobs.page, ({ remoteJobsBusy }) => !remoteJobsBusy);
  expect(seen).toHaveLength(before);
});

test("a server that fails at one click alone is asked now and then, and has all others at once", async () => {
  const { mara, ida, clock, network } = await openWithSecondGroup({ id: "bad" }, { id: "good" });
  const tries = () => network.count("PATCH /api/jobs/bad");
  const fails = (...addresses: string[]) =>
    network.fail((address) => (addresses.includes(address) ? new Response("", { status: 502 }) : undefined));
  fails("PATCH /api/jobs/bad", "GET /health");
  jobs.rows.changeRow("bad", { tags: ["a"] });
  await until(connection, ({ connectionRetrying }) => connectionRetrying);
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  clock.pass(1000);
  // It belongs to the group that it was meant for, also where that is left before the server is found again.
  await switchOrganization(ida.orgId);
  await isLoaded(0);
  expect(tries()).toBe(1);
  fails("PATCH /api/jobs/bad");
  await switchOrganization(mara.orgId);
  await isLoaded(2);

  const end = clock.now() + 600_000;
  const isOver = () => {
    clock.pass(5000);
    return clock.now() > end;
  };
  await expect.poll(isOver, { interval: 5, timeout: 20_000 }).toBe(true);
  expect(tries()).toBeGreaterThan(5);
  expect(tries()).toBeLessThan(15);
  jobs.rows.changeRow("good", { tags: ["a"] });
  await expect.poll(async () => (await isOnServer(mara, "good")).jobs[0].tags).toEqual(["a"]);
});

async function removeSelected(): Promise<void> {
  const removed = handleBatchAction("removeSelected");
  (await until(openQuestion, Boolean))?.answer(true);
  await removed;
}

test.each([
  ["DELETE", removeSelected],
  ["PATCH", () => handleBatchAction("setLocation")],
] as const)("a %s of many jobs goes out a few at a time, all in their group", async (method, act) => {
  const { clock, network, theo, ida } = await openWithSecondGroup(...MANY_JOBS.map((id) => ({ id })));
  jobs.batch.selectRows(MANY_JOBS, true);
  jobs.batch.setBatchChoices({ batchLocations: ["ASIA"] });
  const answer = network.hold(`${method} /api/jobs/job0`);
  const done = act();
  const letGo = await answer;
  expect(MANY_JOBS.filter((id) => network.count(`${method} /api/jobs/${id}`) > 0).length).toBeLessThan(20);
  const switched = switchOrganization(ida.orgId);
  const wait = () => {
    clock.pass(1000);
    return toast.get();
  };
  await expect.poll(wait).toMatchObject({ message: expect.stringContaining("of 40 jobs") });
  letGo();
  await Promise.all([done, switched]);
  expect(toast.get()?.variant).not.toBe("error");
  const left = (await theo.ask("GET /api/jobs?pageSize=100")).jobs;
  expect(left.filter(({ jobLocations }: Json) => !jobLocations.includes("ASIA"))).toEqual([]);
});

test("what somebody marks at once on many jobs is asked for together", async () => {
  const { mara, network } = await openJobs(...MANY_JOBS.map((id) => ({ id })));
  for (const id of MANY_JOBS) await tailor(mara, id);
  jobs.list.setPageSize(50);
  await until(jobs.page, () => idsShown().length === MANY_JOBS.length);
  const login = { email: "mara.lind@example.com", password: PASSWORD };
  mara.token = (await mara.ask("POST /api/auth/login", login)).token;
  network.forget();
  const marks = { jobIds: MANY_JOBS, profileId: "p1", patch: { applied: true } };
  await mara.ask("PATCH /api/jobs/applications/batch-applied", marks);
  await until(jobs.page, () => MANY_JOBS.every((id) => shown(id)?.applied));
  expect(network.count("GET /api/jobs/applications/job39/p1")).toBe(0);
  expect(network.count("POST /api/jobs/by-ids")).toBeLessThan(10);
});

test("a batch says which jobs it left as they were", async () => {
  const { theo } = await openJobs({ id: "own" });
  await addJob(theo, { id: "foreign" });
  await isLoaded(2);
  await jobs.batch.handleBatchAction("selectPage");
  await jobs.batch.handleBatchAction("setLocation");
  await isTold("Skipped 1 job because it belongs to another client.");
  jobs.batch.setBatchChoices({ batchApplied: "not-applied" });
  await jobs.batch.handleBatchAction("setApplied");
  await isTold("Skipped 2 jobs because they have no resume");
});

test("the late notice of a second job leaves no cell waiting", async () => {
  const { theo } = await openJobs();
  const noticed = new Promise<void>((resolve) => {
    onTestFinished(subscribeActivityEvents(({ message }) => message.includes("Second") && resolve()));
  });
  for (const jobTitle of ["First", "Second"]) await addJob(theo, { jobTitle });
  await noticed;
  await isLoaded(2);
  expect(jobs.page.get().jdAnalyzingJobIds).toEqual({});
});

test("a job from elsewhere is opened, or shown alone until the list is wanted again", async () => {
  await openJobs({ id: "a", createdAtMs: 2 }, { id: "b", createdAtMs: 1 });
  jobs.list.setPageSize(1);
  await isShown("a");
  await openJobRow("b");
  expect(jobs.editor.get().job?.id).toBe("b");
  expect(idsShown()).toEqual(["a"]);
  await openJobRow(null);
  await openJobInKestrova("b", "p1");
  expect(idsShown()).toEqual(["b"]);
  expect(jobs.editor.get().job?.id).toBe("b");
  jobs.focus.clearJobFocus();
  await isShown("a");
  await openJobInKestrova("b");
  jobs.feeds.resetFeed();
  await isShown("a");
  await openJobInKestrova("gone");
  expect(toast.get()?.message).toBe("Could not find that job in Kestrova.");
});

test("a lost connection leaves everything as it was, and the list is fresh when it is back", async () => {
  const { network, mara, clock } = await openJobs({ id: "a" });
  jobs.list.setSearchInput("half typ");
  network.fail((address) => (address === "GET /api/jobs" || address === "GET /health" ? "cut" : undefined));
  jobs.list.toggleSort("url");
  await until(connection, ({ isLost }) => isLost);
  expect(jobs.page.get().remoteJobsError).toBeNull();
  jobs.rows.changeRow("a", { jobTitle: "Cook" });
  await expect.poll(async () => (await isOnServer(mara, "a")).jobs[0].jobTitle).toBe("Cook");
  network.mend();
  network.forget();
  const isBack = () => {
    clock.pass(5000);
    return !connection.get().isLost;
  };
  await expect.poll(isBack).toBe(true);
  await isLoaded(1);
  expect(network.count("GET /api/jobs")).toBe(1);
  expect(jobs.list.get().searchInput).toBe("half typ");
});
