/** The starred conversations of an organisation, in the person's order. Each change answers the list as it is then. */
import { distinctTexts } from "#lib/values";
import { readLocalJson, writeLocalJson } from "./localJson";

const starsKey = (orgId: string) => `chat-starred-channels:${orgId}`;

/**
 * An organisation without stored stars gives an empty list.
 */
export function loadStarredChannels(orgId: string): string[] {
  return distinctTexts(readLocalJson(starsKey(orgId), []));
}

/**
 * The changes below end here, so duplicates are dropped before storing and the caller gets the
 * list as it was stored. A storage that refuses the write throws before anything is returned.
 */
function saveStarredChannels(orgId: string, channelIds: readonly string[]): string[] {
  const starred = distinctTexts(channelIds);
  writeLocalJson(starsKey(orgId), starred);
  return starred;
}

export function toggleStarredChannel(orgId: string, channelId: string): string[] {
  const starred = loadStarredChannels(orgId);
  const others = starred.filter((id) => id !== channelId);
  // A newly starred channel goes to the front.
  return saveStarredChannels(orgId, starred.includes(channelId) ? others : [channelId, ...others]);
}

export function starChannel(orgId: string, channelId: string): string[] {
  const starred = loadStarredChannels(orgId);
  // Starring twice keeps the channel's place and writes nothing.
  return !channelId || starred.includes(channelId)
    ? starred
    : saveStarredChannels(orgId, [channelId, ...starred]);
}

/** To the front when `beforeId` is not starred. */
export function moveStarredChannel(orgId: string, channelId: string, beforeId = ""): string[] {
  const starred = loadStarredChannels(orgId);
  if (!channelId) return starred;
  const others = starred.filter((id) => id !== channelId);
  // The place is looked up after the channel is taken out. In c, b, a, moving c before a leaves b,
  // a; a is at 1, which gives b, c, a.
  return saveStarredChannels(orgId, others.toSpliced(Math.max(0, others.indexOf(beforeId)), 0, channelId));
}
