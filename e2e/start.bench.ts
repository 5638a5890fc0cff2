/** From `npm start` to the sign-in form, beside a blank page in the same Chromium. Neither counts its own end. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import puppeteer from "puppeteer-core";
import { findChromium, sandboxSwitches } from "../platform/browser/findChromium.mjs";
import { connectDesktop, findWorkspacePage, until } from "./application";

const home = mkdtempSync(join(tmpdir(), "kestrova-bench-"));
process.once("exit", () => rmSync(home, { recursive: true, force: true }));

export async function baseline() {
  const start = performance.now();
  const userDataDir = join(home, "blank");
  const browser = await puppeteer.launch({
    executablePath: findChromium(),
    args: sandboxSwitches,
    userDataDir,
  });
  const [page] = await browser.pages();
  await page.goto("data:text/html,<p>Blank");
  const ownMs = performance.now() - start;
  await browser.close();
  return { ownMs };
}

export async function startToSignInForm() {
  const control = join(home, "control");
  rmSync(control, { force: true });
  const start = performance.now();
  const env = { PATH: process.env.PATH, HOME: home, PLATFORM_CONTROL: control };
  const program = spawn(process.execPath, ["scripts/start.mjs"], { env, stdio: "ignore" });
  try {
    const address = await until("the start", () => existsSync(control) && readFileSync(control, "utf8"));
    const browserURL = await connectDesktop(String(address)).browserAddress();
    await findWorkspacePage(await puppeteer.connect({ browserURL, defaultViewport: null }));
    return { ownMs: performance.now() - start };
  } finally {
    program.kill();
    await once(program, "close");
  }
}
