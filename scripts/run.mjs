import { resolve } from "node:path";
import { installPackages } from "./lib/setup.mjs";

/** Runs a TypeScript program of the project, which may import what the page imports: `node scripts/run.mjs FILE`. */
const [file] = process.argv.splice(2, 1);
await installPackages();
const { runnerImport } = await import("vite");
await runnerImport(resolve(file), { configFile: false, logLevel: "warn" });
