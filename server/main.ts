import { mkdtempSync, rmSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { createServer } from "./app";
import { fillWithSample } from "./sample/sample";

const { sample: isSample, ...given } = parseArgs({
  options: {
    port: { type: "string" },
    host: { type: "string" },
    folder: { type: "string" },
    captcha: { type: "string" },
    "email-confirmation": { type: "string" },
    "google-sign-in": { type: "string" },
    "logo-service": { type: "string" },
    "logo-token": { type: "string" },
    sample: { type: "boolean" },
  },
}).values;

/** `--google-sign-in on`, or KESTROVA_SERVER_GOOGLE_SIGN_IN=on in the environment. */
function setting(name: keyof typeof given): string | undefined {
  const variable = `KESTROVA_SERVER_${name.toUpperCase().replaceAll("-", "_")}`;
  return given[name] || process.env[variable] || undefined;
}

const folder = isSample
  ? mkdtempSync(join(tmpdir(), "kestrova-sample-server-"))
  : resolve(setting("folder") ?? join(homedir(), ".kestrova", "server"));
const port = Number(setting("port") ?? 8787);
const logoService = setting("logo-service");

try {
  let welcome = "";
  const server = await createServer({
    folder,
    port,
    host: setting("host"),
    // Whoever opens the sample signs in anew at every start.
    captcha: setting("captcha") !== "off" && !isSample,
    emailConfirmation: setting("email-confirmation") === "on",
    googleSignIn: setting("google-sign-in") === "on",
    logoService: logoService ? { baseUrl: logoService, token: setting("logo-token") ?? "" } : null,
    async fill(data) {
      if (isSample) welcome = await fillWithSample(data);
    },
  });
  console.log(`Kestrova's sync server runs at ${server.url}. Its data is in ${folder}.`);
  if (welcome) console.log(welcome);

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    // What was answered is on the disk already; a request that never ends must not keep us here.
    setTimeout(() => process.exit(0), 10_000).unref();
    await server.stop();
    if (isSample) rmSync(folder, { recursive: true, force: true });
    process.exit(0);
  };
  process.on("SIGINT", stop);
  process.on("SIGTERM", stop);
} catch (error) {
  const reasons: Record<string, string> = {
    EADDRINUSE: `Port ${port} is taken. Choose another with --port.`,
    SQLITE_BUSY: `A server is running already with the data in ${folder}. Choose another folder with --folder.`,
  };
  console.error(reasons[(error as NodeJS.ErrnoException).code ?? ""] ?? error);
  process.exit(1);
}
