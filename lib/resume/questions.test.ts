/*
 * Checks how questions and answers are cleaned, matched regardless of case and spacing, and
 * gathered from a chat.
 */
import { expect, test } from "vitest";
import { applicationQuestionsFromMessages, upsertApplicationQuestion } from "./questions";

test("a question asked again keeps its place and takes the later wording", () => {
  const list = [
    { question: "why us?", answer: "Old", updatedAt: 1 },
    { question: "Salary?", answer: "Fair", updatedAt: 1 },
  ];
  expect(upsertApplicationQuestion(list, "  Why   us? ", "New\r\nline ", 5)).toEqual([
    { question: "Why us?", answer: "New\nline", updatedAt: 5 },
    list[1],
  ]);
  // A blank answer adds nothing. The result is a copy of the list, so it is compared by content
  // and not by identity.
  expect(upsertApplicationQuestion(list, "Why us?", " ", 5)).toEqual(list);
});

test("failed answers never become an application's answers", () => {
  const messages = [
    ["assistant", "Ask me"],
    ["user", "Q1"],
    ["assistant", "A1"],
    ["user", "Q2"],
    ["assistant", "Error: Failed to get response"],
    ["user", "q1"],
    ["assistant", "A1b"],
    ["user", "Q3"],
  ].map(([role, content]) => ({ role: role as "user" | "assistant", content }));
  // Q2 drops out for its error reply and Q3 for having none.
  expect(applicationQuestionsFromMessages(messages, 5)).toEqual([
    { question: "q1", answer: "A1b", updatedAt: 5 },
  ]);
});
