import { plainJobTitle } from "../../../src/lib/jobs/posting/jobTitle";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { cleanResumeText } from "../../../src/lib/resume/text";
import type { AiTask } from "../ai";
import { ownClaimsOnly } from "../claims";
import { bestMatches } from "../matching";
import { asData, postingAsData } from "../model";
import { listOf, recordOf, TEXT } from "../schema";
import { letterParagraphs } from "../wording";
import { listed, resumeForModel, sharedSkills, statementsOf, tell } from "./facts";

export interface LetterInput {
  resume: ResumeContent;
  jobTitle: string;
  companyName: string;
  jobDescription: string;
}

const MOST_STATEMENTS = 4;
const MOST_SKILLS = 5;

/** A letter made of the person's own sentences that fit the posting best. It claims nothing else of them. */
export function builtInLetter({ resume, jobDescription, ...job }: LetterInput): string[] {
  const company = job.companyName.trim();
  const title = plainJobTitle(job.jobTitle, company);
  const statements = statementsOf(resume);
  const fitting = bestMatches(`${title}\n${jobDescription}`, statements, ({ text }) => text);
  const chosen = (fitting.length > 0 ? fitting : statements).slice(0, MOST_STATEMENTS);
  const skills = sharedSkills(resume, jobDescription).slice(0, MOST_SKILLS);
  const opening = [
    `I am applying for ${title ? `the ${title} role` : "the open role"}${company && ` at ${company}`}.`,
    skills.length > 0 && `Your posting asks for ${listed(skills)}, which I have worked with.`,
  ];
  return [
    company ? `Dear ${company} hiring team,` : "Dear Hiring Manager,",
    opening.filter(Boolean).join(" "),
    // In the resume's order, so that what belongs to one employer stands together.
    tell(statements.filter((statement) => chosen.includes(statement))),
    "I would be glad to talk about how this experience can serve your team. Thank you for your time.",
    `Sincerely,\n${cleanResumeText(resume.name)}`.trim(),
  ].filter(Boolean);
}

const INSTRUCTIONS = `You write a cover letter for the candidate whose resume you are given, in the first person and in the language of the posting, its greeting and closing too.
- Use facts from the resume alone. Never add an employer, a number, a degree, a tool or a skill that it lacks. Speak of what fits, and neither claim nor excuse what is missing.
- Choose the two or three achievements that answer the posting best, and say why they do.
- Write plainly, without placeholders or markdown, in 200 to 300 words, or fewer where the resume has little to tell.
- The first paragraph is the greeting; the last is a closing such as "Sincerely," and, on the next line, the candidate's name.`;

export const coverLetterTask: AiTask<LetterInput, string[]> = {
  builtIn: builtInLetter,
  async withModel(model, { resume, jobTitle, companyName, jobDescription }, signal) {
    const posting = `Title: ${jobTitle}\nCompany: ${companyName}\n\n${jobDescription}`;
    const { value } = await model.json({
      name: "cover_letter",
      schema: recordOf({ paragraphs: listOf(TEXT) }),
      instructions: INSTRUCTIONS,
      messages: [
        { role: "user", text: `${asData("resume", resumeForModel(resume))}\n${postingAsData(posting)}` },
      ],
      read(answer) {
        const paragraphs = letterParagraphs(answer, { name: cleanResumeText(resume.name), companyName })
          .map(ownClaimsOnly(resumeForModel(resume)))
          .filter(Boolean);
        return paragraphs.length > 0 ? paragraphs : null;
      },
      signal,
    });
    return value;
  },
};
