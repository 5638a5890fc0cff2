import type { ProfileShareRow, ShareableMember } from "../../records/profiles";
import { apiErrorStatus } from "../errors";
import { route } from "./route";

/** A profile that the server does not know yet is shared with nobody. */
async function unlessMissing<Reply extends object>(reply: Promise<Partial<Reply>>, nothing: Reply) {
  try {
    return await reply;
  } catch (error) {
    if (apiErrorStatus(error) === 404) return nothing;
    throw error;
  }
}

interface SharesReply {
  ok: boolean;
  shares: ProfileShareRow[];
}
const getShares = route<[profileId: string], SharesReply>("GET /api/profiles/:profileId/shares");

export function fetchProfileShares(serverUrl: string, clientId: string, profileId: string) {
  return unlessMissing(getShares(serverUrl, clientId, profileId), { ok: true, shares: [] });
}

interface ShareableUsersReply {
  ok: boolean;
  users: ShareableMember[];
}
const getShareableUsers = route<[profileId: string], ShareableUsersReply>(
  "GET /api/profiles/:profileId/shareable-users",
);

export function fetchProfileShareableUsers(
  serverUrl: string,
  clientId: string,
  profileId: string,
  { search, limit, forTransfer }: { search?: string; limit?: number; forTransfer?: boolean } = {},
) {
  const query = { q: search?.trim() || undefined, limit, forTransfer: forTransfer ? "true" : undefined };
  return unlessMissing(getShareableUsers(serverUrl, clientId, profileId, { query }), { ok: true, users: [] });
}

export const transferProfile = route<[profileId: string, targetClientId: string], { transferred: boolean }>(
  "POST /api/profiles/:profileId/transfer",
  { body: ["targetClientId"] },
);
