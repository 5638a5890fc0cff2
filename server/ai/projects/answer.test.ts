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
