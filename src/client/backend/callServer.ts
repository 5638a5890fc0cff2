/** The way out to the server. The address names what is sent and what comes back, in the tables of `src/lib/api/`. */
import type { Api } from "../../lib/api/api";
import type { FileReply, Ids, Part } from "../../lib/api/kinds";
import { normalizeServerUrl } from "../../lib/backend/serverUrl";
import {
  LONG_REQUEST_TIMEOUT_MS,
  SLOW_MODEL_TIMEOUT_MS,
  WORKSPACE_REQUEST_TIMEOUT_MS,
} from "../../lib/backend/timeLimits";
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

type CallOptions = Pick<RequestOptions, "signal" | "timeoutMs" | "keepalive" | "skipAuth" | "skipOrgHeader">;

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

function toRequest<Address extends keyof Api>(
  { serverUrl, clientId, orgId }: ServerTarget,
  address: Address,
  sent: LooseSent = {},
): [url: string, options: RequestOptions] {
  const { query, body, signal, timeoutMs, keepalive, skipAuth, skipOrgHeader } = sent;
  const [method, path] = address
    .replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(sent[name])))
    .split(" ");
  const client = clientId === undefined ? {} : { clientId };
  const asked = Object.entries({ ...(!body && client), ...query }).filter(([, value]) => value !== undefined);
  const search = new URLSearchParams(asked.map(([name, value]) => [name, String(value)]));
  return [
    `${normalizeServerUrl(serverUrl)}${path}${search.size > 0 ? `?${search}` : ""}`,
    {
      method,
      body: body && JSON.stringify({ ...client, ...body }),
      signal,
      timeoutMs: timeoutMs ?? PATIENCE[address],
      keepalive,
      skipAuth,
      skipOrgHeader,
      orgId,
    },
  ];
}

export async function callServer<Address extends keyof Api>(
  target: ServerTarget,
  address: Address,
  ...[sent]: Sent<Address>
): Promise<Reply<Address>> {
  return (await requestJsonData(...toRequest(target, address, sent))) as Reply<Address>;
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
