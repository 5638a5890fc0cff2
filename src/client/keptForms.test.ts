/*
 * Checks how a kept draft is laid over newer values when its form opens again, and when a draft is
 * stored or removed. Each opening reads the storage anew, so a second call with the same name
 * stands for a later visit.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { testStorage } from "../lib/testStorage";
import { openKeptForm } from "./keptForms";

beforeEach(() => {
  vi.stubGlobal("localStorage", testStorage());
});

test("what waited in a form takes back nothing that others changed meanwhile", () => {
  const seen = { time: "10:00", notes: "", link: "" };
  openKeptForm("interview", seen).keep({ ...seen, notes: "Bring the laptop.", link: "meet.test/me" });

  const now = { time: "11:00", notes: "", link: "meet.test/them" };
  const { base, edited } = openKeptForm("interview", now);
  expect(edited).toEqual({ time: "11:00", notes: "Bring the laptop.", link: "meet.test/me" });
  // Made from the old link, it is asked about when it is saved.
  expect(base).toEqual({ time: "11:00", notes: "", link: "" });
});

test("a form that is as it was takes no room on the device, nor does one that is so again", () => {
  const store = vi.spyOn(localStorage, "setItem");
  const remove = vi.spyOn(localStorage, "removeItem");
  const seen = { notes: "" };
  openKeptForm("interview", seen).keep({ notes: "" });
  expect(store).not.toHaveBeenCalled();
  openKeptForm("interview", seen).keep({ notes: "Bring the laptop." });
  // This opening finds the draft, whose base still has empty notes; going back to them equals that
  // base, so the entry is removed.
  openKeptForm("interview", seen).keep({ notes: "" });
  expect(remove).toHaveBeenLastCalledWith(store.mock.lastCall?.[0]);
});
