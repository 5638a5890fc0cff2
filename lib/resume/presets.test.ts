import { describe, expect, test } from "vitest";
import type { PresetResume } from "../records/profiles";
import { EMPTY_RESUME } from "./content";
import {
  createPresetResumeContentCache,
  findDuplicatePreset,
  mergePresetLists,
  mergePresetResume,
  normalizePresetList,
  presetDisplayLabel,
  safeFileStem,
} from "./presets";

const preset = (fields: Partial<PresetResume>): PresetResume => ({
  id: "a",
  kind: "uploaded_pdf",
  tag: "Backend",
  fileName: "cv.pdf",
  filePath: "/cv.pdf",
  resumeJson: EMPTY_RESUME,
  uploadedAt: 1,
  ...fields,
});

test("stored presets are kept while somebody has their file", () => {
  const stored = [
    { id: "a", fileName: "A.pdf" },
    { id: "b", fileName: "B.pdf", documentAssetId: " " },
    { id: "c", fileName: "C.PDF", filePath: " ", documentAssetId: " d1 ", tag: "", updatedAt: 4 },
    {
      id: "d",
      fileName: "D.pdf",
      filePath: "/d.pdf",
      resumeText: "old\ntext",
      kind: "kestrova_json",
      uploadedAt: 7,
    },
    { id: 5, fileName: "E.pdf", filePath: "/e.pdf" },
    null,
  ];
  expect(normalizePresetList(stored, 99)).toMatchObject([
    {
      id: "c",
      kind: "uploaded_pdf",
      tag: "",
      filePath: "",
      documentAssetId: "d1",
      uploadedAt: 99,
      resumeJson: { summary: ["C"] },
    },
    {
      id: "d",
      kind: "kestrova_json",
      tag: "Preset",
      uploadedAt: 7,
      resumeJson: { summary: ["old", "text"] },
    },
  ]);
});

describe("merging presets", () => {
  const ann = { name: "Ann" };
  const bob = { name: "Bob" };

  test.each<[string, Partial<PresetResume>, Partial<PresetResume>, Partial<PresetResume>]>([
    [
      "known content stays when none comes",
      { resumeJson: ann },
      { tag: "New" },
      { resumeJson: ann, tag: "New" },
    ],
    ["new content wins", { resumeJson: ann }, { resumeJson: bob }, { resumeJson: bob }],
    [
      "the local file stays known",
      { documentAssetId: "d" },
      { filePath: " " },
      { filePath: "/cv.pdf", documentAssetId: "d" },
    ],
  ])("%s", (_name, existing, incoming, expected) => {
    expect(mergePresetResume(preset(existing), preset(incoming))).toMatchObject(expected);
  });

  test("newest first, then by id, none lost", () => {
    const known = [preset({ id: "b" }), preset({ id: "a" })];
    const incoming = [preset({ id: "c", uploadedAt: 5 }), preset({ id: "b", tag: "New" })];
    const merged = mergePresetLists(known, incoming);
    expect(merged.map(({ id, tag }) => `${id} ${tag}`)).toEqual(["c Backend", "a Backend", "b New"]);
  });

  test("content loaded in this session fills in for what a list lacks", () => {
    const cache = createPresetResumeContentCache();
    cache.remember("p1", "a", ann);
    cache.remember("p1", "b", EMPTY_RESUME);
    const list = [preset({ id: "a" }), preset({ id: "b" })];
    expect(cache.applyToList("p1", list).map(({ resumeJson }) => resumeJson)).toEqual([ann, EMPTY_RESUME]);
    cache.forget("p1", "a");
    expect(cache.applyToPreset("p1", list[0])).toBe(list[0]);
  });
});

test("the same resume is found again whatever its letter case and blanks", () => {
  const presets = [preset({ id: "empty" }), preset({ id: "ann", resumeJson: { name: "Ann  Lee" } })];
  expect(findDuplicatePreset(presets, { name: "ann lee" })?.id).toBe("ann");
  expect(findDuplicatePreset(presets, { name: "Bob" })).toBeUndefined();
  expect(findDuplicatePreset(presets, undefined)).toBeUndefined();
});

test.each([
  ["My Resume (final) copy.pdf", "My-Resume-final-copy"],
  [".pdf", "file"],
  ["../../etc/pass\u00E9.txt", "etc-pass"],
])("the file %j is stored as %j", (fileName, stem) => {
  expect(safeFileStem(fileName)).toBe(stem);
});

test("a preset without a tag shows its file's name", () => {
  expect(presetDisplayLabel({ tag: " ", fileName: "CV.PDF" })).toBe("CV");
});
