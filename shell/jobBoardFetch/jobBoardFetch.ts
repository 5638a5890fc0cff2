import { readWebAddress } from "#lib/webAddress";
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
    return extractJsonLdJob(html) || extractDescriptionFromJsonScripts(html, keys);
  } catch {
    // The next step fetches the page again and tells why it cannot.
    return "";
  }
}

/** What a page says to those who link to it is often a sentence about a posting of thirty. */
const TEASER_PART = 4;

async function tryGenericHtml(address: string, web: WebAccess): Promise<string> {
  const html = await fetchText(address, web);
  const fromJson = extractJsonLdJob(html);
  if (fromJson) return fromJson;
  const about = extractOgDescription(html);
  const marked = [extractMainJobBlocks(html), extractAshbyLike(html)];
  const longest = marked.reduce((best, text) => (text.length > best.length ? text : best), about);
  if (longest !== about) return longest;
  const page = wholePageText(html);
  return page.length > TEASER_PART * about.length ? page : about;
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
