/** The way out to the server. The address names what is sent and what comes back, in the tables of `lib/api/`. */
import type { Api } from "#lib/api/api";
import type { FileReply, Ids, Part } from "#lib/api/kinds";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import {
  LONG_REQUEST_TIMEOUT_MS,
  SLOW_MODEL_TIMEOUT_MS,
  WORKSPACE_REQUEST_TIMEOUT_MS,
} from "#lib/backend/timeLimits";
import { createId } from "#lib/ids";
import { isSame } from "#lib/values";
import {
  fileNameFromContentDisposition,
  type RequestOptions,
  requestBinary,
  requestJsonData,
} from "./request";

/** Whom to ask, and who asks: no client where the server doesn't want to know, no group where the session's is meant. */
export interface ServerTarget {
  serverUrl: string;
  clientId?: string;
  orgId?: string;
}

/** What must be said when something in it must, and may be left out otherwise. */
type Said<Name extends string, Value> = unknown extends Value
  ? unknown
  : Partial<Value> extends Value
    ? { [Field in Name]?: Value }
    : { [Field in Name]: Value };

type CallOptions = Pick<
  RequestOptions,
  "signal" | "timeoutMs" | "keepalive" | "skipAuth" | "skipOrgHeader"
> & {
  /** Where a draft remembers it: the same once more is then the same press, also after a quit. */
  requestKey?: string;
};

type SentTo<Address extends keyof Api> = Ids<Address> &
  Said<"query", Part<Api[Address], "query">> &
  (Api[Address] extends { body: infer Body } ? { body: Body } : unknown) &
  CallOptions;

/** The last argument of a call, which may go where nothing has to be sent. */
export type Sent<Address extends keyof Api> =
  Partial<SentTo<Address>> extends SentTo<Address> ? [sent?: SentTo<Address>] : [sent: SentTo<Address>];

/** Another version of the server may leave anything out. */
export type Reply<Address extends keyof Api> = Partial<Part<Api[Address], "reply">>;

/** A room's way to the server of the open workspace: the root hands it in. */
export type Ask = <Address extends keyof Api>(
  address: Address,
  ...sent: Sent<Address>
) => Promise<Reply<Address>>;

type FileAddress = {
  [Address in keyof Api]: Api[Address] extends { reply: FileReply } ? Address : never;
}[keyof Api];

/** For whole workspaces, which may take longer than usual. */
const PATIENCE: { readonly [Address in keyof Api]?: number } = {
  "GET /api/jobs": LONG_REQUEST_TIMEOUT_MS,
  "POST /api/jobs": LONG_REQUEST_TIMEOUT_MS,
  "POST /api/jobs/:id/analyze-jd": LONG_REQUEST_TIMEOUT_MS,
  "PUT /api/jobs/applications": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/jobs/applications/:jobId/:profileId/document": LONG_REQUEST_TIMEOUT_MS,
  "PUT /api/jobs/applications/:jobId/:profileId/document-copy": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/workspace/interviews": WORKSPACE_REQUEST_TIMEOUT_MS,
  "GET /api/interviews/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "POST /api/interviews": WORKSPACE_REQUEST_TIMEOUT_MS,
  "PATCH /api/interviews/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "DELETE /api/interviews/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "POST /api/ai/chat": SLOW_MODEL_TIMEOUT_MS,
  "POST /api/ai/cover-letter/tailor": LONG_REQUEST_TIMEOUT_MS,
  "POST /api/ai/copilot/analyze-context": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/workspace/profiles": WORKSPACE_REQUEST_TIMEOUT_MS,
  "PUT /api/workspace/profiles/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "DELETE /api/workspace/profiles/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "GET /api/app-state/settings": WORKSPACE_REQUEST_TIMEOUT_MS,
  "PUT /api/app-state": WORKSPACE_REQUEST_TIMEOUT_MS,
  "POST /api/projects/:projectId/chat": SLOW_MODEL_TIMEOUT_MS,
  "POST /api/profiles/presets/list": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/profiles/:profileId/presets/:presetId": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/profiles/:profileId/presets/:presetId/document": LONG_REQUEST_TIMEOUT_MS,
  "PUT /api/profiles/:profileId/presets": LONG_REQUEST_TIMEOUT_MS,
  "GET /api/prompts/:id": WORKSPACE_REQUEST_TIMEOUT_MS,
  "GET /api/prompts/profiles/:profileId": WORKSPACE_REQUEST_TIMEOUT_MS,
  "PUT /api/prompts/profiles/:profileId": WORKSPACE_REQUEST_TIMEOUT_MS,
  "PUT /api/prompts": WORKSPACE_REQUEST_TIMEOUT_MS,
};

type LooseSent = CallOptions & { query?: object; body?: object; [id: string]: unknown };

const methodAndPath = (address: string, ids: LooseSent): string[] =>
  address.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(ids[name]))).split(" ");

function toRequest<Address extends keyof Api>(
  { serverUrl, clientId, orgId }: ServerTarget,
  address: Address,
  sent: LooseSent = {},
  requestKey?: string,
): [url: string, options: RequestOptions] {
  const { query, body, signal, timeoutMs, keepalive, skipAuth, skipOrgHeader } = sent;
  const [method, path] = methodAndPath(address, sent);
  const client = clientId === undefined ? {} : { clientId };
  const asked = Object.entries({ ...(!body && client), ...query }).filter(([, value]) => value !== undefined);
  const search = new URLSearchParams(asked.map(([name, value]) => [name, String(value)]));
  return [
    `${normalizeServerUrl(serverUrl)}${path}${search.size > 0 ? `?${search}` : ""}`,
    {
      method,
      body: body && JSON.stringify({ ...client, ...body, requestKey }),
      signal,
      timeoutMs: timeoutMs ?? PATIENCE[address],
      keepalive,
      skipAuth,
      skipOrgHeader,
      orgId,
    },
  ];
}

/** For so long, the same once more is the same press. Later, somebody has seen what became of the first. */
const SAME_PRESS_MS = 5 * 60 * 1000;
/** The keys of what failed, by what was sent: without an answer, the server may have done it all the same. */
const unanswered = new Map<LooseSent & { address: string }, string>();

/** The server does once what comes with the same key, also when it is the browser that sends it again. */
async function asOnePress<Result>(
  content: LooseSent & { address: string },
  send: (requestKey: string) => Promise<Result>,
): Promise<Result> {
  const earlier = [...unanswered].find(([failed]) => isSame(failed, content));
  const [failed = content, requestKey = createId()] = earlier ?? [];
  unanswered.delete(failed);
  try {
    return await send(requestKey);
  } catch (error) {
    // What has nothing to say, as "all read", is meant anew each time.
    if (Object.keys(content.body ?? {}).length > 0) {
      unanswered.set(content, requestKey);
      setTimeout(() => unanswered.delete(content), SAME_PRESS_MS);
    }
    throw error;
  }
}

/** Whoever shares, takes it back and shares again means it: what was made at the beginning of this path, is made anew. */
function forgetTakenBack(removedPath: string): void {
  for (const failed of unanswered.keys()) {
    const [, path] = methodAndPath(failed.address, failed);
    if (`${removedPath}/`.startsWith(`${path}/`)) unanswered.delete(failed);
  }
}

export async function callServer<Address extends keyof Api>(
  target: ServerTarget,
  address: Address,
  ...[sent]: Sent<Address>
): Promise<Reply<Address>> {
  const send = (requestKey?: string) =>
    requestJsonData(...toRequest(target, address, sent, requestKey)) as Promise<Reply<Address>>;
  if (address.startsWith("DELETE ")) {
    const reply = await send();
    forgetTakenBack(methodAndPath(address, sent ?? {})[1]!);
    return reply;
  }
  // What starts a tailoring run is paid for with a key of its own.
  if (!address.startsWith("POST ") || address === "POST /api/ai/resume/generate/async") return send();
  const { signal, timeoutMs, requestKey, ...content }: LooseSent = sent ?? {};
  if (requestKey) return send(requestKey);
  return asOnePress({ ...target, address, ...content }, send);
}

export interface DownloadedFile {
  arrayBuffer: ArrayBuffer;
  fileName: string | undefined;
  mimeType: string;
}

export async function downloadFile<Address extends FileAddress>(
  target: ServerTarget,
  address: Address,
  ...[sent]: Sent<Address>
): Promise<DownloadedFile> {
  const { arrayBuffer, response } = await requestBinary(...toRequest(target, address, sent));
  return {
    arrayBuffer,
    fileName: fileNameFromContentDisposition(response.headers.get("Content-Disposition")),
    mimeType: response.headers.get("Content-Type") || "application/octet-stream",
  };
}
