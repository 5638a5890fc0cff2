import { expect, test } from "vitest";
import { type Json, joinGroup, shareProfile, signUp, startTestServer, type TestWindow } from "../testing";

const base64 = Buffer.from("%PDF-1.4 a resume").toString("base64");
const upload = (person: TestWindow, id: string) =>
  person.call("PUT /api/profiles/p1/presets", {
    preset: { id, tag: id, resumeJson: { name: id } },
    fileName: `${id}.pdf`,
    base64,
  });

test("a profile's presets are shared with it, and a window hears of what it does not know yet", async () => {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  await upload(ann, "go");
  await upload(ann, "rust");

  expect((await bo.ask("GET /api/profiles/presets?profileIds=p1")).presets).toEqual([]);
  await shareProfile(ann, "p1", bo, "canView", "canApply");
  const { presets } = await bo.ask("GET /api/profiles/presets?profileIds=p1%2Cp2&metadataOnly=1");
  expect(presets).toMatchObject([
    {
      id: "go",
      profileId: "p1",
      fileName: "go.pdf",
      detailsLoaded: false,
      documentAssetId: expect.any(String),
    },
    { id: "rust" },
  ]);
  expect(presets[0]).not.toHaveProperty("resumeJson");

  await ann.ask("DELETE /api/profiles/p1/presets/rust", {});
  await upload(bo, "java");
  const knownPresets = presets.map((preset: Json) => ({ ...preset, detailsLoaded: true }));
  const news = await bo.ask("POST /api/profiles/presets/list", { profileIds: ["p1"], knownPresets });
  expect(news).toMatchObject({
    presets: [{ id: "java", resumeJson: { name: "java" }, detailsLoaded: true }],
    deletedPresets: [{ profileId: "p1", presetId: "rust" }],
  });

  // Adding is shared, taking away is not; writing over one is both.
  const refused = "PROFILES_SHARE_PRESET_WRITE_FORBIDDEN";
  expect((await upload(bo, "go")).body.code).toBe(refused);
  expect((await bo.call("DELETE /api/profiles/p1/presets/go", {})).body.code).toBe(refused);
  expect((await bo.ask("GET /api/profiles/p1/presets/go")).preset.resumeJson).toEqual({ name: "go" });
  expect(await bo.ask("GET /api/profiles/p1/presets/go/document")).toBe("%PDF-1.4 a resume");
});
