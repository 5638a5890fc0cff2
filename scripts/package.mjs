import { execFileSync } from "node:child_process";
import { applicationPrograms, build } from "./build.mjs";
import { runTool } from "./lib/run.mjs";
import { installPackages } from "./lib/setup.mjs";

/**
 * Apple's own processors run nothing without a signature, and call a download without one damaged. Where there is no
 * Developer ID to sign with, the application gets a signature that names nobody.
 */
function signingOptions() {
  const { CSC_LINK, CSC_NAME } = process.env;
  if (process.platform !== "darwin" || CSC_LINK || CSC_NAME) return [];
  const identities = execFileSync("security", ["find-identity", "-v", "-p", "codesigning"], {
    encoding: "utf8",
  });
  return identities.includes("Developer ID Application") ? [] : ["--config.mac.identity=-"];
}

/**
 * `npm run package` makes installers for the system it runs on, or for those it is given: `npm run package -- --win`.
 * `KESTROVA_UPDATE_FEED_URL` names the folder on the web in which installed applications look for newer ones: what
 * `release/` holds by then.
 */
async function makeInstallers() {
  const feed = process.env.KESTROVA_UPDATE_FEED_URL ?? "";
  if (!feed)
    console.warn(
      "KESTROVA_UPDATE_FEED_URL is not set: installations will ask their sync server for updates.",
    );
  // The installed updater needs the file that names the feed, also when that names none.
  const env = { ...process.env, KESTROVA_UPDATE_FEED_URL: feed };
  try {
    const args = ["--publish", "never", ...signingOptions(), ...process.argv.slice(2)];
    await runTool("electron-builder/cli.js", args, { env });
  } catch {
    throw new Error(
      [
        "No installers were made; the reason stands above.",
        "An address that was not found means that the Electron runtime or a tool of the target system could not be",
        "downloaded. Where the web is out of reach, unpack that runtime yourself and name its folder:",
        "npm run package -- --config.electronDist=FOLDER",
      ].join("\n"),
    );
  }
}

try {
  await installPackages();
  await build(applicationPrograms("electron"));
  await makeInstallers();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
