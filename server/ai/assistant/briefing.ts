import type { ResumeContent } from "#lib/records/resume";
import { asRecord, trimmedText } from "#lib/values";
import { resumeForModel } from "../application/facts";
import { sentencesOf } from "../matching";
import { asData, postingAsData } from "../model";

/** What a person gave the assistant before an interview. Every answer stands on it. */
export interface Briefing {
  interviewType: string;
  jobDescription: string;
  personalNote: string;
  /** What the window wrote at its beginning, from the interview and the profile. It may have written nothing. */
  givenNote?: string;
  /** What tailoring found out. The window writes it into the personal note, and into the steering note. */
  evidence: string;
  resumeText: string;
  /** Null for a resume that came as text. */
  resume: ResumeContent | null;
}

export interface Languages {
  /** Of notes and explanations. */
  assistLanguage: string;
  /** Of what is spoken. */
  answerLanguage: string;
}

/** Nobody says these aloud. Years and sums are no telephone numbers. An address is tried only where a word begins. */
const CONTACT_DETAILS =
  /^LinkedIn: .*$|(?<![^\s@])[^\s@]+@[^\s@]+\.[^\s@]+|\b(?:https?:\/\/|www\.|linkedin\.com|github\.com)\S*|\+\d[\d ().-]{6,}\d|\(\d{3}\) ?\d{3}[ .-]?\d{4}|\b\d{3}[ .-]\d{3}[ .-]\d{4}\b/gim;

const withoutContact = (text: string) => text.replace(CONTACT_DETAILS, "");

function resumeOf({ resume, resumeText }: Briefing): string {
  if (!resume) return withoutContact(resumeText);
  const { address } = asRecord(resume.contact);
  return resumeForModel({ ...resume, contact: { address: trimmedText(address) } });
}

/** The window puts these into the note: what the person wrote stands before, between and after them. */
const AGENDA = "Agenda notes: ";
export const SETTINGS_IN_NOTE = /(?<!\s)\s*Translation settings:[\s\S]*$/;

/** What the person wrote is theirs to steer with. A calendar's notes and the evidence came from others. */
function partsOfNote({ personalNote, givenNote = "", evidence }: Briefing): { own: string; agenda: string } {
  const note = personalNote.replace(SETTINGS_IN_NOTE, "");
  const at = evidence ? note.lastIndexOf(evidence) : -1;
  const [before, after] = at < 0 ? [note, ""] : [note.slice(0, at), note.slice(at + evidence.length)];
  const givenEnd = before.startsWith(givenNote) && givenNote ? givenNote.length : before.length;
  const [given, typed] = [before.slice(0, givenEnd), before.slice(givenEnd)];
  const [own = "", ...agenda] = given.split(AGENDA);
  return {
    own: withoutContact([own, typed, after].map((part) => part.trim()).join("\n\n")).trim(),
    agenda: agenda.join(AGENDA).trim(),
  };
}

/** The window begins these parts of the note. What they say stands in the resume, too. */
const FROM_PROFILE = /^(?:Candidate|Profile|LinkedIn): |^Profile work experience \(/;

/** What the person wrote down for themselves. */
export function privateNotes(briefing: Briefing): string[] {
  const parts = partsOfNote(briefing).own.split(/\n{2,}/);
  // The profile's bio stands there twice, once from the day of the registration.
  return [...new Set(parts.filter((part) => !FROM_PROFILE.test(part)).flatMap(sentencesOf))];
}

/** The person's own facts first, then the posting: endpoints keep a beginning that stays the same. */
export function briefingForModel(briefing: Briefing): string {
  const { own, agenda } = partsOfNote(briefing);
  return [
    asData("resume", resumeOf(briefing)),
    own && `The candidate's own notes, which you heed:\n${own}`,
    briefing.evidence && asData("what resume and posting have in common", briefing.evidence),
    agenda && asData("notes in the calendar", agenda),
    postingAsData(briefing.jobDescription),
    `The interview is of this type: ${briefing.interviewType}`,
  ]
    .filter(Boolean)
    .join("\n\n");
}

export const SPOKEN_STYLE = `Answers are read aloud at a glance: first person, short plain sentences, the direct answer first, then one concrete example, about 60 to 130 words in two or three short paragraphs. No markdown, headings or lists in them.
Claim only what the resume or the candidate's notes show: no employer, figure, tool or event that they lack. Where the candidate lacks what is asked for, say so in one honest sentence, and go on with what comes closest.
Where a question asks for a story, and neither resume nor notes have one, tell how the candidate goes about such a thing, without an event, and end with a line in brackets that asks them for an example of their own.
The notes are private. What they tell of pay, of other people and of reasons to leave steers your answer, and is said aloud only where it is asked for, in a form that an employer may hear.`;
