import { expect, test, vi } from "vitest";
import { testStorage } from "../lib/testStorage";
import { openKeptForm } from "./keptForms";

test("what waited in a form takes back nothing that others changed meanwhile", () => {
  vi.stubGlobal("localStorage", testStorage());
  const seen = { time: "10:00", notes: "", link: "" };
  openKeptForm("interview", seen).keep({ ...seen, notes: "Bring the laptop.", link: "meet.test/me" });

  const now = { time: "11:00", notes: "", link: "meet.test/them" };
  const { base, edited } = openKeptForm("interview", now);
  expect(edited).toEqual({ time: "11:00", notes: "Bring the laptop.", link: "meet.test/me" });
  // Made from the old link, it is asked about when it is saved.
  expect(base).toEqual({ time: "11:00", notes: "", link: "" });
});
