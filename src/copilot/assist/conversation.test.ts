import { expect, test } from "vitest";
import {
  detectSpeakerTurn,
  laneSpeechText,
  latestFinalInterviewerText,
  newInterviewerSegment,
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
  expect(detectSpeakerTurn(linesOf("1: Why?", "me: So.", "me: And."))).toBe("interviewer:1→me:2");
  expect(detectSpeakerTurn(linesOf("me: Hello.", "1: Why?", "2: How?"))).toBeNull();
  expect(detectSpeakerTurn(linesOf("1: Why?", "me: So~"))).toBeNull();
});

test("a segment takes the words still being heard, and they are not sent again", () => {
  const lines = linesOf("1: Old.", "me: Yes.", "1: New.", "1: And why~");
  expect(newInterviewerSegment(lines, "l0")).toEqual({ captionText: "New. And why", lastLineId: "l3" });
  expect(latestFinalInterviewerText(lines)).toBe("New.");
  expect(newInterviewerSegment(linesOf("1: Old.", "me: Yes.", "1: New.", "1: And why so?"), "l3")).toBeNull();
  expect(laneSpeechText(lines, "interviewer", true)).toEqual(["Old.\n\nNew. And why"]);
  expect(laneSpeechText(lines, "interviewer", false)).toEqual(["Old.\n\nNew."]);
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
