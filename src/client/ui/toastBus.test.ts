/*
 * Checks that subscribers get real messages but neither blanks nor cancellation notices, and
 * nothing once they have stopped.
 */
import { expect, it } from "vitest";
import { publishToast, subscribeToasts } from "./toastBus";

it("passes on what is worth reading", () => {
  const shown: string[] = [];
  const stop = subscribeToasts(({ message }) => shown.push(message));
  // Mentions an abort, yet tells of a failure, so it must pass.
  const refusal = "The import was aborted by the server.";
  for (const message of [" ", "Request was cancelled.", "cancelled", refusal]) publishToast({ message });
  stop();
  publishToast({ message: "Nobody listens" });
  expect(shown).toEqual([refusal]);
});
