/*
 * Measures how findSources copes with a growing project, in time and in answers found. It builds
 * two projects of generated talk, one ten times the size of the other, and hides one answer for
 * each question among the lines. Both are built when the module loads, so the exported functions
 * time only the search. The answers found are counted at that point too, and the figure is merely
 * handed out later.
 */
import { openBenchData } from "../../frame/benchData";
import { putMaterial } from "./materials";
import { findSources } from "./sources";

/** What somebody asks months later, and the one line of the project that answers it. */
const ASKED: [question: string, answer: string][] = [
  [
    "How long is the notice period in my current contract?",
    "The contract says six weeks of notice, always to the end of a month; that period also holds in the trial time.",
  ],
  [
    "Which laptop can I choose on my first day?",
    "On the first day everybody may choose a laptop: a ThinkPad or a MacBook.",
  ],
  [
    "How high is the relocation allowance for families?",
    "For families the relocation allowance is 9,500 euros, for everybody else 4,000.",
  ],
  [
    "How often is the on-call rotation at night?",
    "The on-call rotation covers nights only every ninth week.",
  ],
  [
    "How many days per week may I work from home?",
    "After half a year three days a week may be worked from home.",
  ],
  [
    "When does the data team deploy to production?",
    "The data team deploys to production on Tuesdays, before noon.",
  ],
  [
    "What budget is there for conferences and training?",
    "Each engineer has a budget of 2,000 euros a year, for training and for conferences.",
  ],
  [
    "Why did the last engineer leave the platform team?",
    "The last engineer of the platform team left for a doctorate in Lund.",
  ],
  [
    "Which database was the billing service moved to?",
    "Last spring the billing service moved to another database, CockroachDB.",
  ],
  [
    "Who decides about the salary after the final round?",
    "After the final round the salary is decided by Jana Novak and the finance office.",
  ],
  [
    "Does the company pay for my partner's visa?",
    "The company pays for the visa of a partner, and for the lawyer.",
  ],
  [
    "What was the feedback on my system design interview?",
    "Feedback on the system design interview: good on queues, too quick on caching.",
  ],
];

/** The talk around it has the words of every question, but never those of one together. */
const TALK = [
  "Interviewer: How long did the first release take you?",
  "Candidate: The contract tests ran for a day before we could deploy.",
  "Interviewer: Which database do you like for a small service?",
  "Candidate: I would choose Postgres, for a team that has no time.",
  "We wrote down what the platform does at night, and who is on call.",
  "The budget of the quarter was the last point of the week.",
  "Candidate: Our data pipeline moved a billion rows a day.",
  "Interviewer: Why did you leave the interview early?",
  "The engineer from home office asked for a better laptop bag.",
  "They pay attention to feedback, and the round was friendly.",
  "Candidate: I trained two people in the design of forms.",
  "The billing page has a notice about cookies, and a period at the end.",
  "Interviewer: Does the company know your salary?",
  "Candidate: My partner works in production, at a theatre.",
  "The visa office closes at noon, so we start with the high pile.",
  "Families of tests were moved into a rotation of their own.",
  "Interviewer: What does a final build need?",
  "Candidate: Days like these decide how a system grows.",
  "A relocation of the servers was planned for the conference in May.",
  "The allowance for errors is one in a thousand requests.",
];

/** A project with so many characters of talk. The answers lie in it, the oldest among the first words. */
function projectOf(characters: number) {
  const { store, data } = openBenchData();
  // Counts on about 55 characters a line. 100,000 characters give 1,819 lines, and with twelve
  // questions an answer falls on every 151st line. Materials are always filled to 400 lines, so
  // the small project really gets five of them with 2,000 lines.
  const lines = Math.ceil(characters / 55);
  const perMaterial = 400;
  const every = Math.floor(lines / ASKED.length);
  let seed = 7;
  const random = (most: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % most;
  };
  let written = 0;
  for (let start = 0; start < lines; start += perMaterial) {
    const content = Array.from({ length: perMaterial }, (_, index) => {
      const answer = (start + index) % every === 40 && ASKED[Math.floor((start + index) / every)]?.[1];
      return answer || TALK[random(TALK.length)];
    }).join("\n");
    written += content.length;
    const material = {
      id: `m${start}`,
      type: "transcript",
      title: `Round ${start}`,
      createdAt: start,
      content,
    };
    store.write(() => putMaterial(data, { ...material, projectId: "project", materialRole: "source" }));
  }
  // The length of a line was only an estimate. Shorter talk would make the project smaller than
  // its name says and the timing too good, so the run stops.
  if (written < characters) throw new Error(`Only ${written} characters were written.`);
  // A question counts as answered only if one of the texts found holds the whole answer line, not
  // just some words of it.
  const isFound = ([question, answer]: (typeof ASKED)[number]) =>
    findSources(data, "project", question).some(({ text }) => text.includes(answer));
  return { ask: () => isFound(ASKED[2]), figure: `${ASKED.filter(isFound).length} of ${ASKED.length}` };
}

const [small, large] = [projectOf(100_000), projectOf(1_000_000)];

/** One question to 100,000 characters. */
export const baseline = small.ask;
/** Must stay below 4. */
export const questionToAMillionCharacters = large.ask;
/** The questions whose answer reaches the model. */
export const answersFoundInAMillionCharacters = () => ({ figure: large.figure });
