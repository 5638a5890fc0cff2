import type Database from "libsql";

export interface StoredFile {
  /** Media type, found from the content. */
  type: string;
  name: string;
  bytes: Buffer;
}

export interface OpenedFile extends Omit<StoredFile, "bytes"> {
  size: number;
  /** So are short files, and all in data from before the first release. */
  isInOneRow: boolean;
  /** Read as they are asked for. Fails when the file has gone meanwhile. */
  pieces: Iterable<Buffer>;
}

export interface Files {
  open(id: string): OpenedFile | undefined;
  find(id: string): StoredFile | undefined;
  put(id: string, file: StoredFile): void;
  remove(id: string): void;
}

interface Described extends Pick<StoredFile, "type" | "name"> {
  first: number;
  others: number;
}

/** What one reader who takes nothing keeps in memory. */
const PIECE_BYTES = 1024 * 1024;

/**
 * The first piece stands with the file's name, the others in rows of their own: the database reads a row whole, whatever is
 * asked of it. Before the first release, all of a file was put into one.
 */
export function openFiles(db: Database.Database, prepared: (sql: string) => Database.Statement): Files {
  db.exec(`
    CREATE TABLE IF NOT EXISTS files (id TEXT PRIMARY KEY, type TEXT, name TEXT, bytes BLOB);
    CREATE TABLE IF NOT EXISTS file_pieces (id TEXT, number INTEGER, bytes BLOB, PRIMARY KEY (id, number));
  `);
  const described = `
    SELECT type, name, length(bytes) AS first,
      (SELECT total(length(bytes)) FROM file_pieces WHERE id = files.id) AS others
    FROM files WHERE id = ?`;
  const numbered = `
    SELECT coalesce((SELECT bytes FROM file_pieces WHERE id = files.id AND number = CAST(? AS INTEGER)),
      substr(bytes, 1 + CAST(? AS INTEGER), ${PIECE_BYTES})) AS piece
    FROM files WHERE id = ?`;

  function* piecesOf(id: string, size: number): Generator<Buffer> {
    for (let at = 0; at < size; ) {
      const row = prepared(numbered).get([at / PIECE_BYTES, at, id]) as { piece: Buffer } | undefined;
      if (!row?.piece.length) throw new Error("The file has gone while it was read.");
      yield row.piece;
      at += row.piece.length;
    }
  }

  const files: Files = {
    open(id) {
      const row = prepared(described).get(id) as Described | undefined;
      if (!row) return undefined;
      const { type, name, first, others } = row;
      const size = first + others;
      return { type, name, size, isInOneRow: others === 0, pieces: piecesOf(id, size) };
    },
    find(id) {
      const file = files.open(id);
      return file && { type: file.type, name: file.name, bytes: Buffer.concat([...file.pieces]) };
    },
    put(id, { type, name, bytes }) {
      files.remove(id);
      const pieceAt = (at: number) => bytes.subarray(at, at + PIECE_BYTES);
      prepared("INSERT INTO files VALUES (?, ?, ?, ?)").run(id, type, name, pieceAt(0));
      for (let at = PIECE_BYTES; at < bytes.length; at += PIECE_BYTES)
        prepared("INSERT INTO file_pieces VALUES (?, CAST(? AS INTEGER), ?)").run(
          id,
          at / PIECE_BYTES,
          pieceAt(at),
        );
    },
    remove(id) {
      prepared("DELETE FROM files WHERE id = ?").run(id);
      prepared("DELETE FROM file_pieces WHERE id = ?").run(id);
    },
  };
  return files;
}
