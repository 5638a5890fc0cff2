import { EVIDENCE_HEADING } from "#lib/assistant/evidence";
import type { AskedMessage } from "#lib/assistant/message";
import { isAsking, isLikelyQuestion, questionIn } from "#lib/assistant/questions";
import {
  detectedTypes,
  guessQuestionType,
  QUESTION_TYPE,
  questionTypeLabel,
} from "#lib/assistant/questionTypes";
import type { CodingFile, CodingScope, CodingSolution } from "#lib/coding/codingRecords";
import { formatFilesAsFences, normalizeCodingFiles } from "#lib/coding/fences";
import { normalizeCodingScope } from "#lib/coding/scope";
import { findTechnologies } from "#lib/jobs/posting/postingText";
import { type AssistantMessage, MAX_KEYWORDS, type MustKnowItem } from "#lib/records/assistant";
import { distinctTexts, firstText, trimmedText } from "#lib/values";
import { type AiTask, needsModel } from "../ai";
import { asData, CUT_OFF, type ModelMessage } from "../model";
import { listOf, recordOf, TEXT } from "../schema";
import { type Briefing, briefingForModel, type Languages, SPOKEN_STYLE } from "./briefing";
import { answerInOwnWords } from "./ownWords";

export interface Asked extends AskedMessage, Languages {
  questionType: number;
  recentTranscript: string;
  codeDraft: string;
  screenshots: NonNullable<ModelMessage["images"]>;
}

interface Replying extends Asked {
  briefing: Briefing;
  rehearsed: readonly MustKnowItem[];
  earlier: readonly AssistantMessage[];
  /** The code that a follow-up would change. */
  solution: CodingSolution | null;
  onPreview(text: string): void;
  /** Called once all but the alternative is there, which has no hurry. */
  onAnswered(reply: Reply): void;
}

export interface Reply {
  question: string;
  answer: string;
  explanation: string;
  questionType: number;
  keywords: string[];
  /** Read from a screen capture, which is sent once; a follow-up is about it too. */
  taskOnScreen: string;
  alternativeQuestion: string;
  alternativeAnswer: string;
  codingScope: CodingScope;
  codingFiles: CodingFile[];
  commitMessage: string;
}

const EARLIER_MESSAGES = 12;

/**
 * The answer comes first, so that its first words are not kept waiting, and the alternative last: nobody needs to wait for
 * it.
 */
const SCHEMA = recordOf({
  reply_message: TEXT,
  coding_session_scope: { type: "string", enum: ["none", "new_solution", "follow_up"] },
  coding_files: listOf(recordOf({ path: TEXT, language: TEXT, content: TEXT })),
  commit_message: TEXT,
  question: TEXT,
  question_type: { type: "integer", enum: detectedTypes.map(({ value }) => value) },
  reply_keywords: listOf(TEXT),
  explanation_message: TEXT,
  task_on_screen: TEXT,
  alternative_question: TEXT,
  alternative_reply: TEXT,
});
const ANSWER_FIELDS = Object.keys(SCHEMA.properties).filter((field) => !field.startsWith("alternative"));

const CODING_RULES =
  'Only when the interviewer or a screen capture asks for code or a system design, fill coding_files with whole files under short relative paths; a design is "diagram.mmd" (Mermaid) and "design.md". reply_message then explains the approach aloud and holds no code. coding_session_scope is "new_solution" for a new problem and "follow_up" for a change to the current solution: then give each changed file whole, under its old path, and a one-line commit_message. Otherwise it is "none", with no files.';

function typeRule(type: number): string {
  const types = detectedTypes.map(({ value, label }) => `${value} ${label}`).join(", ");
  if (type === QUESTION_TYPE.auto) return `Find the question_type yourself: ${types}.`;
  if (type !== QUESTION_TYPE.explanation) return `Treat the question as of type ${type} (${types}).`;
  return "The candidate wants the matter explained, plainly and without personal experience: put that explanation into reply_message.";
}

/** The same for a whole interview: endpoints keep an equal beginning, and answer sooner. */
function instructionsFor({ assistLanguage, answerLanguage }: Languages): string {
  return [
    "You draft what a job candidate says next in a live interview. The captions come from speech recognition and may hold wrong words.",
    `reply_message answers the last question in what the interviewer just said, in ${answerLanguage}. What stands before that question is small talk, or leads up to it; the recent captions have the whole of it.`,
    SPOKEN_STYLE,
    "Answers that the candidate has rehearsed are theirs: where one fits the question, stay close to it.",
    CODING_RULES,
    `question is that last question alone, in one sentence, and explanation_message says in one sentence what the interviewer is after; both in ${assistLanguage}. reply_keywords are up to ${MAX_KEYWORDS} cues from your answer.`,
    "task_on_screen is the task that a screen capture shows, whole, with its examples and limits: you won't see the picture again. Without a capture it is empty.",
    `alternative_question is another likely reading of the question, and alternative_reply its answer in ${answerLanguage}.`,
  ].join("\n");
}

/** For this answer alone, so they stand at the end. */
function directionsFor({ questionType, isFollowUp, extraContext, question }: Asked): string {
  return [
    typeRule(questionType),
    // The notes may still speak of an earlier remark.
    isFollowUp &&
      !isLikelyQuestion(question) &&
      "The interviewer seems to make a statement or give a direction. If so, acknowledge it in a few words, then go on briefly in that direction, and ask back only where you must. What they ask or request is answered all the same.",
    extraContext && "Take the angle of the answer from the candidate's steering note.",
  ]
    .filter(Boolean)
    .join("\n");
}

/** It begins as the evidence from tailoring, which is nothing that the person wrote. */
const steeringNote = (note: string) =>
  note.includes(EVIDENCE_HEADING)
    ? asData("evidence from tailoring", note)
    : `The candidate's steering note, which you heed:\n${note}`;

/** What stays the same comes first. */
function materialFor(asked: Replying): string {
  const { briefing, rehearsed, earlier, solution, extraContext } = asked;
  const dataOf = (given: Record<string, string>) =>
    Object.entries(given).flatMap(([label, text]) => (text ? asData(label, text) : []));
  return [
    briefingForModel(briefing),
    ...dataOf({
      "answers that the candidate has rehearsed": rehearsed
        .map(({ question, answer }) => `${question}\n${answer}`)
        .join("\n\n"),
      "earlier questions and drafted answers": earlier
        .slice(-EARLIER_MESSAGES)
        .map(({ role, text }) => `${role}: ${text}`)
        .join("\n"),
      "current solution": solution ? formatFilesAsFences(solution.files, solution.folderName) : "",
      "code draft": asked.codeDraft,
      "recent captions": asked.recentTranscript,
    }),
    ...(extraContext ? [steeringNote(extraContext)] : []),
    ...dataOf({ "what the interviewer just said": asked.question }),
    directionsFor(asked),
  ].join("\n\n");
}

function typeOf({ questionType, question }: Asked, detected?: unknown): number {
  if (questionType !== QUESTION_TYPE.auto) return questionType;
  return detectedTypes.find(({ value }) => value === detected)?.value ?? guessQuestionType(question);
}

/** A task, not a question about what the person once wrote or designed. */
const CODING_TASK =
  /(?:^|[.?!,] +|\b(?:(?:can|could|would) you|please|let's|now) +)(?:write|implement|code|refactor|optimi[sz]e|design|draw|sketch) +(?:an?|the|this|that|it|me|some|up)\b/i;

function readReply(asked: Replying, given: Record<string, unknown>): Reply | null {
  const answer = trimmedText(given.reply_message);
  if (!answer) return null;
  return {
    question: firstText(given.question, questionIn(asked.question)),
    answer,
    explanation: trimmedText(given.explanation_message),
    questionType: typeOf(asked, given.question_type),
    keywords: distinctTexts(given.reply_keywords).slice(0, MAX_KEYWORDS),
    taskOnScreen: asked.screenshots.length > 0 ? trimmedText(given.task_on_screen) : "",
    alternativeQuestion: trimmedText(given.alternative_question),
    alternativeAnswer: trimmedText(given.alternative_reply),
    codingScope: normalizeCodingScope(given.coding_session_scope),
    codingFiles: normalizeCodingFiles(given.coding_files),
    commitMessage: trimmedText(given.commit_message),
  };
}

export const replyTask: AiTask<Replying, Reply> = {
  name: "reply",
  async withModel(model, asked, asking) {
    let isAnswered = false;
    const { value, isCutOff } = await model.json<Reply>({
      name: "interview_reply",
      schema: SCHEMA,
      instructions: instructionsFor(asked),
      messages: [{ role: "user", text: materialFor(asked), images: asked.screenshots }],
      ...asking,
      isUrgent: true,
      takesPart: true,
      onPartial(partial) {
        if (isAnswered) return;
        asked.onPreview(trimmedText(partial.reply_message));
        // Not every model keeps the order of the fields.
        const isWhole = "alternative_question" in partial && ANSWER_FIELDS.every((field) => field in partial);
        const reply = isWhole && readReply(asked, partial);
        if (!reply) return;
        isAnswered = true;
        asked.onAnswered({ ...reply, alternativeQuestion: "", alternativeAnswer: "" });
      },
      read: (given) => readReply(asked, given),
    });
    if (!isCutOff) return value;
    const { answer, alternativeAnswer } = value;
    if (!isAnswered) return { ...value, answer: `${answer} (${CUT_OFF})` };
    return { ...value, alternativeAnswer: alternativeAnswer && `${alternativeAnswer} (${CUT_OFF})` };
  },

  builtIn(asked) {
    const unread = asked.screenshots.length > 0 ? needsModel("Reading a screen capture") : null;
    // What was asked aloud has its answer all the same.
    if (unread && !isAsking(asked.question)) throw unread;
    if (asked.answerLanguage !== "English") throw needsModel(`Answering in ${asked.answerLanguage}`);
    if (CODING_TASK.test(asked.question)) throw needsModel("Writing code or a design");
    if (asked.questionType === QUESTION_TYPE.explanation)
      throw needsModel(`“${questionTypeLabel(asked.questionType)}”`);

    const question = questionIn(asked.question);
    const { text, alternative, explanation } = answerInOwnWords(
      asked.briefing,
      asked.question,
      asked.extraContext,
    );
    return {
      question,
      answer: unread ? `${text}\n\n(${unread.message})` : text,
      explanation,
      questionType: typeOf(asked),
      keywords: findTechnologies(text, MAX_KEYWORDS),
      taskOnScreen: "",
      alternativeQuestion: alternative && question,
      alternativeAnswer: alternative,
      codingScope: "none",
      codingFiles: [],
      commitMessage: "",
    };
  },
};
