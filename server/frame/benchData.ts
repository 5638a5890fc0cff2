import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Member, openData } from "../data";
import { openStore } from "./store";

/** Empty data for a benchmark to fill, gone with the process, and the owner of a group in it. */
export function openBenchData() {
  const folder = mkdtempSync(join(tmpdir(), "kestrova-bench-"));
  const store = openStore(folder);
  process.on("exit", () => {
    store.close();
    rmSync(folder, { recursive: true, force: true });
  });
  const member: Member = {
    orgId: "group",
    clientId: "ann",
    role: "owner",
    profileQuota: 10,
    dailyCreditQuota: 40,
    canDirectMessage: true,
  };
  return { store, data: openData(store), member, orgId: member.orgId };
}
