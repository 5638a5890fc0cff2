import { expect, test } from "vitest";
import { sessionMediaKind } from "./sessionArtifacts";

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
