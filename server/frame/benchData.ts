import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Member, openData } from "../data";
import { openStore } from "./store";

/** Empty data for a benchmark to fill, gone with the process, and the owner of a group in it. */
export function openBenchData() {
  const folder = mkdtempSync(join(tmpdir(), "kestrova-bench-"));
  const open = () => {
    const store = openStore(folder);
    return { store, data: openData(store) };
  };
  const member: Member = {
    orgId: "group",
    clientId: "ann",
    role: "owner",
    profileQuota: 10,
    dailyCreditQuota: 40,
    canDirectMessage: true,
  };
  const bench = {
    ...open(),
    member,
    orgId: member.orgId,
    /** With nothing in memory, as after a start of the server. */
    restart() {
      bench.store.close();
      Object.assign(bench, open());
    },
  };
  process.on("exit", () => {
    bench.store.close();
    rmSync(folder, { recursive: true, force: true });
  });
  return bench;
}
