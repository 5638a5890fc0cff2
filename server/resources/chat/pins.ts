import type { ChatPinApi } from "#lib/api/chat";
import { eachOf } from "../../frame/entries";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { requireChannel } from "./access";
import { messageDescriber } from "./chatRecords";
import { tellChannel } from "./events";

export function pinRoutes(server: Server): void {
  const { routes, data, now } = server;

  routes.member<ChatPinApi>(
    {
      "GET /api/chat/channels/:id/pins": ({ member, params }) => {
        const channel = requireChannel(data, member, params.id, "read");
        const describe = messageDescriber(server);
        const pins = data.chatPins.list({ channelId: channel.id }, { descending: true });
        return {
          data: {
            pins: eachOf(pins, (pin) => {
              const message = data.chatMessages.find({ id: pin.messageId });
              return message && { ...pin, message: describe(message, member.clientId) };
            }),
          },
        };
      },

      "POST /api/chat/channels/:id/pins/:messageId": ({ member, params }) => {
        const channel = requireChannel(data, member, params.id, "write");
        const message = data.chatMessages.find({ id: params.messageId });
        if (message?.channelId !== channel.id) throw refuse(404, "Message not found.");
        if (message.threadParentId) throw refuse(400, "A reply cannot be pinned.");
        const place = { channelId: channel.id, messageId: message.id };
        const pin =
          data.chatPins.find(place) ??
          data.chatPins.put({ ...place, pinnedByClientId: member.clientId, pinnedAt: now() });
        const describe = messageDescriber(server);
        const pinFor = (readerId: string) => ({ pin: { ...pin, message: describe(message, readerId) } });
        tellChannel(server, channel, "chat.message.pinned", pinFor);
        return { data: pinFor(member.clientId) };
      },

      "DELETE /api/chat/channels/:id/pins/:messageId": ({ member, params: { id, messageId } }) => {
        const channel = requireChannel(data, member, id, "write");
        data.chatPins.remove({ channelId: id, messageId });
        tellChannel(server, channel, "chat.message.unpinned", () => ({ messageId }));
        return { data: {} };
      },
    },
    { "GET /api/chat/channels/:id/pins": { inTurn: true } },
  );
}
