/** What one request may cost, whoever sends it. A route's own limits stand beside its address. */
import { Transform } from "node:stream";
import { isRecord, ownEntry } from "#lib/values";
import { refuse } from "./refusals";

/** A day of captions or a large batch of results has a tenth of this. Small values cost twenty times their text. */
const MOST_VALUES = 100_000;
/** The database reads no deeper; no record of ours comes near. */
const DEEPEST = 200;

/** Lets JSON text pass as it comes in, and breaks it off where it holds more than any request of ours. */
export function limitJson(): Transform {
  let [values, depth, isText, isEscaped] = [0, 0, false, false];
  return new Transform({
    transform(bytes: Buffer, _encoding, done) {
      for (let index = 0; index < bytes.length; index++) {
        const byte = bytes[index];
        if (isEscaped) isEscaped = false;
        else if (byte === 0x22) isText = !isText;
        else if (isText) {
          // A file is one long text: on to the next quote, which an odd number of backslashes makes a part of it.
          const end = bytes.indexOf(0x22, index);
          const last = (end < 0 ? bytes.length : end) - 1;
          for (let at = last; at >= index && bytes[at] === 0x5c; at--) isEscaped = !isEscaped;
          index = last;
        } else if (byte === 0x2c) values += 1;
        else if (byte === 0x5b || byte === 0x7b) {
          values += 1;
          depth += 1;
        } else if (byte === 0x5d || byte === 0x7d) depth -= 1;
        if (depth > DEEPEST) return done(refuse(400, "The request is nested too deeply."));
        if (values > MOST_VALUES) return done(refuse(413, "This is too much for one request."));
      }
      done(null, bytes);
    },
  });
}

/** By the name of a field, wherever it stands: the entries that its list, or the characters that its text may have. */
export type Most = Readonly<Record<string, number>>;

export function requireMost(body: unknown, most: Most): void {
  if (typeof body !== "object" || body === null) return;
  for (const [field, value] of Object.entries(body)) {
    const limit = ownEntry(most, field);
    if (limit !== undefined && sizeOf(value) > limit) {
      const unit = typeof value === "string" ? "characters" : "entries";
      throw refuse(
        413,
        `This is too much at once: "${field}" may have ${limit.toLocaleString("en")} ${unit}.`,
      );
    }
    requireMost(value, most);
  }
}

function sizeOf(value: unknown): number {
  if (isRecord(value)) return Object.keys(value).length;
  return typeof value === "string" || Array.isArray(value) ? value.length : 0;
}

type End = () => void;

/** How many requests of a kind each person has under way. One beyond `most` is refused. */
export function openTurns(): (person: string, kind: string, most: number) => End {
  const underWay = new Map<string, number>();
  return (person, kind, most) => {
    const key = `${person} ${kind}`;
    const count = underWay.get(key) ?? 0;
    if (count >= most) throw refuse(429, "Wait until what you have asked for is done, then try again.");
    underWay.set(key, count + 1);
    return () => {
      const left = (underWay.get(key) ?? 1) - 1;
      if (left > 0) underWay.set(key, left);
      else underWay.delete(key);
    };
  };
}

/** For whom something is done. Once the connection has ended, nobody waits for it. */
interface Asker {
  destroyed: boolean;
  once(event: "close", work: () => void): unknown;
  off(event: "close", work: () => void): unknown;
}

interface LineOptions {
  /** So much in all, and so much for each person. */
  atOnce: number;
  each: number;
  /** Of one person. The next one is told to come back later. */
  mostWaiting?: number;
}

export type Line = (person: string, asker: Asker, size?: number) => Promise<End>;

/**
 * Whoever joins a line counts as served so many turns ago, unless it was later. So they come before the few who keep it
 * busy, but strangers from ever new addresses don't come before everybody who has had a turn.
 */
const NEWCOMERS_LEAD = 10;

/**
 * Heavy work waits for its turn, so that everybody gets through: next is whoever was served longest ago, however many
 * others wait. One piece of work counts as one unless its size is given.
 */
export function openLine({ atOnce, each, mostWaiting = Number.POSITIVE_INFINITY }: LineOptions): Line {
  interface Work {
    person: string;
    size: number;
    /** The turn at which the person counts as served, if they weren't later. */
    since: number;
    begin(): void;
  }
  const waiting: Work[] = [];
  const working: Work[] = [];
  /** The number of each person's last turn. */
  const served = new Map<string, number>();
  let turns = 0;
  const used = (works: Work[]) => works.reduce((sum, { size }) => sum + size, 0);
  const lastTurnOf = ({ person, since }: Work) => Math.max(since, served.get(person) ?? 0);
  const callNext = () => {
    if (waiting.length + working.length === 0) served.clear();
    const [next] = waiting
      .filter(({ person, size }) => used(working.filter((other) => other.person === person)) + size <= each)
      .sort((a, b) => lastTurnOf(a) - lastTurnOf(b));
    if (!next || used(working) + next.size > atOnce) return;
    waiting.splice(waiting.indexOf(next), 1);
    working.push(next);
    served.set(next.person, ++turns);
    next.begin();
    callNext();
  };
  return async (person, asker, size = 1) => {
    if (waiting.filter((other) => other.person === person).length >= mostWaiting) {
      throw refuse("SYSTEM_RATE_LIMIT_EXCEEDED");
    }
    const work: Work = { person, size, since: turns - NEWCOMERS_LEAD, begin: () => {} };
    await new Promise<void>((resolve, reject) => {
      const leave = () => {
        asker.off("close", leave);
        waiting.splice(waiting.indexOf(work), 1);
        reject(refuse(408, "The connection has ended."));
        callNext();
      };
      work.begin = () => {
        asker.off("close", leave);
        resolve();
      };
      waiting.push(work);
      asker.once("close", leave);
      if (asker.destroyed) leave();
      else callNext();
    });
    return () => {
      working.splice(working.indexOf(work), 1);
      callNext();
    };
  };
}
