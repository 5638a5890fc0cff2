/** Who is there, and who types. Nothing of it is kept: it ends with a window's feed. */
import type { ChatPresenceApi } from "#lib/api/chat";
import { change } from "../../frame/live";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { requireChannel } from "./access";
import { tellChannel } from "./events";

interface Typist {
  clientId: string;
  orgId: string;
  channelId: string;
}

export function presenceRoutes(server: Server): void {
  const { routes, data, live } = server;
  /** By session: a window types in one channel at a time. */
  const typists = new Map<string, Typist>();

  const onlineIn = (orgId: string) => [
    ...new Set(live.readers().flatMap((reader) => (reader.orgId === orgId ? reader.clientId : []))),
  ];

  function tellPresence(orgId: string): void {
    if (!orgId) return;
    const presence = change("presence.updated", { orgId, onlineClientIds: onlineIn(orgId) });
    live.tell((reader) => (reader.orgId === orgId ? presence : undefined));
  }

  function tellTypists({ orgId, channelId }: Typist): void {
    const channel = data.chatChannels.held(orgId).get(channelId);
    const there = [...typists.values()].filter((typist) => typist.channelId === channelId);
    const typistClientIds = there.map(({ clientId }) => clientId);
    if (channel) tellChannel(server, channel, "chat.typing", () => ({ typistClientIds }));
  }

  function stopTyping(sessionId: string): void {
    const typist = typists.get(sessionId);
    typists.delete(sessionId);
    if (typist) tellTypists(typist);
  }

  live.onOpen(({ orgId }) => tellPresence(orgId));
  live.onClose(({ orgId, sessionId }) => {
    stopTyping(sessionId);
    tellPresence(orgId);
  });

  routes.member<ChatPresenceApi>(
    {
      "GET /api/chat/presence": ({ member }) => {
        requireRole(member, "chat", "read");
        return { data: { onlineClientIds: onlineIn(member.orgId) } };
      },

      "POST /api/chat/channels/:id/typing": ({ member, session, params, body }) => {
        // Stopping needs no right: the channel may have been taken away in the middle of a word.
        if (body.typing === true) {
          const { orgId, id: channelId } = requireChannel(data, member, params.id, "write");
          const typist = { clientId: member.clientId, orgId, channelId };
          stopTyping(session.id);
          typists.set(session.id, typist);
          tellTypists(typist);
        } else if (typists.get(session.id)?.channelId === params.id) {
          stopTyping(session.id);
        }
        return { data: {} };
      },
    },
    { "POST /api/chat/channels/:id/typing": { storesNothing: true } },
  );
}
