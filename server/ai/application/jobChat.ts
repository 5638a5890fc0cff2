/** Answers to the questions of an application form or an interview, in the voice of the resume's owner. */
import { countSkill, indexAtsText } from "../../../src/lib/ats/terms";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { resumeToPlainText } from "../../../src/lib/resume/content";
import type { JobChatMessage } from "../../../src/lib/resume/questions";
import { cleanResumeText, cleanResumeTextList } from "../../../src/lib/resume/text";
import { asRecord } from "../../../src/lib/values";
import type { AiTask } from "../ai";
import { bestMatches } from "../matching";
import { asData, CUT_OFF, postingAsData } from "../model";
import {
  entriesOf,
  hardSkillsIn,
  listed,
  resumeForModel,
  sharedSkills,
  spellingIn,
  statementsOf,
  summarySentences,
  tell,
} from "./facts";

interface JobChatInput {
  resume: ResumeContent;
  jobDescription: string;
  /** What was said before the question. */
  history: readonly JobChatMessage[];
  question: string;
}

const lacking = (what: string) => `The resume does not say ${what}, so this one needs your own words.`;

/** What the person did that fits the text best. */
function examples(resume: ResumeContent, text: string, count: number): string {
  const statements = statementsOf(resume);
  const best = bestMatches(text, statements, (one) => `${one.employer} ${one.text}`).slice(0, count);
  return tell(statements.filter((statement) => best.includes(statement)));
}

const sentences = (...parts: (string | false)[]) => parts.filter(Boolean).join(" ");

function whyMe({ resume, jobDescription }: JobChatInput, lead: string): string {
  const skills = sharedSkills(resume, jobDescription).slice(0, 5);
  return sentences(skills.length > 0 && `${lead} ${listed(skills)}.`, examples(resume, jobDescription, 2));
}

function introduction({ resume, jobDescription }: JobChatInput): string {
  const [{ roleTitle, companyName } = {}] = entriesOf(resume.experience);
  const [role, employer] = [cleanResumeText(roleTitle), cleanResumeText(companyName)];
  return sentences(
    ...summarySentences(resume).slice(0, 3),
    Boolean(role && employer) &&
      `My latest role is ${role} at ${employer}. ${examples(resume, jobDescription, 1)}`,
  ).trim();
}

/** Of an uploaded PDF only the lines are known, and not which section they belong to. */
function printedLines(resume: ResumeContent, about: RegExp): string {
  const lines = cleanResumeTextList(resume.summary).filter((line) => about.test(line));
  return lines.length > 0 ? `From my resume: ${lines.slice(0, 3).join("; ")}` : "";
}

const STUDIES =
  /\b([BM]\.?Sc|MBA|Ph\.?D|bachelor|master's|master of|diploma|university|college|certified)\b/i;

function background({ resume }: JobChatInput): string {
  const named = (list: unknown, ...fields: string[]) =>
    entriesOf(list)
      .map((entry) =>
        fields
          .map((field) => cleanResumeText(entry[field]))
          .filter(Boolean)
          .join(", "),
      )
      .filter(Boolean)
      .join("; ");
  const education = named(resume.education, "degree", "institution", "end");
  const certifications = named(resume.certifications, "name", "detail");
  if (!education && !certifications) return printedLines(resume, STUDIES);
  return sentences(
    education && `My education: ${education}.`,
    certifications && `My certifications: ${certifications}.`,
  );
}

const CONTACT_QUESTIONS: readonly [asks: RegExp, field: string, label: string][] = [
  [/\byour e-?mail\b|^e-?mail\b/i, "email", "e-mail address"],
  [/\b(phone|mobile) number\b|\byour phone\b|^phone\b/i, "phone", "phone number"],
  [/\blinkedin\b/i, "linkedin", "LinkedIn profile"],
  [/\bgithub (profile|url|link|account)\b|\byour github\b/i, "github", "GitHub profile"],
  [/\bportfolio (url|link)\b|\byour (portfolio|website)\b/i, "portfolio", "portfolio"],
  [
    /\bwhere (are you|do you) (currently )?(based|located|live)\b|\byour (current )?(address|location)\b/i,
    "address",
    "location",
  ],
];

function contactDetails({ resume, question }: JobChatInput): string {
  return sentences(
    ...CONTACT_QUESTIONS.filter(([asks]) => asks.test(question)).map(([, field, label]) => {
      const value = cleanResumeText(asRecord(resume.contact)[field]);
      return value ? `My ${label} is ${value}.` : lacking(`what your ${label} is`);
    }),
  );
}

/** A result with a figure in it tells most of a problem that was solved. */
function challenge({ resume, jobDescription }: JobChatInput): string {
  const statements = statementsOf(resume);
  const ordered = [...bestMatches(jobDescription, statements, ({ text }) => text), ...statements];
  return tell([ordered.find(({ text }) => /\d/.test(text)) ?? ordered[0] ?? []].flat());
}

function career({ resume }: JobChatInput): string {
  const roles = entriesOf(resume.experience).map(({ roleTitle, companyName, dateRange }) => {
    const place = [roleTitle, companyName].map(cleanResumeText).filter(Boolean).join(" at ");
    return sentences(place, cleanResumeText(dateRange) && `(${cleanResumeText(dateRange)})`);
  });
  return roles.length > 0 ? `I have worked as ${listed(roles)}.` : "";
}

/** A question about skills by their names: what the resume has of them, and plainly what it has not. */
function aboutSkills({ resume, question }: JobChatInput): string {
  const own = indexAtsText(resumeToPlainText(resume));
  const asked = hardSkillsIn(question).map((term) => ({
    name: spellingIn(question, term) ?? term,
    isOwn: countSkill(own, term) > 0,
  }));
  const names = (isOwn: boolean) => asked.filter((skill) => skill.isOwn === isOwn).map(({ name }) => name);
  const [known, unknown] = [names(true), names(false)];
  return sentences(
    known.length > 0 && `I have worked with ${listed(known)}.`,
    examples(resume, known.join(" "), 2),
    unknown.length > 0 && `The resume does not mention ${listed(unknown)}.`,
  );
}

/** The first that takes the question and has something to say answers it. */
const TOPICS: readonly [asks: RegExp, answer: (input: JobChatInput) => string][] = [
  [/\b(salary|compensation|pay|day rate|hourly rate)\b/i, () => lacking("what pay you are aiming for")],
  [/\b(visa|sponsor\w*|authori[sz]ed to|work permit|citizen\w*)\b/i, () => lacking("where you may work")],
  [
    /\b(notice period|start date|(can|could) you start|relocat\w+)\b/i,
    () => lacking("when and where you can start"),
  ],
  [
    /\b(weakness\w*|fail(ed|ure)|mistake|conflict|why .{0,40}(leav\w+|left))\b/i,
    () => lacking("anything about that"),
  ],
  [/./, contactDetails],
  [/./, aboutSkills],
  [/\b(about|introduce|describe) yourself\b/i, introduction],
  [
    /\b(interested in|why do you want|motivat\w+)\b/i,
    (input) => whyMe(input, "The role builds on my work with"),
  ],
  [
    /\b(strengths?|(your|main|key|core|top|technical) skills|tech stack|hire you|good fit|qualified)\b/i,
    (input) => whyMe(input, "I bring what the posting asks for:"),
  ],
  [/\b(challeng\w+|achievement|accomplishment|proud)\b/i, challenge],
  [/\b(education|degree|stud(y|ied)|university|certifi\w+)\b/i, background],
  [
    /\b(how many years|work history|(previous|current|latest|last) (job|role|title|employer|company)s?|where have you worked)\b/i,
    career,
  ],
  [/./, ({ resume, question }) => examples(resume, question, 2)],
];

function builtInAnswer(input: JobChatInput): string {
  for (const [asks, answer] of TOPICS) {
    const text = asks.test(input.question) && answer(input);
    if (text) return text;
  }
  return lacking("anything about that");
}

const INSTRUCTIONS = `You answer the questions of a job application or an interview as the candidate whose resume you are given.
- Speak in the first person and in the language of the question, plainly, in at most 150 words unless more is asked for. No markdown.
- Use facts from the resume and from what was said in this conversation alone, and choose those that fit the posting.
- Where a fact is missing, such as pay, work permit or start date, say so and leave it to the candidate.`;

export const jobChatTask: AiTask<JobChatInput, string> = {
  builtIn: builtInAnswer,
  async withModel(model, { resume, jobDescription, history, question }, signal) {
    const material = `${asData("resume", resumeForModel(resume))}\n${postingAsData(jobDescription)}`;
    const { value, isCutOff } = await model.text({
      instructions: INSTRUCTIONS,
      messages: [
        { role: "user", text: material },
        ...history.map(({ role, content }) => ({ role, text: content })),
        { role: "user", text: question },
      ],
      signal,
    });
    return isCutOff ? `${value}\n\n(${CUT_OFF})` : value;
  },
};
