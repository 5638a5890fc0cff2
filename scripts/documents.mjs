import { runnerImport } from "vite";
import { root } from "./lib/run.mjs";

/** `npm run documents`: runs `documents.ts`, with the modules and fonts as the page has them. */
await runnerImport(`${root}/scripts/documents.ts`, {
  root,
  configFile: false,
  logLevel: "warn",
  // Node cannot import font files by itself.
  ssr: { noExternal: [/@expo-google-fonts/] },
});
