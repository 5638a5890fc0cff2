import { existsSync, mkdirSync, readdirSync, rmSync, statSync, symlinkSync } from "node:fs";
import { basename } from "node:path";
import { describe, expect, it, vi } from "vitest";
import { bytes, dataFile, inHome, startApplication, textOf } from "../testApplication";
import { emptyResumesDir } from "./files";
import { sanitizePathSegment } from "./names";

describe("files", () => {
  it("saves with its folder and time, reads back, and deletes", async () => {
    const { bridge } = startApplication();
    const path = inHome("new/folder/a.txt");
    expect(await bridge.saveBlob(bytes("first"), path)).toEqual({ ok: true });
    const modifiedTimeMs = Date.UTC(2020, 1, 3);
    await bridge.saveBlob(bytes("second").buffer, path, { modifiedTimeMs });
    expect(statSync(path).mtimeMs).toBe(modifiedTimeMs);
    expect(Buffer.from(await bridge.readFile(path)).toString()).toBe("second");
    expect(await bridge.fileExists(path)).toBe(true);
    expect(await bridge.deleteFile(path)).toBe(true);
    expect(await bridge.deleteFile(path)).toBe(true);
    expect(await bridge.fileExists(path)).toBe(false);
  });

  it("empties the resumes folder, and nothing beside it", async () => {
    const { bridge } = startApplication();
    const folder = await bridge.getResumesDir();
    const kept = dataFile("settings.json");
    for (const path of [`${folder}/a.pdf`, `${folder}/presets/p1/b.pdf`, kept])
      await bridge.saveBlob(bytes("pdf"), path);
    emptyResumesDir({ getPath: inHome });
    expect([readdirSync(folder), existsSync(kept)]).toEqual([[], true]);

    // A folder of one's own in its place, and what is no folder, are left alone.
    const own = inHome("My resumes");
    await bridge.saveBlob(bytes("pdf"), `${own}/mine.pdf`);
    rmSync(folder, { recursive: true });
    symlinkSync(own, folder, "junction");
    emptyResumesDir({ getPath: inHome });
    expect(readdirSync(own)).toEqual(["mine.pdf"]);
    rmSync(folder);
    await bridge.saveBlob(bytes("a file"), folder);
    emptyResumesDir({ getPath: inHome });
    expect(existsSync(folder)).toBe(true);
  });

  it("refuses what is no path, no file or no content", async () => {
    const { bridge } = startApplication();
    await expect(bridge.readFile("relative.txt")).rejects.toThrow("Invalid file path");
    await expect(bridge.readFile(inHome("none"))).rejects.toThrow("File not found");
    await expect(bridge.deleteFile("")).rejects.toThrow("Invalid file path");
    await expect(bridge.openPath(inHome("none"))).rejects.toThrow("Path does not exist");
    expect(await bridge.saveBlob("text" as never, inHome("a"))).toEqual({
      ok: false,
      error: "Failed to save file",
    });
    expect(existsSync(inHome("a"))).toBe(false);
  });

  it("opens web links alone, and tells why the system refused a path", async () => {
    const openExternal = vi.fn();
    const { bridge } = startApplication({
      shell: { openExternal, openPath: async () => "No application found" },
    });
    await bridge.openExternal(" https://example.com/a ");
    expect(openExternal).toHaveBeenCalledWith("https://example.com/a");
    await expect(bridge.openExternal("file:///etc/passwd")).rejects.toThrow("Only http(s) URLs are allowed.");
    await expect(bridge.openExternal("  ")).rejects.toThrow("url is required.");
    await expect(bridge.openPath(inHome())).rejects.toThrow("No application found");
    expect(openExternal).toHaveBeenCalledTimes(1);
  });

  it.each([
    ["Ada Lovelace", "a/b/c.pdf", "Ada Lovelace/c.pdf"],
    ["../../x", "c.pdf", "x/c.pdf"],
    ["..", "c.pdf", "Kestrova/c.pdf"],
    ["  ", "..\\c.pdf", process.platform === "win32" ? "Kestrova/c.pdf" : "Kestrova/..c.pdf"],
  ])("downloads for %j the file %j", async (profile, name, expected) => {
    const { bridge } = startApplication();
    const filePath = inHome("downloads", expected);
    expect(await bridge.downloadToProfileFolder(bytes("pdf"), profile, name)).toEqual({ ok: true, filePath });
    expect(await bridge.downloadFromPath(filePath, "Copies", name)).toMatchObject({ ok: true });
    expect(textOf(filePath)).toBe("pdf");
  });

  it("never downloads over a file that is there, and leaves no half of one", async () => {
    const { bridge } = startApplication();
    const download = async (text: string) =>
      (await bridge.downloadToProfileFolder(bytes(text), "Ada", "Resume.pdf")).filePath!;
    const paths = [await download("first job"), await download("second job"), await download("third job")];
    expect(paths.map((path) => basename(path))).toEqual(["Resume.pdf", "Resume (2).pdf", "Resume (3).pdf"]);
    expect(paths.map(textOf)).toEqual(["first job", "second job", "third job"]);

    // Nothing can take the place of a folder.
    mkdirSync(inHome("taken/x"), { recursive: true });
    expect(await bridge.saveBlob(bytes("new"), inHome("taken"))).toMatchObject({ ok: false });
    expect(readdirSync(inHome()).filter((name) => name.endsWith(".part"))).toEqual([]);
  });

  it.each([
    ["win32", 'Ada "Ace" King Jr.', "Ada Ace King Jr"],
    ["win32", "Offer: 50% | CON?.pdf", "Offer 50%  CON.pdf"],
    ["win32", "con.pdf", "con_.pdf"],
    ["win32", ". .", "Kestrova"],
    ["win32", `${"x".repeat(300)}.pdf`, `${"x".repeat(86)}.pdf`],
    ["linux", "King Jr.", "King Jr."],
    ["linux", `${"あ".repeat(100)}.pdf`, `${"あ".repeat(78)}.pdf`],
  ] as const)("on %s the name %j becomes %j", (platform, name, expected) => {
    expect(sanitizePathSegment(name, "Kestrova", platform)).toBe(expected);
  });

  it("downloads nothing without a name or a source", async () => {
    const { bridge } = startApplication();
    const failure = async (source: string, name: string) =>
      (await bridge.downloadFromPath(source, "Ada", name)).error;
    expect(await failure(inHome(), "..")).toBe("Invalid file name.");
    expect(await failure("", "a.pdf")).toBe("Invalid source path");
    expect(await failure(inHome("none"), "a.pdf")).toBe("Source file not found");
    expect(existsSync(inHome("downloads"))).toBe(false);
  });
});

describe("dialogs", () => {
  it("asks with the defaults, drops filters without extensions, and tells of a cancel", async () => {
    const showSaveDialog = vi.fn().mockResolvedValue({ canceled: true, filePath: "" });
    const showOpenDialog = vi.fn().mockResolvedValue({ canceled: false, filePaths: ["/chosen", "/other"] });
    const { bridge } = startApplication({ dialog: { showSaveDialog, showOpenDialog } });
    const filters = [
      { name: "PDF", extensions: ["pdf", " "] },
      { name: "None", extensions: [] },
    ];
    expect(await bridge.showSaveFileDialog({ title: " ", filters })).toEqual({
      cancelled: true,
      filePath: "",
    });
    expect(showSaveDialog).toHaveBeenCalledWith({
      title: "Save file",
      filters: [{ name: "PDF", extensions: ["pdf"] }],
    });
    expect(await bridge.pickDirectory()).toBe("/chosen");
    expect(showOpenDialog).toHaveBeenCalledWith(expect.objectContaining({ defaultPath: inHome("videos") }));
    showOpenDialog.mockResolvedValue({ canceled: true, filePaths: [] });
    expect(await bridge.pickDirectory()).toBeNull();
  });

  it("copies text, and says when the clipboard refuses", async () => {
    const writeText = vi
      .fn()
      .mockResolvedValueOnce(undefined)
      .mockRejectedValueOnce(new Error("Clipboard in use"));
    const { bridge } = startApplication({ clipboard: { writeText } });
    expect(await bridge.writeClipboardText("answer")).toBe(true);
    await expect(bridge.writeClipboardText("answer")).rejects.toThrow("Clipboard in use");
    await expect(bridge.writeClipboardText(5 as never)).rejects.toThrow("Invalid clipboard text");
  });
});
