import { plainJobTitle } from "../../../src/lib/jobs/posting/jobTitle";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { cleanResumeText } from "../../../src/lib/resume/text";
import type { AiTask } from "../ai";
import { careerOf } from "../career/career";
import { ownClaimsOnly } from "../claims";
import { asLists, deedsOf, inFirstPerson, jobsOf, sayingsOf, withCapital } from "../deeds";
import { languageToWriteIn, OWN_SENTENCES } from "../language";
import { bestMatches } from "../matching";
import { asData, postingAsData } from "../model";
import { listOf, recordOf, TEXT } from "../schema";
import { letterParagraphs } from "../wording";
import { closestTo, listed, resumeForModel, sharedTechnologies } from "./facts";

export interface LetterInput {
  resume: ResumeContent;
  jobTitle: string;
  companyName: string;
  jobDescription: string;
}

const MOST_LINES = 4;
/** Fewer are no list: the newest are added, whether they fit or not. */
const LEAST_LISTED = 3;
const MOST_SKILLS = 5;

/**
 * A letter made of the person's own lines that fit the posting best. It claims nothing else of them. Where "I" can stand
 * before each line, they are told; any others are listed as they were written, which needs no grammar.
 */
export function builtInLetter({ resume, jobDescription, ...job }: LetterInput): string[] {
  const company = job.companyName.trim();
  const title = plainJobTitle(job.jobTitle, company);
  const posting = `${title}\n${jobDescription}`;
  const career = careerOf(resume);
  const deeds = deedsOf(career);
  const lines = deeds.length > 0 ? deeds : [...sayingsOf(career), ...jobsOf(career)];
  const fitting = closestTo(posting, lines, MOST_LINES);
  const isEnough =
    fitting.length >= LEAST_LISTED || (fitting.length > 0 && fitting.every(({ isDone }) => isDone));
  const best = isEnough ? fitting : [...new Set([...fitting, ...lines])].slice(0, LEAST_LISTED);
  const chosen = lines.filter((line) => best.includes(line));
  const signature = cleanResumeText(resume.name);
  const language = languageToWriteIn(
    lines.map(({ text }) => text),
    posting,
  );

  const asked = bestMatches(posting, career.certifications, ({ name }) => name);
  const certifications = career.certifications
    .filter((one) => asked.includes(one))
    .map(({ name }) => `- ${withCapital(name)}`);
  const lists = [certifications.join("\n"), ...asLists(chosen)].filter(Boolean);
  if (!language) return [[title, company].filter(Boolean).join("\n"), ...lists, signature].filter(Boolean);

  const own = OWN_SENTENCES[language];
  const skills = language === "en" ? sharedTechnologies(career, posting).slice(0, MOST_SKILLS) : [];
  const opening = [
    // "Acme, Inc." brings its own full stop.
    own.opening(title, company).replace(/\.\.$/, "."),
    skills.length > 0 && `Your posting asks for ${listed(skills)}, which I have worked with.`,
  ];
  const isTold = language === "en" && chosen.length > 0 && chosen.every(({ isDone }) => isDone);
  if (!isTold) opening.push(lists.length > 0 && own.bringing);
  return [
    language === "en" && company ? `Dear ${company} hiring team,` : own.greeting,
    opening.filter(Boolean).join(" "),
    ...(isTold ? [inFirstPerson(chosen)] : lists),
    isTold
      ? "I would be glad to talk about how this experience can serve your team. Thank you for your time."
      : own.closing,
    `${own.regards}\n${signature}`.trim(),
  ].filter(Boolean);
}

const INSTRUCTIONS = `You write a cover letter for the candidate whose resume you are given, in the first person and in the language of the posting, its greeting and closing too.
- Use facts from the resume alone. Never add an employer, a number, a degree, a tool or a skill that it lacks. Speak of what fits, and neither claim nor excuse what is missing.
- Choose the two or three achievements that answer the posting best, and say why they do.
- Write plainly, without placeholders or markdown, in 200 to 300 words, or fewer where the resume has little to tell.
- The first paragraph is the greeting; the last is a closing such as "Sincerely," and, on the next line, the candidate's name.`;

export const coverLetterTask: AiTask<LetterInput, string[]> = {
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
      read(answer) {
        const names = { name: cleanResumeText(resume.name), jobTitle, companyName };
        const paragraphs = letterParagraphs(answer, names)
          .map(ownClaimsOnly(resumeForModel(resume), posting))
          .filter(Boolean);
        return paragraphs.length > 0 ? paragraphs : null;
      },
      ...asking,
    });
    return value;
  },
};
