import type Database from "libsql";
import type { ReadNext } from "./memory";

/**
 * What is held in memory of a collection's records stands apart on the disk too, so that a start reads that alone and not
 * the records, which have ten times its size.
 */
export interface Shelf<T> {
  next: ReadNext<unknown>;
  /** Belongs into the write of the record. */
  put(number: number, record: T): void;
}

interface ShelfContents<T> {
  /** The collection's table. */
  table: string;
  /** Another one than last time: all is put there anew. */
  version: number;
  groupOf(record: T): string;
  idOf(record: T): string;
  hold(record: T): unknown;
}

const READ_AT_ONCE = 50;
const FILLED_AT_ONCE = 500;

export function openShelf<T>(
  db: Database.Database,
  prepared: (sql: string) => Database.Statement,
  { table, version, groupOf, idOf, hold }: ShelfContents<T>,
): Shelf<T> {
  const [records, shelf] = [`"${table}"`, `"${table} held"`];
  // A program that knows nothing of the shelf leaves gaps in it, never what is out of date.
  db.exec(`
    CREATE TABLE IF NOT EXISTS ${shelf} (number INTEGER PRIMARY KEY, version INTEGER, part TEXT, id TEXT, held TEXT);
    CREATE INDEX IF NOT EXISTS "${table} held by part" ON ${shelf} (part, number);
    CREATE INDEX IF NOT EXISTS "${table} held by version" ON ${shelf} (version);
    CREATE TRIGGER IF NOT EXISTS "${table} changed" AFTER UPDATE ON ${records}
      BEGIN DELETE FROM ${shelf} WHERE number = OLD.rowid; END;
    CREATE TRIGGER IF NOT EXISTS "${table} removed" AFTER DELETE ON ${records}
      BEGIN DELETE FROM ${shelf} WHERE number = OLD.rowid; END;
  `);

  const put = (number: number, record: T) => {
    const values = [number, version, groupOf(record), idOf(record), JSON.stringify(hold(record))];
    prepared(`INSERT OR REPLACE INTO ${shelf} VALUES (CAST(? AS INTEGER), CAST(? AS INTEGER), ?, ?, ?)`).run(
      values,
    );
  };

  const count = (from: string) =>
    (db.prepare(`SELECT count(*) AS total FROM ${from}`).get() as { total: number }).total;
  if (count(records) !== count(`${shelf} WHERE version = ${version}`)) {
    db.exec(`BEGIN IMMEDIATE; DELETE FROM ${shelf} WHERE version IS NOT ${version}`);
    const missing = `SELECT rowid AS number, doc FROM ${records} WHERE rowid NOT IN (SELECT number FROM ${shelf}) AND rowid > CAST(? AS INTEGER) ORDER BY rowid LIMIT ${FILLED_AT_ONCE}`;
    for (let after = 0; after < Number.POSITIVE_INFINITY; ) {
      const rows = prepared(missing).all([after]) as { number: number; doc: string }[];
      for (const { number, doc } of rows) put(number, JSON.parse(doc));
      after = rows.at(-1)?.number ?? Number.POSITIVE_INFINITY;
    }
    db.exec("COMMIT");
  }

  const next = `SELECT number, id, held FROM ${shelf} WHERE part IS ? AND number > CAST(? AS INTEGER) ORDER BY number LIMIT ${READ_AT_ONCE}`;
  return {
    put,
    next(group, after) {
      const rows = prepared(next).all([group, after]) as { number: number; id: string; held: string }[];
      return rows.map(({ number, id, held }) => ({ number, id, held: JSON.parse(held) }));
    },
  };
}
