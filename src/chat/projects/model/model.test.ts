import { expect, onTestFinished, test, vi } from "vitest";
import { openTestWindow } from "#client/backend/testWindow";
import { buildCaptionGroupsFromInterviews } from "#lib/projects";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ProjectChatMessage, ProjectMaterial } from "#lib/records/projects";
import { guessAttachmentMimeType, inlinePreviewKind, readFileAsBase64WithProgress } from "./files";
import { buildMonthGrid, dayKeyToInstant, materialsOnDay, monthOf } from "./journal";
import { captionGroupLabel, captionGroupProjectName, projectMessagePreview } from "./labels";
import { groupProjectMaterials } from "./materialGroups";
import {
  loadProjectsSnapshot,
  projectsSnapshotKey,
  updateProjectsSnapshot,
  withProjectChatMessages,
} from "./snapshot";

const message = (fields: object) => ({ role: "user", content: "", ...fields }) as ProjectChatMessage;
const material = (id: string, type: string, createdAt: number, fields = {}) =>
  ({ id, type, createdAt, ...fields }) as ProjectMaterial;

test("the snapshot keeps 720 hours of messages, and is nobody else's", () => {
  const { storage } = openTestWindow();
  const aged = (hours: number) => message({ id: String(hours), createdAt: Date.now() - hours * 3_600_000 });
  updateProjectsSnapshot(" ann ", "org", (snapshot) =>
    withProjectChatMessages(withProjectChatMessages(snapshot, "old", [aged(721)]), "new", [
      aged(1),
      aged(721),
      aged(719),
    ]),
  );
  expect(Object.entries(loadProjectsSnapshot("ann", " org")?.messagesBySessionId ?? {})).toMatchObject([
    ["new", [{ id: "719" }, { id: "1" }]],
  ]);
  storage.setItem(
    projectsSnapshotKey("ben", "org"),
    storage.getItem("kestrova.projects.snapshot.v1:ann:org") ?? "",
  );
  expect(loadProjectsSnapshot("ben", "org")).toBeUndefined();
});

test("the journal's months have six weeks, and an entry lies on its own day", () => {
  const grid = buildMonthGrid(2026, 1, "2026-03-14");
  expect([grid.length, grid[0], grid[41]]).toEqual([
    42,
    { dayKey: "2026-02-01", inMonth: true, isToday: false },
    { dayKey: "2026-03-14", inMonth: false, isToday: true },
  ]);
  expect(monthOf("2026-01-31", -1)).toEqual({ year: 2025, month: 11 });
  const midnight = dayKeyToInstant("2026-02-03");
  const materials = [
    material("filed", "note", 0, { occurredAt: midnight }),
    material("made", "note", midnight + 1),
    material("before", "note", midnight - 1),
  ];
  expect(materialsOnDay(materials, "2026-02-03").map(({ id }) => id)).toEqual(["made", "filed"]);
});

test("materials go into their sections by type, else by layer", () => {
  const from = (layer: string) => ({ sourceRef: { kind: "caption_foundation", layer } });
  const groups = groupProjectMaterials([
    material("by layer", "text", 1, from("profile")),
    material("profile", "hiring_profile", 1),
    material("late", "caption_foundation", 9),
    material("early", "text", 2, from("captions")),
    material("nowhere", "text", 1, from("other")),
    material("old", "note", 1),
    material("new", "pdf", 2),
  ]);
  expect(groups).toMatchObject({
    profile: { id: "profile" },
    application: undefined,
    captions: [{ id: "early" }, { id: "late" }],
    journal: [{ id: "new" }, { id: "old" }],
  });
});

test("saved sessions with captions become anchors, the newest first", () => {
  const startedAt = Date.UTC(2026, 2, 2, 23);
  const groups = buildCaptionGroupsFromInterviews([
    {
      id: "a",
      sessionArtifacts: [
        { id: " s1 ", captionsOnServer: true },
        { id: "s2", lineCount: 0 },
        { id: " ", lineCount: 3 },
      ],
    },
    {
      id: "b",
      chainRootId: "a",
      roundNumber: 2,
      companyName: "Tidewater",
      profileName: "Ann",
      sessionArtifacts: [{ id: "s3", lineCount: 8, startedAt }],
    },
    { id: "c" },
  ] as RegisteredInterview[]);
  expect(
    groups.map((group) => [
      group.id,
      group.chainRootId,
      captionGroupLabel(group, "Asia/Tokyo"),
      captionGroupProjectName(group),
    ]),
  ).toEqual([
    ["b:s3", "a", "Tidewater - 2026/03/03 · R2 · 8 lines", "Tidewater - Ann"],
    ["a:s1", "a", "Interview", "Interview"],
  ]);
});

test.each([
  [{ content: "Read this\n\n[Attachment: a.pdf]\nIts text" }, "Read this"],
  [{ content: "See [Attachment: a.pdf]" }, "See [Attachment: a.pdf]"],
  [{ attachments: [{ fileName: "a.pdf" }, { fileName: "b.png" }] }, "a.pdf, b.png"],
  [{ role: "assistant", content: ` One\n\n${"x".repeat(200)}` }, `One ${"x".repeat(92)}`],
])("the preview of %j", (fields, preview) => {
  expect(projectMessagePreview(message(fields))).toBe(preview);
});

test.each([
  ["photo", " IMAGE/PNG ", "image/png", "image"],
  ["photo.HEIC", "", "image/heic", "image"],
  ["scan", "APPLICATION/X-PDF", "application/x-pdf", "pdf"],
  ["notes.MD", "", "text/markdown", undefined],
  ["archive.zip", "", "application/octet-stream", undefined],
])("the file %s of the type '%s'", (name, type, mimeType, kind) => {
  expect(guessAttachmentMimeType({ name, type })).toBe(mimeType);
  expect(inlinePreviewKind({ fileName: name, mimeType })).toBe(kind);
});

test("the figure of a read follows the clock and the reader, never falls, and ends with the read", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const reader: Record<string, (event?: object) => void> = { readAsDataURL() {} };
  vi.stubGlobal("FileReader", new Proxy(Object, { construct: () => reader }));
  const figures: number[] = [];
  const reading = readFileAsBase64WithProgress({ size: 10_000_000 } as File, (figure) =>
    figures.push(figure),
  );
  reader.onloadstart();
  vi.advanceTimersByTime(1008);
  reader.onprogress({ lengthComputable: true, loaded: 1, total: 10 });
  expect([...figures.slice(0, 2), figures.at(-1)]).toEqual([12, 18, 54]);
  vi.advanceTimersByTime(5000);
  reader.onprogress({ lengthComputable: true, loaded: 10, total: 10 });
  Object.assign(reader, { result: "data:text/plain;base64,QQ==" }).onload();
  expect([await reading, figures.slice(-3), vi.getTimerCount()]).toEqual(["QQ==", [96, 99, 100], 0]);
});
