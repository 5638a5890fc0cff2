import { accessSync, constants, mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "libsql";
import { isRecord, ownEntry } from "#lib/values";
import { type Memory, openMemory, type ReadNext } from "./memory";
import { openReserve, RESERVE_BYTES } from "./reserve";
import { openSearchIndex, type SearchIndex } from "./search";
import { openShelf } from "./shelf";
import { type Files, openFiles } from "./storedFiles";
import { openWholeRecords } from "./whole";

export type { Files, OpenedFile, StoredFile } from "./storedFiles";

type Value = string | number | boolean | null | undefined;

/** Values between bounds: `after` and `before` leave the bound out, `from` and `upTo` take it in. */
export interface Range<Bound = string | number> {
  after?: Bound;
  from?: Bound;
  before?: Bound;
  upTo?: Bound;
}

const RANGE_SIGNS: Record<keyof Range, string> = { after: ">", from: ">=", before: "<", upTo: "<=" };

export type Where<T> = { [Field in keyof T]?: T[Field] | Range<NonNullable<T[Field]>> };

export interface Order<T> {
  /** Records that are equal in it, or all without it, come in the order in which they were first written. */
  orderBy?: keyof T & string;
  descending?: boolean;
  limit?: number;
}

/** Records of one kind, kept as JSON. Fields named as key or column can be asked for. */
export interface Collection<T, Held = never> {
  find(where: Partial<T>): T | undefined;
  list(where?: Where<T>, order?: Order<T>): T[];
  /** The same list, each of which is read when its turn comes. What has gone by then is left out. */
  each(where?: Where<T>, order?: Order<T>): Iterable<T>;
  count(where?: Where<T>): number;
  /**
   * What is held in memory of all records that share the first part of the key, by the other parts joined with "::".
   * It answers lists that look at thousands of them.
   */
  held(group: string): ReadonlyMap<string, Held>;
  /**
   * Looks through the whole records of a group, in pieces, and answers the keys of those that pass, as `held` has them.
   * For collections that are `searched`.
   */
  search(group: string, test: (record: T) => boolean): Promise<ReadonlySet<string>>;
  /** Adds the record, or replaces the one with the same key. */
  put(record: T): T;
  remove(where: Where<T>): void;
}

export interface CollectionFields<T, Held> {
  key: [keyof T & string, ...(keyof T & string)[]];
  columns?: (keyof T & string)[];
  /** Fields that are asked for together: first those that must be equal, last the one of the range or the order. */
  indexes?: (keyof T & string)[][];
  /** What of each record is held in memory. Nobody may change it there. */
  hold?: (record: T) => Held;
  /** For records that are much longer than what is held of them. Raise it whenever `hold` answers something else. */
  shelfVersion?: number;
  /** Whole records are kept in memory, too, as far as there is room. */
  searched?: true;
}

export interface Store {
  files: Files;
  collection<T extends object, Held = never>(
    name: string,
    fields: CollectionFields<T, Held>,
  ): Collection<T, Held>;
  searchIndex(name: string): SearchIndex;
  /** Reads all that is held of a group, before somebody asks for it. Nobody else waits meanwhile. */
  load(group: string): Promise<void>;
  /** The same for what is `searched`. */
  loadSearched(group: string): Promise<void>;
  /**
   * Does all of the work or none of it. It is on the disk when this returns. Inside another write it joins that one. On a
   * full disk the work is done anew, with the room kept back for what is `vital`: that people get in, and delete things.
   */
  write<T>(work: () => T, vital?: boolean): T;
  /** Waits until the write under way is on the disk; is forgotten when that fails. */
  afterWrite(work: () => void): void;
  close(): void;
}

/** Few enough to be read in a moment, be they the longest of their kind. */
const READ_AT_ONCE = 20;

/** `searchRoom` is for the records that are `searched`, in bytes. */
export function openStore(folder: string, searchRoom?: number): Store {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // The driver doesn't say why it can't open a file.
  accessSync(folder, constants.W_OK);
  const reserve = openReserve(folder);
  const db = new Database(join(folder, "kestrova.db"));
  // A server that is just stopping is waited for. A second one would not notice what this one writes.
  db.pragma("busy_timeout = 5000");
  db.pragma("locking_mode = EXCLUSIVE");
  db.pragma("journal_mode = WAL");
  // With the default, the last answered writes could be gone after a power cut.
  db.pragma("synchronous = FULL");
  let waiting: (() => void)[] = [];
  const memories: Pick<Memory<object, unknown>, "load" | "settle">[] = [];
  const searched: typeof memories = [];
  const settle = (isWritten: boolean) => {
    for (const memory of [...memories, ...searched]) memory.settle(isWritten);
  };
  /** What can't be read is told to whoever asks for it, and keeps nobody from the rest. */
  const loadAll = async (list: typeof memories, group: string) => {
    for (const memory of list) await memory.load(group).catch(() => {});
  };

  const statements = new Map<string, Database.Statement>();
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? db.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };

  const fold = () => db.pragma("wal_checkpoint(TRUNCATE)");
  /** What was deleted has left room inside the file: then any write that the reserve can carry finds its place there. */
  const hasRoomInside = () => {
    const [pages, size] = ["freelist_count", "page_size"].map((name) => db.pragma(name, { simple: true }));
    return Number(pages) * Number(size) >= RESERVE_BYTES;
  };

  function write<T>(work: () => T, vital = false): T {
    if (db.inTransaction) return work();
    try {
      return writeOnce(work);
    } catch (error) {
      if ((error as { code?: string }).code !== "SQLITE_FULL" || !(vital || hasRoomInside())) throw error;
      return reserve.lend(() => {
        fold();
        const result = writeOnce(work);
        fold();
        return result;
      });
    }
  }

  function writeOnce<T>(work: () => T): T {
    db.exec("BEGIN IMMEDIATE");
    let result: T;
    try {
      result = work();
      if (result instanceof Promise) throw new Error("A write cannot wait for something else.");
      db.exec("COMMIT");
    } catch (error) {
      waiting = [];
      if (db.inTransaction) db.exec("ROLLBACK");
      settle(false);
      throw error;
    }
    settle(true);
    const next = waiting;
    waiting = [];
    for (const work of next) work();
    return result;
  }

  function collection<T extends object, Held = never>(
    name: string,
    {
      key,
      columns = [],
      indexes = [],
      hold,
      shelfVersion: version,
      searched: isSearched,
    }: CollectionFields<T, Held>,
  ): Collection<T, Held> {
    const fields = [...new Set([...key, ...columns, ...indexes.flat()])];
    // What is held is read by its group, in the order in which it was written.
    const alone = [...(hold ? key : key.slice(1)), ...columns].map((field) => [field]);
    openTable(db, name, key, fields, [...alone, ...indexes]);
    const keyList = key.map(quoted).join(", ");
    const upsert = `INSERT INTO ${quoted(name)} (doc) VALUES (?) ON CONFLICT (${keyList}) DO UPDATE SET doc = excluded.doc RETURNING rowid AS number`;

    const column = (field: string) => {
      if (fields.includes(field as (typeof fields)[number])) return quoted(field);
      throw new Error(`"${name}" cannot be asked for "${field}": make it a column.`);
    };
    const condition = (where: Where<T>) => {
      const tests = Object.entries(where).flatMap(([field, wanted]) => testsFor(column(field), wanted));
      return {
        sql: tests.length ? ` WHERE ${tests.map(([sql]) => sql).join(" AND ")}` : "",
        values: tests.map(([, value]) => bindable(value)),
      };
    };
    const select = <Row>(what: string, where: Where<T>, order = "", ...more: number[]) => {
      const { sql, values } = condition(where);
      return prepared(`SELECT ${what} FROM ${quoted(name)}${sql}${order}`).all([...values, ...more]) as Row[];
    };
    const rows = <Row>(what: string, where: Where<T>, { orderBy, descending, limit = -1 }: Order<T>) => {
      const columns = orderBy ? [column(orderBy), "rowid"] : ["rowid"];
      const order = columns.map((name) => (descending ? `${name} DESC` : name)).join(", ");
      return select<Row>(what, where, ` ORDER BY ${order} LIMIT CAST(? AS INTEGER)`, limit);
    };
    const records = (where: Where<T> = {}, order: Order<T> = {}) =>
      rows<{ doc: string }>("doc", where, order).map(({ doc }) => JSON.parse(doc) as T);
    function* each(where: Where<T> = {}, order: Order<T> = {}): Generator<T> {
      const numbers = rows<{ number: number }>("rowid AS number", where, order);
      // The number of what has gone may be somebody else's record by then.
      const { sql, values } = condition(where);
      const numbered = `SELECT doc FROM ${quoted(name)}${sql || " WHERE TRUE"} AND rowid = CAST(? AS INTEGER)`;
      for (const { number } of numbers) {
        const row = prepared(numbered).get([...values, number]) as { doc: string } | undefined;
        if (row) yield JSON.parse(row.doc);
      }
    }
    const mustWrite = () => {
      if (!db.inTransaction) throw new Error(`"${name}" is changed outside of a write.`);
    };

    const [groupField, ...idFields] = key;
    const groupOf = (record: T) => String(record[groupField]);
    const idOf = (record: T) => idFields.map((field) => record[field]).join("::");
    const next = `SELECT rowid AS number, doc FROM ${quoted(name)} WHERE ${quoted(groupField)} IS ? AND rowid > CAST(? AS INTEGER) ORDER BY rowid LIMIT ${READ_AT_ONCE}`;
    const readNext = (group: string, after: number) =>
      (prepared(next).all([group, after]) as { number: number; doc: string }[]).map(({ number, doc }) => {
        const record = JSON.parse(doc) as T;
        return { number, id: idOf(record), held: record, chars: doc.length };
      });
    const readWith =
      <More>(hold: (record: T) => More): ReadNext<More> =>
      (group, after) =>
        readNext(group, after).map(({ number, id, held }) => ({ number, id, held: hold(held) }));

    const shelf =
      hold && version && openShelf<T>(db, prepared, { table: name, version, groupOf, idOf, hold });
    const memory =
      hold &&
      openMemory<T, Held>({
        groupOf,
        idOf,
        hold,
        next: shelf ? (shelf.next as ReadNext<Held>) : readWith(hold),
      });
    if (memory) memories.push(memory);
    const whole = isSearched && openWholeRecords<T>({ groupOf, idOf, next: readNext, room: searchRoom });
    if (whole) searched.push(whole);

    return {
      held(group) {
        if (!memory) throw new Error(`Nothing of "${name}" is held in memory.`);
        return memory.of(group);
      },
      async search(group, test) {
        if (!whole) throw new Error(`"${name}" is not searched.`);
        return whole.search(group, test);
      },
      find: (where) => records(where, { limit: 1 })[0],
      list: records,
      each,
      count: (where = {}) => select<{ total: number }>("count(*) AS total", where)[0]!.total,
      put(record) {
        mustWrite();
        const doc = JSON.stringify(record);
        const [{ number }] = prepared(upsert).all([doc]) as [{ number: number }];
        if (shelf) shelf.put(number, record);
        if (memory) memory.put(record);
        if (whole) whole.put(record, doc.length);
        return record;
      },
      remove(where) {
        mustWrite();
        const { sql, values } = condition(where);
        const gone = prepared(`DELETE FROM ${quoted(name)}${sql} RETURNING ${keyList}`).all(...values);
        if (memory) memory.remove(gone as T[]);
        if (whole) whole.remove(gone as T[]);
      },
    };
  }

  const files = openFiles(db, prepared);

  return {
    collection,
    searchIndex: (name) => openSearchIndex(db, prepared, name),
    files,
    load: (group) => loadAll(memories, group),
    loadSearched: (group) => loadAll(searched, group),
    write,
    afterWrite: (work) => (db.inTransaction ? waiting.push(work) : work()),
    close() {
      if (!db.open) return;
      // Folds the newest writes into the one file, and lets go of it at once: the driver keeps a file open until its
      // statements are collected.
      reserve.lend(() => db.pragma("journal_mode = DELETE"));
      db.pragma("locking_mode = NORMAL");
      db.prepare("SELECT count(*) FROM sqlite_master").all();
      db.close();
    },
  };
}

/** The columns are read out of the records, so a new one needs no rewriting of what is stored. */
function openTable(
  db: Database.Database,
  name: string,
  key: string[],
  fields: string[],
  indexes: string[][],
): void {
  db.exec(`CREATE TABLE IF NOT EXISTS ${quoted(name)} (doc TEXT NOT NULL)`);
  const present = db.prepare(`SELECT name FROM pragma_table_xinfo(?)`).all(name) as { name: string }[];
  for (const field of fields) {
    if (present.some((column) => column.name === field)) continue;
    db.exec(
      `ALTER TABLE ${quoted(name)} ADD COLUMN ${quoted(field)} GENERATED ALWAYS AS (doc ->> '$.${field}') VIRTUAL`,
    );
  }
  const index = (kind: string, columns: string[]) =>
    db.exec(
      `CREATE ${kind} IF NOT EXISTS ${quoted(`${name} by ${columns.join(", ")}`)} ON ${quoted(name)} (${columns.map(quoted).join(", ")})`,
    );
  index("UNIQUE INDEX", key);
  for (const columns of indexes) index("INDEX", columns);
}

function testsFor(column: string, wanted: unknown): [sql: string, value: Value][] {
  if (!isRecord(wanted)) return [[`${column} IS ?`, wanted as Value]];
  const bounds = Object.entries(wanted).filter(([, bound]) => bound !== undefined);
  return bounds.map(([kind, bound]) => {
    const sign = ownEntry(RANGE_SIGNS, kind);
    if (!sign) throw new TypeError(`"${kind}" is no bound of a range.`);
    return [`${column} ${sign} ?`, bound as Value];
  });
}

/** Names come from this program's own code, never from a request. */
function quoted(name: string): string {
  return `"${name}"`;
}

/** The driver ends the whole process when it is handed anything else. */
function bindable(value: Value): string | number | null {
  if (typeof value === "boolean") return value ? 1 : 0;
  if (value === undefined || value === null) return null;
  if (typeof value === "string" || typeof value === "number") return value;
  throw new TypeError(`A ${typeof value} cannot be asked for.`);
}
