import { mkdtempSync, rmSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import type { ModelSettings } from "./ai/model";
import { createServer } from "./app";
import { storageFault } from "./frame/faults";
import { isLoopback } from "./frame/http";
import type { Settings } from "./frame/server";
import { stopWhenLeftAlone } from "./leftAlone";
import { GOOGLE_CALLBACK_PATH, type GoogleSettings } from "./resources/google/googleRecords";
import { fillWithSample } from "./sample/sample";

const OPTIONS = {
  port: { type: "string" },
  host: { type: "string" },
  folder: { type: "string" },
  captcha: { type: "string" },
  "email-confirmation": { type: "string" },
  "google-sign-in": { type: "string" },
  "google-client-id": { type: "string" },
  "google-key-file": { type: "string" },
  "google-redirect-url": { type: "string" },
  "google-url": { type: "string" },
  "logo-service": { type: "string" },
  "logo-token": { type: "string" },
  "public-host": { type: "string" },
  "ai-url": { type: "string" },
  "ai-model": { type: "string" },
  "soniox-url": { type: "string" },
  "soniox-model": { type: "string" },
  sample: { type: "boolean" },
} as const;

/** Ends with a sentence, for whoever sees it runs the server and hasn't written it. */
function giveUp(text: string): never {
  console.error(text);
  process.exit(1);
}

function readOptions() {
  try {
    return parseArgs({ options: OPTIONS }).values;
  } catch (error) {
    const [fault] = (error as Error).message.split(". ");
    return giveUp(`${fault}. All settings are in server/README.md.`);
  }
}

const { sample: isSample, ...given } = readOptions();

/** `--google-sign-in on`, or KESTROVA_SERVER_GOOGLE_SIGN_IN=on in the environment. */
function setting(name: keyof typeof given): string | undefined {
  const variable = `KESTROVA_SERVER_${name.toUpperCase().replaceAll("-", "_")}`;
  return given[name] || process.env[variable] || undefined;
}

/** Any other word must not pass for "off", least of all where it was meant to keep strangers out. */
function switchSetting(name: keyof typeof given): "on" | "off" | undefined {
  const value = setting(name);
  if (value === undefined || value === "on" || value === "off") return value;
  return giveUp(`--${name} takes "on" or "off".`);
}

const CAPTCHA = new Map<string | undefined, Settings["captcha"]>([
  ["on", "always"],
  ["off", "never"],
]);

/** A sample in a folder of the caller's own is made once, and stays; any other goes with us, however we end. */
function makePassingFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "kestrova-sample-server-"));
  process.once("exit", () => {
    try {
      rmSync(folder, { recursive: true, force: true });
    } catch {
      // Windows lets go of the database only when we have ended, and clears its temporary files by itself.
    }
  });
  return folder;
}
const folder =
  isSample && !given.folder
    ? makePassingFolder()
    : resolve(setting("folder") ?? join(homedir(), ".kestrova", "server"));

const port = Number(setting("port") ?? 8787);
const logoService = setting("logo-service");
const sonioxKey = process.env.KESTROVA_SERVER_SONIOX_KEY?.trim();

/** The key is no argument: everybody on the machine can read those. */
function modelSettings(): ModelSettings | null {
  const [url, name, key] = [setting("ai-url"), setting("ai-model"), process.env.KESTROVA_SERVER_AI_KEY ?? ""];
  if (!url && !name && !key) return null;
  if (url && name && URL.canParse(url)) return { url, name, key };
  giveUp(
    "A model needs both KESTROVA_SERVER_AI_URL (--ai-url), such as http://127.0.0.1:11434/v1, and KESTROVA_SERVER_AI_MODEL (--ai-model).",
  );
}

function googleSettings(): GoogleSettings | null {
  const [clientId, clientSecret] = [
    setting("google-client-id"),
    process.env.KESTROVA_SERVER_GOOGLE_CLIENT_SECRET,
  ];
  if (!clientId && !clientSecret) return null;
  if (!clientId || !clientSecret) {
    giveUp(
      "Google needs both KESTROVA_SERVER_GOOGLE_CLIENT_ID (--google-client-id) and KESTROVA_SERVER_GOOGLE_CLIENT_SECRET.",
    );
  }
  const keyFile = resolve(setting("google-key-file") ?? join(folder, "google.key"));
  return {
    clientId,
    clientSecret,
    keyFile,
    url: setting("google-url"),
    redirectUrl: setting("google-redirect-url"),
  };
}

const google = googleSettings();

const host = setting("host");
const publicHosts = setting("public-host")
  ?.split(",")
  .map((name) => name.trim());
for (const name of publicHosts ?? []) {
  if (!URL.canParse(name.includes("://") ? name : `http://${name}`))
    giveUp("--public-host takes a name or an address, such as https://jobs.example.com.");
}
const googleSignIn = switchSetting("google-sign-in") === "on";
if (googleSignIn && ((host && !isLoopback(host)) || publicHosts)) {
  giveUp(
    "--google-sign-in believes whoever says who they are, so it works on this machine alone: without --host and --public-host.",
  );
}

try {
  let welcome = "";
  const server = await createServer({
    folder,
    port,
    host,
    captcha: CAPTCHA.get(switchSetting("captcha")),
    emailConfirmation: switchSetting("email-confirmation") === "on",
    googleSignIn,
    logoService: logoService ? { baseUrl: logoService, token: setting("logo-token") ?? "" } : null,
    publicHosts,
    model: modelSettings(),
    google,
    captions: sonioxKey
      ? { soniox: { key: sonioxKey, url: setting("soniox-url"), model: setting("soniox-model") } }
      : {},
    async fill(server) {
      if (isSample && server.data.accounts.count() === 0) welcome = await fillWithSample(server);
    },
  });
  console.log(`Kestrova's sync server runs at ${server.url}. Its data is in ${folder}.`);
  if (google) {
    const address = google.redirectUrl ?? server.publicUrl + GOOGLE_CALLBACK_PATH;
    console.log(`The Google client needs exactly this redirect address: ${address}`);
  }
  if (welcome) console.log(welcome);

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    await server.stop();
    process.exit(0);
  };
  process.on("SIGINT", stop);
  process.on("SIGTERM", stop);
  // Whoever started us asks by a message, since Windows has no signal that asks.
  process.on("message", stop);
  process.on("disconnect", () => stopWhenLeftAlone(server.http, stop));
} catch (error) {
  const { code = "", syscall } = error as NodeJS.ErrnoException;
  const reasons: Record<string, string> = {
    ERR_SOCKET_BAD_PORT: "--port takes a number up to 65535.",
    EEXIST: `${folder} is a file, no folder. Name another in KESTROVA_SERVER_FOLDER.`,
    ENOTFOUND: `--host takes an address of this machine, which ${host} is not.`,
    EADDRNOTAVAIL: `--host takes an address of this machine, which ${host} is not.`,
    EADDRINUSE: `Port ${port} is taken. Choose another with --port.`,
    SQLITE_BUSY: `A server is running already with the data in ${folder}. Start Kestrova with its address in KESTROVA_SYNC_BACKEND_URL, or name another folder in KESTROVA_SERVER_FOLDER.`,
    ...(syscall === "listen" && { EACCES: `The system keeps port ${port}. Choose another with --port.` }),
  };
  console.error(reasons[code] ?? storageFault(error) ?? error);
  process.exit(1);
}
