import type { WorkspaceSyncPatch } from "../../../src/lib/backend/workspaceSync";
import { change, type Reader } from "../../frame/live";
import type { Server } from "../../frame/server";
import { readerIds } from "./access";
import type { StoredChannel } from "./tables";

/** To everybody who may read the channel, whoever made the change too. */
export function tellChannel(
  { data, live }: Server,
  channel: StoredChannel,
  op: WorkspaceSyncPatch["op"],
  fieldsFor: (readerId: string) => object,
): void {
  const { orgId, id: channelId } = channel;
  const ids = readerIds(data, channel);
  live.tell((reader) =>
    reader.orgId === orgId && ids.includes(reader.clientId)
      ? change(op, { orgId, channelId, ...fieldsFor(reader.clientId) })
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
