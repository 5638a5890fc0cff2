import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { ownScriptsOnly } from "./scripts/lib/ownScriptsOnly.ts";

/** The workspace page. It is opened from disk, so every address in it is relative. */
export default defineConfig({
  base: "./",
  // Pictures that the page asks for by their names.
  publicDir: "assets/page",
  plugins: [react(), tailwindcss(), ownScriptsOnly()],
  server: { host: "127.0.0.1" },
  build: {
    // Windows are opened from dist/page: scripts/build.mjs puts it there.
    outDir: "dist/page-latest",
    emptyOutDir: true,
    target: "chrome140",
    reportCompressedSize: false,
    // The content policy lets no script come from a data: address.
    assetsInlineLimit: (path) => (/\.[mc]?[jt]s$/.test(path) ? false : undefined),
    // The font for Chinese and Japanese is one file, loaded when a document needs it.
    chunkSizeWarningLimit: 6000,
  },
  worker: { format: "es" },
});
