/** The built-in writer's answers: the person's own sentences that fit a question best, in the first person. */
import { findTechnologies } from "../../../src/lib/jobs/posting/postingText";
import { listed } from "../application/facts";
import { bestMatches, sentencesOf } from "../matching";
import type { Briefing } from "./briefing";
import { type Career, careerOf, namesRole } from "./career";
import { type Posting, readPosting } from "./posting";

export interface OwnAnswer {
  text: string;
  /** From the examples that come next; empty when there are no more. */
  alternative: string;
  /** Where it comes from, for the person. */
  explanation: string;
}

interface Deed {
  text: string;
  company: string;
}

interface Material {
  career: Career;
  posting: Posting;
  /** What the person did, and what they say of themselves. */
  deeds: Deed[];
  /** What they did, the closest to the posting first. */
  strongest: Deed[];
  /** The technologies that posting and resume both name. */
  shared: string[];
}

const DEEDS_IN_AN_ANSWER = 2;
const PAST_VERB =
  /^(?:\p{L}{2,}ed|led|built|rebuilt|ran|wrote|rewrote|cut|drove|grew|made|set|took|won|brought|taught|kept|held|oversaw|spoke|sold|found|began|gave|put|split|chose|drew)\b/iu;
const NO_VERB =
  /^(?:experienced|skilled|seasoned|certified|dedicated|motivated|distributed|embedded|advanced|\S+-)/i;
const FIRST_PERSON = /^(?:I|I'm|I've|I'd|My)\b/;

const isDeed = (text: string) => PAST_VERB.test(text) && !NO_VERB.test(text);
const withStop = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`);
const lowerFirst = (text: string) => text.replace(/^\p{Lu}(?=\p{Ll}+\b)/u, (first) => first.toLowerCase());
const withArticle = (noun: string) => `${/^[aeiou]/i.test(noun) ? "an" : "a"} ${noun}`;
const paragraphs = (...texts: string[]) => texts.filter(Boolean).join("\n\n");

/** A line that can't be turned into "I …" without guessing is quoted as it stands. */
function spoken({ text, company }: Deed, previous?: Deed): string {
  const isSamePlace = company === previous?.company;
  if (FIRST_PERSON.test(text)) return withStop(text);
  if (isDeed(text)) {
    const subject = isSamePlace ? "I also" : company ? `At ${company}, I` : "I";
    return `${subject} ${withStop(text[0]?.toLowerCase() + text.slice(1))}`;
  }
  if (company) return `From my work at ${company}: ${withStop(text)}`;
  const opening = text.split(/\s+/).slice(0, 4).join(" ");
  return withStop(namesRole(opening) ? `I'm ${withArticle(lowerFirst(text.replace(/^an? /i, "")))}` : text);
}

function tell(deeds: readonly Deed[]): string {
  const told = deeds.slice(0, DEEDS_IN_AN_ANSWER);
  return told.map((deed, index) => spoken(deed, told[index - 1])).join(" ");
}

function materialOf(briefing: Briefing): Material {
  const career = careerOf(briefing);
  const posting = readPosting(briefing.jobDescription);
  const done = career.positions.flatMap(({ company, deeds }) => deeds.map((text) => ({ text, company })));
  const said = [
    ...career.summary,
    ...sentencesOf(briefing.personalNote).filter((text) => FIRST_PERSON.test(text)),
  ];
  const ranked = [...new Set([...bestMatches(posting.text, done, ({ text }) => text), ...done])];
  const known = findTechnologies(briefing.resumeText, Number.POSITIVE_INFINITY);
  return {
    career,
    posting,
    deeds: [...done, ...[...new Set(said)].map((text) => ({ text, company: "" }))],
    // A list of tools matches every posting, and is no example.
    strongest: ranked.toSorted((a, b) => Number(isDeed(b.text)) - Number(isDeed(a.text))),
    shared: posting.technologies.filter((name) => known.some((own) => own === name)),
  };
}

function introduction({ career, strongest }: Material): string {
  const [newest] = career.positions;
  const position =
    newest?.role && newest.company ? `My most recent role is ${newest.role} at ${newest.company}.` : "";
  const summary = career.summary.slice(0, 2).map((text) => spoken({ text, company: "" }));
  return paragraphs([...summary, position].join(" ").trim(), tell(strongest));
}

function fit({ posting, shared, strongest }: Material): string {
  const role = posting.role ? `The ${posting.role} role` : "The role";
  const match =
    shared.length > 0 ? `${role} asks for ${listed(shared.slice(0, 4))}, which I have worked with.` : "";
  return paragraphs(match, tell(strongest));
}

function company({ posting, strongest }: Material): string {
  if (posting.about.length === 0) return "";
  const quoted = `In the posting I read: “${posting.about.slice(0, 2).map(withStop).join(" ")}”`;
  return paragraphs(quoted, tell(strongest.slice(0, 1)));
}

function ownQuestions({ posting }: Material): string {
  const [first, second] = posting.demands.map(withStop);
  return paragraphs(
    first ? `The posting says: “${first}” What would doing that well look like after the first months?` : "",
    second ? `It also says: “${second}” What makes that hard for the team today?` : "",
  );
}

/** Questions about the whole person or the posting, which no single line answers. */
const BROAD_QUESTIONS: readonly [RegExp, (material: Material) => string][] = [
  [/about yourself|introduce yourself|your (?:background|resume|cv|career)/i, introduction],
  [/know about (?:us|our|the company)/i, company],
  [/questions? (?:do )?(?:you have|for (?:us|me))/i, ownQuestions],
  [
    /interested in (?:this|the|our)|(?:strong|good|right) fit|hire you|(?:join|work (?:for|with)) us|first 90 days/i,
    fit,
  ],
];

/** Questions and resumes have different words for the same things. */
const RELATED_WORDS: readonly [RegExp, string][] = [
  [/project|proud|achieve|end to end/i, "led built designed launched owned shipped"],
  [/hardest|difficult|challeng/i, "migrated redesigned rebuilt latency scaled replaced"],
  [/incident|outage|debug/i, "on-call reliability outage incident monitoring alerts uptime"],
  [/team|cross-functional|leadership|influence/i, "mentored partnered coached colleagues stakeholders"],
  [/quality|\btest/i, "tests review coverage refactored"],
  [/system|architect|scale|tradeoff/i, "designed architecture platform services distributed"],
];

export function answerInOwnWords(briefing: Briefing, question: string, steering = ""): OwnAnswer {
  const material = materialOf(briefing);
  const { deeds, strongest } = material;
  const broad = BROAD_QUESTIONS.find(([pattern]) => pattern.test(question))?.[1](material);
  if (broad)
    return { text: broad, alternative: "", explanation: "Put together from your resume and the posting." };

  const related = RELATED_WORDS.filter(([pattern]) => pattern.test(question)).map(([, words]) => words);
  const matching = (query: string, among: readonly Deed[]) => bestMatches(query, among, ({ text }) => text);
  const found = [...new Set([...matching(question, deeds), ...matching(related.join(" "), deeds)])];
  const steered = matching(steering, found.length > 0 ? found : deeds);
  const matches = [...new Set([...steered, ...found])];
  if (matches.length > 0) {
    return {
      text: tell(matches),
      alternative: tell(matches.slice(DEEDS_IN_AN_ANSWER)),
      explanation: "The lines of your resume and notes that share most with the question.",
    };
  }
  const explanation = "Nothing in your resume or notes speaks to this, so answer in your own words.";
  const example = tell(strongest.slice(0, 1));
  return {
    text: paragraphs(
      `(${explanation}${example && " Your strongest example for this role follows."})`,
      example,
    ),
    alternative: "",
    explanation,
  };
}
