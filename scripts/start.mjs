import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { applicationPrograms, build } from "./build.mjs";
import { findRuntime } from "./lib/electron.mjs";
import { root } from "./lib/run.mjs";
import { EMOJI_PACKAGE, installPackages, offerExtras } from "./lib/setup.mjs";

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

/** Where the application looks for a server of this machine, unless it is told otherwise. */
const LOCAL_PORT = 8787;

async function askLocalServer(path) {
  const answer = await fetch(`http://127.0.0.1:${LOCAL_PORT}${path}`, { signal: AbortSignal.timeout(1000) });
  return answer.json();
}

/** Whether our own server answers there, and not some other program's. */
async function isServerUp() {
  try {
    return (await askLocalServer("/health")).server === "Kestrova";
  } catch {
    return false;
  }
}

const STAY_MS = 20_000;

/** A server whose own start has ended stays as long as it is asked something, and a person who signs in asks nothing. */
function keepServer() {
  setInterval(() => askLocalServer("/health").catch(() => {}), STAY_MS).unref();
}

/** Another program may hold the port, and Windows keeps whole ranges for itself. */
async function isPortFree(port) {
  const probe = createServer().listen(port, "127.0.0.1");
  try {
    await once(probe, "listening");
    return true;
  } catch {
    return false;
  } finally {
    probe.close();
  }
}

/** Starts the sync server. Its address, which it prints first of all, comes when it is ready. */
function startServer(args) {
  const child = spawn(process.execPath, ["dist/node/server/main.js", ...args], {
    cwd: root,
    stdio: ["ignore", "pipe", "inherit", "ipc"],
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
    if (child.connected) child.send("stop");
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

/** The application holds a line to us, and quits when we hang up, or are gone. */
const line = createServer((socket) => {
  socket.on("error", () => {});
  hangUp = () => socket.end();
});
let hangUp = () => line.close();

async function runApplication({ program, start }, environment) {
  await once(line.listen(0, "127.0.0.1"), "listening");
  application = spawn(program, [...start, ...applicationArguments], {
    cwd: root,
    stdio: "inherit",
    env: { ...environment, KESTROVA_LAUNCHER_PORT: line.address().port },
  });
  return new Promise((resolve, reject) => {
    application.once("error", reject);
    application.once("close", (code) => resolve(code ?? 1));
  });
}

/** As long as the application waits for an interview to be stored, and a little more. */
const LONGEST_END_MS = 40_000;

/** The application ends in its own order, and we after it. */
function endWithApplication() {
  if (!application) process.exit(1);
  hangUp();
  setTimeout(() => application.kill("SIGKILL"), LONGEST_END_MS).unref();
}

function followOurEnd() {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, endWithApplication);
  if (!process.env.npm_lifecycle_event) return;
  // npm runs us through a shell, which does not hand a signal on: it just goes.
  const parent = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    endWithApplication();
  }, 500).unref();
}

/** Starts the server that the application needs, and tells the application where it is. */
async function provideServer(environment, sampleFolder) {
  if (sampleFolder) {
    const server = startServer(["--sample", "--port", "0", "--folder", join(sampleFolder, "server")]);
    environment.KESTROVA_SYNC_BACKEND_URL = await server.address;
    return server;
  }
  if (environment.KESTROVA_SYNC_BACKEND_URL) return null;
  if (await isServerUp()) {
    if (Object.keys(environment).some((name) => name.startsWith("KESTROVA_SERVER_"))) {
      console.log(
        `A sync server runs at port ${LOCAL_PORT} already, with the settings that it was started with. For those given here, quit Kestrova, stop that server and start again.`,
      );
    }
    keepServer();
    return null;
  }
  if (await isPortFree(LOCAL_PORT)) return startServer(["--port", String(LOCAL_PORT), "--captcha", "off"]);
  console.log(`Port ${LOCAL_PORT} is taken, so the sync server uses another one.`);
  const server = startServer(["--port", "0", "--captcha", "off"]);
  environment.KESTROVA_LOCAL_SERVER_URL = await server.address;
  return server;
}

async function main() {
  followOurEnd();
  await installPackages();
  const runtime = await findRuntime();
  await Promise.all([offerExtras([EMOJI_PACKAGE]), build(applicationPrograms(runtime.name))]);

  const environment = { ...process.env };
  if (isDevelopment) {
    environment.KESTROVA_PAGE_URL = await startPageServer();
    // Chromium serves its developer tools only to those who ask for its control.
    environment.PLATFORM_CONTROL ??= join(tmpdir(), "kestrova-control");
  }
  const sampleFolder = isSample && mkdtempSync(join(tmpdir(), "kestrova-sample-"));
  const server = await provideServer(environment, sampleFolder);
  if (sampleFolder) applicationArguments.push(`--user-data-dir=${join(sampleFolder, "application")}`);

  const closing =
    runtime.name === "electron"
      ? "keeps it in the tray, where there is one"
      : "minimises it, or quits where GNOME shows no tray";
  console.log(`Kestrova is starting. Closing its window ${closing}; Ctrl+C here quits it.`);
  const ended = runApplication(runtime, environment);
  let hasServer = true;
  // Both start side by side; without its server the application is of no use.
  server?.address.catch((error) => {
    console.error(error.message);
    hasServer = false;
    endWithApplication();
  });
  const code = await ended;
  await server?.stop();
  // A program that has just ended may still hold a file for a moment.
  if (sampleFolder) rmSync(sampleFolder, { recursive: true, force: true, maxRetries: 10 });
  process.exit(hasServer ? code : 1);
}

main().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
