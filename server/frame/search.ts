/** Full-text search, on the database's own index. */
import { createHash } from "node:crypto";
import type Database from "libsql";

export interface Passage {
  /** Of the record that it is a piece of. */
  id: string;
  text: string;
}

/** Passages by their words. A scope is what is searched at once; no search pays for the other scopes. */
export interface SearchIndex {
  /** Replaces the record's passages. What counts as a word is the caller's business. */
  put(scope: string, id: string, passages: { text: string; words: Iterable<string> }[]): void;
  /** Without an id, all of the scope. */
  remove(scope: string, id?: string): void;
  /** The best first. A word counts more the fewer passages have it. */
  find(scope: string, words: Iterable<string>, limit: number): Passage[];
}

/** Of a word that stands everywhere only the newest passages are looked at, so a search does not slow as its scope grows. */
const MOST_HITS_PER_WORD = 40;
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

  function remove(scope: string, id?: string): void {
    const [where, values] = id === undefined ? ["scope = ?", [scope]] : ["scope = ? AND id = ?", [scope, id]];
    prepared(`DELETE FROM ${index} WHERE rowid IN (SELECT number FROM ${texts} WHERE ${where})`).run(values);
    prepared(`DELETE FROM ${texts} WHERE ${where}`).run(values);
  }

  function hitsOf(query: string): number[] {
    const newest = `SELECT rowid FROM ${index} WHERE ${index} MATCH ? ORDER BY rowid DESC LIMIT ${MOST_HITS_PER_WORD}`;
    return (prepared(newest).all([query]) as { rowid: number }[]).map(({ rowid }) => rowid);
  }

  return {
    remove,
    put(scope, id, passages) {
      remove(scope, id);
      for (const { text, words } of passages) {
        const row = [scope, id, JSON.stringify({ id, text })];
        const added = prepared(`INSERT INTO ${texts} (scope, id, doc) VALUES (?, ?, ?)`).run(row);
        prepared(`INSERT INTO ${index} (rowid, words) VALUES (CAST(? AS INTEGER), ?)`).run([
          Number(added.lastInsertRowid),
          tokensOf(scope, words).join(" "),
        ]);
      }
    },
    find(scope, words, limit) {
      const known = tokensOf(scope, words)
        .slice(0, MOST_WORDS)
        .map((token) => ({ token, hits: hitsOf(token) }))
        .filter(({ hits }) => hits.length > 0);
      const lists = known.map(({ hits }) => hits);
      // An old passage may be the only one in which common words stand together.
      if (known.length > 1) lists.push(hitsOf(known.map(({ token }) => token).join(" AND ")));
      const scores = new Map<number, number>();
      for (const hits of lists) {
        const weight = Math.log(1 + MOST_HITS_PER_WORD / hits.length);
        for (const hit of hits) scores.set(hit, (scores.get(hit) ?? 0) + weight);
      }
      return [...scores]
        .sort(([a, scoreA], [b, scoreB]) => scoreB - scoreA || b - a)
        .slice(0, limit)
        .flatMap(([hit]) =>
          prepared(`SELECT doc FROM ${texts} WHERE number = ? AND scope = ?`).all([hit, scope]),
        )
        .map((row) => JSON.parse((row as { doc: string }).doc));
    },
  };
}
