import { readdirSync } from "node:fs";
import { join } from "node:path";
import { root } from "./lib/run.mjs";
import { installPackages } from "./lib/setup.mjs";

/**
 * `npm run bench` measures every `*.bench.ts`. Such a file exports functions; each is told as a multiple of the one named
 * `baseline`, which does the least work of its kind. Ratios hold on slow and on busy machines, where times do not.
 * A function that has to tidy up after itself answers `{ ownMs }`; one that tells how good something is, not how fast, answers
 * `{ figure }`. `npm run bench -- WORD` runs the files whose path has that word.
 */
const folders = ["bridge", "e2e", "lib", "platform", "server", "shell", "src"];
const [word = ""] = process.argv.slice(2);

/** The milliseconds of one call: the middle of several rounds, so that a pause of the machine does not count. */
async function timeOf(work) {
  const rounds = [];
  for (const end = performance.now() + 600; performance.now() < end || rounds.length < 5; ) {
    const start = performance.now();
    let calls = 0;
    let answer;
    do {
      answer = await work();
      calls += 1;
    } while (performance.now() - start < 10);
    rounds.push(answer?.ownMs ?? (performance.now() - start) / calls);
  }
  return rounds.sort((a, b) => a - b)[Math.floor(rounds.length / 2)];
}

await installPackages();
const { runnerImport } = await import("vite");
for (const folder of folders) {
  for (const name of readdirSync(join(root, folder), { recursive: true })) {
    const path = join(folder, name);
    if (!path.endsWith(".bench.ts") || !path.includes(word)) continue;
    const { module } = await runnerImport(join(root, path), { configFile: false, logLevel: "warn" });
    const { baseline, ...measured } = module;
    const unit = await timeOf(baseline);
    console.log(path);
    for (const [measurement, work] of Object.entries(measured)) {
      const { figure } = (await work()) ?? {};
      const told = figure ?? `${((await timeOf(work)) / unit).toFixed(1)} × baseline`;
      console.log(`  ${told.padStart(19)}  ${measurement}`);
    }
  }
}
