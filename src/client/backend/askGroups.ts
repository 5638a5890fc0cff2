import type { Api } from "#lib/api/api";
import { callServer, type Reply, type Sent } from "./callServer";
import { getAuthSession } from "./session";

/** Groups are asked for where the person is signed in: one that the address names as `:orgId`, as its member. */
export async function askGroups<Address extends keyof Api>(
  address: Address,
  ...sent: Sent<Address>
): Promise<Reply<Address>> {
  const session = getAuthSession();
  if (!session) throw new Error("Sign in to manage groups.");
  const { orgId } = (sent[0] ?? {}) as { orgId?: string };
  return callServer({ serverUrl: session.serverUrl, orgId }, address, ...sent);
}
