import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import puppeteer, { type Browser, type Page } from "puppeteer-core";
import { pack, unpack } from "../platform/browser/wire";
import type { Control } from "../platform/control";

/** The desktop around the application: its tray, dialogs, notifications and shortcuts. */
export type Desktop = {
  [Name in keyof Control]: (
    ...args: Parameters<Control[Name]>
  ) => Promise<Awaited<ReturnType<Control[Name]>>>;
};

export interface ApplicationOptions {
  /** Starts the server with the sample workspace. */
  sample?: boolean;
  /** For the application's command line. */
  args?: string[];
  variables?: Record<string, string>;
  serverArgs?: string[];
  serverVariables?: Record<string, string>;
}

export type Application = Awaited<ReturnType<typeof startApplication>>;

const PATIENCE = 60_000;

/** Asks until there is an answer that counts. */
export async function until<Answer>(
  what: string,
  ask: () => Answer | Promise<Answer>,
): Promise<NonNullable<Answer>> {
  for (const deadline = Date.now() + PATIENCE; Date.now() < deadline; ) {
    const answer = await ask();
    if (answer) return answer;
    await wait(20);
  }
  throw new Error(`Waited in vain for ${what}`);
}

/** Whoever runs the tests may have a model, and a key that costs money. */
const withoutOwnSettings = Object.fromEntries(
  Object.entries(process.env).filter(([name]) => !name.startsWith("KESTROVA_")),
);

function run(script: string, args: string[], variables: Record<string, string> = {}) {
  const child: ChildProcess = spawn(process.execPath, [script, ...args], {
    // No windows on the screen of whoever runs the tests.
    env: { ...withoutOwnSettings, DISPLAY: "", WAYLAND_DISPLAY: "", NODE_ENV: "", ...variables },
    stdio: ["ignore", "pipe", "pipe"],
  });
  const program = {
    output: "",
    ended: new Promise<number | null>((resolve) => child.once("close", resolve)),
    end: () => child.kill(),
  };
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on("data", (text) => {
      program.output += text;
    });
  }
  return program;
}

export function connectDesktop(address: string): Desktop {
  async function call(name: string, args: unknown[]): Promise<unknown> {
    const response = await fetch(address, { method: "POST", body: pack([name, ...args]) });
    const answer = unpack(new Uint8Array(await response.arrayBuffer()));
    if (answer instanceof Error) throw answer;
    return answer;
  }
  return new Proxy({} as Desktop, {
    // What answers to "then" would be taken for a promise.
    get: (_target, name: string) => (name === "then" ? undefined : (...args: unknown[]) => call(name, args)),
  });
}

export async function findWorkspacePage(browser: Browser): Promise<Page> {
  const target = await browser.waitForTarget((candidate) => candidate.url().includes("/page/index.html"), {
    timeout: PATIENCE,
  });
  const page = (await target.page())!;
  page.setDefaultTimeout(PATIENCE);
  await page.waitForSelector("#root > *");
  return page;
}

/** Starts the real application with a server and a data folder of its own. */
export async function startApplication(options: ApplicationOptions = {}) {
  const { sample, args = [], variables = {}, serverArgs = [], serverVariables } = options;
  const folder = mkdtempSync(join(tmpdir(), "kestrova-e2e-"));
  const runServer = (port: string) => {
    const own = ["--port", port, "--folder", join(folder, "server"), ...(sample ? ["--sample"] : [])];
    return run("dist/node/server/main.js", [...own, ...serverArgs], serverVariables);
  };
  let server = runServer("0");
  const serverAddress = await until("the sync server's address", () => {
    return server.output.match(/http:\/\/[^\s/]+:\d+/)?.[0];
  });

  const findOwner = () => server.output.match(/ as (\S+) with the password (\S+)\s/);
  const [, email = "", password = ""] = sample ? await until("the sample's owner", findOwner) : [];

  const controlFile = join(folder, "control");
  const settings = {
    HOME: folder,
    KESTROVA_SYNC_BACKEND_URL: serverAddress,
    PLATFORM_CONTROL: controlFile,
    ...variables,
  };
  const startInstance = (more: Record<string, string> = {}) => {
    const start = [`--user-data-dir=${join(folder, "data")}`, ...args];
    return run("dist/shell-chromium/main.cjs", start, { ...settings, ...more });
  };

  /** Starts the application and waits for its workspace, or for the page that the caller finds. */
  async function open(findPage = findWorkspacePage, more?: Record<string, string>) {
    rmSync(controlFile, { force: true });
    const program = startInstance(more);
    try {
      const address = await until("the application to start", () =>
        existsSync(controlFile) ? readFileSync(controlFile, "utf8") : "",
      );
      const desktop = connectDesktop(address);
      const browser = await puppeteer.connect({
        browserURL: await desktop.browserAddress(),
        defaultViewport: null,
      });
      const page = await findPage(browser);
      return { program, desktop, browser, page };
    } catch (error) {
      program.end();
      throw new Error(`${error}\n${program.output}`);
    }
  }

  const opened = await open().catch((error) => {
    server.end();
    throw error;
  });
  const application = {
    folder,
    serverAddress,
    /** Whoever the sample workspace belongs to. */
    sampleOwner: { email, password },
    startInstance,
    open,
    ...opened,
    async stopServer(): Promise<void> {
      server.end();
      await server.ended;
    },
    /** At the address that it had, with the same data. */
    async startServer(): Promise<void> {
      server = runServer(new URL(serverAddress).port);
      await until("the server again", () => server.output.includes(serverAddress));
    },
    /** Quits from the tray and starts again with the same data. */
    async restart(): Promise<void> {
      await application.desktop.clickTrayMenu("Quit");
      await application.program.ended;
      Object.assign(application, await open());
    },
    /** The page's process dies, and the application loads the page again. */
    async crash(): Promise<void> {
      const { page, browser } = application;
      const session = await page.createCDPSession();
      const gone = new Promise((resolve) => page.once("error", resolve));
      session.send("Page.crash").catch(() => {});
      await gone;
      // Until it is loaded again, it answers that it has crashed.
      const isBack = () => findWorkspacePage(browser).catch(() => null);
      application.page = await until("the page to come back", isBack);
    },
    async stop(): Promise<void> {
      application.program.end();
      server.end();
      await Promise.all([application.program.ended, server.ended]);
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
  return application;
}
