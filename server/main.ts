import { rmSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { createServer } from "./app";

const { values: given } = parseArgs({
  options: {
    port: { type: "string" },
    host: { type: "string" },
    folder: { type: "string" },
    sample: { type: "boolean" },
  },
});
const { env } = process;

const home = resolve(given.folder || env.KESTROVA_SERVER_FOLDER || join(homedir(), ".kestrova", "server"));
const folder = given.sample ? join(home, "sample") : home;
if (given.sample) rmSync(folder, { recursive: true, force: true });
const port = Number(given.port || env.KESTROVA_SERVER_PORT || 8787);

try {
  const server = await createServer({ folder, port, host: given.host || env.KESTROVA_SERVER_HOST });
  console.log(`Kestrova's sync server runs at ${server.url}. Its data is in ${folder}.`);

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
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
