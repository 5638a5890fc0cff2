import { describe, expect, test } from "vitest";
import type { AtsBreakdown } from "../records/ats";
import {
  estimateYearsFromDateRanges,
  scoreEducation,
  scoreExperience,
  scoreSearchability,
} from "./background";
import { atsMaxPoints, buildAtsSuggestions, computeAtsScore } from "./score";
import {
  countTermOccurrences,
  countTermWithSynonyms,
  extractJobTerms,
  indexAtsText,
  normalizeAtsText,
} from "./terms";
import { collectResumeTitleCandidates, extractJobTitle, scoreTitleSimilarity } from "./titles";
import { atsWeightsForPlatform, normalizeAtsWeights } from "./weights";

const currentYear = 2026;

describe("a score worked out by hand", () => {
  const resume = [
    "Name: Candidate Name",
    "Headline: Backend Engineer",
    "",
    "Summary",
    "Backend engineer focused on Scala services and Docker.",
    "",
    "Experience",
    "Backend Engineer · Example Co, Denver",
    "Remote, 2018 - Present",
    "- Built Scala APIs with Akka and PostgreSQL.",
    "- Ran services on Docker and AWS.",
    "",
    "Skills",
    "Languages: Scala, Go",
    "Tools: Docker, Kubernetes",
    "",
    "Education",
    "State University - BSc Computer Science - 2014 ~ 2018",
  ].join("\n");
  const posting = [
    "Senior Backend Engineer",
    "We are hiring a Senior Backend Engineer to build Scala services.",
    "Requirements: 5+ years of experience. Scala and Akka are required. Experience with Kubernetes and AWS. Bachelor's degree.",
    "Nice to have: Go, Terraform.",
  ].join("\n");

  test("a backend engineer for a backend job", () => {
    expect(computeAtsScore(resume, posting, "Others", { currentYear })).toEqual({
      overall: 39,
      hardSkillScore: 11,
      softSkillScore: 0,
      jobTitleScore: 6,
      roleAlignmentScore: 100,
      experienceScore: 13,
      educationScore: 6,
      searchabilityScore: 1,
      otherKeywordScore: 2,
      matchedKeywords: ["scala", "go", "golang", "akka", "aws", "amazon web services", "kubernetes", "k8s"],
      missingKeywords: ["terraform", "hiring"],
      weights: { hard: 65, experience: 13, education: 6, title: 6, soft: 5, other: 3, search: 2 },
    });
  });

  test("an analyst who lacks a year and a degree", () => {
    const analyst = [
      "Headline: Data Analyst",
      "ann@a.test",
      "Experience",
      "Analyst · Shop",
      "2020 - 2022",
      "- SQL reports and SQL models",
      "Skills",
      "SQL, Tableau",
      "Education",
      "BSc Statistics",
    ].join("\n");
    const job =
      "Job title: Data Analyst\nSQL is required. 3+ years with SQL and Tableau. Master's degree. Communication.";
    expect(computeAtsScore(analyst, job, " workday ", { currentYear })).toEqual({
      overall: 38,
      // SQL: twice at work, asked for twice and required. Tableau: only listed. (2.5 × 0.3 + 0.15) / 3.5 of 65.
      hardSkillScore: 17,
      softSkillScore: 0,
      jobTitleScore: 5,
      roleAlignmentScore: 100,
      experienceScore: 7,
      educationScore: 4,
      searchabilityScore: 3,
      otherKeywordScore: 2,
      matchedKeywords: ["sql", "tableau"],
      missingKeywords: ["communication"],
      weights: { hard: 65, experience: 12, education: 8, title: 5, soft: 4, other: 2, search: 4 },
    });
  });

  test("postings in French or Italian ask for no tools by their everyday words", () => {
    const posting =
      "En vue de la clôture, vos intérêts et votre précision sont appréciés. Tableau de bord pour ses clients. React. A tempo pieno.";
    const { missingKeywords } = computeAtsScore("", posting, "", { currentYear });
    expect(missingKeywords).toEqual(["react", "react.js", "reactjs", "precision"]);
  });

  test("nothing for nothing", () => {
    expect(computeAtsScore("", " ", "", { currentYear })).toMatchObject({
      overall: 41,
      hardSkillScore: 23,
      softSkillScore: 3,
      jobTitleScore: 3,
      roleAlignmentScore: 50,
      experienceScore: 5,
      educationScore: 5,
      searchabilityScore: 0,
      otherKeywordScore: 2,
      matchedKeywords: [],
      missingKeywords: [],
    });
  });
});

test.each([
  ["Experience\nCook | 04/2015 ~ Present", 11],
  ["Experience\nCook | 01/2015 - 12/2024\nI cook for the school, and since 2021 I train others.", 10],
  ["Experience\nCook | 01/2015 - 12/2024", 10],
  ["Experience\nCook | Jan 2015 - December 2024\nBaker | 2012 - 2014", 12],
  ["PROFESSIONAL EXPERIENCE\nCook | 01/2015 - 12/2024\nEducation & Training\n09/2011 ~ 06/2014", 10],
  ["Experience\nCook\nEducation\nBSc - 09/2011 ~ 06/2015", 0],
  ["E D U C AT I O N\n2001 - 2014\nW O R K\nCook | 01/2015 - 12/2024", 10],
  ["Experience\nKoch, März 2018 bis heute\nKoch, Okt. 2012 - Dez. 2017", 13.25],
  ["Experience\nCocinero, octubre de 2012 - actualidad", 14],
  ["Berufserfahrung\nKoch, seit 03/2018\nAusbildung\n08/2012 bis 07/2015", 8],
  ["EXPERIENCES PROFESSIONNELLES\nCuisinier, de janvier 2018 à décembre 2025", 8],
  ["Esperienza\nCuoco, da marzo 2018 ad oggi\nAiuto cuoco, dal 2015 al 2018", 11],
  ["Berufspraxis\nKoch, 01.03.2015 bis 28.02.2018", 3],
  ["Experiência\nCozinheiro, jan/2018 - dez/2025", 8],
  ["Expérience\nDocker, du 01/03/2018 au 28/02/2021", 3],
  ["Docker\nDe mars 2018 à aujourd'hui", 8],
  ["Expériences\n2018 → aujourd'hui | Docker\n2016 → 2018 | Cariste", 10],
])("%j tells of %d years", (resume, years) => expect(estimateYearsFromDateRanges(resume, 2026)).toBe(years));

describe("terms", () => {
  test("text is reduced to what names of technologies need", () => {
    expect(normalizeAtsText("Senior C++/Qt Developer — Remote! (5+ yrs)")).toBe(
      "senior c++/qt developer - remote 5+ yrs",
    );
  });

  test.each([
    ["java and javascript", "java", 1],
    ["c++ developer", "c++", 1],
    ["c#, f# and c#.", "c#", 2],
    ["a .network", ".net", 0],
    ["c++17 developer", "c++", 1],
    ["asp.net and .net", ".net", 2],
    ["node.js, node", "node", 2],
    ["data data data", "data data", 1],
    ["r and r", "r", 0],
    ["web socket-server", "web socket", 1],
  ])("%j holds %j %d times", (text, term, count) => {
    expect(countTermOccurrences(indexAtsText(text), term)).toBe(count);
  });

  test.each([
    ["project management", "pm", 1],
    ["product management", "pm", 0],
    ["pm", "product management", 1],
    ["google remote procedure call", "grpc", 1],
    ["k8s and Kubernetes", "k8s", 2],
  ])("%j holds %j or its synonyms %d times", (text, term, count) => {
    expect(countTermWithSynonyms(indexAtsText(text), term)).toBe(count);
  });

  test("a posting's skills, then the words and pairs it repeats", () => {
    const posting =
      "Hiring for networking. Parcel scanner, parcel scanner, scanner and the parcel. Warm of heart, warm of heart, yes.";
    expect(extractJobTerms(indexAtsText(posting))).toEqual([
      { term: "parcel", jdCount: 3, category: "hard" },
      { term: "networking", jdCount: 1, category: "hard" },
      { term: "hiring", jdCount: 1, category: "soft" },
      { term: "scanner", jdCount: 3, category: "other" },
      { term: "parcel scanner", jdCount: 2, category: "other" },
    ]);
  });
});

describe("titles", () => {
  test.each([
    ["AI Engineer", "Forward Deployed Engineer", 35],
    ["Senior Backend Engineer", "Backend Software Engineer", 100],
    ["Data Engineer", "Machine Learning Engineer", 9],
    ["Machine Learning Engineer", "ML Engineer", 12],
    ["Staff Platform Engineer", "Platform Engineer", 100],
    ["Chef", "…", 0],
  ])("%j is answered by %j with %d", (job, resume, score) =>
    expect(scoreTitleSimilarity(job, resume)).toBe(score),
  );

  test.each([
    ["About\nJob Title - Pastry Chef, Lyon", "pastry chef"],
    ["Hello. We're looking for a Pastry Chef. Today", "pastry chef"],
    ["Now seeking an Ice Cream Maker, full time", "ice cream maker"],
    ["42\n Pastry Chef \nCook", "pastry chef"],
    ["", ""],
  ])("posting %j is for %j", (text, title) => expect(extractJobTitle(text)).toBe(title));

  test("a resume's titles are its headline, its roles and the names of its files", () => {
    const experience = [
      "Pastry Chef · Le Four, Lyon",
      "Remote, 2019 - Present",
      "2015 - 2019",
      "- Baked / sold bread",
      "Baker | Mill",
    ].join("\n");
    const sections = { headline: "Chef", summary: "", experience, skills: "", education: "", rest: "" };
    expect(collectResumeTitleCandidates(sections, ["pastry_chef-2.PDF", "baker.json", "cv"])).toEqual([
      "chef",
      "pastry chef",
      "baker",
      "pastry chef 2",
    ]);
  });
});

describe("background", () => {
  test.each([
    ["Bachelor's degree", "M.S. Biology", 10],
    ["PhD", "BSc", 2],
    ["Master’s", "B.A.", 5],
    ["Bachelor", "no school", 1],
    ["Cook as you like", "Scrum Master", 10],
    ["Cook", "PhD", 8],
    ["Bachelor's degree", "BSN, 2019", 10],
    ["Master's degree", "M.P.H.", 10],
    ["Trucks at 60 mph in Baltimore, MD: see the JD", "no school", 8],
  ])("asked for %j, %j earns %d", (job, resume, score) => expect(scoreEducation(resume, job)).toBe(score));

  test.each([
    ["5+ years", "3 years", 12],
    ["3-5 yrs", "5 years", 20],
    ["5 years", "nothing", 2],
    ["0 years", "1 yr", 20],
    ["10 years", "2015 - 2018, 2020/2021, 2021 — 2022", 8],
    ["10 years", "2019 to present", 12],
    ["", "1980 – now", 16],
    ["", "", 8],
    ["10 years", "Experience\n- Ran a 2 year move\nCook, 03/08 - 06/22", 20],
    ["10 years", "Experience\nCook, 2008-01 - 2022-06", 20],
    ["10 years", "Experience\nCook since 2010", 20],
    ["10 years", "Experience\nCook, 2020 - 2022\n- Fed a canteen that has run since 1998", 4],
    ["For over 50 years Acme bakes. You are at least 18 years old, with 2 years of work.", "2 years", 20],
  ])("asked for %j, %j earns %d", (job, resume, score) =>
    expect(scoreExperience(resume, job, currentYear)).toBe(score),
  );

  test("a resume is found by its contacts, headings and dates", () => {
    const contacts = "ann@a.test (555) 123-4567 linkedin.com/in/ann";
    const headings = "Summary Experience Skills Education Projects";
    expect([contacts, headings, "Jan 2020 to present"].map(scoreSearchability)).toEqual([4, 4, 2]);
  });
});

test("each platform's weights add up to 100", () => {
  const weights = (platform: string) => Object.values(atsWeightsForPlatform(platform)).join(" ");
  expect(
    ["Others", "Rippling", "Ashby", "Lever", "Greenhouse", "Workday", "Workable", "icims"].map(weights),
  ).toEqual([
    "65 13 6 6 5 3 2",
    "65 13 6 6 5 3 2",
    "65 14 5 6 4 3 3",
    "65 12 6 7 4 3 3",
    "65 11 6 7 4 4 3",
    "65 12 8 5 4 2 4",
    "65 12 6 7 4 3 3",
    "65 13 7 5 4 3 3",
  ]);
  const none = { hard: 0, experience: 0, education: 0, title: 0, soft: 0, other: 0, search: 0 };
  expect(Object.values(normalizeAtsWeights(none))).toEqual([65, 13, 6, 6, 5, 3, 2]);
});

describe("advice", () => {
  const full: AtsBreakdown = {
    overall: 100,
    hardSkillScore: 65,
    softSkillScore: 5,
    jobTitleScore: 6,
    experienceScore: 13,
    educationScore: 6,
    searchabilityScore: 2,
    otherKeywordScore: 3,
    matchedKeywords: [],
    missingKeywords: [],
  };
  const advice = (changes: Partial<AtsBreakdown>) =>
    buildAtsSuggestions({ ...full, ...changes }).suggestions.map((line) =>
      line.split(" ").slice(0, 3).join(" "),
    );

  test("a perfect score needs none", () => {
    expect(Object.values(atsMaxPoints(full)).reduce((a, b) => a + b)).toBe(100);
    expect(advice({})).toEqual([]);
  });

  test("the most pressing comes first, five at most", () => {
    expect(advice({ overall: 69, hardSkillScore: 40, missingKeywords: ["a"] })).toEqual([
      "Your ATS score",
      "Move key technical",
      "Missing key terms:",
    ]);
    expect(
      advice({
        overall: 10,
        hardSkillScore: 0,
        experienceScore: 0,
        jobTitleScore: 0,
        educationScore: 1,
        softSkillScore: 0,
        missingKeywords: ["a"],
      }),
    ).toEqual([
      "Your ATS score",
      "Hard skills should",
      "Consider highlighting more",
      "Use a headline",
      "Add your educational",
    ]);
  });
});
