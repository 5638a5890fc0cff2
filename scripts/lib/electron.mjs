import { execFileSync, spawn } from "node:child_process";
import { existsSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { findChromium, sandboxSwitches } from "../../platform/browser/findChromium.mjs";
import { root } from "./run.mjs";
import { installSystemPackages } from "./setup.mjs";

const electron = join(root, "node_modules", "electron");

/** The Electron program, once it is installed. */
function findElectron() {
  const name = join(electron, "path.txt");
  const program = existsSync(name) && join(electron, "dist", readFileSync(name, "utf8"));
  return program && existsSync(program) ? program : null;
}

/** Why there is no runtime, in the words of Electron's installer; "" once it is here. */
function installElectron() {
  return new Promise((resolve) => {
    const watch = pathToFileURL(join(root, "scripts/lib/watchedDownload.mjs")).href;
    const installer = spawn(process.execPath, ["--import", watch, join(electron, "install.js")], {
      // It heeds the proxy that the environment names only when it is told to.
      env: { ELECTRON_GET_USE_PROXY: "1", ELECTRON_GET_NO_PROGRESS: "1", ...process.env },
      stdio: ["ignore", "inherit", "pipe"],
    });
    const end = () => installer.kill();
    process.once("exit", end);
    let said = "";
    installer.stderr.on("data", (text) => {
      said += text;
    });
    installer.once("close", (code) => {
      process.off("exit", end);
      const [reason] = said.trim().split("\n");
      resolve(code === 0 ? "" : reason.replace(/^\w*Error: /, "") || `code ${code}`);
    });
  });
}

async function downloadElectron() {
  console.log("Downloading the Electron runtime …");
  const reason = await installElectron();
  if (reason) console.log(`It could not be had (${reason}). The next start tries again.`);
  return findElectron();
}

/**
 * Newer systems forbid what the sandbox is made of, and Electron then ends at once unless its helper belongs to root.
 * The same question as AppImages ask.
 */
function canSandbox(program) {
  const helper = statSync(join(program, "..", "chrome-sandbox"), { throwIfNoEntry: false });
  if (helper?.uid === 0 && helper.mode & 0o4000) return true;
  try {
    execFileSync("unshare", ["-Ur", "true"], { stdio: "ignore" });
    return true;
  } catch {
    return false;
  }
}

function linuxSwitches(program) {
  const switches = [...sandboxSwitches];
  if (switches.length === 0 && !canSandbox(program)) {
    console.log("This system does not let Electron build its sandbox, so Kestrova runs without one.");
    switches.push("--no-sandbox");
  }
  // Wayland lets no window stay above a call, or know its place.
  if (process.env.DISPLAY) switches.push("--ozone-platform=x11");
  return switches;
}

/** Electron where there is one and a display to show it on; otherwise the installed Chromium stands in. */
export async function findRuntime() {
  const isLinux = process.platform === "linux";
  const hasDisplay = !isLinux || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  const program = hasDisplay && (findElectron() ?? (await downloadElectron()));
  if (program) {
    return { name: "electron", program, start: [...(isLinux ? linuxSwitches(program) : []), root] };
  }
  const advice = findChromium() ? null : await installSystemPackages(["chromium"]);
  if (advice) throw new Error(`Kestrova needs the Electron runtime or a Chromium browser. ${advice}`);
  if (hasDisplay) console.log("The installed Chromium takes its place.");
  return { name: "chromium", program: process.execPath, start: ["dist/shell-chromium/main.cjs"] };
}
