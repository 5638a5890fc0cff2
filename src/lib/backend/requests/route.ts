import { asList, asRecord } from "../../values";
import { type RequestOptions, requestJsonData } from "../request";
import { normalizeServerUrl } from "../serverUrl";

/** A method and a path with the names of its ids, such as "GET /api/prompts/:id". */
export type Address = `${"GET" | "POST" | "PUT" | "PATCH" | "DELETE"} /${string}`;

export interface CallOptions extends Omit<RequestOptions, "method" | "body"> {
  /** What is undefined is left out. */
  query?: Record<string, string | number | undefined>;
}

export interface Route extends CallOptions {
  /**
   * The names under which the arguments after the ids travel in the body. "..." stands for a record whose own fields
   * travel. A route without this has no body.
   */
  body?: readonly string[];
}

/** Puts the arguments of a call where the server reads them: ids, fields of the body, and last the call's options. */
export function toRequest(
  serverUrl: string,
  address: Address,
  { body: names, ...defaults }: Route,
  client: { clientId?: string },
  args: readonly unknown[],
): [url: string, options: RequestOptions] {
  const rest = [...args];
  const [method, path] = address.replace(/:\w+/g, () => encodeURIComponent(String(rest.shift()))).split(" ");
  const fields = names?.map((name) => (name === "..." ? rest.shift() : { [name]: rest.shift() }));
  const { query, ...options } = { ...defaults, ...(rest.shift() as CallOptions | undefined) };
  const search = toSearch({ ...(!fields && client), ...query });
  const body = fields && JSON.stringify(Object.assign({ ...client }, ...fields));
  return [normalizeServerUrl(serverUrl) + path + search, { ...options, method, body }];
}

function toSearch(query: NonNullable<CallOptions["query"]>): string {
  const given = Object.entries(query).filter(([, value]) => value !== undefined);
  const search = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
  return search.size > 0 ? `?${search}` : "";
}

// What callers take from an answer

export const listIn =
  (field: string) =>
  <Item>(reply: Record<string, unknown>) =>
    asList(reply[field]) as Item[];

/** A write that returns no record, or one without its id where that is named, must not pass for done. */
export const recordIn =
  (field: string, failure: string, id?: string) =>
  <Item>(reply: Record<string, unknown>): Item => {
    const record = reply[field];
    if (id ? !asRecord(record)[id] : record == null) throw new Error(failure);
    return record as Item;
  };

export const done = () => {};

// Routes of the workspace

type WorkspaceCall<Args extends unknown[], Result> = (
  serverUrl: string,
  clientId: string,
  ...args: [...Args, options?: CallOptions]
) => Promise<Result>;

/** A route as a function. Anything in the server's answer may be missing. */
export function route<Args extends unknown[], Reply extends object = Record<string, unknown>>(
  address: Address,
  description: Route = {},
): WorkspaceCall<Args, Partial<Reply>> {
  return (serverUrl, clientId, ...args) =>
    requestJsonData<Reply>(...toRequest(serverUrl, address, description, { clientId }, args));
}
