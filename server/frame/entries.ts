import { Readable } from "node:stream";
import type { FastifyReply } from "fastify";
import { LONGEST_REQUEST_MS } from "#lib/backend/timeLimits";
import { nextTurn, PIECE_MS } from "./pieces";

/** A promised answer, whose lists needn't be there before they are written. */
export type Entries<Reply> = {
  [Field in keyof Reply]: NonNullable<Reply[Field]> extends readonly (infer Entry)[]
    ? Iterable<Entry>
    : Field extends "data" | "state"
      ? Entries<Reply[Field]>
      : Reply[Field];
};

/** What is found for each, when its turn comes. */
export function* eachOf<Entry, Found>(
  entries: Iterable<Entry>,
  find: (entry: Entry) => Found | readonly Found[] | undefined,
): Generator<Found> {
  for (const entry of entries) yield* [find(entry) ?? []].flat() as Found[];
}

const PIECE_CHARS = 64 * 1024;

interface StreamOptions {
  /** Where it is known, the last piece ends the answer at once: the next request may wait on the same connection. */
  size?: number;
  pieceMs?: number;
  signal?: AbortSignal;
}

/** As fast as its reader takes it, while others pass before each piece is made, which takes `pieceMs`. */
export function streamOf(
  pieces: Iterable<string | Buffer>,
  { size = Number.POSITIVE_INFINITY, pieceMs, signal }: StreamOptions,
): Readable {
  async function* inTurns() {
    let written = 0;
    await nextTurn(pieceMs);
    for (const piece of pieces) {
      yield piece;
      written += piece.length;
      if (written < size) await nextTurn(pieceMs);
    }
  }
  return Readable.from(inTurns(), { objectMode: false, signal });
}

/**
 * JSON that is written entry by entry: of a thousand long records, a few are in memory. What is still to be written may
 * change meanwhile, and so may the reader's rights: it ends when no window would wait any longer.
 */
export function sendAnswer(reply: FastifyReply, answer: unknown): FastifyReply {
  const pieces = piecesOf(answer);
  const first = pieces.next();
  function* all() {
    yield first.value;
    yield yield* pieces;
  }
  const written = first.done
    ? first.value
    : streamOf(all(), { signal: AbortSignal.timeout(LONGEST_REQUEST_MS) });
  return reply.type("application/json; charset=utf-8").send(written);
}

/** Each takes a moment; the last one is returned. */
function* piecesOf(answer: unknown): Generator<string, string> {
  let piece = "";
  let endAt = performance.now() + PIECE_MS;
  for (const part of partsOf(answer)) {
    piece += part;
    if (piece.length < PIECE_CHARS && performance.now() < endAt) continue;
    yield piece;
    piece = "";
    endAt = performance.now() + PIECE_MS;
  }
  return piece;
}

/** The lists stand in the answer itself, or in its envelope. */
function* partsOf(value: unknown, depth = 0): Generator<string> {
  if (typeof value !== "object" || value === null) yield JSON.stringify(value);
  else if (Symbol.iterator in value) {
    let before = "[";
    for (const entry of value as Iterable<unknown>) {
      yield before + JSON.stringify(entry);
      before = ",";
    }
    yield before === "[" ? "[]" : "]";
  } else if (depth < 2) {
    let before = "{";
    for (const [name, field] of Object.entries(value)) {
      if (field === undefined) continue;
      yield `${before}${JSON.stringify(name)}:`;
      yield* partsOf(field, depth + 1);
      before = ",";
    }
    yield before === "{" ? "{}" : "}";
  } else yield JSON.stringify(value);
}
