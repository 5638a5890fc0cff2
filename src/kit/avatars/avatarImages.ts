/*
 * Finds local addresses for the pictures of members, the user and groups, through one shared hook.
 * Each of the other hooks makes a cache key and a loader, and passes an empty key when the picture
 * is not wanted or something needed for it is lacking. The shared hook asks the cache first, and
 * runs the loader only for a key that the cache does not hold.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { fetchMemberAvatar, fetchOwnAvatar, getMemberAvatarContext } from "#client/avatars";
import {
  getCachedImageUrl,
  groupAvatarCacheKey,
  loadCachedImageFromUrl,
  loadCachedImageUrl,
  memberAvatarCacheKey,
  ownAvatarCacheKey,
} from "#client/imageCache";
import { trimmedText } from "#lib/values";

interface AvatarImage {
  /** A local address of the picture. */
  avatarUrl: string | null;
  loading: boolean;
}

type AvatarTime = number | null | undefined;

/** The picture held under the key, else what `load` brings; an empty key stands for no picture. */
export function useCachedImage(key: string, load: (key: string) => Promise<string | null>): AvatarImage {
  // The key is kept with the result, so that one person's picture never shows for another: when
  // the key goes from "a" to "b", a result stored for "a" no longer matches and is ignored.
  const [loaded, setLoaded] = useState<{ key: string; url: string | null } | null>(null);
  // Lets the effect call the newest loader without depending on it. The hooks below pass a new
  // function at each render, which would otherwise start the load again each time.
  const start = useEffectEvent(load);

  useEffect(() => {
    if (!key || getCachedImageUrl(key)) return;
    // Turned off when the key changes or the component goes away, so a late result is dropped.
    let isWanted = true;
    start(key).then((url) => isWanted && setLoaded({ key, url }));
    return () => {
      isWanted = false;
    };
  }, [key]);

  // A load that brought null has ended too: there is no picture, but `loading` turns false.
  const hasEnded = loaded?.key === key;
  const avatarUrl = getCachedImageUrl(key) ?? (hasEnded ? loaded.url : null);
  return { avatarUrl, loading: key !== "" && !avatarUrl && !hasEnded };
}

interface AvatarInput {
  hasAvatar?: boolean;
  /** A new picture has a new time, and is fetched anew. */
  avatarUpdatedAt?: AvatarTime;
  enabled?: boolean;
}

export interface MemberAvatarInput extends AvatarInput {
  clientId: string;
  /** Left out, the server and the group of the signed-in session. */
  serverUrl?: string;
  orgId?: string;
}

export function useMemberAvatar({
  clientId,
  hasAvatar = false,
  avatarUpdatedAt,
  serverUrl,
  orgId,
  enabled = true,
}: MemberAvatarInput): AvatarImage {
  const member = trimmedText(clientId);
  const isWanted = enabled && hasAvatar && member !== "";
  // The session is read only for a wanted picture, and fills in the server or group that the
  // caller left out. If either is still empty, so is the key.
  const session = isWanted ? getMemberAvatarContext() : null;
  const server = trimmedText(serverUrl) || session?.serverUrl || "";
  const group = trimmedText(orgId) || session?.orgId || "";
  return useCachedImage(
    isWanted && server && group ? memberAvatarCacheKey(group, member, avatarUpdatedAt) : "",
    (key) => loadCachedImageUrl(key, () => fetchMemberAvatar(server, group, member, avatarUpdatedAt)),
  );
}

export function useOwnAvatar({
  serverUrl,
  clientId = "",
  hasAvatar = false,
  avatarUpdatedAt,
  enabled = true,
}: AvatarInput & { serverUrl: string; clientId?: string }): AvatarImage {
  // Needs a server but no client id; an empty one is passed on as it is.
  return useCachedImage(
    enabled && hasAvatar && serverUrl ? ownAvatarCacheKey(clientId, avatarUpdatedAt) : "",
    (key) => loadCachedImageUrl(key, () => fetchOwnAvatar(serverUrl, { clientId, avatarUpdatedAt })),
  );
}

export function useGroupAvatar({
  orgId,
  avatarUrl,
  updatedAt,
  enabled = true,
}: {
  orgId: string;
  avatarUrl?: string | null;
  updatedAt?: AvatarTime;
  enabled?: boolean;
}): AvatarImage {
  // Unlike the other two, this loads from the given address, which therefore goes into the key
  // along with the time.
  return useCachedImage(
    enabled && orgId.trim() && avatarUrl ? groupAvatarCacheKey(orgId, updatedAt, avatarUrl) : "",
    (key) => loadCachedImageFromUrl(key, avatarUrl),
  );
}
