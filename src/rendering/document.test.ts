/*
 * Checks how raw resume content is normalized and turned into lines for export. The cases cover
 * contact details without repeated labels or addresses, lines built from incomplete entries, and
 * the errors for content that gives nothing to export. Most go through normalizeResumeDocument
 * first and then look at the line builders' output.
 */
import { describe, expect, it } from "vitest";
import type { ResumeContent } from "#lib/records/resume";
import { normalizeResumeDocument, prepareResumeForExport } from "./document";
import { buildContactItems, buildExtraSectionRows, educationLines, skillLines } from "./documentLines";

/**
 * Sends a contact alone through the normalization, so the rest of the resume may be missing.
 */
const contactOf = (contact: ResumeContent["contact"]) => normalizeResumeDocument({ contact }).contact;

describe("contact", () => {
  it("loses labels that repeat the field's name, and no others", () => {
    // The label goes despite its capitals and the space before the colon. "Mobile" stays because
    // it is not the name of the phone field and tells the reader something.
    const contact = contactOf({
      email: "EMAIL : ana@example.com",
      phone: "Mobile: 555",
      github: "github.com/a",
    });
    expect(contact).toMatchObject({ email: "ana@example.com", phone: "Mobile: 555", github: "github.com/a" });
  });

  // The last value of each row says whether the link survives. Links fall away for a known
  // address, for a label or site that a named field already covers, and for a blank address.
  it.each([
    ["the LinkedIn address written out", { label: "", url: "https://www.linkedin.com/in/ana/" }, false],
    ["another page of LinkedIn", { label: "Posts", url: "linkedin.com/ana/posts" }, false],
    ["a label that names GitHub", { label: "My GitHub", url: "example.com/code" }, false],
    ["a website beside a portfolio", { label: "Website", url: "other.example.com" }, false],
    ["a link without address", { label: "Blog", url: " " }, false],
    ["a page of its own", { label: "Blog", url: "blog.example.com" }, true],
  ])("keeps links that say something new: %s", (_case, link, isKept) => {
    // All three named fields are filled in each case, so that every kind of repetition has
    // something to clash with.
    const named = { linkedin: "linkedin.com/in/ana", github: "github.com/ana", portfolio: "ana.example.com" };
    expect(contactOf({ ...named, links: [link] }).links).toHaveLength(isKept ? 1 : 0);
  });

  it("shows an address once: in the Portfolio section where it has an entry there", () => {
    // Addresses count as equal despite a different scheme, a leading "www" or a slash at the end.
    // The portfolio field therefore yields to the entry in its section, and of the two blog links
    // the first keeps its label.
    const document = normalizeResumeDocument({
      contact: {
        portfolio: "https://ana.example.com/",
        links: [
          { label: "Blog", url: "blog.example.com" },
          { label: "Same blog", url: "http://www.blog.example.com/" },
        ],
      },
      portfolio: [{ label: "Work", url: "ana.example.com" }],
    });
    expect(buildContactItems(document)).toEqual([
      { text: "Blog: blog.example.com", href: "https://blog.example.com" },
    ]);
  });
});

it("builds lines from the parts that are there", () => {
  // Each list mixes usable entries with blank or partial ones: a blank skill, a category without
  // items, an empty education entry and a publication with only a blank title.
  const document = normalizeResumeDocument({
    skills: [{ items: ["Go", " "] }, { category: "Cloud" }],
    education: [{ degree: "B.Sc.", start: "2011", location: "Porto" }, {}],
    publications: [{ title: " " }, { venue: "Journal", date: "2020" }],
    volunteer: [{ organization: "Code Club", role: "Mentor", start: "2016", end: "2018", location: "Porto" }],
  });
  // Items without a category get the label "Skills", and a category without items stands without a
  // colon.
  expect(skillLines(document)).toEqual(["Skills: Go", "Cloud"]);
  expect(educationLines(document)).toEqual(["B.Sc. | 2011, Porto"]);
  // A missing part takes its separator with it: the publication has no title, so venue and date
  // alone form the meta text.
  expect(buildExtraSectionRows(document)).toEqual([
    { title: "Publications", rows: [{ title: "", meta: "Journal · 2020", detail: "" }] },
    { title: "Volunteer", rows: [{ title: "Code Club · Mentor", meta: "2016 - 2018 · Porto", detail: "" }] },
  ]);
});

// Absent content and content that holds no resume give different messages. A cover letter does not
// count as a resume, so it falls under the second.
it.each([
  ["no content", undefined, /older format/],
  ["malformed content", { name: 7, contact: "x", summary: "x", skills: {}, volunteer: ["x"] }, /hydrating/],
  ["a cover letter alone", { coverLetter: { paragraphs: ["Dear Ms Lee,"] } }, /hydrating/],
])("says why there is nothing to export: %s", (_case, resumeJson, message) => {
  // The cast lets malformed shapes past the compiler, and the call is wrapped in a function so
  // that expect can catch the error.
  expect(() => prepareResumeForExport({ resumeJson: resumeJson as ResumeContent })).toThrow(message);
});
