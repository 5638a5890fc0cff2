import { expect, onTestFinished, test } from "vitest";
import { openModel } from "../model";
import { says, startRawEndpoint } from "../testEndpoint";
import { projectAnswerTask } from "./answer";

test("a model is told the day where the person is who asks, and that on which each entry was filed", async () => {
  const { url, asked, stop } = await startRawEndpoint(() => says('{"answer":"Today.","sources":[]}'));
  onTestFinished(stop);
  const now = Date.parse("2026-03-02T02:00Z");
  const model = openModel({ url, name: "some-model", key: "" }, { now: () => now, print() {} });
  const question = {
    question: "When is my interview?",
    instructions: "",
    history: [],
    sources: [
      {
        id: "1",
        title: "Interview",
        kind: "source",
        occurredAt: now,
        isTimed: true,
        text: "Bring a laptop.",
      },
      // Midnight in Tokyo.
      {
        id: "2",
        title: "Diary",
        kind: "source",
        occurredAt: Date.parse("2026-03-01T15:00Z"),
        text: "Slept.",
      },
    ],
    unreadFiles: [],
    pictures: [],
    sourcePictures: [],
  } as const;
  await projectAnswerTask.withModel(model, question, { timeZone: "America/Los_Angeles" });
  const [system, said] = asked[0].messages;
  expect(system.content).toMatch(/Today is Sunday,? 1 March 2026/);
  expect(said.content).toContain("source 1 (source, 1 March 2026): Interview");
  expect(said.content).toContain("source 2 (source, 2 March 2026): Diary");
});

test("the built-in writer quotes all that fits best, also where it stands in one book", async () => {
  const source = (id: string, text: string) => ({ id, title: `${id}.pdf`, kind: "source", text }) as const;
  const { reply, citations } = await projectAnswerTask.builtIn({
    question: "When does the harbour bridge open?",
    instructions: "",
    history: [],
    sources: [
      source("book", "The harbour bridge opens at noon."),
      source("notes", "The harbour is cold."),
      source("book", "Ships wait until the harbour bridge opens."),
    ],
    unreadFiles: [{ name: "tariff.pdf", isSlow: true }],
    pictures: [],
    sourcePictures: [],
  });
  expect(reply).toMatch(
    /^From book.pdf:\n\n> The harbour bridge opens at noon.\n\n> Ships wait .*\n\ntariff.pdf takes too long to read.\n\n\*The built-in/i,
  );
  expect(citations).toEqual([{ materialId: "book", title: "book.pdf" }]);
});
