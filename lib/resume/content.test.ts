import { describe, expect, test } from "vitest";
import type { ResumeContent } from "../records/resume";
import {
  buildInterviewJobText,
  interviewJobDescriptionCounts,
  isPlaceholderResume,
  needsManualCopilotPrep,
  resumeFromPlainText,
  resumeHasContent,
  resumeToPlainText,
} from "./content";

const resume: ResumeContent = {
  name: "Ann Lee",
  headline: " Senior Engineer ",
  contact: { email: "ann@example.com", address: "Berlin", links: [{ label: "Blog", url: "ann.example" }] },
  summary: ["Builds \u201Cfast\u201D things.", " "],
  experience: [
    {
      roleTitle: "Lead",
      companyName: "Acme",
      location: "Remote",
      dateRange: "2020 \u2013 2024",
      bullets: ["Cut costs"],
    },
    {},
  ],
  skills: [{ category: "Languages", items: ["Go", "SQL"] }, { category: "Tools" }],
  education: [{ institution: "TU", degree: "BSc", start: "2010", end: "2014", location: "Berlin" }, {}],
  certifications: [{ name: "CKA", detail: "2023" }],
  publications: [{ title: "Left out" }],
};

describe("resume to plain text", () => {
  test("a full resume", () => {
    expect(resumeToPlainText(resume).split("\n")).toEqual([
      "Name: Ann Lee",
      "Headline: Senior Engineer",
      "Berlin | ann@example.com",
      "",
      "Summary",
      'Builds "fast" things.',
      "",
      "Experience",
      "Lead · Acme, Remote",
      "2020 - 2024",
      "- Cut costs",
      "",
      "Skills",
      "Languages: Go, SQL",
      "Tools:",
      "",
      "Education",
      "TU - BSc - 2010 ~ 2014, Berlin",
      "",
      "Certifications",
      "CKA - 2023",
    ]);
  });

  test("an empty one shows its placeholders", () => {
    expect(resumeToPlainText({}).split("\n")).toEqual([
      "Name: Candidate Name",
      "Headline: Target Role",
      "",
      "Summary",
      "Concise summary tailored to the job requirements.",
      "",
      "Experience",
      "Skills",
      "",
      "Education",
    ]);
    expect(resumeToPlainText(null)).toBe("");
  });
});

describe("plain text to resume", () => {
  test("keeps the first twelve lines as the summary", () => {
    const lines = Array.from({ length: 20 }, (_, index) => `line ${index + 1}`);
    const content = resumeFromPlainText(`\r\n  ${lines.join(" \r\n\r\n ")}`);
    expect(content.summary).toEqual(lines.slice(0, 12));
    expect(isPlaceholderResume(content)).toBe(false);
  });

  test.each(["", "  \n ", undefined])("%j gives the default sentence", (text) => {
    expect(resumeFromPlainText(text).summary).toEqual(["Concise summary tailored to the job requirements."]);
  });
});

test.each<[string, ResumeContent | undefined, { placeholder: boolean; content: boolean }]>([
  ["missing", undefined, { placeholder: true, content: false }],
  ["only an e-mail address", { contact: { email: "a@b.c" } }, { placeholder: true, content: true }],
  [
    "the placeholder name with a certificate",
    { name: "Candidate Name", headline: "Target Role", certifications: [{}] },
    { placeholder: true, content: true },
  ],
  [
    "a skill group without skills",
    { name: "Candidate Name", skills: [{ items: [] }] },
    { placeholder: true, content: true },
  ],
  ["a name", { name: "Ann" }, { placeholder: false, content: true }],
  ["one empty line of summary", { summary: [""] }, { placeholder: false, content: true }],
  ["empty lists", { summary: [], contact: {} }, { placeholder: true, content: false }],
])("a resume with %s", (_name, resumeJson, expected) => {
  const seen = { placeholder: isPlaceholderResume(resumeJson), content: resumeHasContent({ resumeJson }) };
  expect(seen).toEqual(expected);
});

describe("what an interview brings to the Co-pilot", () => {
  const headers = "Job title: Dev\nMEETING TYPE: Screening\nMeeting mode: Video\nMeeting link: example.com\n";
  const interview = {
    rowId: "r1",
    profileId: "p1",
    resumeJson: { name: "Ann" },
    title: " Dev ",
    meetingType: "",
    meetingMode: "Video",
    meetingLink: " ",
    jobDescription: `${headers}${"x".repeat(40)}`,
  };

  test("our own header lines are no job description", () => {
    expect(interviewJobDescriptionCounts(interview)).toBe(true);
    expect(interviewJobDescriptionCounts({ jobDescription: `${headers}${"x".repeat(39)}` })).toBe(false);
  });

  test("the job text asks for what is missing", () => {
    expect(buildInterviewJobText({ ...interview, jobDescription: "short" })).toBe(
      "Job title: Dev\nMeeting mode: Video\nPaste the job description, requirements, and interview context below.",
    );
  });

  test.each([
    ["complete", {}, false],
    ["registered without a job", { rowId: " manual-7" }, true],
    ["without a profile", { profileId: " " }, true],
    ["with a placeholder resume", { resumeJson: {} }, true],
    ["with hardly a description", { jobDescription: headers }, true],
  ])("an interview %s needs manual preparation: %s", (_name, fields, expected) => {
    expect(needsManualCopilotPrep({ ...interview, ...fields })).toBe(expected);
  });
});
