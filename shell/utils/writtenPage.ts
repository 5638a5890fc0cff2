import { randomUUID } from "node:crypto";
import soraRegular from "@fontsource/sora/files/sora-latin-400-normal.woff2?inline";
import soraSemibold from "@fontsource/sora/files/sora-latin-600-normal.woff2?inline";
import theme from "./pageTheme.css?raw";

/** Pages that the main process writes itself. Their address holds all there is of them, and may hold 2 MB. */

/** Puts the values, which are markup already, in their places. */
export function fill(template: string, values: Record<string, string>): string {
  return template.replace(/\{\{(\w+)\}\}/g, (_place, name: string) => values[name] ?? "");
}

export const styleAddress = (css: string) => `data:text/css,${encodeURIComponent(css)}`;
export const scriptAddress = (code: string) => `data:text/javascript,${encodeURIComponent(code)}`;
export const pageAddress = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/** Only the template's own scripts run, and nothing is loaded from elsewhere. The connections are the stand-in's bridge. */
function withContentPolicy(template: string): string {
  const nonce = randomUUID();
  const policy = `default-src 'none'; script-src 'nonce-${nonce}'; style-src data: 'unsafe-inline'; font-src data:; img-src data: blob:; connect-src ws://127.0.0.1:* http://127.0.0.1:*; base-uri 'none'; form-action 'none'`;
  return template
    .replace("<head>", `<head><meta http-equiv="Content-Security-Policy" content="${policy}" />`)
    .replaceAll("<script", `<script nonce="${nonce}"`);
}

/** A page with the application's colours and fonts. */
export function writePage(template: string, values: Record<string, string>): string {
  return fill(withContentPolicy(template), {
    theme: styleAddress(fill(theme, { soraRegular, soraSemibold })),
    ...values,
  });
}
