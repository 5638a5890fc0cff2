/*
 * Covers the way from finding an ffmpeg to a finished MP4. The search, the crop filter and the
 * reading of times are checked as plain functions, without running a program. The rest goes
 * through the started application with a real ffmpeg, or with small shell scripts in its place
 * that FFMPEG_PATH points to, and is skipped where neither can run. Recordings are generated by
 * ffmpeg itself, one second long.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, describe, expect, it, vi } from "vitest";
import type { TranscodeProgressEvent, TranscodeRequest } from "#bridge";
import { inHome, startApplication } from "../testApplication";
import { resolveFfmpegExecutables } from "./findFfmpeg";
import { buildTranscodeProfiles, parseTimecodeMs } from "./transcode";

// Otherwise the FFMPEG_PATH or PATH of one test would decide which program the next one finds.
afterEach(() => vi.unstubAllEnvs());

/**
 * Creates the folders on the way and returns the path, so a call can stand where a path is wanted.
 * The default mode lets the written scripts be executed.
 */
function place(path: string, content = "", mode = 0o755): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content, { mode });
  return path;
}

describe("the search for ffmpeg", () => {
  const search = (platform: NodeJS.Platform, FFMPEG_PATH?: string) =>
    resolveFfmpegExecutables({
      environment: { FFMPEG_PATH } as NodeJS.ProcessEnv,
      getAssetPath: (name) => inHome("assets", name),
      homeDir: inHome(),
      platform,
      resourcesDir: inHome("resources"),
    });

  it("goes from the user's own choice to what the package manager left", () => {
    const packages = inHome("AppData", "Local", "Microsoft", "WinGet", "Packages");
    // Holds a matching program, but in a folder of another package, so it must not turn up in the
    // result.
    place(join(packages, "Other.Tool_x", "ffmpeg.exe"));
    const installed = place(join(packages, "Gyan.FFmpeg_x", "ffmpeg-7", "bin", "FFmpeg.exe"));
    const chosen = place(inHome("tools", "ffmpeg.exe"));
    const asset = place(inHome("assets", "ffmpeg", "ffmpeg.exe"));
    const resource = place(inHome("resources", "ffmpeg.exe"));
    // The spaces around the chosen path are trimmed. The second place under the resources has no
    // file and is left out, whereas the bare "ffmpeg" needs none.
    expect(search("win32", ` ${chosen} `)).toEqual([chosen, asset, resource, "ffmpeg", installed]);
  });

  it("takes a command by its name, a file only when it is there, and each once", () => {
    const asset = place(inHome("assets", "ffmpeg", "ffmpeg.exe"));
    // Where the file system tells case apart, the upper-case path does not exist and the asset is
    // added by its own spelling. Elsewhere the upper-case path is taken and the asset is its
    // duplicate. Lower case makes both outcomes equal.
    const found = search("win32", asset.toUpperCase()).map((path) => path.toLowerCase());
    expect(found).toEqual([asset.toLowerCase(), "ffmpeg"]);
    expect(search("win32", "FFMPEG")).toEqual(["FFMPEG", asset]);
    // On Linux the two spellings are two commands. The asset is missing because the name sought
    // there is ffmpeg, without .exe.
    expect(search("linux", "FFMPEG")).toEqual(["FFMPEG", "ffmpeg"]);
  });
});

// The filter reads width:height:x:y. Sizes are rounded down to even numbers, 101 to 100 and 57 to
// 56, but not below 2; offsets lose their fraction and do not go below 0. A width that is no
// number means no crop at all.
it.each([
  [{ cropX: 10.7, cropY: -3, cropWidth: 101, cropHeight: 57 }, "crop=100:56:10:0"],
  [{ cropX: 0, cropY: 0, cropWidth: 0, cropHeight: 1 }, "crop=2:2:0:0"],
  [{ cropX: 0, cropY: 0, cropWidth: Number.NaN, cropHeight: 9 }, undefined],
])("crops by %o", (crop, filter) => {
  const profiles = buildTranscodeProfiles({ sourcePath: "/s", targetPath: "/t", ...crop });
  // Without "-vf" indexOf gives -1, so the place read is 0, which holds "-y". An expected "-y"
  // therefore means a profile without a filter, as the second one is even when there is a crop.
  const filters = profiles.map(({ args }) => args[args.indexOf("-vf") + 1]);
  expect(filters).toEqual(filter ? [filter, "-y", filter] : ["-y", "-y", "-y"]);
});

it.each([
  [" 01:02:03.5 ", 3_723_500],
  ["N/A", undefined],
])("reads the time %j", (text, time) => expect(parseTimecodeMs(text)).toBe(time));

/** `npm test` installs it on Debian. The programs that play a broken one are scripts, which Windows does not run. */
const canPlay = process.platform !== "win32" && spawnSync("ffmpeg", ["-version"]).status === 0;

describe.runIf(canPlay)("an interview recording", () => {
  // The folder "out" does not exist beforehand, so a result also shows that the target's folder is
  // created.
  const [source, target] = ["interview.webm", "out/interview.mp4"];

  function record(...inputs: string[]): void {
    const args = inputs.flatMap((input) => ["-f", "lavfi", "-i", input]);
    execFileSync("ffmpeg", ["-v", "error", ...args, "-t", "1", inHome(source)]);
  }
  const picture = "testsrc=size=160x120:rate=10";
  const sound = "sine";

  function transcode(request: Partial<TranscodeRequest> = {}) {
    const { bridge, page } = startApplication();
    const heard: TranscodeProgressEvent[] = [];
    // Subscribed before the request is sent, or the first event could be missed.
    bridge.onTranscodeProgress("one", (progress) => heard.push(progress));
    const done = bridge.transcodeToMp4({
      requestId: "one",
      channel: "Screen",
      sourcePath: inHome(source),
      targetPath: inHome(target),
      ...request,
    });
    return { done, heard, page };
  }

  const streamsOf = (path: string) =>
    execFileSync("ffprobe", [
      "-v",
      "error",
      "-show_entries",
      "stream=codec_name,width,height",
      "-of",
      "csv=p=0",
      path,
    ])
      .toString()
      .trim()
      .split("\n");

  it("becomes an MP4 of the chosen region, with progress", async () => {
    record(picture, sound);
    const { done, heard } = transcode({ cropX: 10, cropY: 10, cropWidth: 81, cropHeight: 60 });
    expect(await done).toBe(true);
    expect(streamsOf(inHome(target))).toEqual(["h264,80,60", "aac"]);
    // Drops a phase equal to the one before it, since the number of progress events within a phase
    // depends on the run.
    expect(heard.map(({ phase }) => phase).filter((phase, at, all) => phase !== all[at - 1])).toEqual([
      "starting",
      "probing",
      "transcoding",
      "completed",
    ]);
    expect(heard[0]).toEqual({
      requestId: "one",
      phase: "starting",
      channel: "Screen",
      percent: 0,
      message: "Preparing Screen transcode...",
      detail: "Validating files",
    });
    expect(heard).toContainEqual(
      expect.objectContaining({ percent: 2, message: "Media duration detected.", detail: "1s source" }),
    );
    const percents = heard.map(({ percent }) => percent);
    // Equal to its sorted copy, so the percentage never falls on the way.
    expect(percents).toEqual(percents.toSorted((a, b) => a - b));
  });

  it("keeps its sound alone only when it never had a picture", async () => {
    // Larger than the 160x120 picture, so the crop fails for as long as there is a picture to cut.
    const outside = { cropX: 0, cropY: 0, cropWidth: 5000, cropHeight: 5000 };
    record(picture, sound);
    const { done, heard } = transcode(outside);
    await expect(done).rejects.toThrow("ffmpeg: ");
    expect(heard.at(-1)).toMatchObject({ phase: "error", percent: 0, message: "Transcoding failed." });
    // Replaces the recording by one with sound only. The same crop then does no harm, because the
    // profile without a picture may be used.
    execFileSync("ffmpeg", ["-y", "-v", "error", "-f", "lavfi", "-i", sound, "-t", "1", inHome(source)]);
    expect(await transcode(outside).done).toBe(true);
    expect(streamsOf(inHome(target))).toEqual(["aac"]);
  });

  it("stops with the page that asked for it", async () => {
    record(picture);
    // Reads its input far slower than it plays, so the run is still going when the page
    // disappears. With exec, ffmpeg takes the place of the shell, and ending the process ends
    // ffmpeg itself.
    vi.stubEnv("FFMPEG_PATH", place(inHome("slow"), '#!/bin/sh\nexec ffmpeg -readrate 0.01 "$@"\n'));
    const { done, heard, page } = transcode();
    await expect.poll(() => heard.at(-1)?.phase).toBe("transcoding");
    page.emit("destroyed");
    await expect(done).rejects.toThrow();
    expect(existsSync(inHome(target))).toBe(false);
  });

  it.each([
    [{ targetPath: " " }, "Invalid transcode payload"],
    [{ sourcePath: "/nowhere/x.webm" }, "Source recording file not found"],
  ])("is refused with %o", async (request, refusal) => {
    // The recording exists, so each refusal comes from the one field that the case replaces.
    place(inHome(source));
    const { done, heard } = transcode(request);
    await expect(done).rejects.toThrow(refusal);
    // Both refusals come before the first report.
    expect(heard).toEqual([]);
  });

  it.each([
    ["exit 0", "FFmpeg completed without producing an mp4 file."],
    ['for target; do :; done; : > "$target"', "FFmpeg produced an empty mp4 file."],
  ])("is not done when ffmpeg does %j", async (script, failure) => {
    place(inHome(source));
    // The script must answer -version with success, or the search would pass it over for the real
    // ffmpeg. The loop in the second case leaves the last argument, the target path, in its
    // variable and then creates that file empty.
    const program = place(inHome("odd"), `#!/bin/sh\n[ "$1" = -version ] && exit 0\n${script}\n`);
    vi.stubEnv("FFMPEG_PATH", program);
    await expect(transcode().done).rejects.toThrow(failure);
    expect(existsSync(inHome(target))).toBe(false);
  });
});

describe.runIf(canPlay)("where ffmpeg is", () => {
  it("shows its version or why none answers", async () => {
    const { bridge } = startApplication();
    vi.stubEnv("FFMPEG_PATH", place(inHome("broken"), "#!/bin/sh\necho no codec >&2\nexit 3\n"));
    const found = await bridge.getFfmpegStatus();
    // The broken script is tried first and fails, so the answer comes from the next candidate, the
    // command on the search path.
    expect(found).toMatchObject({ available: true, path: "ffmpeg", message: found.version });
    expect(found.version).toMatch(/^ffmpeg version/);

    // No command is found by name any more, but the script still starts, because its first line
    // names the shell by its full path.
    vi.stubEnv("PATH", inHome("nothing"));
    vi.stubEnv("FFMPEG_PATH", place(inHome("broken"), "#!/bin/sh\necho no codec >&2\nexit 3\n"));
    const missing = await bridge.getFfmpegStatus();
    expect(missing).toMatchObject({ available: false, path: null, version: "" });
    expect(missing.message).toBe(`${inHome("broken")}: no codec | ffmpeg: spawn ffmpeg ENOENT`);
  });
});
