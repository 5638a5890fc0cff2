import { readFileSync } from "node:fs";
import { join } from "node:path";
import { applicationPrograms, build } from "./build.mjs";
import { root, run } from "./lib/run.mjs";
import { BASIC_CAPTION_PACKAGES, installPackages, installSystemPackages } from "./lib/setup.mjs";

/** `npm test` on a bare clone: sets up, checks types and style, and runs all tests; the first failure ends it. */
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

async function main() {
  await installPackages();
  const advice = await installSystemPackages([
    "chromium",
    "ffmpeg",
    "fonts-noto-color-emoji",
    "poppler-utils",
    "xvfb",
    "pulseaudio",
    "pulseaudio-utils",
    ...BASIC_CAPTION_PACKAGES,
  ]);
  if (advice) throw new Error(`The tests need more programs. ${advice}`);

  console.log("Checking types and style …");
  // Both say all they have to say before one of them ends the run.
  const checks = [tool("typescript/bin/tsc", "--noEmit"), tool("@biomejs/biome/bin/biome", "check")];
  for (const check of await Promise.allSettled(checks)) {
    if (check.status === "rejected") throw check.reason;
  }
  const unit = await runTests("unit");
  await build(applicationPrograms("chromium"));
  const whole = await runTests("e2e");
  const [passed, failed] = ["numPassedTests", "numFailedTests"].map((count) => unit[count] + whole[count]);
  console.log(`${passed} passed, ${failed} failed`);
}

main().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
