import { heuristicInterviewNotes, type InterviewNotes, normalizeInterviewNotes } from "#lib/assistant/notes";
import { isAsking } from "#lib/assistant/questions";
import { detectedTypes, guessQuestionType, QUESTION_TYPE } from "#lib/assistant/questionTypes";
import { findTechnologies } from "#lib/jobs/posting/postingText";
import type { AnalyzeContextRequest } from "#lib/records/assistant";
import { withoutEndMarks } from "#lib/sentences";
import { trimmedText } from "#lib/values";
import { type AiTask, needsModel } from "../ai";
import { asData } from "../model";
import { recordOf, TEXT } from "../schema";

interface Noting extends Omit<AnalyzeContextRequest, "interviewId" | "conversationId"> {
  /** The window sends only the last lines: these carry what came before. */
  earlierNotes: string;
}

const SCHEMA = recordOf({
  notes: TEXT,
  expectedQuestion: TEXT,
  shouldFollowUp: { type: "boolean" },
  questionType: { type: "integer", enum: detectedTypes.map(({ value }) => value) },
  interviewerName: TEXT,
});

function withChosenType(notes: InterviewNotes, { questionTypePreference }: Noting): InterviewNotes {
  return questionTypePreference === QUESTION_TYPE.auto
    ? notes
    : { ...notes, questionType: questionTypePreference };
}

/** The interviewer gives their name with these words. The candidate's own lines are not looked at. */
const INTRODUCTION = /\b[Mm]y name is (\p{L}{2,})/u;

/** What interviewers go on with, by what they asked last. */
const LIKELY_NEXT: Readonly<Record<number, readonly string[]>> = {
  [QUESTION_TYPE.technical]: ["How did you test it?", "What would you do differently today?"],
  [QUESTION_TYPE.behavioral]: ["What did you learn from it?", "How did the others see it?"],
};
const LIKELY_ANYWHERE = ["Why does this role interest you?", "Do you have any questions for us?"];

function likelyNext(latest: string, transcript: string): string {
  const said = transcript.toLowerCase();
  const likely = [...(LIKELY_NEXT[guessQuestionType(latest)] ?? []), ...LIKELY_ANYWHERE];
  return likely.find((question) => !said.includes(withoutEndMarks(question.toLowerCase()))) ?? likely.at(-1)!;
}

/** Where the conversation stands, in a few sentences. */
export const notesTask: AiTask<Noting, InterviewNotes> = {
  name: "notes",
  async withModel(model, noting, asking) {
    const { conversationTranscript: transcript, latestInterviewerMessage: latest } = noting;
    const { value } = await model.json({
      name: "interview_notes",
      schema: SCHEMA,
      instructions: [
        `You keep notes for a job candidate during a live interview, in ${noting.assistLanguage}.`,
        "notes: at most three short sentences on what the interviewer is after and how to respond.",
        "expectedQuestion: the question that will most likely come next.",
        "shouldFollowUp: true when the interviewer's last words are a statement or a direction, and no question.",
        `questionType: ${detectedTypes.map(({ value, label }) => `${value} ${label}`).join(", ")}.`,
        "interviewerName: only a name that the interviewer gave or that is known already, else empty.",
      ].join("\n"),
      messages: [
        {
          role: "user",
          text: Object.entries({
            "context of the candidate": noting.candidateContext,
            "your earlier notes": noting.earlierNotes,
            "recent captions": transcript,
            "what the interviewer just said": latest,
          })
            .flatMap(([label, text]) => (text ? asData(label, text) : []))
            .join("\n\n"),
        },
      ],
      ...asking,
      isUrgent: true,
      read: (given) => (trimmedText(given.notes) ? normalizeInterviewNotes(given, transcript, latest) : null),
    });
    return withChosenType(value, noting);
  },

  builtIn(noting) {
    const { conversationTranscript: transcript, latestInterviewerMessage: latest, assistLanguage } = noting;
    if (assistLanguage !== "English") throw needsModel(`Taking notes in ${assistLanguage}`);
    const guess = heuristicInterviewNotes(transcript, latest);
    const topics = findTechnologies(transcript, 6);
    const notes = {
      ...guess,
      notes: topics.length > 0 ? `${guess.notes} Named so far: ${topics.join(", ")}.` : guess.notes,
      expectedQuestion: likelyNext(latest, transcript),
      shouldFollowUp: !isAsking(latest),
      interviewerName: INTRODUCTION.exec(latest)?.[1]?.replace(/^./, (first) => first.toUpperCase()) ?? null,
    };
    return withChosenType(notes, noting);
  },
};
