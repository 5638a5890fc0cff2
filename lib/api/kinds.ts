/**
 * The words of this folder's tables: what window and server promise each other, by address. Nothing of it runs. The
 * server's `routes` want a handler for each row, and `callServer` knows from it what to send and what comes back.
 */

/** A method and a path with the names of its ids, such as "GET /api/prompts/:id". */
export type Address = `${"GET" | "POST" | "PUT" | "PATCH" | "DELETE"} /${string}`;

type IdNames<Path extends string> = Path extends `${string}/:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | IdNames<`/${More}`>
    : Rest
  : never;

/** What an address names: `{ id: string }` for "GET /api/prompts/:id". */
export type Ids<Path extends string> = { [Name in IdNames<Path>]: string };

/** What a row says of its query, body or reply. */
export type Part<Row, Name extends "query" | "body" | "reply"> = Row extends { [Field in Name]: infer Value }
  ? Value
  : unknown;

/** A record as it arrives: any field may be missing, or anything. */
export type Unchecked<Fields> = { readonly [Field in keyof Fields]?: unknown };

/** A row that sends and promises nothing, or a body without fields of its own, which still says who asks. */
export type Nothing = Record<never, never>;

/** The envelope in which answers about the chat and the projects come, also those with nothing to say. */
export interface Data<Content = Nothing> {
  data: Content;
}

/** What a save may replace of others: all, or what the person was shown, by its digests. */
export type Replace = true | readonly string[];

/** Makes a save, and once more with `replace` where the person wants to replace what somebody else has changed. */
export type SendEdit = <Answer>(send: (replace?: Replace) => Promise<Answer>) => Promise<Answer>;

/** Travels with a save of what others can write: what it was made from, and which of their changes it may replace. */
export interface Based<Thing> {
  base?: Thing;
  replace?: Replace;
}

/** An answer that is no JSON: a page for the system's browser, a file, a stream. */
export interface Unparsed {
  readonly isUnparsed: true;
}

export interface FileReply extends Unparsed {
  readonly isFile: true;
}
