import { Readable } from "node:stream";
import type { FastifyReply } from "fastify";
import { nextTurn } from "./pieces";

/** A promised answer, whose lists needn't be there before they are written. */
export type Entries<Reply> = {
  [Field in keyof Reply]: NonNullable<Reply[Field]> extends readonly (infer Entry)[]
    ? Iterable<Entry>
    : Reply[Field];
};

declare const sent: unique symbol;
/** The reply, with what `sendEntries` writes to it. */
export type Sent<Fields> = FastifyReply & { readonly [sent]: Fields };

const PIECE_CHARS = 64 * 1024;

/**
 * JSON that is written entry by entry, as fast as its reader takes it: of a thousand long records, a few are in memory. What
 * is still to be written may change meanwhile.
 */
export function sendEntries<Fields extends object>(reply: FastifyReply, fields: Fields): Sent<Fields> {
  reply.type("application/json; charset=utf-8").send(Readable.from(pieces(fields), { objectMode: false }));
  return reply as Sent<Fields>;
}

async function* pieces(fields: object): AsyncGenerator<string> {
  let piece = "";
  for (const part of parts(fields)) {
    piece += part;
    if (piece.length < PIECE_CHARS) continue;
    yield piece;
    piece = "";
    await nextTurn();
  }
  yield piece;
}

function* parts(fields: object): Generator<string> {
  let before = "{";
  for (const [name, value] of Object.entries(fields)) {
    if (value === undefined) continue;
    yield `${before}${JSON.stringify(name)}:`;
    before = ",";
    if (typeof value !== "object" || value === null || !(Symbol.iterator in value)) {
      yield JSON.stringify(value);
      continue;
    }
    let opening = "[";
    for (const entry of value) {
      yield opening + JSON.stringify(entry);
      opening = ",";
    }
    yield opening === "[" ? "[]" : "]";
  }
  yield before === "{" ? "{}" : "}";
}
