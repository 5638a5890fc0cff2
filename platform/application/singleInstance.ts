import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** What a later start hands to the first one. */
export interface OtherStart {
  args: string[];
  folder: string;
}

/** The answer is needed at once, so another process asks. */
const askFirstInstance = `
  const socket = require("node:net").connect(process.argv[1]);
  socket.on("error", () => process.exit(1));
  socket.end(process.argv[2], () => socket.on("close", () => process.exit(0)).resume());
`;

/** Makes this process the one instance that works in the folder; false when there is one, which is told of this start. */
export function claimInstance(folder: string, onOtherStart: (start: OtherStart) => void): boolean {
  const name = `desktop-${createHash("sha256").update(folder).digest("hex").slice(0, 24)}`;
  const isPipe = process.platform === "win32";
  const address = isPipe ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);

  function listen(): boolean {
    const server = createServer({ allowHalfOpen: true }, async (socket) => {
      let text = "";
      try {
        for await (const part of socket.setEncoding("utf8")) text += part;
        const { args, folder } = JSON.parse(text);
        if (Array.isArray(args)) onOtherStart({ args: args.map(String), folder: String(folder) });
      } catch {
        // Any program of this machine can write here; what is no start of ours is none of our business.
      }
      socket.end();
    });
    server.on("error", () => {});
    server.listen(address);
    server.unref();
    // The address is taken, or not, before `listen` returns.
    return server.listening;
  }

  if (listen()) return true;
  const start: OtherStart = { args: process.argv, folder: process.cwd() };
  const asked = spawnSync(process.execPath, ["-e", askFirstInstance, address, JSON.stringify(start)]);
  if (asked.status === 0) return false;
  // Left behind by an instance that was ended by force.
  if (!isPipe) rmSync(address, { force: true });
  return listen();
}
