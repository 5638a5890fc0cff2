import { openBenchData } from "../../frame/benchData";
import type { Server } from "../../frame/server";
import { newestMessages } from "./posting";
import { chatSync } from "./sync";

const NOW = 1_790_000_000_000;
const CHANNELS = 10;
const NEW_SINCE_LAST_SYNC = 50;
const orgId = "group";

/** A group that has written so many messages, one a second. */
function groupWith(messageCount: number) {
  const { store, data, member } = openBenchData();
  store.write(() => {
    data.members.put(member);
    for (let index = 0; index < CHANNELS; index++) {
      const id = `channel-${index}`;
      data.chatChannels.put({
        orgId,
        id,
        name: id,
        description: "",
        kind: "global",
        memberIds: [],
        updatedAt: NOW,
      });
    }
    for (let index = 1; index <= messageCount; index++) {
      const time = NOW - (messageCount - index) * 1000;
      data.chatMessages.put({
        id: `message-${index}`,
        channelId: `channel-${index % CHANNELS}`,
        threadParentId: "",
        authorClientId: "ann",
        idempotencyKey: `key-${index}`,
        body: "Twelve new platform roles are in the table, most of them remote in Europe.",
        mentions: [],
        attachments: [],
        reactions: [],
        createdAt: time,
        updatedAt: time,
        changedAt: time,
      });
    }
  });
  const server = { data, write: store.write, now: () => NOW } as Server;
  return {
    page: () => newestMessages(data, "channel-3"),
    deltaSync: () => [...chatSync(server, member, NOW - NEW_SINCE_LAST_SYNC * 1000).messages],
  };
}

const [young, old] = [groupWith(1000), groupWith(100_000)];

/** A page of a channel among 1,000 messages. A hundred times as many may cost twice as much, for a sync too. */
export const baseline = young.page;
export const pageAmong100000 = old.page;
export const deltaSyncAmong1000 = young.deltaSync;
export const deltaSyncAmong100000 = old.deltaSync;
