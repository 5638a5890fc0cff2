import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { expect, onTestFinished, test } from "vitest";
import { openWindow, signUp } from "./testing";

/** The program itself, in a process of its own that can be killed. */
async function buildProgram(): Promise<string> {
  // In the project, whose packages it loads when it runs.
  await mkdir("dist", { recursive: true });
  const outDir = await mkdtemp("dist/server-");
  onTestFinished(() => rm(outDir, { recursive: true, force: true }));
  const mode = "node:server/main";
  await build({ configFile: "vite.node.config.ts", mode, logLevel: "warn", build: { outDir } });
  return join(outDir, "server/main.js");
}

async function run(program: string, folder: string): Promise<{ url: string; child: ChildProcess }> {
  const child = spawn(process.execPath, [program, "--port", "0", "--folder", folder, "--captcha", "off"]);
  onTestFinished(() => void child.kill("SIGKILL"));
  let text = "";
  for await (const chunk of child.stdout) {
    text += chunk;
    const url = /runs at (http:\S+)\. /.exec(text)?.[1];
    if (url) return { url, child };
  }
  throw new Error(`The server did not start: ${text}`);
}

const ended = (child: ChildProcess) => new Promise<number | null>((resolve) => child.on("exit", resolve));

test("a server killed amid writes has kept all that it answered", async () => {
  const program = await buildProgram();
  const folder = await mkdtemp(join(tmpdir(), "kestrova-server-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));

  const first = await run(program, folder);
  const ann = await signUp(first.url, "Ann Lee");
  const earlierFeed = await ann.openFeed();
  await earlierFeed.next("snapshot");
  earlierFeed.close();
  const group = `/api/groups/${ann.orgId}` as const;
  await ann.ask(`PATCH ${group}`, { maxProfileSlots: 5000 });
  await ann.ask(`PATCH ${group}/members/${ann.clientId}/allocations`, { profileQuota: 500 });

  const answered: string[] = [];
  const writeOn = async (writer: number) => {
    for (let number = 0; number < 60; number++) {
      const id = `${writer}-${number}`;
      await ann.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
      await ann.ask("POST /api/jobs", { job: { id, jobDescription: "Go and Rust" } });
      answered.push(id);
      if (answered.length === 100) first.child.kill("SIGKILL");
    }
  };
  await Promise.allSettled([0, 1, 2, 3, 4, 5, 6, 7].map(writeOn));
  expect(answered.length).toBeLessThan(480);

  const second = await run(program, folder);
  const window = openWindow(second.url, ann);
  const { state } = await window.ask("GET /api/workspace/profiles");
  const kept = state.profiles.map(({ id }: { id: string }) => id);
  expect(kept).toEqual(expect.arrayContaining(answered));
  expect(state.profileQuota.used).toBe(kept.length);
  const { jobs } = await window.ask("POST /api/jobs/by-ids", { jobIds: answered });
  expect(jobs).toHaveLength(answered.length);

  // Windows that are still listening do not keep it from stopping.
  const feed = await window.openFeed();
  // Others may have been back sooner, and changed something.
  await feed.next("app-state.reload");
  const code = ended(second.child);
  second.child.kill("SIGTERM");
  await feed.ended;
  expect(await code).toBe(0);
});

test("a mistyped setting stops the start, and never leaves a door open", async () => {
  const program = await buildProgram();
  const folder = await mkdtemp(join(tmpdir(), "kestrova-server-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const options = ["--port", "0", "--folder", folder, "--email-confirmation", "yes"];
  const { status, stderr } = spawnSync(process.execPath, [program, ...options], {
    encoding: "utf8",
    timeout: 20_000,
  });
  expect([status, stderr]).toEqual([1, '--email-confirmation takes "on" or "off".\n']);
});
