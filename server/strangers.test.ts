import { expect, test } from "vitest";
import type { Address } from "#lib/api/kinds";
import type { Collection } from "./frame/store";
import { fillWithSample } from "./sample/sample";
import { call, type Json, signUp, startTestServer } from "./testing";

test("who isn't signed in gets nowhere", async () => {
  const { url, addresses } = await startTestServer();
  // Linking a Google account goes on with its own secret states.
  const isForAll = /\/api\/auth\/|^GET \/health$|\/google\/(connect\/poll|connect\/cancel|callback)$/;
  const closed = addresses.filter((address) => !isForAll.test(address));
  for (const address of closed) {
    expect(await call(url, address), address).toMatchObject({ status: 401, body: { code: "AUTH_REQUIRED" } });
  }
});

/** A request for this record, whatever names the path and the body have for its ids. */
function requestFor(record: Json, address: Address): [Address, object?] {
  const { id, channelId = id, projectId = id, profileId = id, jobId = id } = record;
  const names: string[] = address.match(/:\w+/g) ?? [];
  const outerId = record.channelId ?? record.projectId ?? profileId;
  const idFor = (name: string) => record[name.slice(1)] ?? (name === names.at(-1) ? id : outerId);
  const target = names.reduce((path, name) => path.replace(name, encodeURIComponent(idFor(name))), address);
  const ids = { id, channelId, projectId, profileId, jobId, rowId: jobId, jobIds: [jobId] };
  const changes = { name: "Mine", title: "Mine", body: "Mine", content: "Mine", scheduleIso: "2027-01-05" };
  return [target as Address, address.startsWith("GET") ? undefined : { ...ids, ...changes }];
}

/** Who has left a group still knows them. */
test("the ids of another group are good for nothing", { timeout: 120_000 }, async () => {
  let tables: Collection<Json>[] = [];
  const { url, addresses } = await startTestServer({
    async fill(server) {
      await fillWithSample(server);
      tables = Object.values(server.data).filter((table) => "list" in table) as Collection<Json>[];
    },
  });
  const records = tables.flatMap((table) => table.list().slice(-1));
  const sentences = records.flatMap((record) => JSON.stringify(record).match(/"[^"]+ [^"]+ [^"]+"/g) ?? []);
  const otto = await signUp(url, "Otto");
  const everythingElse = () =>
    tables
      .flatMap((table) => table.list().map((record) => JSON.stringify(record)))
      .filter((text) => !text.includes(otto.clientId) && !text.includes(otto.orgId));
  const before = everythingElse();

  const takesIds = (address: string) => /:|^P/.test(address) && !address.includes("/api/auth/");
  for (const address of addresses.filter(takesIds)) {
    const replies = await Promise.all(records.map((record) => otto.call(...requestFor(record, address))));
    const text = JSON.stringify(replies.map(({ body }) => body));
    const learned = sentences.filter((sentence) => text.includes(sentence));
    expect(learned, address).toEqual([]);
  }
  expect(everythingElse()).toEqual(before);
});
