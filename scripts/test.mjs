import { readFileSync } from "node:fs";
import { join } from "node:path";
import { applicationPrograms, build } from "./build.mjs";
import { check } from "./check.mjs";
import { root, run } from "./lib/run.mjs";
import {
  BASIC_CAPTION_PACKAGES,
  EMOJI_PACKAGE,
  installPackages,
  installSystemPackages,
  isDebian,
} from "./lib/setup.mjs";

/**
 * `npm test` on a bare clone: sets up, checks types and style, and runs all tests; the first failure ends it. The programs
 * that the whole application is driven with come from Debian, so elsewhere the unit tests are all.
 */
const tool = (path, ...args) => run(process.execPath, [join(root, "node_modules", path), ...args]);

async function runTests(project) {
  const report = join(root, "dist", `tests-${project}.json`);
  await tool(
    "vitest/vitest.mjs",
    "run",
    "--project",
    project,
    "--reporter=default",
    "--reporter=json",
    `--outputFile=${report}`,
  );
  return JSON.parse(readFileSync(report, "utf8"));
}

async function installPrograms() {
  const advice = await installSystemPackages([
    "chromium",
    "ffmpeg",
    "poppler-utils",
    "xvfb",
    "pulseaudio",
    "pulseaudio-utils",
    EMOJI_PACKAGE,
    ...BASIC_CAPTION_PACKAGES,
  ]);
  if (advice) throw new Error(`The tests need more programs. ${advice}`);
}

async function main() {
  await installPackages();
  if (isDebian()) await installPrograms();

  console.log("Checking types and style …");
  await check();
  const reports = [await runTests("unit")];
  if (isDebian()) {
    await build(applicationPrograms("chromium"));
    reports.push(await runTests("e2e"));
  }
  const count = (name) => reports.reduce((sum, report) => sum + report[name], 0);
  console.log(`${count("numPassedTests")} passed, ${count("numFailedTests")} failed`);
  if (!isDebian())
    console.log("The tests of the whole application were left out: they need Debian's programs.");
}

main().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
