import { builtinModules } from "node:module";
import { resolve } from "node:path";
import { defineConfig, type UserConfig } from "vite";

interface Program {
  entry: string;
  outFile: string;
  /** What stands in for the module "electron"; without it the real one is used. */
  electron?: string;
  format: "cjs" | "es" | "iife";
  /** Packages that stay in node_modules; all others are built in. */
  external: (string | RegExp)[];
}

const node = [...builtinModules, /^node:/];
/** Optional speed-ups of ws that are not installed. */
const wsExtras = ["bufferutil", "utf-8-validate"];

/**
 * Everything that runs beside the page, one build each (`vite build --config vite.node.config.ts --mode NAME`).
 * The main process and its bridge script are built twice from the same source: for the Electron runtime, and for
 * machines without it, where `platform/` takes its place.
 */
const programs: Record<string, Program> = {
  "electron-main": {
    entry: "shell/main.ts",
    outFile: "dist/shell/main.cjs",
    format: "cjs",
    external: [...node, "electron", ...wsExtras],
  },
  "electron-preload": {
    entry: "shell/preload.ts",
    outFile: "dist/shell/preload.cjs",
    format: "cjs",
    external: ["electron"],
  },
  "chromium-main": {
    entry: "shell/main.ts",
    outFile: "dist/shell-chromium/main.cjs",
    format: "cjs",
    electron: "platform/main.ts",
    external: [...node, "puppeteer-core", ...wsExtras],
  },
  "chromium-preload": {
    entry: "shell/preload.ts",
    outFile: "dist/shell-chromium/preload.cjs",
    format: "iife",
    electron: "platform/renderer.ts",
    external: [],
  },
  server: {
    entry: "server/main.ts",
    outFile: "dist/server/main.js",
    format: "es",
    external: [/^[\w@][^:]*$/, /^node:/],
  },
};

export default defineConfig(({ mode }): UserConfig => {
  const program = programs[mode];
  if (!program) throw new Error(`No program "${mode}". There are: ${Object.keys(programs).join(", ")}`);
  const inPage = program.format === "iife";
  return {
    publicDir: false,
    resolve: {
      alias: program.electron ? [{ find: /^electron$/, replacement: resolve(program.electron) }] : [],
      conditions: inPage ? ["browser", "import", "default"] : ["node", "import", "default"],
    },
    define: { "process.env.NODE_ENV": JSON.stringify("production") },
    build: {
      ssr: inPage ? false : program.entry,
      outDir: resolve(program.outFile, ".."),
      emptyOutDir: false,
      target: inPage ? "chrome140" : "node20",
      minify: false,
      sourcemap: inPage ? false : "inline",
      reportCompressedSize: false,
      rolldownOptions: {
        input: program.entry,
        external: program.external,
        output: {
          format: program.format,
          entryFileNames: program.outFile.split("/").pop(),
          codeSplitting: false,
        },
      },
    },
    ssr: { noExternal: true, external: [] },
  };
});
