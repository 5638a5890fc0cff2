/*
 * Reads from the server who has access to a profile and who could be given it. Both requests treat
 * a 404 as an empty list, so callers needn't tell a new profile from an unshared one; other
 * failures are thrown on.
 */
import { callServer } from "#client/backend/callServer";
import type { ProfileShareApi } from "#lib/api/profiles";
import { apiErrorStatus } from "#lib/backend/errors";
import type { ProfileShareRow, ShareableMember } from "#lib/records/profiles";

/** Whose access it is about, and who asks. */
export interface SharedProfile {
  serverUrl: string;
  clientId: string;
  profileId: string;
}

/** A profile that the server doesn't know yet is shared with nobody. */
async function unlessMissing<Reply>(reply: Promise<Reply>): Promise<Reply | undefined> {
  try {
    return await reply;
  } catch (error) {
    // Only this status becomes undefined. Swallowing others would make a lost connection look like
    // a profile without shares.
    if (apiErrorStatus(error) === 404) return undefined;
    throw error;
  }
}

export async function fetchProfileShares({
  profileId: id,
  ...target
}: SharedProfile): Promise<ProfileShareRow[]> {
  return (await unlessMissing(callServer(target, "GET /api/profiles/:id/shares", { id })))?.shares ?? [];
}

export async function fetchProfileShareableUsers(
  { profileId: id, ...target }: SharedProfile,
  query: ProfileShareApi["GET /api/profiles/:id/shareable-users"]["query"],
): Promise<ShareableMember[]> {
  // The promise is passed on without being awaited, so that `unlessMissing` can catch its
  // rejection.
  const reply = callServer(target, "GET /api/profiles/:id/shareable-users", { id, query });
  return (await unlessMissing(reply))?.users ?? [];
}
