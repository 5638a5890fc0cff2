import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { root, run } from "./lib/run.mjs";

/**
 * What can be built, from which files. A program is built again only when one of its files changed.
 * Inputs end up in the stamp with name, size and time: reading their contents would take longer than the check saves.
 */
const programs = {
  page: { config: "vite.config.ts", inputs: ["index.html", "src", "bridge", "assets"] },
  "electron-main": { inputs: ["shell", "bridge", "src/lib"] },
  "electron-preload": { inputs: ["shell/preload.ts", "bridge", "src/lib"] },
  "chromium-main": { inputs: ["shell", "bridge", "src/lib", "platform"] },
  "chromium-preload": { inputs: ["shell/preload.ts", "bridge", "src/lib", "platform"] },
  server: { inputs: ["server", "src/lib"] },
};

/** The programs that one way of running the application needs. */
export const programSets = {
  electron: ["page", "electron-main", "electron-preload", "server"],
  chromium: ["page", "chromium-main", "chromium-preload", "server"],
};

const stampFolder = join(root, "dist/.stamps");

function* filesUnder(path) {
  const stat = statSync(path, { throwIfNoEntry: false });
  if (!stat) return;
  if (!stat.isDirectory()) {
    yield `${path} ${stat.size} ${stat.mtimeMs}`;
    return;
  }
  for (const name of readdirSync(path).sort()) {
    if (!/\.test\.tsx?$|\.md$/.test(name)) yield* filesUnder(join(path, name));
  }
}

function stampOf(name) {
  const hash = createHash("sha256");
  const shared = ["package-lock.json", "vite.config.ts", "vite.node.config.ts"];
  for (const input of [...shared, ...programs[name].inputs]) {
    for (const line of filesUnder(join(root, input))) hash.update(`${line}\n`);
  }
  return hash.digest("hex");
}

/** Builds those of the named programs that changed since their last build, side by side. */
export async function build(names) {
  const changed = names
    .map((name) => ({ name, stamp: stampOf(name), file: join(stampFolder, name) }))
    .filter(({ stamp, file }) => !existsSync(file) || readFileSync(file, "utf8") !== stamp);
  if (changed.length === 0) return;
  console.log(`Building ${changed.map(({ name }) => name).join(", ")} …`);
  mkdirSync(stampFolder, { recursive: true });
  await Promise.all(
    changed.map(async ({ name, stamp, file }) => {
      const config = programs[name].config ?? "vite.node.config.ts";
      const vite = join(root, "node_modules/vite/bin/vite.js");
      await run(process.execPath, [vite, "build", "--config", config, "--mode", name, "--logLevel", "warn"]);
      writeFileSync(file, stamp);
    }),
  );
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const names = process.argv.slice(2);
  await build(names.length > 0 ? names.flatMap((name) => programSets[name] ?? name) : programSets.chromium);
}
