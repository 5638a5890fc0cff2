import { mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "libsql";
import { openMemory } from "./memory";

type Value = string | number | boolean | null | undefined;

/** Records of one kind, kept as JSON. Fields named as key or column can be asked for. */
export interface Collection<T, Held = never> {
  find(where: Partial<T>): T | undefined;
  /** In the order in which the records were first written; with `newest`, only that many, newest first. */
  list(where?: Partial<T>, options?: { newest: number }): T[];
  count(where?: Partial<T>): number;
  /**
   * What is held in memory of all records that share the first part of the key, by the other parts joined with "::".
   * It answers lists that look at thousands of them.
   */
  held(group: string): ReadonlyMap<string, Held>;
  /** Adds the record, or replaces the one with the same key. */
  put(record: T): T;
  remove(where: Partial<T>): void;
}

export interface CollectionFields<T, Held> {
  key: (keyof T & string)[];
  columns?: (keyof T & string)[];
  /** What of each record is held in memory. Nobody may change it there. */
  hold?: (record: T) => Held;
}

export interface StoredFile {
  /** Media type, found from the content. */
  type: string;
  name: string;
  bytes: Buffer;
}

export interface Files {
  find(id: string): StoredFile | undefined;
  put(id: string, file: StoredFile): void;
  remove(id: string): void;
}

export interface Store {
  files: Files;
  collection<T extends object, Held = never>(
    name: string,
    fields: CollectionFields<T, Held>,
  ): Collection<T, Held>;
  /** Does all of the work or none of it. It is on the disk when this returns. Inside another write it joins that one. */
  write<T>(work: () => T): T;
  /** Waits until the write under way is on the disk; is forgotten when that fails. */
  afterWrite(work: () => void): void;
  close(): void;
}

export function openStore(folder: string): Store {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const db = new Database(join(folder, "kestrova.db"));
  // A server that is just stopping is waited for. A second one would not notice what this one writes.
  db.pragma("busy_timeout = 5000");
  db.pragma("locking_mode = EXCLUSIVE");
  db.pragma("journal_mode = WAL");
  // With the default, the last answered writes could be gone after a power cut.
  db.pragma("synchronous = FULL");
  let waiting: (() => void)[] = [];
  const settling: ((isWritten: boolean) => void)[] = [];

  const statements = new Map<string, Database.Statement>();
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? db.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };

  function write<T>(work: () => T): T {
    if (db.inTransaction) return work();
    db.exec("BEGIN IMMEDIATE");
    let result: T;
    try {
      result = work();
      if (result instanceof Promise) throw new Error("A write cannot wait for something else.");
      db.exec("COMMIT");
    } catch (error) {
      waiting = [];
      if (db.inTransaction) db.exec("ROLLBACK");
      for (const settle of settling) settle(false);
      throw error;
    }
    for (const settle of settling) settle(true);
    const next = waiting;
    waiting = [];
    for (const work of next) work();
    return result;
  }

  function collection<T extends object, Held = never>(
    name: string,
    { key, columns = [], hold }: CollectionFields<T, Held>,
  ): Collection<T, Held> {
    const fields = [...new Set([...key, ...columns])];
    openTable(db, name, key, fields);
    const keyList = key.map(quoted).join(", ");
    const upsert = `INSERT INTO ${quoted(name)} (doc) VALUES (?) ON CONFLICT (${keyList}) DO UPDATE SET doc = excluded.doc`;

    const condition = (where: Partial<T>) => {
      const names = Object.keys(where);
      const unknown = names.find((field) => !fields.includes(field as (typeof fields)[number]));
      if (unknown) throw new Error(`"${name}" cannot be asked for "${unknown}": make it a column.`);
      return {
        sql: names.length ? ` WHERE ${names.map((field) => `${quoted(field)} IS ?`).join(" AND ")}` : "",
        values: Object.values(where as Record<string, Value>).map(bindable),
      };
    };
    const select = <Row>(what: string, where: Partial<T>, order = "") => {
      const { sql, values } = condition(where);
      return prepared(`SELECT ${what} FROM ${quoted(name)}${sql}${order}`).all(...values) as Row[];
    };
    const records = (where: Partial<T>, order: string) =>
      select<{ doc: string }>("doc", where, ` ORDER BY ${order}`).map(({ doc }) => JSON.parse(doc) as T);
    const mustWrite = () => {
      if (!db.inTransaction) throw new Error(`"${name}" is changed outside of a write.`);
    };

    const [groupField] = key;
    const memory =
      hold && openMemory(key, hold, (group) => records({ [groupField]: group } as Partial<T>, "rowid"));
    if (memory) settling.push(memory.settle);

    return {
      held(group) {
        if (!memory) throw new Error(`Nothing of "${name}" is held in memory.`);
        return memory.of(group);
      },
      find: (where) => records(where, "rowid LIMIT 1")[0],
      list: (where = {}, options) => records(where, options ? `rowid DESC LIMIT ${options.newest}` : "rowid"),
      count: (where = {}) => select<{ total: number }>("count(*) AS total", where)[0].total,
      put(record) {
        mustWrite();
        prepared(upsert).run(JSON.stringify(record));
        memory?.put(record);
        return record;
      },
      remove(where) {
        mustWrite();
        const { sql, values } = condition(where);
        const gone = prepared(`DELETE FROM ${quoted(name)}${sql} RETURNING ${keyList}`).all(...values);
        memory?.remove(gone as T[]);
      },
    };
  }

  db.exec("CREATE TABLE IF NOT EXISTS files (id TEXT PRIMARY KEY, type TEXT, name TEXT, bytes BLOB)");
  const files: Files = {
    find: (id) =>
      prepared("SELECT type, name, bytes FROM files WHERE id = ?").get(id) as StoredFile | undefined,
    put: (id, { type, name, bytes }) =>
      prepared("INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?)").run(id, type, name, bytes),
    remove: (id) => prepared("DELETE FROM files WHERE id = ?").run(id),
  };

  return {
    collection,
    files,
    write,
    afterWrite: (work) => (db.inTransaction ? waiting.push(work) : work()),
    close: () => db.close(),
  };
}

/** The columns are read out of the records, so a new one needs no rewriting of what is stored. */
function openTable(db: Database.Database, name: string, key: string[], fields: string[]): void {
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
  for (const field of fields) if (field !== key[0]) index("INDEX", [field]);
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
