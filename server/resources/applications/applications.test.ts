import { expect, test } from "vitest";
import { type Json, signIn, signUp, startTestServer } from "../../testing";

const SAVE = "PUT /api/jobs/applications";
const COPY = "PUT /api/jobs/applications/j/p/document-copy";
const CHIP = "/api/jobs/applications/j/p";
const PDF = { fileName: "Bo.pdf", base64: btoa("%PDF-1.4 Bo") };

/** The desk has seen the chip's resume and hears nothing of what the laptop does with it. */
async function openChip() {
  const { url } = await startTestServer();
  const desk = await signUp(url, "Ann Lee");
  const laptop = await signIn(url, "ann.lee@example.com");
  await laptop.enter(desk.orgId);
  await desk.ask("PUT /api/workspace/profiles/p", { profile: { name: "Kitchen" } });
  await desk.ask("POST /api/jobs", { job: { id: "j", jobDescription: "We bake bread." } });
  const read = async (): Promise<Json> => (await desk.ask(`GET ${CHIP}`)).application;
  const save = (result: Json, seen: Json | null, replace?: unknown) =>
    desk.call(SAVE, { jobId: "j", profileId: "p", result, base: { result: seen }, replace });
  await save({ resumeJson: { headline: "Cook", summary: ["Bakes."] } }, null);
  return { laptop, read, save, seen: await read() };
}

const asked = [{ question: "Why us?", answer: "The sea.", updatedAt: 1 }];
const edited = (seen: Json) => ({ ...seen, resumeJson: { ...seen.resumeJson, headline: "Head cook" } });
const preset = () => ({
  resumeJson: { headline: "Baker" },
  source: "preset",
  presetResumeId: "s",
  generatedAt: 1,
});

test("a colleague's PDF outlasts whoever missed it: answers join it, a resume takes its place after a question", async () => {
  const { laptop, read, save, seen } = await openChip();
  const result = { source: "preset", contentKind: "preset_pdf_copy", resumeJson: { headline: "Bo" } };
  await laptop.ask(COPY, { ...PDF, result, base: { result: seen } });
  const theirs = { ...(await read()), applicationQuestions: asked };

  expect((await save({ ...seen, applicationQuestions: asked }, seen, true)).status).toBe(200);
  expect((await save({ ...seen, atsScore: 3 }, seen, true)).status).toBe(200);
  expect(await read()).toEqual(theirs);
  expect((await laptop.call(`GET ${CHIP}/document`)).body).toBe("%PDF-1.4 Bo");

  for (const [mine, known] of [
    [edited(seen), seen],
    [preset(), seen],
    [preset(), null],
  ] as const) {
    const { status, body } = await save(mine, known);
    expect([status, body.details.lost[0].theirs.documentFileName]).toEqual([409, "Bo.pdf"]);
    expect(await read()).toEqual(theirs);
  }
  const { body } = await save(preset(), null);
  await save(preset(), null, [body.details.digest]);
  expect(await read()).toMatchObject({
    ...preset(),
    generatedAt: expect.any(Number),
    applicationQuestions: asked,
  });
  expect((await laptop.call(`GET ${CHIP}/document`)).status).toBe(404);
  expect((await save(preset(), null)).status, "its request came twice").toBe(200);
});

test("a scanned PDF whose answer was lost is sent again without a question", async () => {
  const { laptop, seen } = await openChip();
  const result = { source: "preset", contentKind: "preset_pdf_copy" };
  const send = (pdf: object) => laptop.call(COPY, { ...pdf, result, base: { result: seen } });
  expect([(await send(PDF)).status, (await send(PDF)).status]).toEqual([200, 200]);
  expect((await send({ ...PDF, base64: btoa("%PDF-1.4 Another") })).status).toBe(409);
});

test("edits of one resume are merged, and never into the next one", async () => {
  const { laptop, read, save, seen } = await openChip();
  const summary = ["Bakes and brews."];
  const theirs = { ...seen, resumeJson: { ...seen.resumeJson, summary } };
  await laptop.ask(SAVE, { jobId: "j", profileId: "p", result: theirs, base: { result: seen } });
  // Chosen before the edit was heard of.
  expect((await save(preset(), seen)).status).toBe(409);
  await save(edited(seen), seen);
  expect(await read()).toMatchObject({
    resumeJson: { headline: "Head cook", summary },
    generatedAt: seen.generatedAt,
  });

  // Taken back elsewhere, it stays so.
  await laptop.ask(`PATCH ${CHIP}`, { patch: { applied: true } });
  const applied = await read();
  await laptop.ask(`PATCH ${CHIP}`, { patch: { applied: null } });
  await save({ ...applied, resumeJson: { ...applied.resumeJson, headline: "Chef" } }, applied);
  expect(await read()).toMatchObject({ resumeJson: { headline: "Chef" } });
  expect((await read()).applied).toBeUndefined();

  await save(preset(), await read());
  expect((await save(edited(seen), seen)).status).toBe(409);
  expect((await read()).resumeJson).toEqual({ headline: "Baker" });
});

test("a removed resume stays removed; the next one is welcome, and so is one that never arrived", async () => {
  const { laptop, read, save, seen } = await openChip();
  await laptop.ask(`DELETE ${CHIP}`);
  for (const result of [edited(seen), { ...seen, applied: true }, { ...seen, applicationQuestions: asked }]) {
    expect((await save(result, seen, true)).status).toBe(410);
  }
  const neverSaved = { ...preset(), generatedAt: 2 };
  expect((await save({ ...neverSaved, applied: true }, neverSaved)).status).toBe(200);
  expect(await read()).toMatchObject({ applied: true, resumeJson: { headline: "Baker" } });
  await laptop.ask(`DELETE ${CHIP}`);
  expect((await save(preset(), seen)).status).toBe(200);
});
