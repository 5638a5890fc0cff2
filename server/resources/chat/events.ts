import type { News } from "#lib/api/news";
import { change, type Reader } from "../../frame/live";
import type { Server } from "../../frame/server";
import { readerIds } from "./access";
import type { StoredChannel } from "./chatTables";

/** What is told of a channel. */
type ChannelNews = {
  [Op in keyof News as News[Op] extends { channelId: string } ? Op : never]: Omit<
    News[Op],
    "orgId" | "channelId"
  >;
};

/** To everybody who may read the channel, whoever made the change too. */
export function tellChannel<Op extends keyof ChannelNews>(
  { data, live }: Server,
  channel: StoredChannel,
  op: Op,
  fieldsFor: (readerId: string) => ChannelNews[Op],
): void {
  const { orgId, id: channelId } = channel;
  const ids = readerIds(data, channel);
  live.tell((reader) =>
    reader.orgId === orgId && ids.includes(reader.clientId)
      ? change(op, { orgId, channelId, ...fieldsFor(reader.clientId) } as unknown as News[Op])
      : undefined,
  );
}

/** Has windows ask again for their channels, the counts of these, and the people. */
export function announceChannels(
  { live }: Server,
  orgId: string,
  isFor: (reader: Reader) => boolean = () => true,
): void {
  live.tell((reader) =>
    reader.orgId === orgId && isFor(reader) ? change("chat.channels.changed", { orgId }) : undefined,
  );
}

export const isOneOf = (clientIds: readonly string[]) => (reader: Reader) =>
  clientIds.includes(reader.clientId);
