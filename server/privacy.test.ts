import { expect, test } from "vitest";
import type { Server } from "./frame/server";
import { type Json, joinGroup, shareProfile, signUp, startTestServer, type TestWindow } from "./testing";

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
    async "stored as it came"() {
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

const RESUME = "Kept the ledgers of nine banks.";

/** Ann owns the group. Cy looks after Eva, and has shared her with Ben, who prepares, registers and writes things. */
async function openTeam() {
  const { url } = await startTestServer();
  const people = ["Ann Lee", "Ben Ito", "Cy Oduya"].map((name) => signUp(url, name));
  const [ann, ben, cy] = (await Promise.all(people)) as [TestWindow, TestWindow, TestWindow];
  for (const person of [ben, cy]) {
    await joinGroup(ann, person);
    const member = `/api/groups/${ann.orgId}/members/${person.clientId}` as const;
    await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
    await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 1 });
  }

  const profile = { name: "Eva", experience: [{ products: RESUME }] };
  await cy.ask("PUT /api/workspace/profiles/eva", { profile });
  const base64 = Buffer.from(`%PDF-1.4 ${RESUME}`).toString("base64");
  await cy.ask("PUT /api/profiles/eva/presets", { preset: { id: "cv" }, fileName: "cv.pdf", base64 });
  await shareProfile(cy, "eva", ben, "canView", "canApply", "canInterview");

  const resumeJson = { name: "Eva", summary: [RESUME] };
  const scheduleIso = "2026-03-02T10:00:00Z";
  const interview = { profileId: "eva", companyName: "Lumen", scheduleIso, resumeJson };
  await cy.ask("POST /api/interviews", { id: "cys", ...interview });
  await ben.ask("POST /api/interviews", { id: "bens", ...interview });
  const sessions = "/api/interviews/cys/copilot-sessions" as const;
  await cy.ask(`POST ${sessions}`, { sessionId: "s1", startedAt: 1000 });
  const line = { id: "a", speaker: "candidate", text: RESUME, ts: 2000, offsetMs: 0 };
  await cy.ask(`POST ${sessions}/s1/lines`, { lines: [line] });

  const { project } = (await ben.ask("POST /api/projects", { name: "Lumen", interviewId: "cys" })).data;
  const sources = `/api/projects/${project.id}/materials` as const;
  const chat = `/api/projects/${project.id}/chat` as const;
  const { session } = (await ben.ask(`POST ${chat}/sessions`, {})).data;
  await ben.ask(`POST ${chat}`, { message: "Whose ledgers?", sessionId: session.id });
  const application = (await ben.ask(`GET ${sources}`)).data.materials.at(-2);
  await ben.ask(`PATCH ${sources}/${application.id}`, { title: "Ben's summary", content: RESUME });
  await ben.ask(`POST ${sources}`, { type: "note", title: "Ben's note", content: RESUME });

  const prepare = (person: TestWindow, interviewId: string) =>
    person.call("POST /api/ai/assistant/preprocess", {
      interviewId,
      profileId: "eva",
      jobDescription: "Keep our ledgers.",
      personalNote: RESUME,
      resumeJson,
    });
  await prepare(ben, "cys");

  /** Everything in which the person finds the resume. */
  async function readBy(person: TestWindow): Promise<string[]> {
    const found: string[] = [];
    const look = (name: string, body: Json) => JSON.stringify(body).includes(RESUME) && found.push(name);
    look("assistant, as the window starts", (await person.call("GET /api/ai/assistant/snapshot")).body);
    for (const interviewId of ["", "bens", "cys"]) {
      const address = `GET /api/ai/assistant/snapshot?interviewId=${interviewId}` as const;
      const { body } = await person.call(address);
      // As a window does by itself that finds nothing.
      look(`assistant: ${interviewId || "none"}`, [body, (await prepare(person, interviewId)).body]);
    }
    const { body } = await person.call(`GET ${sources}`);
    for (const source of body.data?.materials ?? []) look(`source: ${source.title}`, source);
    look("answer", (await person.call(`GET ${chat}/sessions/${session.id}/messages`)).body);
    look("file: cv.pdf", (await person.call("GET /api/profiles/eva/presets/cv/document")).body);
    return found;
  }
  return { ann, ben, cy, readBy };
}

type Team = Awaited<ReturnType<typeof openTeam>>;
const own = ["assistant: none"];
const written = ["source: Ben's note", "source: Ben's summary"];

test.each<
  [event: string, happen: (team: Team) => Promise<void>, left: Record<"ann" | "ben" | "cy", string[]>]
>([
  [
    "taken back",
    ({ ben, cy }) => shareProfile(cy, "eva", ben),
    {
      ann: own,
      ben: [...own, "assistant: bens", ...written],
      cy: [...own, "assistant: bens", "assistant: cys", "file: cv.pdf"],
    },
  ],
  [
    "deleted",
    ({ cy }) => cy.ask("DELETE /api/workspace/profiles/eva"),
    // What he prepared without an interview is his last preparation now.
    { ann: own, ben: ["assistant, as the window starts", ...own, ...written], cy: own },
  ],
  [
    "left behind with the group",
    ({ ann, ben }) => ann.ask(`DELETE /api/groups/${ann.orgId}/members/${ben.clientId}`),
    {
      ann: [...own, ...written],
      ben: [],
      cy: [...own, "assistant: bens", "assistant: cys", "file: cv.pdf"],
    },
  ],
])("nobody reads on in a resume that was %s", async (_event, happen, left) => {
  const team = await openTeam();
  expect(await team.readBy(team.ben)).toEqual([
    "assistant, as the window starts",
    ...own,
    "assistant: bens",
    "assistant: cys",
    "source: Ben's note",
    "source: Captions · Round 1 · Initial Screen · Lumen",
    "source: Ben's summary",
    "source: Profile · Eva",
    "answer",
    "file: cv.pdf",
  ]);
  await happen(team);
  const { ann, ben, cy } = team;
  const [byAnn, byBen, byCy] = [await team.readBy(ann), await team.readBy(ben), await team.readBy(cy)];
  expect({ ann: byAnn, ben: byBen, cy: byCy }).toEqual(left);
});
