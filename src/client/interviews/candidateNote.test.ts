/*
 * Checks the note about a candidate: its paragraphs in order, and the renewal of a work history
 * held in an older note.
 */
import { expect, test } from "vitest";
import { buildCandidateContextNote, PROFILE_WORK_HISTORY_HEADING } from "./candidateNote";

const job = {
  id: "1",
  company: "Lumen",
  role: "Engineer",
  location: "",
  start: "2021",
  end: "",
  products: "",
};
const contact = { phone: "", email: "", address: "", linkedin: " in/ada ", github: "", otherLinks: [] };
const profile = { name: "Backend", fullName: "Ada Park", bio: "", contact, experience: [job] };

test("the note names the candidate, the work history and the agenda", () => {
  // A blank line parts the paragraphs, while the work history uses single line breaks and stays
  // one entry. The empty end date, location and bio show a placeholder, a placeholder and nothing
  // at all.
  expect(buildCandidateContextNote({ profile, meetingNotes: "Pairing" }).split("\n\n")).toEqual([
    "Candidate: Ada Park",
    "Profile: Backend",
    `${PROFILE_WORK_HISTORY_HEADING}\n1. Lumen - Engineer (2021-?) · Location`,
    "LinkedIn: in/ada",
    "Agenda notes: Pairing",
  ]);
});

test("a note written at registration gets the work history of today", () => {
  // This first note lists Lumen, which must vanish when it comes back as the personal note.
  const personalNote = buildCandidateContextNote({ profile });
  const experience = [{ ...job, company: "Northwind", products: "Billing" }];
  const note = buildCandidateContextNote({ profile: { ...profile, experience }, personalNote });
  expect(note).not.toContain("Lumen");
  expect(note).toContain("\n   Products/systems I worked on (expand into technical prep notes): Billing");
});
