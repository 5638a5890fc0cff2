import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sandboxSwitches } from "../platform/browser/findChromium.mjs";
import { applicationPrograms, build } from "./build.mjs";
import { root } from "./lib/run.mjs";
import { findRuntime, installPackages, offerBasicCaptions, offerEmojiFont } from "./lib/setup.mjs";

/**
 * `npm start` on a bare clone: sets up what is missing, builds what changed, and runs the sync server and the application
 * until its user quits. `--sample` opens a sample workspace that leaves the user's own alone; `--dev` reloads the page as
 * its source changes. All other arguments are the application's.
 */
const options = new Set(["--sample", "--dev"]);
const isSample = process.argv.includes("--sample");
const isDevelopment = process.argv.includes("--dev");
const applicationArguments = process.argv.slice(2).filter((argument) => !options.has(argument));

/** The application's process, once it runs. */
let application = null;

const LOCAL_SERVER = "http://127.0.0.1:8787";

async function isServerUp() {
  try {
    return (await fetch(`${LOCAL_SERVER}/health`, { signal: AbortSignal.timeout(1000) })).ok;
  } catch {
    return false;
  }
}

/** Starts the sync server. Its address, which it prints first of all, comes when it is ready. */
function startServer(args) {
  const child = spawn(process.execPath, ["dist/node/server/main.js", ...args], {
    cwd: root,
    stdio: ["ignore", "pipe", "inherit"],
    // Ctrl+C must not reach it: the application still saves what its user did last.
    detached: true,
    windowsHide: true,
  });
  process.once("exit", () => child.kill());
  const closed = new Promise((resolve) => child.once("close", resolve));
  const address = new Promise((resolve, reject) => {
    let printed = "";
    child.stdout.on("data", (text) => {
      process.stdout.write(text);
      printed += text;
      const [found] = printed.match(/http:\/\/[^\s/]+:\d+/) ?? [];
      if (found) resolve(found);
    });
    void closed.then(() => reject(new Error("The sync server did not start, and Kestrova needs it.")));
  });
  async function stop() {
    child.kill();
    await closed;
  }
  return { address, stop };
}

async function startPageServer() {
  const { createServer } = await import("vite");
  const server = await createServer({ root });
  await server.listen();
  return server.resolvedUrls.local[0];
}

function runApplication({ name, program }, environment, args) {
  const start = name === "electron" ? [...sandboxSwitches, root] : ["dist/shell-chromium/main.cjs"];
  application = spawn(program, [...start, ...args], { cwd: root, stdio: "inherit", env: environment });
  return new Promise((resolve, reject) => {
    application.once("error", reject);
    application.once("close", (code) => resolve(code ?? 1));
  });
}

/** The application ends in its own order, and we after it. Ctrl+C reaches it by itself. */
function endWithApplication(signal) {
  if (!application) process.exit(1);
  if (signal !== "SIGINT") application.kill();
}

function followOurEnd() {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, endWithApplication);
  if (!process.env.npm_lifecycle_event) return;
  // npm runs us through a shell, which does not hand a signal on: it just goes.
  const parent = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    endWithApplication("SIGTERM");
  }, 500).unref();
}

async function main() {
  followOurEnd();
  await installPackages();
  const runtime = await findRuntime();
  await offerBasicCaptions();
  await offerEmojiFont();
  await build(applicationPrograms(runtime.name));

  const environment = { ...process.env };
  const sampleFolder = isSample && mkdtempSync(join(tmpdir(), "kestrova-sample-"));
  let server = null;
  if (isSample) {
    server = startServer(["--sample", "--port", "0"]);
    environment.KESTROVA_SYNC_BACKEND_URL = await server.address;
    applicationArguments.push(`--user-data-dir=${sampleFolder}`);
  } else if (!environment.KESTROVA_SYNC_BACKEND_URL && !(await isServerUp())) {
    // The application looks for it there, whatever the environment says.
    server = startServer(["--port", new URL(LOCAL_SERVER).port, "--captcha", "off"]);
  }
  if (isDevelopment) {
    environment.KESTROVA_PAGE_URL = await startPageServer();
    // Chromium serves its developer tools only to those who ask for its control.
    environment.PLATFORM_CONTROL ??= join(tmpdir(), "kestrova-control");
  }

  const closing = runtime.name === "electron" ? "keeps it in the tray" : "only minimises it";
  console.log(`Kestrova is starting. Closing its window ${closing}; Ctrl+C here quits it.`);
  const ended = runApplication(runtime, environment, applicationArguments);
  // Both start side by side; without its server the application is of no use.
  server?.address.catch((error) => {
    console.error(error.message);
    application.kill();
  });
  const code = await ended;
  await server?.stop();
  if (sampleFolder) rmSync(sampleFolder, { recursive: true, force: true });
  process.exit(code);
}

main().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
