import { expect, test } from "vitest";
import type { PresetResume } from "#lib/records/profiles";
import { type PresetFileAccess, readPresetPdf } from "./files";
import { resumeOfLines } from "./pdfText";
import { isPresetMatch, rankPresetResumes, sortPresetMatches } from "./ranking";

const presetOf = (fields: Partial<PresetResume>): PresetResume => ({
  id: "cv",
  kind: "uploaded_pdf",
  tag: "General",
  fileName: "My CV (new).pdf",
  filePath: "",
  documentAssetId: "asset",
  resumeJson: {},
  uploadedAt: 1,
  ...fields,
});
const matchOf = (roleAlignmentScore: number, score: number, fields: Partial<PresetResume> = {}) => ({
  preset: presetOf(fields),
  roleAlignmentScore,
  score,
});

test("a clearly better role comes first, then the score, then the newer preset", () => {
  const matches = [
    matchOf(60, 99, { id: "other role" }),
    matchOf(80, 50, { id: "lower score" }),
    matchOf(75, 90, { id: "older" }),
    matchOf(75, 90, { id: "best", uploadedAt: 2 }),
  ];
  expect(sortPresetMatches(matches).map(({ preset }) => preset.id)).toEqual([
    "best",
    "older",
    "lower score",
    "other role",
  ]);
});

test("a match needs both the score and the role", () => {
  const matches = [matchOf(52, 70), matchOf(51, 70), matchOf(52, 69), undefined];
  expect(matches.map((match) => isPresetMatch(match, 70))).toEqual([true, false, false, false]);
});

test("a skill counts on whichever line of a PDF it stands", () => {
  const lines = [...Array.from({ length: 12 }, () => "A line."), "Ran Kubernetes."];
  const preset = presetOf({ resumeJson: resumeOfLines(lines.map((text) => ({ text }))) });
  const rank = (posting: string) => rankPresetResumes([preset], posting, "Others", { currentYear: 2026 });
  expect(rank("We use Kubernetes.")[0].breakdown?.missingKeywords).toEqual([]);
  expect(rank(" ")).toEqual([]);
});

function openDevice(files: Record<string, string> = {}) {
  const downloads: string[] = [];
  const encode = (text: string) => new TextEncoder().encode(text);
  const access: PresetFileAccess = {
    bridge: {
      getResumesDir: async () => "/resumes",
      fileExists: async (path) => path in files,
      readFile: async (path) => encode(files[path]),
      async saveBlob(bytes, path) {
        files[path] = new TextDecoder().decode(bytes);
        return { ok: true };
      },
    },
    async download(_profileId, presetId) {
      downloads.push(presetId);
      return {
        arrayBuffer: encode("from the server").buffer,
        mimeType: "application/pdf",
        fileName: undefined,
      };
    },
  };
  const read = async (fields: Partial<PresetResume>) =>
    new TextDecoder().decode(
      (await readPresetPdf(access, { profileId: "p1", preset: presetOf(fields) }))?.arrayBuffer,
    );
  return { files, downloads, read };
}

test("a preset's PDF is downloaded once", async () => {
  const { files, downloads, read } = openDevice();
  expect([await read({}), await read({})]).toEqual(["from the server", "from the server"]);
  expect(downloads).toEqual(["cv"]);
  expect(Object.keys(files)).toEqual(["/resumes/presets/p1/cv-My-CV-new.pdf"]);
});

test.each([
  { filePath: "/secret" },
  { filePath: "/resumes/../secret" },
  { filePath: "/resumes2/secret" },
  { id: "../../x" },
])("%o leads to no file outside the presets' folder", async (fields) => {
  const secrets = { "/secret": "secret", "/resumes/../secret": "secret", "/resumes2/secret": "secret" };
  const { files, read } = openDevice({ ...secrets });
  expect(await read(fields)).toBe("from the server");
  expect(Object.keys(files).filter((path) => !(path in secrets) && path.includes(".."))).toEqual([]);
});
