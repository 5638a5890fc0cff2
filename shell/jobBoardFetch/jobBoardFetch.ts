import { readWebAddress } from "../../src/lib/webAddress";
import { readFromJobBoard } from "./boards";
import { fetchText, openWeb, type WebAccess } from "./pages";
import {
  extractAshbyLike,
  extractDescriptionFromJsonScripts,
  extractJsonLdJob,
  extractMainJobBlocks,
  extractOgDescription,
  wholePageText,
} from "./postingPage";

const INVALID_URL = "Invalid job URL.";
const LINKEDIN =
  "LinkedIn blocks automated job fetches. Paste the posting text manually, or use the company’s careers site link.";
const NO_TEXT =
  "Could not extract a clear job description from that URL. Paste the text manually, or try the employer’s direct careers link.";

/** The whole address of what the user typed; it fails for what leads to no readable posting. */
export function normalizeJobUrl(typed: unknown): string {
  const url = readWebAddress(String(typed ?? ""));
  if (!url) throw new Error(INVALID_URL);
  if (url.hostname.includes("linkedin.com")) throw new Error(LINKEDIN);
  return url.href;
}

/** Career sites on Workday draw their pages in the browser; the posting waits in the page's data. */
async function tryWorkday(address: string, web: WebAccess): Promise<string> {
  if (!/myworkdayjobs\.com/i.test(address)) return "";
  try {
    const html = await fetchText(address, web);
    const keys = ["jobPostingInfo", "jobDescription", "description"];
    return extractDescriptionFromJsonScripts(html, keys) || extractJsonLdJob(html);
  } catch {
    // The next step fetches the page again and tells why it cannot.
    return "";
  }
}

/** From the clearest source to the last resort. */
const pageReaders: readonly ((html: string) => string)[] = [
  extractJsonLdJob,
  extractOgDescription,
  extractMainJobBlocks,
  extractAshbyLike,
  wholePageText,
];

async function tryGenericHtml(address: string, web: WebAccess): Promise<string> {
  const html = await fetchText(address, web);
  for (const readFrom of pageReaders) {
    const text = readFrom(html);
    if (text) return text;
  }
  return "";
}

/** The text of the posting at an address, as a person would copy it. Failures say what to do instead. */
export async function fetchJobPageTextSmart(typed: unknown, web = openWeb): Promise<string> {
  const address = normalizeJobUrl(typed);
  const text =
    (await readFromJobBoard(new URL(address), web)) ||
    (await tryWorkday(address, web)) ||
    (await tryGenericHtml(address, web));
  if (!text) throw new Error(NO_TEXT);
  return text;
}
