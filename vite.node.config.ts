import { readFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { basename, resolve } from "node:path";
import { defineConfig, type Plugin, type UserConfig } from "vite";

interface Runtime {
  folder: string;
  /** What stands in for the module "electron"; without it the real one is used. */
  electron?: { main: string; preload: string };
  /** Packages that stay in node_modules; all others are built in. */
  external: (string | RegExp)[];
}

const builtIn = [...builtinModules, /^node:/];
/** Optional speed-ups of ws that are not installed. */
const wsExtras = ["bufferutil", "utf-8-validate"];

const runtimes: Record<string, Runtime> = {
  electron: { folder: "dist/shell", external: [...builtIn, "electron", ...wsExtras] },
  chromium: {
    folder: "dist/shell-chromium",
    electron: { main: "platform/main.ts", preload: "platform/renderer.ts" },
    external: [...builtIn, "puppeteer-core", ...wsExtras],
  },
  node: { folder: "dist/node", external: [/^[\w@][^:]*$/, /^node:/] },
};

/** The overlay's page loads the diagram renderer, which is many times its own size, from a file beside it. */
const diagramRenderer: Plugin = {
  name: "diagram-renderer",
  buildStart() {
    const source = readFileSync("node_modules/mermaid/dist/mermaid.min.js");
    this.emitFile({ type: "asset", fileName: "mermaid.min.js", source });
  },
};

/**
 * Everything that runs beside the page, one program for each build: `--mode RUNTIME:ENTRY`, the entry without its
 * ending. The main process and its bridge scripts are made from one source for the Electron runtime, and for machines
 * without it, where `platform/` takes its place.
 */
export default defineConfig(({ mode }): UserConfig => {
  const [runtimeName, entry] = mode.split(":");
  const { folder, electron, external } = runtimes[runtimeName];
  const isPreload = /preload$/i.test(entry);
  // There a bridge script is put into the page as it is, with nothing to load further modules from.
  const isPageScript = (isPreload && runtimeName === "chromium") || entry.endsWith(".page");
  const [format, ending] = isPageScript
    ? ["iife", "cjs"]
    : runtimeName === "node"
      ? ["es", "js"]
      : ["cjs", "cjs"];
  return {
    publicDir: false,
    plugins: entry.endsWith("/overlay.page") ? [diagramRenderer] : [],
    resolve: {
      alias: electron
        ? [{ find: /^electron$/, replacement: resolve(electron[isPreload ? "preload" : "main"]) }]
        : [],
      conditions: isPageScript ? ["browser", "import", "default"] : ["node", "import", "default"],
    },
    build: {
      ssr: !isPageScript,
      outDir: folder,
      emptyOutDir: false,
      target: isPageScript ? "chrome140" : "node20",
      minify: false,
      sourcemap: isPageScript ? false : "inline",
      reportCompressedSize: false,
      rolldownOptions: {
        input: `${entry}.ts`,
        external: isPageScript ? [] : external,
        // A process that calls nothing of a package doesn't load it.
        treeshake: { moduleSideEffects: "no-external" },
        output: {
          format: format as "es",
          // The shell finds its bridge scripts beside it.
          entryFileNames: `${runtimeName === "node" ? entry : basename(entry)}.${ending}`,
          codeSplitting: false,
        },
      },
    },
    ssr: { noExternal: true, external: [] },
  };
});
