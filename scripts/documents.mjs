import { runnerImport } from "vite";
import { root } from "./lib/run.mjs";

/** `npm run documents`: see `documents.ts`, which imports the layouts as the page does. */
const { module } = await runnerImport(`${root}/scripts/documents.ts`, {
  root,
  configFile: false,
  logLevel: "warn",
});
await module.writeDocuments();
