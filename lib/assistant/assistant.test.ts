/*
 * Checks the assistant's text helpers on plain strings: telling a question or a request from other
 * talk, cutting it out of what was said, and carrying it through a message and back. Further tests
 * cover the must-know list, the evidence text and the notes read from a loosely written reply. No
 * test leaves state for another, so they may run in any order.
 */
import { describe, expect, test } from "vitest";
import { formatPipelineEvidence } from "./evidence";
import { composeLastMessage, readLastMessage } from "./message";
import { buildMustKnowItems, defaultQuestionsForType } from "./mustKnow";
import { normalizeInterviewNotes, parseLooseJson, toQuestionSentence, withInterviewerName } from "./notes";
import { isLikelyQuestion, isRequest, questionIn } from "./questions";

// A question mark alone does not decide. "We put a durable queue in front of it, right?" is a
// statement seeking a nod, while the same ending after "Which means" makes a question. Short
// echoes such as "Huh?" and "真的吗？" count as none.
test.each([
  ["Okay?", false],
  ["sure there?", false],
  ["Does that make sense?", false],
  ["Huh?", false],
  ["Tell me about your last project.", false],
  ["We put a durable queue in front of it, right?", false],
  ["Which means a queue in front of it, right?", true],
  ["Any questions?", true],
  ["Is Kafka new to you?", true],
  ["Has it shipped?", true],
  ["And the whole migration was done without downtime?", true],
  ["And the team followed the same playbook?", true],
  ["いつから働けますか？", true],
  ["そうなんですか？", false],
  ["你为什么离职？", true],
  ["真的吗？", false],
  ["چرا کار قبلی خود را ترک کردید؟", true],
])("%j is a question: %s", (text, expected) => {
  expect(isLikelyQuestion(text)).toBe(expected);
});

// What comes back is the last real question, without small talk after it: "Does that make sense?"
// and "Take your time." fall away. A missing question mark is added, but a request keeps its full
// stop. "Tell me of a time when you failed. What happened?" stays whole, since its second sentence
// needs the first.
test.each([
  ["Thanks for coming. How do you test your code", "How do you test your code?"],
  ["Which language do you like? Take your time.", "Which language do you like?"],
  ["How would you store it? Does that make sense?", "How would you store it?"],
  [
    "Fine. Tell me of a time when you failed. What happened?",
    "Tell me of a time when you failed. What happened?",
  ],
  ["Fine. Solve the task on the screen.", "Solve the task on the screen."],
  ["Did you find us well? Good. Tell me about a failure.", "Tell me about a failure."],
  ["How do you like Go? No, wait. Which language did you begin with", "Which language did you begin with?"],
  ["I explain what we do here. Write a function that adds them up.", "Write a function that adds them up."],
  ["We do that here as well. Any weaknesses?", "Any weaknesses?"],
  ["I was wondering how you test your code?", "I was wondering how you test your code?"],
  ["なるほど。一番得意なネタは？ゆっくり考えてください。", "一番得意なネタは？"],
  ["ممنون. چرا کار قبلی خود را ترک کردید؟", "چرا کار قبلی خود را ترک کردید؟"],
])("the question in %j", (said, question) => {
  expect(questionIn(said)).toBe(question);
});

// None of these ends in a question mark, and many open with padding such as "Okay, so" or "Thanks,
// Maya," that must not hide the request behind it.
test.each([
  "I'd be curious to hear how you decide what to test.",
  "We'd be interested to know why you left.",
  "Talk to me about your suppliers.",
  "Okay, so tell us a little more about your last job.",
  "Thanks, Maya, take me through how you would debug this.",
  "If you could just walk us through your resume.",
  "I'd like you to write a function that merges them.",
  "Please give us a quick overview of your career.",
  "Name one thing that you would change.",
  "Let's start with your current role.",
  "We would love to learn more about the team.",
  "Maybe introduce yourself.",
])("%j is a request", (said) => {
  expect(isRequest(said)).toBe(true);
});

// These share words with real requests, so matching "tell me" or "give me" is not enough. "Tell me
// about" breaks off before its topic, and "Could you tell me about your team?" has the form of a
// question.
test.each([
  "Tell me when you're ready.",
  "Let me tell you about us.",
  "Give me a moment to share my screen.",
  "I'd love to hear from you by Friday.",
  "You can tell us next week.",
  "Design is important to us.",
  "Could you tell me about your team?",
  "Tell me about",
])("%j is none", (said) => {
  expect(isRequest(said)).toBe(false);
});

test("a question comes back out of its message", () => {
  for (const isFollowUp of [true, false]) {
    // The second context holds a blank line itself, so reading the message back must not stop at
    // the first one.
    for (const extraContext of ["", "Stress\n\nKafka"]) {
      const asked = { question: "Why us?", isFollowUp, extraContext };
      expect(readLastMessage(composeLastMessage(asked))).toEqual(asked);
    }
  }
});

describe("must-know items", () => {
  // The answer is filled in by default because an item with a blank one is dropped, as "blank" is
  // below.
  const item = (question: string, answer = "Yes.") => ({ question, answer });

  test("are filled up to five with the questions that were not answered", () => {
    const given = [
      item("WHY are you interested in this role?"),
      item("a"),
      item("blank", " "),
      null,
      item("b"),
    ];
    // Of five entries, the blank answer and the null go, which leaves three; two default questions
    // then fill the list to five. Given items come first, in their order and spelling.
    expect(buildMustKnowItems(given, "Technical Screen").map(({ question }) => question)).toEqual([
      "WHY are you interested in this role?",
      "a",
      "b",
      "How much do you know about our company?",
      "Walk me through a recent project you owned end to end.",
    ]);
    // Seven answered items are cut to five, so the limit also holds without any filling.
    expect(
      buildMustKnowItems(
        [..."abcdefg"].map((question) => item(question)),
        "",
      ),
    ).toHaveLength(5);
  });

  test("follow the first type that the name contains", () => {
    expect(defaultQuestionsForType("Final panel round")).toEqual(defaultQuestionsForType("Panel"));
    // A name that matches no type still gets a list, and not an empty one.
    expect(defaultQuestionsForType("Coffee").at(-1)).toBe("What questions do you have for us?");
  });
});

test("evidence shows the sections that hold something", () => {
  // " 9 min " is trimmed, while 0 and null leave no line. Companies are joined by commas, but
  // products by semicolons.
  expect(
    formatPipelineEvidence({ metrics: [" 9 min ", 0, null], companies: ["A", "B"], products: ["P", "Q"] }),
  ).toBe(
    "=== Resume pipeline evidence (profile + job) ===\n\nKey metrics:\n- 9 min\n\nCompanies: A, B\n\nProducts/platforms: P; Q",
  );
  // Nothing usable gives an empty string, without even the heading. `map` also hands over the
  // index, so a second parameter added to the formatter would receive it here.
  expect([null, "text", { roles: [] }].map(formatPipelineEvidence)).toEqual(["", "", ""]);
});

describe("notes", () => {
  // Runs both steps as one: the reply is parsed, then normalized with `latest` to fall back on.
  const read = (reply: string, latest = "How does the team work?") =>
    normalizeInterviewNotes(parseLooseJson(reply), "", latest);

  test("are read out of prose, under any of their names", () => {
    // Each value needs some mending: the first two are joined into `notes`, with the double space
    // and "confidency" put right, "Follow UP" becomes true, "2" a number, and a bare topic a full
    // question.
    const given = {
      currentSituation: "Show  confidency.",
      candidateGuidance: "Be brief.",
      expectedQuestion: "Latency targets",
      shouldFollowUp: "Follow UP",
      questionType: "2",
      interviewerName: " Priya ",
    };
    expect(read(`Here: ${JSON.stringify(given)} Good luck.`)).toEqual({
      notes: "Show Confidence. Be brief.",
      expectedQuestion: "Could you clarify latency targets?",
      shouldFollowUp: true,
      questionType: 2,
      interviewerName: "Priya",
    });
  });

  test("guess what is missing, and keep a name once heard", () => {
    // "perhaps" is neither yes nor no and gives null, not false. The expected question falls back
    // to the latest one.
    expect(read('{"shouldFollowUp":"perhaps"}')).toMatchObject({
      expectedQuestion: "How does the team work?",
      shouldFollowUp: null,
      questionType: 3,
    });
    // Without any JSON the notes quote the latest question, cut from 200 characters to 180 and an
    // ellipsis. Here the follow-up is true, not null.
    expect(read("No JSON", "x".repeat(200))).toMatchObject({
      notes: expect.stringContaining(`"${"x".repeat(180)}…"`),
      shouldFollowUp: true,
    });
    const named = read('{"interviewerName":"Priya"}');
    // "N/A" counts as no name, so it does not overwrite "Priya".
    expect(withInterviewerName(named, read('{"interviewerName":"N/A"}')).interviewerName).toBe("Priya");
    // A blank first text gives way to the second, whose full stop turns into a question mark.
    expect(toQuestionSentence(" ", "Tell me more.")).toBe("Tell me more?");
    expect(toQuestionSentence("And how do you use Kafka?", "")).toBe("And how do you use Kafka?");
  });
});
