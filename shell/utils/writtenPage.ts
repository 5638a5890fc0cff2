import soraRegular from "@fontsource/sora/files/sora-latin-400-normal.woff2?inline";
import soraSemibold from "@fontsource/sora/files/sora-latin-600-normal.woff2?inline";
import theme from "./pageTheme.css?raw";

/** Pages that the main process writes itself. Their address holds all there is of them, and may hold 2 MB. */

/** Puts the values, which are markup already, in their places. */
function fill(template: string, values: Record<string, string>): string {
  return template.replace(/\{\{(\w+)\}\}/g, (_place, name: string) => values[name]);
}

export const styleAddress = (css: string) => `data:text/css,${encodeURIComponent(css)}`;
export const scriptAddress = (code: string) => `data:text/javascript,${encodeURIComponent(code)}`;
export const pageAddress = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/** A page with the application's colours and fonts. */
export function writePage(template: string, values: Record<string, string>): string {
  return fill(template, { theme: styleAddress(fill(theme, { soraRegular, soraSemibold })), ...values });
}
