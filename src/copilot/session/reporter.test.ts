/*
 * Checks that the session log leaves repeated warnings alone until an entry of another level comes
 * in between.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "#lib/store";
import { createReporter } from "./reporter";
import type { SessionState } from "./sessionState";

test("an outage that both lanes tell of again and again is a line that stays, until there is other news", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "info").mockImplementation(() => {});
  const session = createStore({ sessionLog: [] } as unknown as SessionState);
  const { appendSessionLog } = createReporter(session);
  const lines = () => session.get().sessionLog.map(({ id, message }) => `${message} ${id}`);

  appendSessionLog("Lost.", "warn");
  appendSessionLog("Failed.", "warn");
  // The lines include their ids, so an entry that was removed and written anew would show as a
  // difference.
  const told = lines();
  appendSessionLog("Lost.", "warn");
  appendSessionLog("Failed.", "warn");
  expect(lines()).toEqual(told);

  // This info entry counts as news, so the next "Lost." replaces the old one and moves to the end.
  appendSessionLog("Back.");
  appendSessionLog("Lost.", "warn");
  expect(session.get().sessionLog.map(({ message }) => message)).toEqual(["Failed.", "Back.", "Lost."]);
});
