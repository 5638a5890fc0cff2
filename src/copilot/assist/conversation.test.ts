import { expect, test } from "vitest";
import {
  detectSpeakerTurn,
  hasOpenQuestion,
  heardSoFar,
  laneSpeechText,
  latestFinalInterviewerText,
  newInterviewerSegment,
  openRequest,
} from "./conversation";
import { groupCaptionTurns, turnAtOffset } from "./turns";

/** "me: …" is the candidate, "2: …" the interviewer's second voice; a line that ends in "~" is still being heard. */
function linesOf(...said: string[]) {
  return said.map((line, ts) => {
    const [voice, text] = line.split(": ");
    const speaker =
      voice === "me"
        ? { speaker: "candidate" as const }
        : { speaker: "interviewer" as const, sonioxSpeaker: voice };
    return {
      id: `l${ts}`,
      ts,
      offsetMs: 1000 * (ts + 1),
      text: text.replace("~", ""),
      pending: text.endsWith("~"),
      ...speaker,
    };
  });
}

test("a turn is a change between candidate and interviewer, in finished lines", () => {
  expect(detectSpeakerTurn(linesOf("1: Why?", "me: So."))).toBe("interviewer:1→me:1");
  // Each further line makes it another one: the notes of a task must not be of its first words.
  expect(detectSpeakerTurn(linesOf("1: Why?", "me: So.", "me: And."))).toBe("interviewer:1→me:2");
  expect(detectSpeakerTurn(linesOf("me: Hello.", "1: Why?", "2: How?"))).toBeNull();
  expect(detectSpeakerTurn(linesOf("1: Why?", "me: So~"))).toBeNull();
});

test.each([
  ["Tell me about a ti", "Tell me about a time when you failed.", "when you failed."],
  ["How do you test", "How do you test?", undefined],
  ["What are you gonna", "What are you going to", undefined],
  ["We use cough car. How", "We use Kafka. How do you like it?", "do you like it?"],
  ["So you left", "So you left. Why?", "Why?"],
  ["", "Why?", "Why?"],
  ["寿司職", "寿司職人になったきっかけは？", "人になったきっかけは？"],
  ["仕入れは", "仕入れは？", undefined],
])("after %j, what is new in %j is %j", (before, now, isNew) => {
  const heard = heardSoFar(linesOf("me: Yes.", `1: ${before}~`));
  const lines = linesOf("me: Yes.", `1: ${now}`);
  expect(newInterviewerSegment(lines, heard)?.captionText).toBe(isNew);
});

test("a segment takes the words still being heard, and names the question in them", () => {
  const lines = linesOf("1: Old.", "me: Yes.", "1: Thanks.", "1: Why Go? And why~");
  const heard = heardSoFar(linesOf("1: Old.", "me: Yes.", "1: Thanks.", "1: Why~"));
  expect(newInterviewerSegment(lines, heard)).toEqual({ captionText: "Go? And why", question: "Why Go?" });
  expect(latestFinalInterviewerText(lines)).toBe("Thanks.");
  expect(laneSpeechText(lines, "interviewer", true)).toEqual(["Old.\n\nThanks. Why Go? And why"]);
  expect(laneSpeechText(lines, "interviewer", false)).toEqual(["Old.\n\nThanks."]);
});

test("a request that the candidate has answered by themselves is no longer the question", () => {
  const answer = "me: That was in March, when the fog came in and both of my tugs had left.";
  const lines = linesOf("1: Tell me about a difficult night.", answer, "1: Good. And your notice period?");
  expect(newInterviewerSegment(lines, new Map())?.question).toBe("And your notice period?");
  expect(newInterviewerSegment(lines.slice(0, 2), new Map())?.question).toMatch("difficult night");
});

test("a question is open until the candidate is well into an answer", () => {
  const heard = heardSoFar(linesOf("1: Why Kafka?"));
  const isOpen = (...said: string[]) => hasOpenQuestion(linesOf("1: Why Kafka?", ...said), heard);
  expect(isOpen("1: Take your time.")).toBe(false);
  expect(isOpen("1: And why Go?", "me: Sure, good question.", "1: No hurry.")).toBe(true);
  expect(isOpen("1: And why Go?", "me: We had used it for years when I joined, and it was fast.")).toBe(
    false,
  );
  expect(isOpen("1: We put a queue in front of it, right?", "1: And it held.")).toBe(false);
  expect(isOpen("1: 仕入れはどうしていますか？", "me: そうですね、いい質問ですね。")).toBe(true);
  expect(isOpen("1: 仕入れはどうしていますか？", "me: 毎朝中央市場へ行って、魚を自分で選びます。")).toBe(
    false,
  );
});

test("a short question is open by what stands before it in the same turn", () => {
  const isOpen = (...said: string[]) => hasOpenQuestion(linesOf(...said), new Map());
  expect(isOpen("1: That works for us.", "1: And your notice period?")).toBe(true);
  expect(isOpen("1: Ha, I can live with that. Any weaknesses?", "me: Well.")).toBe(true);
  expect(isOpen("1: That is what we do as well.", "me: Then we sold it.", "1: Really?")).toBe(false);
  expect(isOpen("1: That is what we do as well.", "me: Then we sold it.", "1: Oh, did it?")).toBe(false);
});

test.each([
  ["Good. Let's start", "Good. Let's start with your current role.", "Let's start with your current role."],
  ["Good. Tell me about", "Good. Tell me about your current role.", ""],
  ["Good. Tell me about it.", "Good. Tell me about it. Now describe your role.", "Now describe your role."],
])("after %j, what is asked for in %j is %j", (before, now, request) => {
  expect(openRequest(linesOf(`1: ${now}`), heardSoFar(linesOf(`1: ${before}~`)))).toBe(request);
});

test("of an hour without a break, the last ten minutes are sent", () => {
  const lines = linesOf(`1: ${"And so we went on. ".repeat(1000)}What would you do?`);
  const { captionText, question } = newInterviewerSegment(lines, new Map())!;
  expect(captionText.length).toBeGreaterThan(11_990);
  expect(captionText.length).toBeLessThanOrEqual(12_000);
  expect(captionText).toMatch(/^(?:And|so|we|went|on\.) /);
  expect(question).toBe("What would you do?");
  expect(latestFinalInterviewerText(lines)).toBe(captionText);
});

test("stored lines become turns, which a position of the recording selects", () => {
  const turns = groupCaptionTurns(linesOf("1: One.", "me:  ", "1: Two.", "2: Three."));
  expect(turns).toMatchObject([
    { text: "One. Two.", lineIds: ["l0", "l2"], offsetMs: 1000, ts: 2 },
    { text: "Three." },
  ]);
  expect([999, 1000, 3999, 4000].map((offset) => turnAtOffset(turns, offset)?.id)).toEqual([
    undefined,
    "l0",
    "l0",
    "l3",
  ]);
});
