/** Answers to the questions of an application form or an interview, in the voice of the resume's owner. */
import { findTechnologies } from "#lib/jobs/posting/postingText";
import type { ResumeContent } from "#lib/records/resume";
import { resumeToPlainText } from "#lib/resume/content";
import type { JobChatMessage } from "#lib/resume/questions";
import { cleanResumeText, cleanResumeTextList } from "#lib/resume/text";
import { asRecord } from "#lib/values";
import type { AiTask } from "../ai";
import { type Career, careerOf } from "../career/career";
import { hasPhoneNumber } from "../career/untold";
import { asData, CUT_OFF, postingAsData } from "../model";
import { asLists, workOf } from "../ownLines";
import { plainText } from "../wording";
import {
  ABOUT_YOU,
  asksForOneThing,
  closestTo,
  credentialsAskedFor,
  credentialsOf,
  educationOf,
  fromResume,
  introduction,
  listed,
  listFittingTo,
  mentionsOf,
  NOT_FOUND,
  OWN_WORDS,
  PAY,
  paragraphs,
  resumeForModel,
  STUDIES,
  skillsAskedFor,
  skillsIn,
  skillsTold,
  spellingIn,
  subjectOf,
  WHAT_YOU_BRING,
  WHERE_YOU_LIVE,
  WHICH_JOBS,
  WHY_HERE,
  withPlace,
  workHistoryOf,
} from "./facts";

interface JobChatInput {
  resume: ResumeContent;
  jobDescription: string;
  /** What was said before the question. */
  history: readonly JobChatMessage[];
  question: string;
}

interface Asked extends JobChatInput {
  career: Career;
}

const lacking = (what: string) => `The resume does not say ${what}, so this one needs your own words.`;

const sentences = (...parts: (string | false)[]) => parts.filter(Boolean).join(" ");

const whyMe = ({ career, jobDescription }: Asked) =>
  paragraphs(
    skillsTold(skillsAskedFor(career.skills, jobDescription).slice(0, 5)),
    ...asLists(listFittingTo(jobDescription, workOf(career))),
  );

const CONTACT_QUESTIONS: readonly [asks: RegExp, field: string, label: string][] = [
  [/\byour e-?mail\b|^e-?mail\b/i, "email", "e-mail address"],
  [/\b(phone|mobile) number\b|\byour phone\b|^phone\b/i, "phone", "phone number"],
  [/\blinkedin\b/i, "linkedin", "LinkedIn profile"],
  [/\bgithub (profile|url|link|account)\b|\byour github\b/i, "github", "GitHub profile"],
  [/\bportfolio (url|link)\b|\byour (portfolio|website)\b/i, "portfolio", "portfolio"],
  [WHERE_YOU_LIVE, "address", "location"],
];

/** How the lines of an uploaded resume are known that have them. */
const PRINTED_CONTACT: Readonly<Record<string, (line: string) => boolean>> = {
  email: (line) => /[^\s@]@[^\s@]+\.\p{L}/u.test(line),
  phone: hasPhoneNumber,
  linkedin: (line) => /linkedin\.com/i.test(line),
  github: (line) => /github\.com/i.test(line),
};

function contactDetails({ resume, question }: Asked): string {
  return sentences(
    ...CONTACT_QUESTIONS.filter(([asks]) => asks.test(question)).map(([, field, label]) => {
      const value = cleanResumeText(asRecord(resume.contact)[field]);
      if (value) return `My ${label} is ${value}.`;
      const printed = cleanResumeTextList(resume.summary).filter((line) => PRINTED_CONTACT[field]?.(line));
      return fromResume(printed.slice(0, 1)) || lacking(`what your ${label} is`);
    }),
  );
}

/** A figure and a change tell of a problem that was solved. */
const RESULT =
  /%|\b(?:built|created|designed|developed|fixed|grew|improved|increased|launched|migrated|moved|raised|rebuilt|redesigned|reduced|resolved|saved|solved|won)\b/i;

function challenge({ career, jobDescription }: Asked): string {
  const results = workOf(career).filter(({ text }) => /\d/.test(text) && RESULT.test(text));
  const [best = results[0]] = closestTo(jobDescription, results, 1);
  return best ? paragraphs(...asLists([best])) : NOT_FOUND;
}

/** The person's listed skills and their lines that the question is about, and plainly what the resume has not. */
function closestLines({ career, resume, question }: Asked): string {
  const own = findTechnologies(resumeToPlainText(resume), Number.POSITIVE_INFINITY);
  const unknown = findTechnologies(question).filter((name) => !own.includes(name));
  const lines = paragraphs(...asLists(closestTo(subjectOf(question), workOf(career), 2, withPlace)));
  const untold = skillsIn(question, career).filter((skill) => !spellingIn(lines, skill));
  return paragraphs(
    skillsTold(untold),
    lines,
    unknown.length > 0 && `The resume does not mention ${listed(unknown)}.`,
  );
}

/** The first that takes the question and has something to say answers it. */
const TOPICS: readonly [asks: RegExp, answer: (input: Asked) => string][] = [
  [PAY, () => lacking("what pay you are aiming for")],
  [
    /\b(visa|sponsor\w*|authori[sz]ed to|work permit|citizen\w*)\b/i,
    ({ career, question }) => mentionsOf(question, career) || lacking("where you may work"),
  ],
  [
    /\b(notice period|start date|(can|could) you start|relocat\w+)\b/i,
    ({ career, question }) => mentionsOf(question, career) || lacking("when and where you can start"),
  ],
  [OWN_WORDS, () => NOT_FOUND],
  [/./, contactDetails],
  [/./, (asked) => (findTechnologies(asked.question).length > 0 ? closestLines(asked) : "")],
  [ABOUT_YOU, ({ career, jobDescription }) => introduction(career, jobDescription)],
  // "Warum sollten wir uns für Sie entscheiden?" is no question about the company.
  [WHAT_YOU_BRING, (asked) => (asksForOneThing(asked.question, asked.career) ? "" : whyMe(asked))],
  [WHY_HERE, () => NOT_FOUND],
  [/\b(?:your|main|key|core|top|technical) skills|tech stack\b/i, whyMe],
  [/\b(challeng\w+|achievement|accomplishment|proud)\b/i, challenge],
  [STUDIES, ({ career }) => educationOf(career)],
  [WHICH_JOBS, ({ career }) => workHistoryOf(career)],
  [/./, ({ career, question }) => credentialsAskedFor(career, question)],
  [
    /\b(?:what|which|any|your)\b.{0,30}\b(?:certifi\w+|licen[sc]es?)\b|\b(?:certified|licen[sc]ed)\W*$/i,
    ({ career }) => fromResume(credentialsOf({ ...career, education: [] })),
  ],
  [/./, closestLines],
  [/./, ({ career, question }) => mentionsOf(question, career)],
];

function builtInAnswer(chat: JobChatInput): string {
  const input = { ...chat, career: careerOf(chat.resume) };
  for (const [asks, answer] of TOPICS) {
    const text = asks.test(input.question) && answer(input);
    if (text) return text;
  }
  return NOT_FOUND;
}

const INSTRUCTIONS = `You answer the questions of a job application or an interview as the candidate whose resume you are given.
- Speak in the first person and in the language of the question, plainly, in at most 150 words unless more is asked for. No markdown.
- Use facts from the resume and from what was said in this conversation alone, and choose those that fit the posting.
- Where a fact is missing, such as pay, work permit or start date, say so and leave it to the candidate.`;

export const jobChatTask: AiTask<JobChatInput, string> = {
  name: "jobChat",
  builtIn: builtInAnswer,
  async withModel(model, { resume, jobDescription, history, question }, asking) {
    const material = `${asData("resume", resumeForModel(resume))}\n${postingAsData(jobDescription)}`;
    const { value, isCutOff } = await model.text({
      instructions: INSTRUCTIONS,
      messages: [
        { role: "user", text: material },
        ...history.map(({ role, content }) => ({ role, text: content })),
        { role: "user", text: question },
      ],
      ...asking,
    });
    // It is copied into forms, which show asterisks as they stand.
    const plain = plainText(value);
    return isCutOff ? `${plain}\n\n(${CUT_OFF})` : plain;
  },
};
