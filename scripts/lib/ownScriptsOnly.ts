import { createHash } from "node:crypto";
import type { Plugin } from "vite";

const ENTRY = /<script type="module" crossorigin src=("[^"]+")><\/script>/;

/**
 * For a page from disk the policy's 'self' is every file on that disk, a teammate's downloaded attachment too. So the built
 * page gets a second policy: no script that markup names, only the one line that starts the page, and what that loads.
 */
export function ownScriptsOnly(): Plugin {
  return {
    name: "own-scripts-only",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler(html) {
        const entry = ENTRY.exec(html)?.[1];
        if (!entry) throw new Error("The page's entry script was not found.");
        const start = `document.head.append(Object.assign(document.createElement("script"), { type: "module", src: ${entry} }))`;
        const hash = `'sha256-${createHash("sha256").update(start).digest("base64")}'`;
        const policy = `<meta http-equiv="Content-Security-Policy" content="script-src-elem ${hash} 'strict-dynamic'" />`;
        return html
          .replace("script-src 'self'", `script-src 'self' ${hash}`)
          .replace(ENTRY, policy)
          .replace("</body>", `  <script>${start}</script>\n  </body>`);
      },
    },
  };
}
