/** Full-text search, on the database's own index. */
import { createHash } from "node:crypto";
import type Database from "libsql";

export interface Passage {
  /** Of the record that it is a piece of. */
  id: string;
  /** The record's; missing in what was put in before titles were kept. */
  title?: string;
  text: string;
}

/** Passages by their words. A scope is what is searched at once; no search pays for the other scopes. */
export interface SearchIndex {
  /** Adds passages. What counts as a word is the caller's business. */
  add(scope: string, passages: (Passage & { words: Iterable<string> })[]): void;
  /** Without an id, all of the scope. */
  remove(scope: string, id?: string): void;
  /** The best of all first, but for those of the records left out. A word counts more the fewer passages have it. */
  find(scope: string, words: Iterable<string>, limit: number, leftOut?: readonly string[]): Passage[];
}

const MOST_WORDS = 64;

/** Nothing but digits and letters reaches the index, so no word can be taken for a piece of its query language. */
function tokensOf(scope: string, words: Iterable<string>): string[] {
  const prefix = createHash("sha256").update(scope).digest("hex").slice(0, 16);
  return Array.from(words, (word) => prefix + Buffer.from(word.slice(0, 40)).toString("hex"));
}

export function openSearchIndex(
  db: Database.Database,
  prepared: (sql: string) => Database.Statement,
  name: string,
): SearchIndex {
  const [texts, index] = [`"${name}"`, `"${name}_words"`];
  db.exec(`
    CREATE TABLE IF NOT EXISTS ${texts} (number INTEGER PRIMARY KEY, scope TEXT, id TEXT, doc TEXT);
    CREATE INDEX IF NOT EXISTS "${name} by scope, id" ON ${texts} (scope, id);
    CREATE VIRTUAL TABLE IF NOT EXISTS ${index} USING fts5 (words, content = '', contentless_delete = 1, detail = none);
  `);

  const countOf = (sql: string, value: string) => (prepared(sql).get([value]) as { total: number }).total;

  return {
    remove(scope, id) {
      const [where, values] =
        id === undefined ? ["scope = ?", [scope]] : ["scope = ? AND id = ?", [scope, id]];
      prepared(`DELETE FROM ${index} WHERE rowid IN (SELECT number FROM ${texts} WHERE ${where})`).run(
        values,
      );
      prepared(`DELETE FROM ${texts} WHERE ${where}`).run(values);
    },
    add(scope, passages) {
      for (const { words, ...passage } of passages) {
        const row = [scope, passage.id, JSON.stringify(passage)];
        const added = prepared(`INSERT INTO ${texts} (scope, id, doc) VALUES (?, ?, ?)`).run(row);
        prepared(`INSERT INTO ${index} (rowid, words) VALUES (CAST(? AS INTEGER), ?)`).run([
          Number(added.lastInsertRowid),
          tokensOf(scope, words).join(" "),
        ]);
      }
    },
    find(scope, words, limit, leftOut = []) {
      const total = countOf(`SELECT count(*) AS total FROM ${texts} WHERE scope = ?`, scope);
      const known = tokensOf(scope, words)
        .slice(0, MOST_WORDS)
        .flatMap((token) => {
          const count = countOf(`SELECT count(*) AS total FROM ${index} WHERE ${index} MATCH ?`, token);
          return count > 0 ? [Math.log(1 + total / count), token] : [];
        });
      if (known.length === 0) return [];
      // Summed up by the database: ten words that stand in each of 3,000 passages take it two milliseconds.
      const hits = Array(known.length / 2).fill(
        `SELECT rowid AS hit, ? AS weight FROM ${index} WHERE ${index} MATCH ?`,
      );
      const best = `
        SELECT doc FROM (SELECT hit, sum(weight) AS score FROM (${hits.join(" UNION ALL ")}) GROUP BY hit)
        JOIN ${texts} ON number = hit
        WHERE id NOT IN (SELECT value FROM json_each(?))
        ORDER BY score DESC, hit DESC LIMIT ${Math.floor(limit)}`;
      const rows = prepared(best).all([...known, JSON.stringify(leftOut)]);
      return rows.map((row) => JSON.parse((row as { doc: string }).doc));
    },
  };
}
