import { rmSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { createServer } from "./app";

const NAMES = ["port", "host", "folder", "captcha", "email-confirmation", "google-sign-in"] as const;

const { values: given } = parseArgs({
  options: {
    ...Object.fromEntries(NAMES.map((name) => [name, { type: "string" } as const])),
    sample: { type: "boolean" },
  },
});

/** `--google-sign-in on`, or KESTROVA_SERVER_GOOGLE_SIGN_IN=on in the environment. */
function setting(name: (typeof NAMES)[number]): string | undefined {
  const variable = `KESTROVA_SERVER_${name.toUpperCase().replaceAll("-", "_")}`;
  return (given as Record<string, string | undefined>)[name] || process.env[variable] || undefined;
}

const home = resolve(setting("folder") ?? join(homedir(), ".kestrova", "server"));
const folder = given.sample ? join(home, "sample") : home;
if (given.sample) rmSync(folder, { recursive: true, force: true });
const port = Number(setting("port") ?? 8787);

try {
  const server = await createServer({
    folder,
    port,
    host: setting("host"),
    captcha: setting("captcha") !== "off",
    emailConfirmation: setting("email-confirmation") === "on",
    googleSignIn: setting("google-sign-in") === "on",
  });
  console.log(`Kestrova's sync server runs at ${server.url}. Its data is in ${folder}.`);

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    // What was answered is on the disk already; a request that never ends must not keep us here.
    setTimeout(() => process.exit(0), 10_000).unref();
    await server.stop();
    process.exit(0);
  };
  process.on("SIGINT", stop);
  process.on("SIGTERM", stop);
} catch (error) {
  const inUse = (error as NodeJS.ErrnoException).code === "EADDRINUSE";
  console.error(
    inUse ? `Port ${port} is taken: the server may be running already. Choose another with --port.` : error,
  );
  process.exit(1);
}
