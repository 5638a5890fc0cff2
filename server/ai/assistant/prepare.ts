import { defaultQuestionsForType, MUST_KNOW_COUNT, readMustKnowItems } from "#lib/assistant/mustKnow";
import { type AssistantSnapshot, JOB_MEMORY_KEYS } from "#lib/records/assistant";
import { asList, asRecord, distinctTexts, trimmedText } from "#lib/values";
import type { AiTask } from "../ai";
import { CUT_OFF } from "../model";
import { nameOf } from "../ownLines";
import { listOf, recordOf, TEXT } from "../schema";
import { type Briefing, briefingForModel, type Languages, SPOKEN_STYLE } from "./briefing";
import { answerInOwnWords, careerIn } from "./ownWords";
import { readPosting } from "./posting";

export type Prepared = Pick<AssistantSnapshot, "candidateProfile" | "jobDescription" | "mustKnowItems">;

interface Preparing extends Languages {
  briefing: Briefing;
  onProgress(pct: number, label: string): void;
}

const SCHEMA = recordOf({
  candidateProfile: recordOf({
    profile_name: TEXT,
    location: TEXT,
    work_history: listOf(TEXT),
    key_skills: TEXT,
    education: TEXT,
  }),
  jobDescription: recordOf(Object.fromEntries(JOB_MEMORY_KEYS.map((key) => [key, TEXT]))),
  mustKnowItems: listOf(recordOf({ question: TEXT, answer: TEXT })),
});

function readPrepared(answer: Record<string, unknown>): Prepared {
  const textOrNull = (value: unknown) => trimmedText(value) || null;
  const profile = asRecord(answer.candidateProfile);
  const job = asRecord(answer.jobDescription);
  return {
    candidateProfile: {
      profile_name: textOrNull(profile.profile_name),
      location: textOrNull(profile.location),
      work_history: distinctTexts(profile.work_history),
      key_skills: textOrNull(profile.key_skills),
      education: textOrNull(profile.education),
    },
    jobDescription: Object.fromEntries(
      JOB_MEMORY_KEYS.map((key) => [key, textOrNull(job[key])]),
    ) as Prepared["jobDescription"],
    mustKnowItems: readMustKnowItems(answer.mustKnowItems).slice(0, MUST_KNOW_COUNT),
  };
}

const questionsFor = ({ interviewType }: Briefing) =>
  defaultQuestionsForType(interviewType).slice(0, MUST_KNOW_COUNT);

function progressOf(partial: Record<string, unknown>): [pct: number, label: string] {
  const begun = Math.min(MUST_KNOW_COUNT, asList(partial.mustKnowItems).length);
  if (begun > 0) return [35 + begun * 12, `Drafting must-know answer ${begun} of ${MUST_KNOW_COUNT}…`];
  return partial.jobDescription ? [30, "Reading the posting…"] : [15, "Reading the resume…"];
}

/** Sums up resume and posting, and answers the questions that this type of interview begins with. */
export const prepareTask: AiTask<Preparing, Prepared> = {
  name: "preparation",
  async withModel(model, { briefing, assistLanguage, answerLanguage, onProgress }, asking) {
    const { value, isCutOff } = await model.json({
      name: "interview_preparation",
      schema: SCHEMA,
      instructions: [
        "You prepare a job candidate for an interview.",
        `Sum up the candidate (one line of work_history for each position) and the posting in ${assistLanguage}. Leave a field empty where the material says nothing.`,
        `In mustKnowItems, answer these questions as the candidate, with question and answer in ${answerLanguage}:`,
        ...questionsFor(briefing).map((question) => `- ${question}`),
        SPOKEN_STYLE,
      ].join("\n"),
      messages: [{ role: "user", text: briefingForModel(briefing) }],
      ...asking,
      takesPart: true,
      onPartial: (partial) => onProgress(...progressOf(partial)),
      read(answer) {
        const prepared = readPrepared(answer);
        return prepared.mustKnowItems.length > 0 ? prepared : null;
      },
    });
    if (!isCutOff) return value;
    const items = value.mustKnowItems;
    const last = items.slice(-1).map((item) => ({ ...item, answer: `${item.answer} (${CUT_OFF})` }));
    return { ...value, mustKnowItems: [...items.slice(0, -1), ...last] };
  },

  builtIn({ briefing }) {
    const { name, location, positions, titles, skills, education } = careerIn(briefing);
    const { role, technologies, demands, about } = readPosting(briefing.jobDescription);
    return readPrepared({
      candidateProfile: {
        profile_name: name,
        location,
        work_history: titles ?? positions.map(nameOf),
        key_skills: distinctTexts(skills).join(", "),
        education: education.join("; "),
      },
      jobDescription: {
        target_role: role,
        required_core_skill: technologies.join(", "),
        required_qualification: demands.slice(0, 4).join("\n"),
        company_overview: about.slice(0, 2).join(" "),
      },
      mustKnowItems: questionsFor(briefing).map((question) => ({
        question,
        answer: answerInOwnWords(briefing, question).text,
      })),
    });
  },
};
