/** The built-in writer's answers: the person's own lines that fit a question best. */
import {
  ABOUT_YOU,
  asksForOneThing,
  credentialsAskedFor,
  educationOf,
  introduction,
  mentionsOf,
  OWN_WORDS,
  PAY,
  paragraphs,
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
} from "../application/facts";
import { type Career, careerOf } from "../career/career";
import { careerOfTypedText } from "../career/uploaded";
import { bestMatches } from "../matching";
import { asLists, type OwnLine, sayingsOf, withFullStop, workOf } from "../ownLines";
import { type Briefing, privateNotes } from "./briefing";
import { type Posting, readPosting } from "./posting";

export interface OwnAnswer {
  text: string;
  /** From the examples that come next; empty when there are no more. */
  alternative: string;
  /** Where it comes from, for the person. */
  explanation: string;
}

interface Material {
  career: Career;
  posting: Posting;
  /** What the person did, what they say of themselves, and their private notes. */
  lines: OwnLine[];
  /** What they did, the closest to the posting first. */
  strongest: OwnLine[];
  /** Those of their skills that the posting names. */
  skills: string[];
}

const LINES_IN_AN_ANSWER = 3;

const tell = (lines: readonly OwnLine[], count = LINES_IN_AN_ANSWER) =>
  paragraphs(...asLists(lines.slice(0, count)));

export const careerIn = ({ resume, resumeText }: Briefing): Career =>
  resume ? careerOf(resume) : careerOfTypedText(resumeText);

function materialOf(briefing: Briefing): Material {
  const career = careerIn(briefing);
  const posting = readPosting(briefing.jobDescription);
  const work = workOf(career);
  const known = new Set(work.map(({ text }) => text));
  const notes = privateNotes(briefing)
    .filter((text) => !known.has(text))
    .map((text): OwnLine => ({ text, position: null, isPrivate: true }));
  const untold = workOf({ ...career, positions: career.untold }).map((line) => ({
    ...line,
    isPrivate: true,
  }));
  return {
    career,
    posting,
    lines: [...work, ...sayingsOf(career), ...notes, ...untold],
    strongest: [...new Set([...bestMatches(posting.text, work, ({ text }) => text), ...work])],
    skills: skillsAskedFor(career.skills, posting.text).slice(0, MOST_SKILLS),
  };
}

const MOST_SKILLS = 4;
const strengths = ({ skills, strongest }: Material) => paragraphs(skillsTold(skills), tell(strongest));

function company({ posting, strongest }: Material): string {
  if (posting.about.length === 0) return "";
  const quoted = `In the posting I read: “${posting.about.slice(0, 2).map(withFullStop).join(" ")}”`;
  return paragraphs(quoted, tell(strongest, 1));
}

function ownQuestions({ posting }: Material): string {
  const duties = posting.demands.filter((demand) => !/experience|requir|must/i.test(demand));
  const [first, second] = duties.map(withFullStop);
  return paragraphs(
    first ? `The posting says: “${first}” What would doing that well look like after the first months?` : "",
    second ? `It also says: “${second}” What makes that hard for the team today?` : "",
  );
}

/** Questions about the whole person or the posting, which no single line answers. "" where nobody wrote the answer down. */
const BROAD_QUESTIONS: readonly [RegExp, (material: Material) => string][] = [
  [ABOUT_YOU, ({ career, posting }) => introduction(career, posting.text)],
  [/your (?:background|resume|cv|career)/i, ({ career, posting }) => introduction(career, posting.text)],
  [/know about (?:us|our|the company)/i, company],
  [/questions? (?:do )?(?:you have|for (?:us|me))/i, ownQuestions],
  [OWN_WORDS, () => ""],
  [PAY, () => ""],
  [WHAT_YOU_BRING, strengths],
  [WHY_HERE, () => ""],
  [WHERE_YOU_LIVE, ({ career }) => career.location],
  [STUDIES, ({ career }) => educationOf(career)],
  [WHICH_JOBS, ({ career }) => workHistoryOf(career)],
];

/** Their own note may say why they "left". */
const LEAVING = /\bleav(?:e|ing)\b/i;

export function answerInOwnWords(briefing: Briefing, question: string, steering = ""): OwnAnswer {
  const material = materialOf(briefing);
  const { career, strongest } = material;
  const broad = asksForOneThing(question, career)
    ? undefined
    : BROAD_QUESTIONS.find(([pattern]) => pattern.test(question));
  const answer = broad ? broad[1](material) : credentialsAskedFor(career, question);
  if (answer)
    return { text: answer, alternative: "", explanation: "Put together from your resume and the posting." };

  const lines = material.lines.filter(({ isPrivate }) => isPrivate || !broad);
  const matching = (query: string, among: readonly OwnLine[]) => bestMatches(query, among, withPlace);
  const skills = broad ? [] : skillsIn(question, career);
  const subject = subjectOf(question);
  const found = matching(LEAVING.test(question) ? `${subject} left quit` : subject, lines);
  const matches = [...new Set([...matching(steering, found.length > 0 ? found : lines), ...found])];
  const untold = skills.filter((skill) => !spellingIn(tell(matches), skill));
  const text = paragraphs(skillsTold(untold), tell(matches)) || (broad ? "" : mentionsOf(question, career));
  if (text) {
    return {
      text,
      alternative: tell(matches.slice(LINES_IN_AN_ANSWER)),
      explanation: "The lines of your resume and notes that share most with the question.",
    };
  }
  const explanation = "I found nothing about this in your resume or notes, so answer in your own words.";
  const example = tell(strongest, 1);
  return {
    text: paragraphs(`(${explanation}${example && " An example from your resume follows."})`, example),
    alternative: "",
    explanation,
  };
}
