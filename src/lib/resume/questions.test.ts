import { expect, test } from "vitest";
import {
  applicationQuestionsFromMessages,
  formatElapsedMs,
  formatMilliUsd,
  generationCostMilliUsd,
  upsertApplicationQuestion,
} from "./questions";

test("a question asked again keeps its place and takes the later wording", () => {
  const list = [
    { question: "why us?", answer: "Old", updatedAt: 1 },
    { question: "Salary?", answer: "Fair", updatedAt: 1 },
  ];
  expect(upsertApplicationQuestion(list, "  Why   us? ", "New\r\nline ", 5)).toEqual([
    { question: "Why us?", answer: "New\nline", updatedAt: 5 },
    list[1],
  ]);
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
  expect(applicationQuestionsFromMessages(messages, 5)).toEqual([
    { question: "q1", answer: "A1b", updatedAt: 5 },
  ]);
});

test.each([
  [{ costMilliUsd: 12.6 }, 13],
  [{ costMilliUsd: 12.6, generationPerformance: { costMilliUsd: null } }, 0],
  [{ costMilliUsd: 12.6, generationPerformance: { costMilliUsd: "7" } }, 7],
  [{}, undefined],
])("%j costs %s", (result, cost) => {
  expect(generationCostMilliUsd(result)).toBe(cost);
});

test("costs and times in words", () => {
  expect([12.4, -5, "", "x", undefined].map(formatMilliUsd)).toEqual([
    "12 mUSD",
    "0 mUSD",
    "0 mUSD",
    undefined,
    undefined,
  ]);
  expect([999.6, -5, 1500, 61_234, Number.NaN].map(formatElapsedMs)).toEqual([
    "1000ms",
    "0s",
    "1.5s",
    "61.2s",
    "0s",
  ]);
});
