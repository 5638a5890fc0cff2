import { expect, test } from "vitest";
import type { AnswerDisplayPayload } from "#bridge";
import { defaultAssistantSnapshot } from "#lib/assistant/snapshot";
import type { CodingSolution } from "#lib/coding/codingRecords";
import { createStore, patchStore } from "#lib/store";
import type { CaptionLine } from "../captions/captionsState";
import { initialCoding } from "../coding/codingState";
import { createContext } from "../context";
import type { CopilotInputs } from "../copilotInputs";
import { buildOverlayCodingPayload } from "./codingPayload";
import { followOverlay } from "./overlay";

function follow() {
  const answerOverlay = createStore({ enabled: true });
  const inputs = {
    answerOverlay,
    profiles: createStore([]),
    interviews: createStore({ activeInterview: null }),
  };
  const sent: (Partial<AnswerDisplayPayload> | "clear")[] = [];
  const { state, ...context } = createContext(inputs as unknown as CopilotInputs, {
    copilotAnswerDisplayUpdate: async (payload) => ({ ok: sent.push(payload) > 0 }),
    copilotAnswerDisplayClear: async () => ({ ok: sent.push("clear") > 0 }),
  });
  const stop = followOverlay({ state, ...context });
  /** What the overlay was told since the last look. */
  const told = () => Promise.resolve().then(() => sent.splice(0));
  return { answerOverlay, state, stop, told };
}

const noticed = (text: string) => ({ statusLabel: text, statusDetail: text });

test("a reply reaches the overlay stage by stage, and so does its failure", async () => {
  const { state, told } = follow();
  expect(await told()).toMatchObject([
    { question: "Waiting for context...", answer: "", statusLabel: "Idle" },
  ]);

  patchStore(state.session, { phase: "capturing" });
  patchStore(state.captions, {
    captionLines: [{ id: "1", ts: 1, speaker: "interviewer", text: "Why us?", pending: false }],
  });
  expect(await told()).toMatchObject([
    { question: "Why us?", statusLabel: "Listening", transcriptBubbles: [{ id: "1" }] },
  ]);

  patchStore(state.assist, {
    isGeneratingReply: true,
    askedText: "So, why now",
    previousAnswer: "Old",
  });
  const old = { question: "So, why now", previousAnswer: "Old", keywords: [] };
  expect(await told()).toMatchObject([{ ...old, answer: "", answerStreaming: true }]);
  patchStore(state.assist, { streamingReplyText: "New" });
  expect(await told()).toMatchObject([{ ...old, answer: "New" }]);
  patchStore(state.assist, {
    isGeneratingReply: false,
    streamingReplyText: "",
    replyFailure: "The AI is busy.",
  });
  expect(await told()).toMatchObject([{ ...old, answer: "", ...noticed("The AI is busy.") }]);
  patchStore(state.session, { stoppedText: "Captions and recording stopped" });
  expect(await told()).toMatchObject([noticed("Captions and recording stopped")]);
  patchStore(state.session, { stoppedText: "" });
  patchStore(state.assist, { replyFailure: "", openRequest: "Describe it." });
  expect(await told()).toMatchObject([
    { question: "Describe it.", previousAnswer: "Old", ...noticed("Press Ctrl+Space for an answer") },
  ]);
});

test("what may be a request has the key named until the candidate answers, and leaves the answer where it is read", async () => {
  const { state, told } = follow();
  const line = { id: "1", ts: 1, pending: true, speaker: "interviewer" as const, text: "Und Ihr Team" };
  const hear = (...captionLines: CaptionLine[]) => patchStore(state.captions, { captionLines });
  patchStore(state.session, { phase: "capturing" });
  patchStore(state.assist, { autoReplyEnabled: true });
  // All that is left of the last answer after a restart.
  const messages = [
    { role: "interviewer" as const, text: "Why us?\nA task" },
    { role: "candidate" as const, text: "Old" },
  ];
  patchStore(state.preparation, { assistantSnapshot: { ...defaultAssistantSnapshot, messages } });
  hear(line);
  const read = { question: "Why us?", answer: "Old" };
  expect(await told()).toMatchObject([{ statusLabel: "Listening", ...read }]);
  const asked = { ...line, text: "Und Ihr Team.", pending: false };
  hear(asked);
  const calm = { ...read, statusDetail: "", previousAnswer: "", answerStreaming: false };
  expect(await told()).toMatchObject([{ statusLabel: "Press Ctrl+Space for an answer", ...calm }]);
  patchStore(state.assist, { openQuestion: "Why?" });
  expect(await told()).toMatchObject([{ statusLabel: "Listening" }]);
  patchStore(state.assist, { openQuestion: "" });
  hear(asked, { ...line, id: "2", ts: 2, speaker: "candidate", text: "Wir sind fünf. ".repeat(4) });
  expect(await told()).toMatchObject([{ statusLabel: "Listening" }]);
});

test("code and transcript travel when they change, and what was missed while the overlay was off is made up", async () => {
  const { answerOverlay, state, told } = follow();
  await told();
  patchStore(state.assist, { autoReplyEnabled: true });
  const [update] = await told();
  expect(update).not.toHaveProperty("codingPreview");
  expect(update).not.toHaveProperty("transcriptBubbles");
  patchStore(state.session, { status: "Not shown there" });
  expect(await told()).toEqual([]);
  answerOverlay.set({ enabled: false });
  patchStore(state.coding, { liveCodeDraft: "pass" });
  expect(await told()).toEqual([]);
  answerOverlay.set({ enabled: true });
  expect(await told()).toMatchObject([{ codingPreview: "pass", captures: [] }]);
});

test("the overlay is emptied with the interview, and nothing follows the last time", async () => {
  const { state, stop, told } = follow();
  patchStore(state.session, { phase: "ending" });
  await told();
  patchStore(state.session, { phase: "closed" });
  expect(await told()).toMatchObject(["clear", { autoNotesEnabled: true }]);
  patchStore(state.coding, { liveCodeDraft: "late" });
  stop();
  expect(await told()).toEqual(["clear"]);
});

test("a large solution is cut to what the overlay can show", () => {
  const files = Array.from({ length: 60 }, (_, at) => ({
    path: `s/${at}.py`,
    language: "python",
    content: "x".repeat(20_000),
  }));
  const commitHistory = Array.from({ length: 14 }, (_, index) => ({
    index,
    message: "",
    isBaseline: index === 0,
    files: [],
  }));
  const solution = {
    id: "s",
    folderName: "s",
    title: " ",
    files,
    commitHistory,
  } as unknown as CodingSolution;
  const payload = buildOverlayCodingPayload({
    ...initialCoding,
    liveCodingSession: { solutions: [solution], activeSolutionId: "gone" },
    activeCodingFilePath: "missing.go",
    liveCodeDraft: "draft",
  });
  const [{ files: inSolution, commits }] = payload.codingSolutions;
  expect(payload).toMatchObject({
    codingFileCount: 48,
    codingPreview: "draft",
    codingActivePath: "s/0.py",
    codingSolutionLabel: "s",
  });
  expect([payload.codingFiles[0].content.length, inSolution[0].content.length]).toEqual([16_000, 12_000]);
  expect([commits.length, commits[0].index, commits[0].label]).toEqual([10, 4, "Follow-up"]);
});
