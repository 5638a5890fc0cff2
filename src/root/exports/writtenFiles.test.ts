/*
 * Checks what the notes on written files are worth when the window ends suddenly. Each crash keeps
 * the storage but begins the stores and the clock anew, so a note still waiting to be saved is
 * lost.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import { outside } from "../outside";
import { beginStores } from "../stores";
import { createClock } from "../testing";
import type { ExportTarget } from "./exportTargets";
import { isWrittenFrom, noteFile } from "./writtenFiles";

const NAME = "Ann Lee.pdf";
const write = (stamp: string) => noteFile({ name: NAME, key: "j1::p1", stamp });
const isCurrent = (stamp: string) => isWrittenFrom(NAME, { key: "j1::p1", stamp } as ExportTarget);

/** The window ends without a word and is opened again. */
function crash() {
  const clock = createClock();
  outside.after = clock.after;
  beginStores();
  return clock;
}

test("after a crash a file is at most written anew, and never taken for what it was before", () => {
  outside.storage = testStorage();
  const clock = crash();
  write("");
  write("first");
  expect(isCurrent("first")).toBe(true);
  // Neither note replaced a filled stamp, so both wait for the delayed save, which is due after
  // exactly 1000 ms.
  clock.pass(1000);
  crash();
  expect(isCurrent("first")).toBe(true);

  // Replaces the filled stamp "first" and is therefore saved at once, with no time passing before
  // the crash.
  write("");
  crash();
  expect(isCurrent("first")).toBe(false);
  write("");
  // Follows an empty stamp, so its save is delayed and lost. The storage still holds "", which
  // matches neither stamp.
  write("second");
  crash();
  expect([isCurrent("first"), isCurrent("second")]).toEqual([false, false]);
});
