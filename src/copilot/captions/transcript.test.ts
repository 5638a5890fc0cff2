/*
 * Plays recogniser results through `applyCaptionResult` into a transcript and reads the lines back
 * from its store, so that tokens, tracks and lines are tested together. The tracks live as long as
 * one `openTranscript`, and each call of `result` builds on those before it, so the order of calls
 * is part of each case. The last test checks punctuation alone.
 */
import { expect, test } from "vitest";
import type { CaptionSpeaker } from "#bridge";
import { createStore } from "#lib/store";
import { initialCaptions } from "./captionsState";
import { candidateContextText, interviewerContextText, mergeCaptionRuns } from "./lines";
import { tidyCaptionPunctuation } from "./text";
import { applyCaptionResult } from "./tokens";
import { createTranscript } from "./transcript";

/** A token is written "text", "~text" while it may change, and "2:text" with its speaker. */
function openTranscript() {
  const store = createStore(initialCaptions);
  const { upsertCaptionLine, swapSpeakers } = createTranscript(store, () => {});
  const tracks = { candidate: new Map(), interviewer: new Map() };
  const result = (kind: CaptionSpeaker, written: string[], finished = false) => {
    const tokens = written.map((token) => {
      // "2:~How" gives speaker "2", the open mark and the text "How". Without a number the speaker
      // is undefined, and the token stays with the voice before it, or with voice 1 at the start.
      const [, speaker, open, text] = /^(?:(\d):)?(~?)(.*)$/.exec(token) ?? [];
      return { text, speaker, is_final: !open };
    });
    const event = { type: "soniox.result", tokens, finished } as const;
    for (const update of applyCaptionResult(tracks[kind], kind, kind, event)) upsertCaptionLine(update);
  };
  const lines = () => store.get().captionLines;
  const read = (list = lines()) =>
    list.map((line) => `${line.speaker}${line.sonioxSpeaker ?? ""}: ${line.text}${line.pending ? "…" : ""}`);
  return { result, lines, read, swapSpeakers };
}

test("an utterance is one line, which is finished when no word of it is in doubt", () => {
  const { result, read } = openTranscript();
  result("candidate", ["~I sea"]);
  result("candidate", ["I", " see", "~ the"]);
  expect(read()).toEqual(["candidate: I see the…"]);
  result("candidate", [" that", " .", "<end>"]);
  result("candidate", ["<end>"]);
  result("candidate", ["Next", "~ word"]);
  // A finished result closes the tracks without reading its tokens. The open " word" is dropped
  // too, because "Next" is already settled.
  result("candidate", [" ignored"], true);
  result("candidate", ["Transcribe only", " in English."]);
  expect(read()).toEqual(["candidate: I see that.", "candidate: Next"]);
});

test("each interviewer has lines of their own, in the order in which they spoke", () => {
  const { result, lines, read } = openTranscript();
  // " too." has no number and follows voice 2. "One." is complete at once, so "Three." gets a line
  // of its own although the voice is the same.
  result("interviewer", ["One.", "2:Two", " too.", "1:Three."]);
  result("interviewer", ["1:Four."]);
  expect(read(mergeCaptionRuns(lines()))).toEqual([
    "interviewer1: One.",
    "interviewer2: Two too.",
    "interviewer1: Three. Four.",
  ]);
});

test("open words that are given to another voice, or taken back, do not stay", () => {
  const { result, lines, read } = openTranscript();
  result("interviewer", ["~How"]);
  const [{ id }] = lines();
  result("interviewer", ["2:~How do you"]);
  // Voice 1 had nothing settled, so voice 2 takes over its line, and the id stays the same.
  expect([read(), lines()[0].id]).toEqual([["interviewer2: How do you…"], id]);
  result("interviewer", ["2:How do you test", "1:~Right"]);
  // "Right" was never settled and is missing from this result, so its line is taken over by voice
  // 2 and now reads "?".
  result("interviewer", ["2:~?"]);
  expect(read()).toEqual(["interviewer2: How do you test", "interviewer2: ?…"]);
});

test("a new word leaves the runs before it as they are", () => {
  const { result, lines } = openTranscript();
  for (const text of ["One.", "Two."]) result("interviewer", [text]);
  result("candidate", ["~Well"]);
  const [before] = mergeCaptionRuns(lines());
  result("candidate", ["~Well then"]);
  // `toBe` asks for the same record, not an equal one: the joined run is reused as long as its
  // lines are unchanged.
  expect(mergeCaptionRuns(lines())[0]).toBe(before);
  expect(interviewerContextText(lines(), true)).toBe("One. Two.");
  // The candidate's line is still pending, so it counts during the call and is left out
  // afterwards.
  expect([true, false].map((isLive) => candidateContextText(lines(), isLive))).toEqual(["Well then", ""]);
});

test("swapping turns the lines round that are there, and those to come", () => {
  const { result, read, swapSpeakers } = openTranscript();
  result("candidate", ["~Hel"]);
  swapSpeakers();
  // The result still comes from the candidate's lane, and the line begun before the swap is
  // continued under its new side.
  result("candidate", ["Hello."]);
  result("candidate", ["Again."]);
  expect(read()).toEqual(["interviewer: Hello.", "interviewer: Again."]);
});

// The first two cases are corrected; the other three are mapped to themselves, because marks
// inside numbers, names and addresses must stay as they are.
test.each([
  ["Yes ,we did .Then I left !Why ?", "Yes, we did. Then I left! Why?"],
  ["It works.I know;really:yes,2 times", "It works. I know; really: yes, 2 times"],
  ...[
    "Version 3.5 at 10:30 costs 1,000.",
    "We use node.js, ASP.NET and .NET in the U.S.",
    "See https://example.com... really?!",
  ].map((text) => [text, text]),
])("%j is tidied to %j", (said, tidy) => {
  expect(tidyCaptionPunctuation(said)).toBe(tidy);
});
