import { expect, test } from "vitest";
import {
  formatSessionDuration,
  removeSessionArtifact,
  sessionMediaKind,
  upsertSessionArtifact,
} from "./sessionArtifacts";

const empty = { captionsOnServer: false, lineCount: 0 };

test.each([
  [{ ...empty, recordingPath: "/call.webm", lineCount: 9 }, "Recording"],
  [{ ...empty, recordingPath: " ", transcriptPath: "/call.txt" }, "Captions"],
  [{ ...empty, captionsOnServer: true }, "Captions"],
  [{ ...empty, lineCount: 1 }, "Captions"],
  [empty, "Synced session"],
])("a session saved with %j is listed as %s", (session, label) => {
  expect(sessionMediaKind(session).label).toBe(label);
});

test("a session that is saved again takes its own place, and the newest stands first", () => {
  const session = (id: string, startedAt: number) => ({ ...empty, id, interviewId: "", startedAt });
  const interview = { id: "panel", sessionArtifacts: [session("b", 2), session("a", 1)] };
  const saved = upsertSessionArtifact(interview, { ...session("a", 3), lineCount: 4 });
  expect(saved.sessionArtifacts).toMatchObject([
    { id: "a", interviewId: "panel", lineCount: 4 },
    { id: "b" },
  ]);
  expect(removeSessionArtifact(saved, "a").sessionArtifacts).toMatchObject([{ id: "b" }]);
  expect(removeSessionArtifact(saved, " ")).toBe(saved);
});

test.each([
  [3_725_000, "1h 2m"],
  [125_000, "2m 5s"],
  [42_000, "42s"],
  [-5000, "0s"],
  [undefined, "0s"],
])("a session that ended after %s ms lasted %s", (endedAt, text) => {
  expect(formatSessionDuration({ startedAt: 0, endedAt })).toBe(text);
});
