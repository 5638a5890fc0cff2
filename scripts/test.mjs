import { existsSync, readFileSync, rmSync } from "node:fs";
import { join, relative } from "node:path";
import { applicationPrograms, build } from "./build.mjs";
import { check } from "./check.mjs";
import { root, runTool } from "./lib/run.mjs";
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
async function runTests(project, ...options) {
  const file = join(root, "dist", `tests-${project}.json`);
  rmSync(file, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile=${file}`];
  const run = runTool("vitest/vitest.mjs", ["run", "--project", project, ...reporters, ...options]);
  const failure = await run.then(
    () => null,
    (error) => error,
  );
  if (!existsSync(file)) throw failure;
  const { testResults } = JSON.parse(readFileSync(file, "utf8"));
  const [passedFiles, failedFiles] = ["passed", "failed"].map((wanted) =>
    testResults.filter(({ status }) => status === wanted),
  );
  if (failure && failedFiles.length === 0) throw failure;
  return {
    passed: passedFiles.flatMap(({ assertionResults }) => assertionResults).length,
    failure,
    failedFiles: failedFiles.map(({ name }) => relative(root, name)),
  };
}

/** More than that is no accident. */
const MOST_TRIED_AGAIN = 4;

/** On a busy machine a test may miss its moment. What fails beside others has to pass alone. */
async function passTests(project) {
  const { passed, failure, failedFiles } = await runTests(project);
  if (!failure) return passed;
  if (failedFiles.length > MOST_TRIED_AGAIN) throw failure;
  console.log(`Trying again, one by one: ${failedFiles.join(", ")}`);
  const alone = await runTests(project, "--maxWorkers=1", ...failedFiles);
  if (alone.failure) throw alone.failure;
  console.log(`These passed only alone: ${failedFiles.join(", ")}`);
  return passed + alone.passed;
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
  let passed = await passTests("unit");
  if (isDebian()) {
    await build(applicationPrograms("chromium"));
    passed += await passTests("e2e");
  }
  console.log(`${passed} tests passed`);
  if (!isDebian())
    console.log("The tests of the whole application were left out: they need Debian's programs.");
}

main().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
