import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import type { Clipboard, Shell } from "electron";
import { isHeadless } from "../browser/chromium";

/** What the application gave to the rest of the desktop, newest last; tests look here. */
export const handedOver: { kind: "address" | "path" | "drag" | "clipboard"; value: string }[] = [];

export function handToDesktop(kind: (typeof handedOver)[number]["kind"], value: string): void {
  handedOver.push({ kind, value });
}

/** What opens an address or a path. On Windows the Explorer takes an address with a question mark for a folder. */
const openers: Record<string, string[]> = {
  darwin: ["open"],
  win32: ["rundll32.exe", "url.dll,FileProtocolHandler"],
};

/** Hands an address or a path to the program that the system has for it. */
function open(target: string): Promise<void> {
  if (isHeadless) return Promise.resolve();
  return new Promise((resolve, reject) => {
    const [opener, ...args] = openers[process.platform] ?? ["xdg-open"];
    const child = spawn(opener, [...args, target], { stdio: "ignore", detached: true });
    child.once("error", () => reject(new Error(`"${opener}" is missing, so nothing can open ${target}`)));
    child.once("spawn", resolve);
    child.unref();
  });
}

export const shell = {
  openExternal(url) {
    handToDesktop("address", url);
    return open(url);
  },
  async openPath(path) {
    if (!existsSync(path)) return "The path does not exist.";
    handToDesktop("path", path);
    return open(path).then(
      () => "",
      (error) => error.message,
    );
  },
} satisfies Partial<Shell>;

let copyToSystem = (_text: string) => {};

/** Only a page can reach the system's clipboard. */
export function setCopyToSystem(copy: typeof copyToSystem): void {
  copyToSystem = copy;
}

export const clipboard = {
  async writeText(text) {
    handToDesktop("clipboard", text);
    copyToSystem(text);
  },
} satisfies Partial<Clipboard>;
