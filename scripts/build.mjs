import { createHash } from "node:crypto";
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join, relative } from "node:path";
import { pathToFileURL } from "node:url";
import { root, runTool } from "./lib/run.mjs";
import { installPackages } from "./lib/setup.mjs";

/** Every file in these folders and files, by its path in the project. */
function* filesUnder(...paths) {
  for (const path of paths) {
    const found = statSync(join(root, path), { throwIfNoEntry: false });
    if (found?.isDirectory()) {
      yield* filesUnder(...readdirSync(join(root, path)).map((name) => `${path}/${name}`));
    } else if (found && !/\.test\.tsx?$|\.md$/.test(path)) {
      yield path;
    }
  }
}

/** The main process, every script that it puts before a page, and those of the pages that it writes itself. */
const shellEntries = () =>
  [...filesUnder("shell")].filter(
    (path) => path === "shell/main.ts" || /preload\.ts$|\.page\.ts$/i.test(path),
  );

/** What a program is made from, by its runtime. */
const inputs = {
  page: ["index.html", "src", "lib", "bridge", "assets", "vite.config.ts", "scripts/lib/ownScriptsOnly.ts"],
  electron: ["shell", "bridge", "lib", "vite.node.config.ts"],
  chromium: ["shell", "bridge", "lib", "platform", "vite.node.config.ts"],
  node: ["server", "lib", "vite.node.config.ts"],
};

/** The sync server, and the process in which its built-in writer works. */
export const SERVER_PROGRAMS = ["node:server/main", "node:server/ai/writerProcess"];

/** The programs that the application needs on a runtime. */
export function applicationPrograms(runtime) {
  const shell = shellEntries().map((path) => `${runtime}:${path.replace(/\.ts$/, "")}`);
  return ["page", ...shell, ...SERVER_PROGRAMS];
}

/** Names, sizes and times: to read every file would take longer than the check saves. */
function stampOf(program) {
  const hash = createHash("sha256");
  for (const path of filesUnder("package-lock.json", ...inputs[program.split(":")[0]])) {
    const { size, mtimeMs } = statSync(join(root, path));
    hash.update(`${path} ${size} ${mtimeMs}\n`);
  }
  // Settings of the build, such as the server that an installed copy looks for.
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith("VITE_"));
  hash.update(JSON.stringify(settings.sort()));
  return hash.digest("hex");
}

/**
 * A window that is open while the page is built anew still loads the parts of the page that it began with, whose names are
 * their own: they stay until the build after.
 */
async function buildPage(runBuild) {
  const [latest, opened] = ["dist/page-latest", "dist/page"];
  const namesIn = (folder) => [...filesUnder(folder)].map((path) => relative(folder, path));
  const earlier = namesIn(existsSync(join(root, latest)) ? latest : opened);
  await runBuild();
  const kept = new Set([...earlier, ...namesIn(latest)]);
  for (const name of namesIn(opened)) if (!kept.has(name)) rmSync(join(root, opened, name));
  cpSync(join(root, latest), join(root, opened), { recursive: true });
}

/** Builds those of the programs that changed since their last build, side by side. */
export async function build(programs) {
  const stamps = join(root, "dist/.stamps");
  const changed = programs
    .map((program) => ({ program, stamp: stampOf(program), file: join(stamps, program.replace(/\W/g, "-")) }))
    .filter(({ stamp, file }) => !existsSync(file) || readFileSync(file, "utf8") !== stamp);
  if (changed.length === 0) return;
  console.log("Building Kestrova …");
  mkdirSync(stamps, { recursive: true });
  await Promise.all(
    changed.map(async ({ program, stamp, file }) => {
      const runBuild = (config, mode) =>
        runTool("vite/bin/vite.js", ["build", "--config", config, "--mode", mode, "--logLevel", "warn"]);
      if (program === "page") await buildPage(() => runBuild("vite.config.ts", "production"));
      else await runBuild("vite.node.config.ts", program);
      writeFileSync(file, stamp);
    }),
  );
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  await installPackages();
  await build(applicationPrograms(process.argv[2] ?? "chromium"));
}
