import { expect, test } from "vitest";
import type { Server } from "./frame/server";
import { signUp, startTestServer } from "./testing";

/** Taken with the telephone held upright, at 52° 30' N, 13° 24' E. */
const PHOTOS = {
  jpeg: "/9j/4AAQSkZJRgABAQAAAQABAAD/4QCgRXhpZgAATU0AKgAAAAgAAgESAAMAAAABAAYAAIglAAQAAAABAAAAJgAAAAAABQAAAAEAAAAEAgMAAAABAAIAAAACTgAAAAACAAUAAAADAAAAaAADAAIAAAACRQAAAAAEAAUAAAADAAAAgAAAAAAAAAA0AAAAAQAAAB4AAAABAAAAAAAAAAEAAAANAAAAAQAAABgAAAABAAAAAAAAAAH/7QAuUGhvdG9zaG9wIDMuMAA4QklNBAQAAAAAABIcAloABkJlcmxpbhwCAAACAAT/2wBDABsSFBcUERsXFhceHBsgKEIrKCUlKFE6PTBCYFVlZF9VXVtqeJmBanGQc1tdhbWGkJ6jq62rZ4C8ybqmx5moq6T/2wBDARweHigjKE4rK06kbl1upKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKSkpKT/wAARCAAGAAgDAREAAhEBAxEB/8QAFAABAAAAAAAAAAAAAAAAAAAABP/EABQQAQAAAAAAAAAAAAAAAAAAAAD/xAAVAQEBAAAAAAAAAAAAAAAAAAADBf/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAMAwEAAhEDEQA/ACGTX//Z",
  png: "iVBORw0KGgoAAAANSUhEUgAAAAMAAAACAQMAAACnuvRZAAAAA1BMVEUAgIBxQSaxAAAAmGVYSWZNTQAqAAAACAACARIAAwAAAAEABgAAiCUABAAAAAEAAAAmAAAAAAAFAAAAAQAAAAQCAwAAAAEAAgAAAAJOAAAAAAIABQAAAAMAAABoAAMAAgAAAAJFAAAAAAQABQAAAAMAAACAAAAAAAAAADQAAAABAAAAHgAAAAEAAAAAAAAAAQAAAA0AAAABAAAAGAAAAAEAAAAAAAAAAdPCVQQAAAAMSURBVAjXY2BgYAAAAAQAASc0JwoAAAAASUVORK5CYII=",
  webp: "UklGRtYAAABXRUJQVlA4WAoAAAAIAAAAAgAAAQAAVlA4TBAAAAAvAkAAAAdQwChg/wMR0f8ARVhJRqAAAABNTQAqAAAAEEV4aWZNZXRhAAIBEgADAAAAAQAGAACIJQAEAAAAAQAAAC4AAAAAAAUAAAABAAAABAIDAAAAAQACAAAAAk4AAAAAAgAFAAAAAwAAAHAAAwACAAAAAkUAAAAABAAFAAAAAwAAAIgAAAAAAAAANAAAAAEAAAAeAAAAAQAAAAAAAAABAAAADQAAAAEAAAAYAAAAAQAAAAAAAAAB",
};
const letters = (hex: string) => Buffer.from(hex, "hex").toString("latin1");
const PLACE = letters("00000034000000010000001e00000001");
const TURNED = letters("01120003000000010006");
const PICTURE = /\xff\xdb.*?\xff\xd9|IDAT.*|VP8L.*(?=EXIF)/s;

test.each(Object.entries(PHOTOS))("a %s tells no place, whichever way it comes", async (_type, photo) => {
  const servers: Server[] = [];
  const { url } = await startTestServer({ fill: async (server) => void servers.push(server) });
  const [ann, stranger] = [await signUp(url, "Ann Lee"), await signUp(url, "Eve Gray")];
  const { channel } = (await ann.ask("POST /api/chat/channels", { name: "all", visibility: "global" })).data;
  const taken = Buffer.from(photo, "base64");
  // Telephones put the same photo behind the end once more, in another size.
  const bytes = Buffer.concat([taken, taken]);
  const dataBase64 = bytes.toString("base64");
  const ownPhoto = `/api/groups/${ann.orgId}/members/${ann.clientId}/avatar`;

  const ways = {
    async "as a profile photo"() {
      await ann.ask("PATCH /api/auth/profile", { avatar: { dataBase64 } });
      return [stranger, ownPhoto] as const;
    },
    async "from an earlier server"() {
      const file = { type: "image/png", name: "avatar", bytes };
      const [{ files, write }] = servers as [Server];
      write(() => files.put(`avatar:${ann.clientId}`, file));
      return [stranger, ownPhoto] as const;
    },
    async "in the chat"() {
      const body = { body: "", attachments: [{ fileName: "me", dataBase64 }] };
      const { message } = (await ann.ask(`POST /api/chat/channels/${channel.id}/messages`, body)).data;
      return [ann, `/api/chat/attachments/${message.attachments[0].assetId}`] as const;
    },
  };
  for (const [way, send] of Object.entries(ways)) {
    const [reader, path] = await send();
    const reply = await fetch(url + path, { headers: reader.headers() });
    const sent = Buffer.from(await reply.arrayBuffer()).toString("latin1");
    const [picture] = PICTURE.exec(taken.toString("latin1"))!;
    expect([sent.includes(PLACE), sent.includes(TURNED), sent.includes(picture)], way).toEqual([
      false,
      true,
      true,
    ]);
    expect(reply.headers.get("Cache-Control")).toBe("no-store");
  }
});
