/** What is said in a job interview, and a model that has the answers. */
import { startTestModel } from "../server/ai/testModel";

interface Question {
  /** Its words in the interviewer's mouth, by which the model knows it. */
  asked: RegExp;
  answer: string;
  /** What comes with it where it is a task. */
  code?: { scope: "new_solution" | "follow_up"; content: string };
}

/** What the candidate has to say, question by question. */
export const QUESTIONS = {
  role: {
    asked: /current role/i,
    answer: "I run the platform team at Lumen. There are five of us, and we look after forty services.",
  },
  migration: {
    asked: /plan the move/i,
    answer:
      "I would begin with one service that nobody fears.\n\nThen I measure. At Lumen we wrote down how long a release took before and after, and each surprise on the way. The others followed in small groups, and each had a way back for two weeks.\n\nThe oldest one came last. By then we had tests around it, so that we could change it without fear.",
  },
  language: {
    asked: /why did you choose it/i,
    answer: "I chose Go because the whole team could read it within a week.",
  },
  team: { asked: /how large was the team/i, answer: "We were five engineers and one designer." },
  conflict: {
    asked: /disagreed with your manager/i,
    answer: "He wanted to ship before the load test. I showed him last year's outage, and we tested first.",
  },
  pairs: {
    asked: /function that it asks for/i,
    answer: "I go through the numbers once, and remember what each of them still needs.",
    code: {
      scope: "new_solution",
      content:
        "def pair(numbers, target):\n    seen = set()\n    for number in numbers:\n        if target - number in seen:\n            return target - number, number\n        seen.add(number)\n",
    },
  },
  memory: {
    asked: /less memory/i,
    answer: "Then I sort them first, and walk in from both ends.",
    code: {
      scope: "follow_up",
      content:
        "def pair(numbers, target):\n    numbers.sort()\n    low, high = 0, len(numbers) - 1\n    while low < high:\n        total = numbers[low] + numbers[high]\n        if total == target:\n            return numbers[low], numbers[high]\n        low, high = (low + 1, high) if total < target else (low, high - 1)\n",
    },
  },
  testing: {
    asked: /test your code/i,
    answer: "I start with the contract, and then I put it under load until it breaks.",
  },
  mentor: { asked: /neue Kollegen/i, answer: "We pair for a week, and they ship on the second day." },
  notice: { asked: /notice period/i, answer: "Two months. My team can do without me by then." },
} satisfies Record<string, Question>;
export type Topic = keyof typeof QUESTIONS;

export interface Turn {
  /** "1" and "2" are interviewers, "me" is the candidate. */
  who: "1" | "2" | "me";
  says: string;
  /** What has to stand there when the candidate opens their mouth. */
  asks?: Topic;
  /** Pressed too early, in the middle of the sentence, and once more at its end. */
  isHasty?: true;
  /** Not asked as a question, so the candidate is told that they have to press also where all else is automatic. */
  isRequest?: true;
  /** The task is on the screen: it is captured, and the answer asked for right after that. */
  isShown?: true;
  /** Begins while the one before is still speaking. */
  interrupts?: true;
}

export const INTERVIEW: readonly Turn[] = [
  { who: "1", says: "Hello, and thanks for coming. Did you find us well?" },
  { who: "me", says: "Yes, thank you. It was easy." },
  { who: "1", says: "Good. Let's start with your current role.", asks: "role", isRequest: true },
  { who: "me", says: "I run the platform team at Lumen. There are five of us." },
  {
    who: "1",
    says: "I see. So we have many old services here. Some of them nobody understands any more. How would you plan the move to a new platform?",
    asks: "migration",
  },
  { who: "1", says: "Take your time." },
  { who: "me", says: "Sure, good question. I would begin with one service that nobody fears." },
  { who: "2", says: "Which language do you like most? And why did you choose it?", asks: "language" },
  {
    who: "me",
    says: "I chose Go because the whole team could read it within a week, and that was worth a lot to us.",
  },
  { who: "1", says: "Sorry, how large was the team?", asks: "team", interrupts: true },
  { who: "me", says: "We were five engineers and one designer." },
  {
    who: "2",
    says: "Tell me about a time, maybe in your last job, when you disagreed with your manager. What happened?",
    asks: "conflict",
    isHasty: true,
  },
  { who: "me", says: "He wanted to ship before the load test." },
  {
    who: "1",
    says: "Fine. Here is a task on my screen. Please write the function that it asks for.",
    asks: "pairs",
    isRequest: true,
    isShown: true,
  },
  { who: "me", says: "I go through the numbers once, and remember what each of them still needs." },
  { who: "1", says: "Nice. And could you do it with less memory?", asks: "memory" },
  { who: "me", says: "Then I sort them first." },
  { who: "2", says: "We do that here as well, you know. How do you test your code?", asks: "testing" },
  { who: "me", says: "I start with the contract, and then I put it under load until it breaks." },
  {
    who: "1",
    // Not all that is asked for is asked in English, or as a question.
    says: "Gut. Erzählen Sie uns doch, wie Sie neue Kollegen einarbeiten.",
    asks: "mentor",
    isRequest: true,
  },
  { who: "me", says: "We pair for a week." },
  { who: "1", says: "That works for us. And your notice period?", asks: "notice" },
  { who: "me", says: "Two months." },
  { who: "1", says: "Good to know. Thank you for your time. Goodbye." },
];

const isTask = (name: string, request: unknown) => JSON.stringify(request).includes(`"name":"${name}"`);

/** Answers the last question that it is asked, at the pace of a good model. */
export async function startInterviewModel() {
  const { mock, ...model } = await startTestModel();
  const pace = { streamingProfile: { ttft: 800, tps: 50 }, chunkSize: 5 };
  const answer = (name: string, valuesFor: (asked: string) => object) =>
    mock.on(
      { predicate: (request) => isTask(name, request) },
      (request) => {
        const asked = JSON.stringify(request).split("what the interviewer just said").at(-1) ?? "";
        return { content: JSON.stringify(valuesFor(asked)) };
      },
      pace,
    );
  answer("interview_preparation", () => ({
    mustKnowItems: [{ question: "Who are you?", answer: "I run platforms." }],
  }));
  answer("interview_notes", () => ({
    notes: "They care about how the team works.",
    expectedQuestion: "How do you decide what comes first?",
    shouldFollowUp: true,
  }));
  answer("interview_reply", (asked) => {
    const found = Object.values<Question>(QUESTIONS)
      .map((question) => ({ question, at: asked.search(question.asked) }))
      .sort((a, b) => a.at - b.at)
      .at(-1);
    const { answer, code }: Partial<Question> = found !== undefined && found.at >= 0 ? found.question : {};
    return {
      reply_message: answer ?? "Let me think about that for a moment.",
      coding_session_scope: code?.scope ?? "none",
      coding_files: code ? [{ path: "pair.py", language: "python", content: code.content }] : [],
      commit_message: code ? "Find the pair" : "",
      // As the model understood it, which may take a line more.
      question: "Which of all these things would you do first, and why? ".repeat(3),
      question_type: 1,
      reply_keywords: ["calm", "short"],
      explanation_message: "They want to hear how you work.",
      task_on_screen: "",
      alternative_question: "Could you say more about how you work with others?",
      alternative_reply: "I write things down, and I ask early. ".repeat(6),
    };
  });
  return { ...model, stop: () => mock.stop() };
}
