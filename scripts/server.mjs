import { build, SERVER_PROGRAMS } from "./build.mjs";
import { installPackages, offerExtras } from "./lib/setup.mjs";

/** `npm run server` on a bare clone: sets up, builds and runs the sync server alone. All arguments are the server's. */
try {
  await installPackages();
  await Promise.all([offerExtras(), build(SERVER_PROGRAMS)]);
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
await import("../dist/node/server/main.js");
