import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findChromium } from "../../platform/browser/findChromium.mjs";
import { root, run } from "./run.mjs";

const packages = join(root, "node_modules");
const electron = join(packages, "electron");

const modifiedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Installs the packages when they are missing or older than the lock. */
export async function installPackages() {
  const lock = join(root, "package-lock.json");
  const installed = join(packages, ".package-lock.json");
  if (modifiedAt(installed) >= modifiedAt(lock)) return;
  console.log("Installing the packages …");
  const isWindows = process.platform === "win32";
  const command = existsSync(installed) ? "install" : "ci";
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  await run(isWindows ? "npm.cmd" : "npm", [command, ...quiet], { shell: isWindows });
  // npm leaves its list alone when nothing was to do.
  utimesSync(installed, new Date(), new Date());
}

const isDebian = () => existsSync("/usr/bin/apt-get");

/** The Debian packages and the program by which each is known. */
const systemPrograms = {
  ffmpeg: "ffmpeg",
  "poppler-utils": "pdftoppm",
  pulseaudio: "pulseaudio",
  "pulseaudio-utils": "paplay",
  xvfb: "Xvfb",
};

/** With these the sync server makes captions by itself. They bring no program. */
export const BASIC_CAPTION_PACKAGES = ["libpocketsphinx3", "pocketsphinx-en-us"];

function isInstalled(name) {
  if (name === "chromium") return Boolean(findChromium());
  try {
    if (!systemPrograms[name]) {
      const options = { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] };
      return execFileSync("dpkg-query", ["--status", name], options).includes("install ok installed");
    }
    execFileSync(process.platform === "win32" ? "where" : "which", [systemPrograms[name]], {
      stdio: "ignore",
    });
    return true;
  } catch {
    return false;
  }
}

/** Installs what is missing where we may, which is on Debian as root. Elsewhere it returns what a person has to do. */
export async function installSystemPackages(names) {
  const missing = names.filter((name) => !isInstalled(name));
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

/** Everything else works without them, so a start goes on in any case. */
export async function offerBasicCaptions() {
  if (process.env.KESTROVA_SERVER_SONIOX_KEY || !isDebian()) return;
  const advice = await installSystemPackages(BASIC_CAPTION_PACKAGES).catch((error) => error.message);
  if (advice) console.log(`Live captions need a Soniox key or two more packages. ${advice}`);
}

/** A desktop has a font for emoji; a bare machine would show the chat's reactions as empty boxes. */
export async function offerEmojiFont() {
  if (!isDebian()) return;
  const advice = await installSystemPackages(["fonts-noto-color-emoji"]).catch((error) => error.message);
  if (advice) console.log(`Emoji need a font. ${advice}`);
}

/** The Electron program, once it is installed. */
function findElectron() {
  const name = join(electron, "path.txt");
  const program = existsSync(name) && join(electron, "dist", readFileSync(name, "utf8"));
  return program && existsSync(program) ? program : null;
}

const DAY = 24 * 60 * 60 * 1000;

/** Downloads Electron. A failure is remembered for a day, so the next start does not wait for another one. */
async function downloadElectron() {
  const failed = join(root, ".setup", "electron-not-available");
  if (Date.now() - modifiedAt(failed) < DAY) return null;
  console.log("Downloading the Electron runtime …");
  try {
    await run(process.execPath, [join(electron, "install.js")], { stdio: "ignore", timeout: 180_000 });
    return findElectron();
  } catch {
    console.log("It is out of reach for now. An installed Chromium takes its place.");
    mkdirSync(join(root, ".setup"), { recursive: true });
    writeFileSync(failed, "");
    return null;
  }
}

/** Electron where there is one and a display to show it on; otherwise the installed Chromium stands in. */
export async function findRuntime() {
  const hasDisplay = process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  const program = hasDisplay && (findElectron() ?? (await downloadElectron()));
  if (program) return { name: "electron", program };
  const advice = await installSystemPackages(["chromium"]);
  if (advice) throw new Error(`Kestrova needs the Electron runtime or a Chromium browser. ${advice}`);
  return { name: "chromium", program: process.execPath };
}
