import { execFile } from "node:child_process";
import { existsSync, statSync, utimesSync } from "node:fs";
import { delimiter, join } from "node:path";
import { findChromium } from "../../platform/browser/findChromium.mjs";
import { root, run } from "./run.mjs";

const modifiedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** A new Windows lacks what Electron and the server's database are linked against, and neither would say so. */
function requireWindowsRuntime() {
  if (process.platform !== "win32") return;
  const systemRoot = process.env.SystemRoot ?? "C:\\Windows";
  if (existsSync(join(systemRoot, "System32", "vcruntime140.dll"))) return;
  throw new Error(
    `Kestrova needs Microsoft's Visual C++ runtime, which is missing here. Install it, then start again:\nhttps://aka.ms/vs/17/release/vc_redist.${process.arch}.exe`,
  );
}

/** Installs the packages when they are missing or older than the lock. */
export async function installPackages() {
  requireWindowsRuntime();
  const lock = join(root, "package-lock.json");
  const installed = join(root, "node_modules", ".package-lock.json");
  if (modifiedAt(installed) >= modifiedAt(lock)) return;
  console.log("Installing the packages …");
  const isWindows = process.platform === "win32";
  const command = existsSync(installed) ? "install" : "ci";
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  await run(isWindows ? "npm.cmd" : "npm", [command, ...quiet], { shell: isWindows });
  // npm leaves its list alone when nothing was to do.
  utimesSync(installed, new Date(), new Date());
}

export const isDebian = () => existsSync("/usr/bin/apt-get");

/** The Debian packages that are known by a program. */
const systemPrograms = {
  ffmpeg: "ffmpeg",
  "libreoffice-writer-nogui": "soffice",
  "poppler-utils": "pdftoppm",
  pulseaudio: "pulseaudio",
  "pulseaudio-utils": "paplay",
  xvfb: "Xvfb",
};

/** With these the sync server makes captions by itself. */
export const BASIC_CAPTION_PACKAGES = ["libpocketsphinx3", "pocketsphinx-en-us"];
/** A desktop has a font for emoji; a bare machine would show the chat's reactions as empty boxes. */
export const EMOJI_PACKAGE = "fonts-noto-color-emoji";

const isOnPath = (program) =>
  (process.env.PATH ?? "").split(delimiter).some((folder) => existsSync(join(folder, program)));

/** One question for all of them: each takes Debian's package manager a tenth of a second. */
function findInstalled(names) {
  return new Promise((resolve) => {
    // It fails when it does not know one of the names, and still tells of the others.
    execFile("dpkg-query", ["--status", ...names], (_failure, told = "") =>
      resolve(names.filter((name) => told.includes(`Package: ${name}\nStatus: install ok installed\n`))),
    );
  });
}

async function findMissing(names) {
  const isProgram = (name) => name === "chromium" || name in systemPrograms;
  const isThere = (name) => (name === "chromium" ? findChromium() : isOnPath(systemPrograms[name]));
  const packages = names.filter((name) => !isProgram(name));
  const installed = packages.length > 0 ? await findInstalled(packages) : [];
  return names.filter((name) => !(isProgram(name) ? isThere(name) : installed.includes(name)));
}

/** Installs what is missing where we may, which is on Debian as root. Elsewhere it returns what a person has to do. */
export async function installSystemPackages(names) {
  const missing = await findMissing(names);
  if (missing.length === 0) return null;
  if (!isDebian()) return `Please install ${missing.join(", ")}.`;
  if (process.getuid?.() !== 0) return `Please run: sudo apt-get install ${missing.join(" ")}`;
  console.log(`Installing ${missing.join(", ")} …`);
  const options = {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  };
  await run("apt-get", ["update", "-qq"], options);
  await run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", ...missing], options);
  return null;
}

/** Everything else works without captions of our own and a font for emoji, so a start goes on in any case. */
export async function offerExtras(more = []) {
  if (!isDebian()) return;
  const names = [...(process.env.KESTROVA_SERVER_SONIOX_KEY ? [] : BASIC_CAPTION_PACKAGES), ...more];
  if (names.length === 0) return;
  const advice = await installSystemPackages(names).catch((error) => error.message);
  if (advice) console.log(`Live captions without a Soniox key, and emoji, want more packages. ${advice}`);
}
