import { build } from "./build.mjs";
import { installPackages, offerBasicCaptions } from "./lib/setup.mjs";

/** `npm run server` on a bare clone: sets up, builds and runs the sync server alone. All arguments are the server's. */
await installPackages();
await offerBasicCaptions();
await build(["node:server/main"]);
await import("../dist/node/server/main.js");
