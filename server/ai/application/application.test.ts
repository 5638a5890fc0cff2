import { expect, onTestFinished, test } from "vitest";
import { allLanguages } from "#lib/languages/languages";
import type { ResumeContent } from "#lib/records/resume";
import { joinGroup, shareProfile, signUp, startTestServer } from "../../testing";
import { yearsOfExperience } from "../resume/profileResume";
import { startTestModel } from "../testModel";
import { builtInLetter } from "./coverLetter";
import { jobChatTask } from "./jobChat";

const resume: ResumeContent = {
  name: "Ann Lee",
  contact: { email: "ann@example.com" },
  summary: ["Backend engineer who keeps payment systems up."],
  experience: [
    {
      roleTitle: "Staff Engineer",
      companyName: "Tidewater",
      dateRange: "2021 - Present",
      bullets: ["Organised the summer party", "Moved 40 services to Kubernetes."],
    },
    { roleTitle: "Engineer", companyName: "Quill", bullets: ["Built a ledger on PostgreSQL."] },
  ],
  skills: [{ category: "Tools", items: ["Kubernetes", "PostgreSQL", "Go", "Figma"] }],
  education: [{ degree: "BSc Informatics", institution: "Leiden", end: "2015" }],
};
const job = {
  jobTitle: "Platform Engineer",
  companyName: "Harbour",
  jobDescription: "We run Kubernetes, PostgreSQL and Rust, and go far together.",
};

test("the built-in letter tells what fits the posting, and claims no skill that only the posting has", async () => {
  expect(await builtInLetter({ resume, ...job })).toEqual([
    "Dear Harbour hiring team,",
    "I am applying for the Platform Engineer role at Harbour. This is what I bring:",
    "- Kubernetes, PostgreSQL",
    "Staff Engineer, Tidewater:\n- Moved 40 services to Kubernetes.",
    "Engineer, Quill:\n- Built a ledger on PostgreSQL.",
    expect.any(String),
    "Sincerely,\nAnn Lee",
  ]);
});

test("where no line fits the posting, a letter has what was named first of a job, not what came last", async () => {
  const experience = [
    { companyName: "Larder", bullets: ["Cooked for 80 guests", "The owner and I fell out"] },
    { companyName: "Nonna", bullets: ["Washed the dishes", "The pay was bad"] },
  ];
  const letter = await builtInLetter({ ...job, resume: { experience } });
  expect(letter.slice(2, -2)).toEqual(["Larder:\n- Cooked for 80 guests", "Nonna:\n- Washed the dishes"]);
});

const nurse: ResumeContent = {
  name: "Dana Reed",
  summary: ["Registered Nurse, Med-Surg. 11 years of work experience."],
  experience: [
    {
      roleTitle: "Registered Nurse, Med-Surg",
      companyName: "Mercy General Hospital",
      bullets: [
        "Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele unit",
        "precept new grads and nursing students",
        "Charge nurse 2-3 shifts a month",
        "Epic super user",
      ],
    },
    {
      roleTitle: "Staff Nurse",
      companyName: "Willow Creek Skilled Nursing & Rehab",
      bullets: ["Med pass, treatments, admissions and discharges, called physicians and families."],
    },
  ],
  education: [{ degree: "ADN", institution: "Columbus State" }],
  certifications: [
    { name: "RN License - Ohio", detail: "RN.456789 exp 10/31/2027" },
    { name: "BLS / ACLS" },
    { name: "Notary public" },
    { name: "xray cert." },
  ],
};
const clinic = {
  jobTitle: "Registered Nurse - ICU Step Down (Nights) | Riverside Clinic Careers",
  companyName: "Riverside Clinic",
  jobDescription:
    "Provide safe care for 3-4 patients per shift, work with physicians and families, precept new nurses. Room to grow! Active RN license in Ohio, BLS and ACLS required.",
};

test("lines are listed as they were written, the licences asked for first", async () => {
  expect(
    (await builtInLetter({ resume: nurse, ...clinic })).join("\n\n"),
  ).toBe(`Dear Riverside Clinic hiring team,

I am applying for the Registered Nurse - ICU Step Down (Nights) role at Riverside Clinic. This is what I bring:

- RN License - Ohio, RN.456789 exp 10/31/2027
- BLS / ACLS

Registered Nurse, Med-Surg, Mercy General Hospital:
- Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele unit
- precept new grads and nursing students
- Charge nurse 2-3 shifts a month

Staff Nurse, Willow Creek Skilled Nursing & Rehab:
- Med pass, treatments, admissions and discharges, called physicians and families.

I would be glad to talk with you about it. Thank you for your time.

Sincerely,
Dana Reed`);
});

test("a letter speaks the language of the person's lines, and in one that it doesn't know, theirs alone", async () => {
  const letterOf = (bullet: string, jobDescription: string) =>
    builtInLetter({
      resume: { name: "Jo Brink", experience: [{ companyName: "Wagner GmbH", bullets: [bullet] }] },
      ...{ jobTitle: "Projektleiter (m/w/d)", companyName: "Nordhafen AG", jobDescription },
    });
  expect(await letterOf("Leitung von Projekten bis 8 Mio. €", "We build harbours for you.")).toEqual([
    "Sehr geehrte Damen und Herren,",
    "hiermit bewerbe ich mich bei Nordhafen AG auf die Stelle „Projektleiter“. Das bringe ich mit:",
    "Wagner GmbH:\n- Leitung von Projekten bis 8 Mio. €",
    "Über eine Einladung zum Gespräch freue ich mich.",
    "Mit freundlichen Grüßen\nJo Brink",
  ]);
  expect(await letterOf("10人のチームを率いた", "私たちは港を作ります。")).toEqual([
    "Projektleiter\nNordhafen AG",
    "Wagner GmbH:\n- 10人のチームを率いた",
    "Jo Brink",
  ]);
});

test.each([
  ["Do you have an active RN license?", /^From my resume: RN License - Ohio, RN.456789 exp 10\/31\/2027$/],
  ["Do you have a valid X-Ray Certification license?", /xray cert\.$/],
  [
    "Tell me about yourself.",
    /^11 years of work experience.\n\nRegistered Nurse, Med-Surg, Mercy General Hospital:/,
  ],
  ["Why do you want to work here?", /^I found nothing about that in the resume/],
  ["What attracted you to this position?", /^I found nothing about that in the resume/],
  ["How did you motivate your team?", /^I found nothing about that in the resume/],
  ["What makes you a good fit?", /Mercy General Hospital:\n- Provide/],
])("a nurse's answer to “%s”", async (question, answer) => {
  expect(await jobChatTask.builtIn({ resume: nurse, ...clinic, history: [], question })).toMatch(answer);
});

test("a search for work is nobody's job: the one before introduces them, and no years are counted", async () => {
  const experience = [
    {
      roleTitle: "Lifeguard",
      companyName: "City Pool",
      dateRange: "2016 - 2023",
      bullets: ["Taught swimming"],
    },
    { roleTitle: "Looking for work", dateRange: "2024 - Present", bullets: ["Caring for my father"] },
  ];
  const question = "Tell me about yourself.";
  expect(await jobChatTask.builtIn({ ...job, resume: { experience }, history: [], question })).toBe(
    "Lifeguard, City Pool:\n- Taught swimming",
  );
  const roles = experience.map(({ roleTitle: role, companyName: company = "", dateRange }) => {
    const [start = "", end = ""] = dateRange.split(" - ");
    return { role, company, start, end };
  });
  expect(yearsOfExperience(roles, Date.UTC(2026, 0))).toBe(0);
});

test("of an uploaded PDF, the letter takes whole sentences and no headings", async () => {
  const summary = [
    "Ann Lee",
    "ann@example.com | +31 6 1234 5678 | Leiden, the Netherlands | github.com/ann",
    "Experience",
    "Kubernetes Engineer, Tidewater",
    "- Moved forty services to Kubernetes without a minute of downtime, and taught",
    "the team to run them.",
  ];
  expect((await builtInLetter({ resume: { summary }, ...job }))[2]).toBe(
    "- Moved forty services to Kubernetes without a minute of downtime, and taught the team to run them.",
  );
});

test.each([
  ["Tell me about yourself.", "keeps payment systems up.\n\nStaff Engineer, Tidewater:"],
  ["Why should we hire you?", "Kubernetes, PostgreSQL\n\nStaff Engineer, Tidewater:\n- Moved 40 services"],
  ["Describe a challenge you solved at work.", "- Moved 40 services"],
  ["Have you used PostgreSQL or Rust?", "Built a ledger on PostgreSQL.\n\nThe resume does not mention Rust."],
  ["What did you study?", "BSc Informatics, Leiden, 2015"],
  ["What did you do at Quill?", "Engineer, Quill:\n- Built a ledger"],
  ["What experience do you have with ledgers?", /^Engineer, Quill:\n- Built a ledger/],
  ["What is your email?", "My e-mail address is ann@example.com."],
  ["Where are you based?", "The resume does not say what your location is"],
  ["Who is your current employer?", "Staff Engineer, Tidewater"],
  ["What are your main skills?", "Kubernetes, PostgreSQL"],
  ["What salary range are you targeting?", "The resume does not say what pay"],
  ["Do you keep bees?", "I found nothing"],
])("the built-in writer answers “%s” from the resume, or says that it can't", async (question, answer) => {
  expect(await jobChatTask.builtIn({ resume, ...job, history: [], question })).toMatch(answer);
});

test.each([
  ["What did you study?", "BSc Informatics"],
  ["What is your email?", "ann@example.com"],
  ["What is your phone number?", "does not say"],
  ["What languages do you speak?", /Languages: Dutch, English$/],
  ["Do you have a driving licence?", /^From my resume: Licences: B$/],
  ["Do you know Auslan?", /^- Auslan, basic$/],
  ["What did you do at Quill Reporting?", /^From my resume: Quill Reporting, Reno$/],
])("“%s” is answered also from an uploaded PDF", async (question, answer) => {
  const education = ["Education", "BSc Informatics, Leiden, 09/2011 - 06/2015"];
  const work = ["Work", "Quill Reporting, Reno", "- Reported trials"];
  const languages = ["Languages", "- Dutch", "- English"];
  const signed = ["Leiden, 14 November 2026", "Ann Lee"];
  const summary = [
    "Leiden | ann@example.com",
    ...education,
    "Licences",
    "- Scuba",
    "- B",
    "Skills",
    "Auslan, basic",
    ...work,
    ...languages,
    ...signed,
  ];
  expect(await jobChatTask.builtIn({ ...job, resume: { summary }, history: [], question })).toMatch(answer);
});

test.each([
  ["Erzählen Sie uns etwas über sich.", true],
  ["Stellen Sie sich bitte kurz vor!", true],
  ["Stellen Sie sich vor, ein Kunde beschwert sich.", false],
  ["Parlez-moi un peu de vous.", true],
  ["Welches Gehalt stellen Sie sich vor?", false],
  ["Hábleme de usted.", true],
  ["Fale um pouco sobre você.", true],
  ["Mi parli di lei.", true],
])("“%s” asks who the person is: %s", async (question, isAsked) => {
  const bullets = ["Leitung von Projekten bis 8 Mio. € und Führung der Nachunternehmer"];
  const experience = [{ roleTitle: "Bauleiter", companyName: "Wagner GmbH", bullets }];
  const answer = await jobChatTask.builtIn({ ...job, resume: { experience }, history: [], question });
  expect(answer.startsWith("Bauleiter, Wagner GmbH:\n")).toBe(isAsked);
});

test.each([
  ["What experience do you have with sushi?", false],
  ["Welche Erfahrung haben Sie mit Sushi?", false],
  ["Quelle expérience avez-vous avec les sushis ?", false],
  ["¿Qué experiencia tiene con sushi?", false],
  ["Que experiência tem com sushi?", false],
  ["Che esperienza ha con il sushi?", false],
  ["Welche Erfahrung haben Sie mit Ledgern?", true],
  ["What experience do you have with this kind of work?", true],
  ["Welche Erfahrung bringen Sie mit?", true],
  ["Warum sollten wir uns für Sie entscheiden?", true],
  ["Pourquoi devrions-nous vous embaucher ?", true],
  ["¿Por qué deberíamos contratarla para este puesto?", true],
])("“%s” can be answered by an engineer: %s", async (question, isAnswered) => {
  // As a tailored resume begins. It tells of experience, and of none with sushi.
  const summary = allLanguages.map(({ workExperience }) => workExperience(9));
  const answer = await jobChatTask.builtIn({
    ...job,
    resume: { ...resume, summary },
    history: [],
    question,
  });
  expect(answer).toMatch(
    isAnswered ? /Moved 40 services|Built a ledger/ : /^I found nothing about that in the resume/,
  );
});

async function startWorkspace(options?: Parameters<typeof startTestServer>[0]) {
  const { url } = await startTestServer(options);
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend", fullName: "Ann B. Lee" } });
  await ann.ask("POST /api/jobs", { job: { id: "j1", url: "https://harbour.example/1", ...job } });
  const resumeJson = { ...resume, name: "Candidate Name", coverLetter: { paragraphs: ["Dear Rival,"] } };
  await ann.ask("PUT /api/profiles/p1/presets", {
    preset: { id: "cv", resumeJson },
    fileName: "cv.pdf",
    base64: Buffer.from("%PDF-1.4 a resume").toString("base64"),
  });
  return { url, ann };
}

const LETTER = "POST /api/ai/cover-letter/tailor";
const byReference = { jobId: "j1", profileId: "p1", presetId: "cv" };

test("a letter from an uploaded preset bears the profile's name, and is for those who may apply with it", async () => {
  const { url, ann } = await startWorkspace();
  const { paragraphs } = (await ann.ask(LETTER, byReference)).data.coverLetter;
  expect(paragraphs.at(-1)).toBe("Sincerely,\nAnn B. Lee");
  expect((await ann.call(LETTER, { ...byReference, presetId: "gone" })).status).toBe(404);
  expect((await ann.call(LETTER, { resumeJson: resume, ...job })).status).toBe(200);
  const endless = { ...resume, skills: [{ items: ["a".repeat(100_000)] }] };
  expect((await ann.call(LETTER, { resumeJson: endless, ...job })).status).toBe(200);
  expect((await ann.call(LETTER, { resumeJson: resume, jobDescription: " " })).status).toBe(400);

  const bo = await signUp(url, "Bo Park");
  await joinGroup(ann, bo);
  await shareProfile(ann, "p1", bo, "canView");
  expect((await bo.call(LETTER, byReference)).body.code).toBe("PROFILES_SHARE_APPLY_FORBIDDEN");
});

test("saved answers that a teammate's chat could not show are not stored", async () => {
  const { ann } = await startWorkspace();
  const answered = [{ question: "Why us?", answer: "The harbour.", updatedAt: 1 }];
  for (const applicationQuestions of [answered, [null, { question: 7 }]]) {
    const result = { resumeJson: resume, applicationQuestions };
    await ann.ask("PUT /api/jobs/applications", { jobId: "j1", profileId: "p1", result });
  }
  const { application } = await ann.ask("GET /api/jobs/applications/j1/p1");
  expect(application.applicationQuestions).toEqual(answered);
});

test("a model is given resume and posting as material, but no letter to another employer and no old error", async () => {
  const { mock, settings } = await startTestModel();
  onTestFinished(() => mock.stop());
  const { ann } = await startWorkspace({ model: settings });
  mock.onMessage("Why us?", { content: "Because of the harbour." });
  mock.onMessage("Title: Platform Engineer", { content: '{"paragraphs":[" Dear Harbour, ","",7]}' });

  expect((await ann.ask(LETTER, byReference)).data.coverLetter.paragraphs).toEqual(["Dear Harbour,"]);
  const messages = [
    { role: "user", content: "Hello?" },
    { role: "assistant", content: "Error: busy" },
    { role: "user", content: "Why us?" },
  ];
  const { data } = await ann.ask("POST /api/ai/chat", { ...job, resumeJson: resume, messages });
  expect(data.reply).toBe("Because of the harbour.");

  const [letter, chat] = mock.getRequests().map(({ body }) => JSON.stringify(body));
  for (const sent of [letter, chat]) expect(sent).toMatch(/<data.*Tidewater.*<data.*go far together/);
  expect(letter).not.toContain("Dear Rival");
  expect(chat).toContain("Hello?");
  expect(chat).not.toContain("Error: busy");
});
