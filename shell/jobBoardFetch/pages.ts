/** How the reader reaches the web. */
export interface WebAccess {
  fetch: typeof fetch;
  /** For one page or answer, to its last byte. */
  timeoutMs: number;
}

export const openWeb: WebAccess = { fetch: (...request) => fetch(...request), timeoutMs: 20_000 };

/** What lies beyond is not read: no posting is that long. */
const LONGEST_PAGE_BYTES = 4 * 1024 * 1024;

const pageHeaders = {
  "User-Agent":
    "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Safari/537.36",
  Accept: "text/html,application/xhtml+xml,application/json;q=0.9,*/*;q=0.8",
  "Accept-Language": "en-US,en;q=0.9",
};

const boardHeaders = { Accept: "application/json", "User-Agent": "Kestrova/1.0" };

/** Behind "fetch failed" stands what happened. */
function networkFailure(failure: unknown): unknown {
  if (!(failure instanceof Error)) return failure;
  if (failure.name === "TimeoutError") return new Error("The page took too long to answer.");
  const { cause } = failure;
  const reason = cause instanceof AggregateError ? cause.errors[0] : cause;
  return reason instanceof Error && reason.message ? reason : failure;
}

async function readStart({ body }: Response): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  if (body) {
    for await (const chunk of body) {
      chunks.push(chunk);
      size += chunk.byteLength;
      if (size >= LONGEST_PAGE_BYTES) break;
    }
  }
  return Buffer.concat(chunks).subarray(0, LONGEST_PAGE_BYTES);
}

/** The text of a page in the alphabet that the page names; without a valid name it is UTF-8. */
function decodePage(page: Buffer, contentType: string): string {
  const [, alphabet = "utf-8"] =
    `${contentType} ${page.toString("latin1", 0, 1024)}`.match(/charset\s*=\s*["']?([\w-]+)/i) ?? [];
  try {
    return new TextDecoder(alphabet).decode(page);
  } catch {
    return page.toString("utf8");
  }
}

async function read(address: string, headers: Record<string, string>, web: WebAccess): Promise<string> {
  try {
    const response = await web.fetch(address, { headers, signal: AbortSignal.timeout(web.timeoutMs) });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const contentType = response.headers.get("content-type") ?? "";
    // Pictures and documents hold no text that a person could read.
    if (contentType && !/text|html|xml|json/i.test(contentType)) return "";
    return decodePage(await readStart(response), contentType);
  } catch (failure) {
    throw networkFailure(failure);
  }
}

/** The page as a browser gets it. */
export function fetchText(address: string, web: WebAccess): Promise<string> {
  return read(address, pageHeaders, web);
}

export async function fetchBoardAnswer(address: string, web: WebAccess): Promise<unknown> {
  return JSON.parse(await read(address, boardHeaders, web));
}
