import { asList, asRecord, asText, firstText } from "#lib/values";
import { fetchBoardAnswer, type WebAccess } from "./pages";
import { htmlToReadableText, postingText } from "./plainText";

/** A job board that offers its postings to programs. */
interface JobBoard {
  domain: string;
  /** A shorter text is none. */
  longerThan: number;
  /** Where the board offers the posting behind a link; null when the link leads to something else. */
  address: (link: URL) => string | null;
  read: (posting: Record<string, unknown>) => [title: string, description: string];
}

const encode = encodeURIComponent;
const segmentsOf = ({ pathname }: URL) => pathname.split("/").filter(Boolean);
const isNumber = (text: string | undefined) => /^\d+$/.test(text ?? "");

const paragraphs = (...texts: string[]) => texts.filter(Boolean).join("\n\n");

/** A part of a posting under its heading; "" when it is empty. */
function titledText(title: unknown, html: unknown): string {
  const text = htmlToReadableText(asText(html));
  return text && `${asText(title)}\n${text}`.trim();
}

function greenhouseAddress(link: URL): string | null {
  const posting = (board: string, id: string) =>
    `https://boards-api.greenhouse.io/v1/boards/${encode(board)}/jobs/${encode(id)}`;
  if (link.pathname.includes("/embed/job_app")) {
    // The form as companies show it in their own sites.
    const { searchParams: given } = link;
    const board = given.get("for") || given.get("board");
    const id = given.get("token") || given.get("id");
    if (board && id && isNumber(id)) return posting(board, id);
  }
  const segments = segmentsOf(link);
  const at = segments.indexOf("jobs");
  return at > 0 && isNumber(segments[at + 1]) ? posting(segments[at - 1]!, segments[at + 1]!) : null;
}

function smartRecruitersAddress(link: URL): string | null {
  const [company, token] = segmentsOf(link);
  if (!token) return null;
  const id = token.split("-").find((part) => /^\d{8,}$/.test(part)) ?? token.match(/\d{8,}/)?.[0] ?? token;
  return `https://api.smartrecruiters.com/v1/companies/${encode(company!)}/postings/${encode(id)}`;
}

const jobBoards: readonly JobBoard[] = [
  {
    domain: "greenhouse.io",
    longerThan: 80,
    address: greenhouseAddress,
    read: ({ title, content }) => [asText(title), htmlToReadableText(asText(content))],
  },
  {
    domain: "lever.co",
    longerThan: 120,
    address: (link) => {
      const [company, id = ""] = segmentsOf(link);
      const host = link.hostname.endsWith(".eu.lever.co") ? "api.eu.lever.co" : "api.lever.co";
      return id.length >= 8 ? `https://${host}/v0/postings/${encode(company!)}/${encode(id)}` : null;
    },
    read: ({ text, lists, ...posting }) => {
      const part = (key: string) =>
        firstText(posting[`${key}Plain`]) || htmlToReadableText(asText(posting[key]));
      return [
        asText(text),
        paragraphs(
          part("description"),
          ...asList(lists).map((list) => titledText(asRecord(list).text, asRecord(list).content)),
          part("salaryDescription"),
          part("additional"),
        ),
      ];
    },
  },
  {
    domain: "smartrecruiters.com",
    longerThan: 120,
    address: smartRecruitersAddress,
    read: ({ name, title, jobAd, jobDescription, description }) => {
      const ad = asRecord(jobAd);
      const section = (key: string) => {
        const { title, text } = asRecord(asRecord(ad.sections)[key]);
        return titledText(title, text);
      };
      const main =
        section("jobDescription") ||
        htmlToReadableText(firstText(ad.jobDescription, jobDescription, description));
      return [
        firstText(name, title),
        paragraphs(main, section("qualifications"), section("additionalInformation")),
      ];
    },
  },
];

/** The posting as its job board offers it; "" when the link leads to no such board, or the board gives nothing. */
export async function readFromJobBoard(link: URL, web: WebAccess): Promise<string> {
  const board = jobBoards.find(({ domain }) => link.hostname.includes(domain));
  const address = board?.address(link);
  if (!board || !address) return "";
  try {
    const posting = asRecord(await fetchBoardAnswer(address, web));
    return postingText(...board.read(posting), board.longerThan);
  } catch {
    // The page itself may still tell.
    return "";
  }
}
