/*
 * Checks the path of a jobs file: bytes become text in `decodeCsv`, text becomes rows in
 * `parseJobsCsv`, rows are laid over the table by `mergeImportedJobs`, and `importReport` sums up
 * the result. Writing is checked by reading its output back. The steps are called separately, with
 * the date and new ids fixed, so whole rows can be compared.
 */
import { describe, expect, test } from "vitest";
import type { JobRow } from "#lib/records/jobs";
import {
  buildJobsCsv,
  canonicalizeJobUrl,
  decodeCsv,
  downloadJobsCsv,
  parseCsvLine,
  parseJobsCsv,
} from "./csv";
import { importReport, mergeImportedJobs } from "./csvImport";

const TODAY = "2026-03-05";
/**
 * The defaults equal what `parseJobsCsv` gives a row that has nothing but an address, so an
 * expectation names only the fields in which it differs.
 */
const job = (fields: Partial<JobRow>): JobRow => ({
  id: "new",
  createdAt: TODAY,
  tags: [],
  jobLocations: ["US"],
  url: "https://a.test/1",
  jobTitle: "",
  jobDescription: "",
  includeInBatch: true,
  exportFormat: "pdf",
  profileIdsOverride: [],
  ...fields,
});
const read = (text: string) => parseJobsCsv(text, TODAY, () => "new");

test("what was exported reads back equal", () => {
  const jobs = [
    job({
      companyName: 'Acme "Rockets", Inc.\nBerlin',
      tags: ["a", "b c"],
      jobLocations: ["EU", "ASIA"],
      applied: true,
    }),
    job({
      url: "https://a.test/2",
      jobTitle: 'Chef, "pastry"',
      jobDescription: 'One\r\n\r\n"two", three',
      applied: false,
    }),
    job({ url: "https://a.test/3", companyName: "Ünïcode 🚀" }),
    job({ url: "https://a.test/4", companyName: "=HYPERLINK(1)", tags: ["'@home"] }),
  ];
  // Reading back would succeed without any guard too, so the apostrophe before "=" needs a check
  // of its own.
  expect(buildJobsCsv(jobs)).toContain(",'=HYPERLINK(1),");
  expect(read(buildJobsCsv(jobs))).toEqual(jobs);
});

test("a file is written with its mark, without the jobs that could not be read back", () => {
  const complete = job({ jobDescription: "Cook" });
  // A blank counts as no description, since the text is trimmed before the check.
  const empty = job({ jobDescription: " " });
  const files: unknown[] = [];
  expect(downloadJobsCsv([complete, empty], TODAY, (file) => files.push(file))).toEqual({
    written: [complete],
    skipped: [empty],
  });
  // One entry also means that `save` ran once. The description cell is JSON, so its quotes are
  // doubled and the empty role becomes four of them.
  expect(files).toEqual([
    {
      name: "jobs-2026-03-05.csv",
      type: "text/csv;charset=utf-8",
      text: `\uFEFFurl,companyName,tags,location,applied,jobDescription\r\nhttps://a.test/1,,,US,,"{""role"":"""",""description"":""Cook""}"`,
    },
  ]);
});

describe("reading other people's files", () => {
  // Each case holds a name, the file's text and the fields that differ from the defaults of `job`.
  // In the first, the header has commas, so "us;eu|Mars" stays one cell until `readList` cuts it,
  // and the unknown place is dropped.
  test.each<[string, string, Partial<JobRow>[]]>([
    [
      "columns in any order",
      "\uFEFF Location ,extra,URL\nus;eu|Mars,x, b.test \n",
      [{ url: "b.test", jobLocations: ["US", "EU"] }],
    ],
    ["lists by any separator", 'url,tags\na.test,"a|b,a;c"', [{ url: "a.test", tags: ["a", "b", "c"] }]],
    ["a plain description", "url,jobDescription\na.test, Cook ", [{ url: "a.test", jobDescription: "Cook" }]],
    [
      "answers in words",
      "url,applied\na.test,YES\nb.test,0\nc.test,maybe",
      [{ url: "a.test", applied: true }, { url: "b.test", applied: false }, { url: "c.test" }],
    ],
    [
      "each address once, none without",
      "url,tags\nA.test,x\na.test,y\n ,z",
      [{ url: "A.test", tags: ["x"] }],
    ],
    [
      "a line break in quotes",
      'url,companyName\r\na.test,"Acme\r\nInc"\r\nb.test,',
      [{ url: "a.test", companyName: "Acme\r\nInc" }, { url: "b.test" }],
    ],
    [
      "a quote inside a cell swallows nothing",
      'url,companyName,tags\na.test,a 27" monitor,"x\ny"',
      [{ url: "a.test", companyName: 'a 27" monitor', tags: ["x\ny"] }],
    ],
    [
      "semicolons, as where a comma stands in numbers",
      'url;companyName;tags\r\na.test;Müller, Söhne;"x;y"\r\nb.test; "Acme;\nInc";z',
      [
        { url: "a.test", companyName: "Müller, Söhne", tags: ["x", "y"] },
        { url: "b.test", companyName: "Acme;\nInc", tags: ["z"] },
      ],
    ],
    [
      'tabs, as in a spreadsheet\'s "Unicode text"',
      'url\tcompanyName\ttags, own\ttags\r\na.test\tMüller, Söhne\t\t"x, ""y"""',
      [{ url: "a.test", companyName: "Müller, Söhne", tags: ["x", '"y"'] }],
    ],
    [
      "a description that is other JSON",
      'url,jobDescription\na.test,"{""text"":""Cook""}"\nb.test,"{""description"":{""en"":""Cook""}}"',
      [
        { url: "a.test", jobDescription: '{"text":"Cook"}' },
        { url: "b.test", jobDescription: '{"description":{"en":"Cook"}}' },
      ],
    ],
    [
      "a stray quote ends with its line",
      'url,companyName\na.test,5" pipes\nb.test,"Acme, Inc"',
      [
        { url: "a.test", companyName: '5" pipes' },
        { url: "b.test", companyName: "Acme, Inc" },
      ],
    ],
  ])("%s", (_, text, jobs) => expect(read(text)).toEqual(jobs.map(job)));

  // The first two leave no record after the header once blank ones are filtered out; the third has
  // a record but no `url` column.
  test.each(["", "url\n \n", "link\na.test"])("%j is no jobs file", (text) =>
    expect(() => read(text)).toThrow(),
  );

  test("cells", () => expect(parseCsvLine('a,"b ""c"", d",')).toEqual(["a", 'b "c", d', ""]));
});

// The order of attempts decides: UTF-16 mark, UTF-8, the language's usual encoding, Shift JIS if
// byte 81 occurs, then Western. "4d fc 6c…" is invalid UTF-8 and also fails as Shift JIS, so it
// ends as "Müller" even under ja-JP. The Japanese text under en-US is found by its byte 81 alone.
test.each<[locale: string, text: string, bytes: string]>([
  ["de-DE", "Müller", "4d fc 6c 6c 65 72"],
  ["de-DE", "Müller", "4d c3 bc 6c 6c 65 72"],
  ["pl", "Łódź", "a3 f3 64 9f"],
  ["ja-JP", "佐藤", "8d b2 93 a1"],
  ["zh-TW", "台北", "a5 78 a5 5f"],
  ["zh-CN", "北京", "b1 b1 be a9"],
  // From Germany.
  ["ja-JP", "Müller", "4d fc 6c 6c 65 72"],
  // From Japan.
  ["en-US", "東京、夜勤", "93 8c 8b 9e 81 41 96 e9 8b ce"],
  // "Unicode text".
  ["ja-JP", "茶\tچای", "ff fe 36 83 09 00 86 06 27 06 cc 06"],
])("a file that a spreadsheet saved, opened in %s, says %s", (locale, text, bytes) => {
  const { buffer } = Uint8Array.from(bytes.split(" "), (byte) => Number.parseInt(byte, 16));
  expect(decodeCsv(buffer, locale)).toBe(text);
});

// Default ports, a closing slash and plain anchors vanish, while "#/job/101" stays because it
// names the posting. Text that is no address comes back trimmed and in lower case.
test.each([
  ["Jobs.Acme.test/Apply/?ID=1#top", "https://jobs.acme.test/apply?id=1"],
  ["https://acme.test:443", "https://acme.test/"],
  ["http://acme.test:8080/", "http://acme.test:8080/"],
  [" two words ", "two words"],
  ["", ""],
  ["https://acme.test/careers#/job/101", "https://acme.test/careers#/job/101"],
  ["https://acme.test/careers#apply", "https://acme.test/careers"],
])("address %j is %j", (address, canonical) => expect(canonicalizeJobUrl(address)).toBe(canonical));

describe("laying a file over the table", () => {
  const shown = [
    job({ id: "full", url: "https://a.test/full", jobTitle: "Chef", jobDescription: "Cook" }),
    job({ id: "gap", url: "https://a.test/gap", jobTitle: "Chef", createdAt: "2020-01-01" }),
  ];
  // Against `shown`, the first meets a complete job, the next two meet "gap" under different
  // spellings, the fourth is new and the fifth repeats the fourth.
  const incoming = [
    job({ id: "1", url: "a.test/full", jobTitle: "Other" }),
    job({ id: "2", url: "a.test/gap", jobDescription: " Bake " }),
    job({ id: "3", url: "https://a.test/gap/", jobTitle: "Baker" }),
    job({ id: "4", url: "a.test/new" }),
    job({ id: "5", url: "https://a.test/new/" }),
  ];

  test("one question for a job that lacks something, none for a complete one", () => {
    const questions: string[] = [];
    // `push` returns the new length, so this records the question and answers yes.
    const confirmUpdate = (question: string) => questions.push(question) > 0;
    const result = mergeImportedJobs(shown, incoming, { today: TODAY, nowMs: 0, confirmUpdate });
    // The empty title of the second row and the empty description of the third overwrite nothing;
    // "gap" keeps its id but takes today's date.
    const filled = { ...shown[1], jobTitle: "Baker", jobDescription: "Bake", createdAt: TODAY };
    expect(result.rows).toEqual([incoming[3], shown[0], filled]);
    expect(result.updated).toEqual([filled]);
    // Lines are counted here, not jobs: two lines updated the one row in `updated`.
    expect(result.counts).toEqual({ added: 1, updated: 2, skipped: 2 });
    expect(questions).toEqual([
      "Duplicate URL found:\nExisting: Title='Chef', Description='(empty)'\n" +
        "Incoming: Title='(empty)', Description=' Bake '\n\nUpdate existing job entry with incoming values?",
    ]);
  });

  test("somebody else's job is left alone without a question", () => {
    const confirmUpdate = () => {
      throw new Error("asked");
    };
    const result = mergeImportedJobs(shown, incoming, {
      today: TODAY,
      nowMs: 0,
      confirmUpdate,
      mayUpdate: () => false,
    });
    // Three lines meet jobs that may not be changed and one repeats the new job, which is still
    // added.
    expect(result.counts).toEqual({ added: 1, updated: 0, skipped: 4 });
  });

  test("the report", () => {
    const counts = { added: 3, updated: 1, skipped: 0 };
    expect(importReport(counts, 4)).toEqual({
      text: "Imported 3 new, updated 1, skipped 0 duplicate(s) from 4 in file.",
      variant: "success",
    });
    // With the outcome of saving, a second sentence follows, and one failure turns "success" into
    // "info".
    expect(importReport(counts, 4, { saved: 2, failed: 1 })).toEqual({
      text: "Imported 3 new, updated 1, skipped 0 duplicate(s) from 4 in file. Saved 2 to server; 1 failed.",
      variant: "info",
    });
  });
});
