/*
 * Runs the whole fetch of a job posting against a small local web server. A test fills a table of
 * addresses and answers, reads a link through the public function and compares the text or the
 * failure. The injected fetch sends requests to the local server with the wanted address packed
 * into the path, so real HTTP behaviour such as redirects, broken connections and timeouts is part
 * of what is tested. Table and visit log are emptied before each test, which lets a test also
 * check which addresses were asked for and in what order.
 */
import { createServer, type RequestListener, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, beforeEach, describe, expect, it } from "vitest";
import { fetchJobPageTextSmart, normalizeJobUrl } from "./jobBoardFetch";
import type { WebAccess } from "./pages";

/**
 * A string is served as an HTML page, an object as JSON, and a function writes the response
 * itself, for status codes, headers and streams that the other two cannot express.
 */
type Answer = string | object | RequestListener;

/** The web, by address without its scheme. What is not in it answers 404. */
let web: Record<string, Answer>;
/**
 * Addresses in the order they were requested, those that answered 404 included.
 */
let visited: string[];
let server: Server;

function answer(response: ServerResponse, given: Exclude<Answer, RequestListener>): void {
  const isPage = typeof given === "string";
  response.setHeader("content-type", isPage ? "text/html; charset=utf-8" : "application/json");
  response.end(isPage ? given : JSON.stringify(given));
}

beforeAll(async () => {
  server = createServer((request, response) => {
    // Undoes the packing done in access: "/example.com%2Fjob" becomes "example.com/job", the form
    // used as key in the table.
    const address = decodeURIComponent((request.url ?? "").slice(1));
    visited.push(address);
    const given = web[address];
    if (typeof given === "function") given(request, response);
    else if (given) answer(response, given);
    else response.writeHead(404).end();
  });
  // Port 0 has the system choose a free one, which access reads back from the server for each
  // request.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
});
beforeEach(() => {
  web = {};
  visited = [];
});
afterAll(() => {
  // One test leaves a response open on purpose, and close alone would wait for such connections to
  // end.
  server.closeAllConnections();
  server.close();
});

const access = (timeoutMs = 10_000): WebAccess => ({
  timeoutMs,
  fetch: (address, options) => {
    // The scheme is dropped and the rest encoded as one path segment, so slashes and the query of
    // the wanted address cannot mix with those of the local one.
    const page = encodeURIComponent(String(address).replace(/^https?:\/\//, ""));
    return fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}/${page}`, options);
  },
});

const read = (url: string, timeoutMs?: number) => fetchJobPageTextSmart(url, access(timeoutMs));

/** So many words of running text. */
const words = (count: number, word = "word") => Array(count).fill(word).join(" ");

describe("the address", () => {
  // Spaces around the input go, a missing scheme becomes https, and the host is lowered while the
  // path keeps its capitals.
  it.each([
    [" example.com/job ", "https://example.com/job"],
    ["HTTP://Example.com/Job", "http://example.com/Job"],
  ])("%j is read as %s", (typed, address) => expect(normalizeJobUrl(typed)).toBe(address));

  // The empty visit log proves that the refusal comes from the address alone, before anything is
  // fetched.
  it.each([
    ["", "Invalid job URL."],
    ["http://", "Invalid job URL."],
    ["javascript:alert(1)", "Invalid job URL."],
    ["www.LinkedIn.com/jobs/view/1", "LinkedIn blocks automated job fetches."],
  ])("%j is refused without a request", async (typed, refusal) => {
    await expect(read(typed)).rejects.toThrow(refusal);
    expect(visited).toEqual([]);
  });
});

describe("job boards", () => {
  const about = words(50);
  // Greenhouse's content is HTML that was escaped once more, so it has to be decoded twice:
  // "R&amp;amp;D" becomes "R&amp;D" and then "R&D". The second list item wraps its text in a
  // paragraph on a new line, and must still come out as "- Go".
  const greenhousePosting = {
    title: "Engineer",
    content: `&lt;p&gt;R&amp;amp;D – we&amp;rsquo;re growing&lt;/p&gt;\n&lt;p&gt;${about}&lt;/p&gt;
      &lt;ul&gt;&lt;li&gt;Rust&lt;/li&gt;&lt;li&gt;\n&lt;p&gt;Go&lt;/p&gt;&lt;/li&gt;&lt;/ul&gt;`,
  };
  const greenhouseText = `Engineer\n\nR&D – we’re growing\n${about}\n- Rust\n- Go`;

  // The Lever link ends in "/apply", which is ignored because only the first two path segments
  // count. Its empty descriptionPlain makes the HTML description step in, while
  // salaryDescriptionPlain is used as it is. For SmartRecruiters the id is the long run of digits
  // at the front of the last segment, a section without a title gets no heading, and a section
  // that is absent leaves no gap.
  it.each<[link: string, address: string, posting: object, text: string]>([
    [
      "https://boards.greenhouse.io/acme/jobs/42?gh_src=x",
      "boards-api.greenhouse.io/v1/boards/acme/jobs/42",
      greenhousePosting,
      greenhouseText,
    ],
    [
      "https://boards.greenhouse.io/embed/job_app?for=acme&token=42",
      "boards-api.greenhouse.io/v1/boards/acme/jobs/42",
      greenhousePosting,
      greenhouseText,
    ],
    [
      "https://jobs.lever.co/acme/5ac21346-8e0c/apply",
      "api.lever.co/v0/postings/acme/5ac21346-8e0c",
      {
        text: "Designer",
        descriptionPlain: "",
        description: `<div>${about}</div>`,
        lists: [{ text: "You know", content: "<li>Figma</li><li>CSS</li>" }],
        salaryDescriptionPlain: "$90,000 a year",
        additional: "<p>We sponsor.</p>",
      },
      `Designer\n\n${about}\n\nYou know\n- Figma\n- CSS\n\n$90,000 a year\n\nWe sponsor.`,
    ],
    [
      "https://jobs.smartrecruiters.com/Acme/743999700000001-senior-designer",
      "api.smartrecruiters.com/v1/companies/Acme/postings/743999700000001",
      {
        name: "Designer",
        jobAd: {
          sections: {
            jobDescription: { text: `<p>R&amp;D</p>\n${about}` },
            qualifications: { title: "Qualifications", text: "<ul><li>Figma</li></ul>" },
          },
        },
      },
      `Designer\n\nR&D\n${about}\n\nQualifications\n- Figma`,
    ],
  ])("%s is read from the board's interface", async (link, address, posting, text) => {
    web[address] = posting;
    expect(await read(link)).toBe(text);
    // One visit means the board's answer was enough and the page behind the link was left alone.
    expect(visited).toEqual([address]);
  });

  it("reads the page where the interface gives nothing", async () => {
    // The Lever interface has no entry in the table and answers 404, so the reader goes on to the
    // page.
    web["jobs.lever.co/acme/5ac21346-8e0c"] = `<body>${about}`;
    expect(await read("jobs.lever.co/acme/5ac21346-8e0c")).toBe(about);
    // "42b" is not a number, so no interface address is built at all, which the last check
    // confirms.
    web["boards.greenhouse.io/acme/jobs/42b"] = `<body>${about}`;
    expect(await read("boards.greenhouse.io/acme/jobs/42b")).toBe(about);
    expect(visited.filter((address) => address.startsWith("boards-api"))).toEqual([]);
  });

  it("finds the posting in the data of a Workday page, with its title where it has one", async () => {
    // The first jobDescription is too short to be a posting, so the search must go on to the
    // nested one, whose key differs in its capitals. The longer filler must lose, since its key is
    // not one that is looked for.
    const data = { page: { jobDescription: "short", nested: [{ JobDescription: `<p>${about}</p>` }] } };
    web["acme.wd5.myworkdayjobs.com/x"] =
      `<script>var x = "</div>"</script><script type="application/json">${JSON.stringify({ ...data, filler: words(100) })}</script>`;
    expect(await read("acme.wd5.myworkdayjobs.com/x")).toBe(about);
    // Added to the same page, search engine data now wins over the page's own, because it is tried
    // first, and it brings the title along.
    web["acme.wd5.myworkdayjobs.com/x"] +=
      `<script type="application/ld+json">${JSON.stringify({ "@type": "JobPosting", title: "Cook", description: `<p>We</p>${about}` })}</script>`;
    expect(await read("acme.wd5.myworkdayjobs.com/x")).toBe(`Cook\n\nWe\n${about}`);
  });
});

describe("any page", () => {
  // The type is given as a list here, a form that JSON-LD allows beside the plain string.
  const posting = (description: string) => ({ "@type": ["JobPosting"], title: "Cook", description });
  // The attributes are unquoted, single quoted and double quoted in turn, so that finding the
  // script cannot depend on one style.
  const jsonLd = (data: unknown) =>
    `<script nonce=a type='application/ld+json' id="x">${JSON.stringify(data)}</script>`;
  const shortMeta = `<meta property="og:description" content="${words(20)}">`;

  // Each page offers several sources, and the expected text shows which one wins. A link
  // description holds unless the page text is more than four times as long: "We're > others." with
  // 40 words has 215 characters, so the 299 of the page do not beat it, while 300 words with 1499
  // characters beat a teaser of 139. In the last case 7000 lines of 13 characters make 91,000,
  // which is cut at 80,000 with the title counted in.
  it.each<[source: string, html: string, text: string]>([
    [
      "the posting among other search engine data",
      jsonLd("no") + jsonLd([{ "@type": "Organization" }, posting(`&lt;p&gt;${words(40)}&lt;/p&gt;`)]),
      `Cook\n\n${words(40)}`,
    ],
    [
      "the description for links, apostrophes and all",
      `${jsonLd(posting("short"))}<meta property='og:description' content="We're > others. ${words(40)}"><p>${words(60)}`,
      `We're > others. ${words(40)}`,
    ],
    [
      "the posting deep among other data, not the teaser",
      `${shortMeta.replaceAll("word", "teaser")}${jsonLd({ "@graph": [{ "@type": "WebSite" }, { mainEntity: { ...posting(`<table><tr><td>Pay</td></tr><tr><td>$90k</td></tr></table>${words(40)}`), title: "R&amp;D Cook" } }] })}`,
      `R&D Cook\n\nPay\n$90k\n${words(40)}`,
    ],
    [
      "the first posting whole, not a similar one that says more",
      jsonLd([posting(words(40, "teaser")), posting(words(60)), { ...posting(words(90)), title: "Baker" }]),
      `Cook\n\n${words(60)}`,
    ],
    [
      "a page's text under the role alone",
      `<title>Cook (Nights) | Acme</title><p>Cook</p><h1>Cook (Nights)</h1><p>${words(60)}</p>`,
      `Cook (Nights)\nCook\nCook (Nights)\n${words(60)}`,
    ],
    [
      "the text of a page that has but a teaser beside it",
      `${shortMeta.replaceAll("word", "teaser")}<p>${words(300)}</p>`,
      words(300),
    ],
    [
      "the longest marked block when that is short",
      `${shortMeta}<section data-automation="jobAdDescription">${words(50, "a&b")}</div>
       <DIV class="x" itemprop='description'><div>${words(70, "cook")}</div><p>footer</p></div>`,
      words(70, "cook"),
    ],
    [
      "the data from which the page draws itself",
      `<script id="__NEXT_DATA__" type="application/json">${JSON.stringify({ a: { description: 1 }, b: { description: `<b>"${words(30)}"</b>` } })}</script>`,
      `"${words(30)}"`,
    ],
    [
      "data somewhere in the source",
      `<script>window.data = {"description" : "\\u003Cp\\u003E${words(50)}\\n\\"here\\""}</script>`,
      `${words(50)} "here"`,
    ],
    [
      "all of its text when nothing else helps",
      `<title>Cook</title><style>p { color: red }</style><script>if (a < b) run()</script>${"<p>Caf&eacute; &#8211; 5 < 6</p>".repeat(7000)}`,
      `Cook\n${"Café – 5 < 6\n".repeat(7000)}`.slice(0, 80_000),
    ],
  ])("gives %s", async (_source, html, text) => {
    web["example.com/job"] = html;
    expect(await read("example.com/job")).toBe(text);
  });

  it("reads the alphabet that the page is written in", async () => {
    // The header names no charset, so only the meta tag tells how to read the bytes. In latin1 "ö"
    // is a single byte that is not valid UTF-8, and a reader that assumed UTF-8 would spoil each
    // "Köln".
    web["example.com/job"] = (_request, response) => {
      response.setHeader("content-type", "text/html");
      response.end(Buffer.from(`<meta charset="windows-1252">${words(60, "Köln")}`, "latin1"));
    };
    expect(await read("example.com/job")).toBe(words(60, "Köln"));
  });
});

describe("pages that give nothing", () => {
  const NO_TEXT = "Could not extract a clear job description";
  // The picture holds a hundred words, enough for a posting, and so must be refused for its type.
  // The circle redirects to its own address until fetch gives up. The slow page sends its first
  // bytes and then never ends, so the time limit has to cover the body as well as the headers.
  it.each<[page: string, answer: Answer | undefined, failure: string]>([
    ["missing", undefined, "HTTP 404"],
    ["almost empty", "<p>Please enable JavaScript</p>", NO_TEXT],
    [
      "a picture",
      (_request, response) => response.setHeader("content-type", "image/png").end(words(100)),
      NO_TEXT,
    ],
    [
      "moved in a circle",
      (request, response) => response.writeHead(302, { location: request.url }).end(),
      "redirect count exceeded",
    ],
    ["cut off", (_request, response) => response.destroy(), "other side closed"],
    ["too slow", (_request, response) => void response.write("<p>"), "The page took too long to answer."],
  ])("%s", async (page, answer, failure) => {
    // Without an entry the server answers 404, which is the "missing" case.
    if (answer) web["example.com/job"] = answer;
    // Only the slow page gets a limit of 100 ms; the others keep the ten seconds of access, so
    // that a timeout cannot hide the failure they are meant to show.
    await expect(read("example.com/job", page === "too slow" ? 100 : undefined)).rejects.toThrow(failure);
  });
});

describe("pages made to keep us busy", () => {
  it("stops reading a page that never ends", async () => {
    web["example.com/job"] = (_request, response) => {
      const more = () => {
        // write returns false once the buffer is full, which ends the loop until "drain" starts it
        // again. The stream thus keeps pace with the reader and never finishes by itself.
        while (response.write("endless ".repeat(8192)));
      };
      response.on("drain", more);
      more();
    };
    // The read can return only if it stops of its own accord; how much it kept is left open.
    expect(await read("example.com/job")).toMatch(/^endless endless/);
  });

  // Mostly openings whose end never comes. A search that runs to the end of the page from each of
  // them takes time that grows with the square of the length, which at this size would exceed the
  // test's time limit.
  it.each([
    "<",
    "<a",
    "</p",
    "<br",
    "<li   ",
    "<script",
    "<script>",
    "</script",
    "<style></style",
    "<!--",
    "<meta property='og:description' ",
    "<div itemprop='description'>",
    '<script id="__NEXT_DATA__"',
    '"description":"',
    '"description":"\\"',
    '"description"          ',
    "&amp;",
    " ",
    "[",
  ])("is done soon with a page full of %j", async (piece) => {
    // At least 3 MiB whatever the piece: "<" is repeated 3,145,728 times and "<a" half as often.
    const page = piece.repeat(Math.ceil((3 * 1024 * 1024) / piece.length));
    web["x.myworkdayjobs.com/job"] = page;
    // Here the pieces lie inside a data script that is never closed, so the search for its end is
    // put under load too.
    web["example.com/job"] = `<script type="application/ld+json">${page}`;
    // The same text as a board's content, which goes through the conversion from HTML to plain
    // text.
    web["boards-api.greenhouse.io/v1/boards/acme/jobs/1"] = { content: page };
    for (const link of ["x.myworkdayjobs.com/job", "example.com/job", "greenhouse.io/acme/jobs/1"]) {
      // Time is the only thing tested, so a failure to find a posting is as good as a text.
      await read(link).catch(() => {});
    }
  });
});
