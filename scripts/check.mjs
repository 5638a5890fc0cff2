import { runTool } from "./lib/run.mjs";

/**
 * Types and style. Each program is checked with what its runtime has, and for what a list may not hold; the tests, which
 * speak for all of them, only together.
 */
const typesOf = (project) => runTool("typescript/bin/tsc", ["--noEmit", "--project", project]);

export async function check() {
  const programs = ["server", "page", "shell"].map((program) => typesOf(`tsconfig.${program}.json`));
  const checks = [typesOf("tsconfig.json"), ...programs, runTool("@biomejs/biome/bin/biome", ["check"])];
  // All say what they have to say before one of them ends the run.
  const failed = (await Promise.allSettled(checks)).find(({ status }) => status === "rejected");
  if (failed) throw failed.reason;
}

if (process.argv[1] === import.meta.filename) {
  check().catch((error) => {
    console.error(error.message);
    process.exit(1);
  });
}
