import { plainJobTitle } from "#lib/jobs/posting/jobTitle";
import { LANGUAGES } from "#lib/languages/languages";
import type { ResumeContent } from "#lib/records/resume";
import { cleanResumeText } from "#lib/resume/text";
import type { AiTask } from "../ai";
import { type Career, careerOf } from "../career/career";
import { ownClaimsOnly } from "../claims";
import { languageToWriteIn } from "../language";
import { bestMatches } from "../matching";
import { asData, postingAsData } from "../model";
import { asLists, jobsOf, listOfLines, type OwnLine, sayingsOf, workOf } from "../ownLines";
import { listOf, recordOf, TEXT } from "../schema";
import { letterParagraphs } from "../wording";
import { listFittingTo, resumeForModel, skillsAskedFor, withDetail } from "./facts";

export interface LetterInput {
  resume: ResumeContent;
  jobTitle: string;
  companyName: string;
  jobDescription: string;
}

const MOST_SKILLS = 5;
const MOST_LINES = 4;

/** What the person brings, in their own lines: licences and skills that the posting asks for, and the work that fits it best. */
function ownLists(career: Career, posting: string): string[] {
  const work = workOf(career);
  const lines = work.length > 0 ? work : sayingsOf(career);
  const asked = bestMatches(posting, career.certifications, ({ name }) => name);
  const certifications = career.certifications.filter((one) => asked.includes(one)).map(withDetail);
  const skills = skillsAskedFor(career.skills, posting).slice(0, MOST_SKILLS);
  const brought = [...certifications, skills.join(", ")]
    .filter(Boolean)
    .map((text): OwnLine => ({ text, position: null }));
  const jobs = lines.length > 0 ? "" : listOfLines(jobsOf(career));
  return [...asLists([...brought, ...listFittingTo(posting, lines, MOST_LINES)]), jobs].filter(Boolean);
}

/** A letter made of the person's own lines that fit the posting best. It claims nothing else of them. */
export async function builtInLetter({ resume, jobDescription, ...job }: LetterInput): Promise<string[]> {
  const company = job.companyName.trim();
  const title = plainJobTitle(job.jobTitle, company);
  const posting = `${title}\n${jobDescription}`;
  const career = careerOf(resume);
  const lists = ownLists(career, posting);
  const signature = cleanResumeText(resume.name);
  const language = await languageToWriteIn(
    [...workOf(career), ...sayingsOf(career)].map(({ text }) => text),
    posting,
  );
  if (!language) {
    return lists.length > 0 ? [`${title}\n${company}`.trim(), ...lists, signature].filter(Boolean) : [];
  }
  const own = LANGUAGES[language];
  // "Acme, Inc." brings its own full stop.
  const opening = own.opening(title, company).replace(/\.\.$/, ".");
  return [
    own.greeting(company),
    lists.length > 0 ? `${opening} ${own.bringing}` : opening,
    ...lists,
    own.closing,
    `${own.regards}\n${signature}`.trim(),
  ];
}

const INSTRUCTIONS = `You write a cover letter for the candidate whose resume you are given, in the first person and in the language of the posting, its greeting and closing too.
- Use facts from the resume alone. Never add an employer, a number, a degree, a tool or a skill that it lacks. Speak of what fits, and neither claim nor excuse what is missing.
- Choose the two or three achievements that answer the posting best, and say why they do.
- Write plainly, without placeholders or markdown, in 200 to 300 words, or fewer where the resume has little to tell.
- The first paragraph is the greeting; the last is a closing such as "Sincerely," and, on the next line, the candidate's name.`;

export const coverLetterTask: AiTask<LetterInput, string[]> = {
  name: "coverLetter",
  builtIn: builtInLetter,
  async withModel(model, { resume, jobTitle, companyName, jobDescription }, asking) {
    const posting = `Title: ${jobTitle}\nCompany: ${companyName}\n\n${jobDescription}`;
    const { value } = await model.json({
      name: "cover_letter",
      schema: recordOf({ paragraphs: listOf(TEXT) }),
      instructions: INSTRUCTIONS,
      messages: [
        { role: "user", text: `${asData("resume", resumeForModel(resume))}\n${postingAsData(posting)}` },
      ],
      async read(answer) {
        const names = { name: cleanResumeText(resume.name), jobTitle, companyName };
        const written = await letterParagraphs(answer, names);
        const paragraphs = written.map(ownClaimsOnly(resumeForModel(resume), posting)).filter(Boolean);
        return paragraphs.length > 0 ? paragraphs : null;
      },
      ...asking,
    });
    return value;
  },
};
