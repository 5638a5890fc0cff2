/** The preparation form follows the active interview, without taking away what the person has changed in it. */

import { callServer } from "#client/backend/callServer";
import { type Draft, openDraft } from "#client/drafts";
import { buildCandidateContextNote } from "#client/interviews/candidateNote";
import { formatPipelineEvidence } from "#lib/assistant/evidence";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import {
  buildInterviewJobText,
  checkInterviewResumeAvailable,
  needsManualCopilotPrep,
  resumeToPlainText,
} from "#lib/resume/content";
import { derive, patchStore } from "#lib/store";
import { type CopilotContext, candidateOf, interviewKey } from "../context";
import { CANCELLED_TEXT } from "../session/sessionState";
import { emptyFields, type FormFields, type FormState, initialForm } from "./formState";

export type Form = ReturnType<typeof createForm>;

function fieldsOf(interview: RegisteredInterview, profile: ResumeProfile | null): FormFields {
  const { resumeJson, personalNote, profileName, meetingNotes } = interview;
  const languages = interview.meetingLanguages?.length ? interview.meetingLanguages : ["en"];
  return {
    meetingType: interview.meetingType || emptyFields.meetingType,
    companyName: interview.companyName ?? "",
    selectedInterviewLanguages: languages,
    assistLanguage: languages[0] ?? "en",
    answerLanguage: languages[0] ?? "en",
    candidateProfileText: needsManualCopilotPrep(interview) ? "" : resumeToPlainText(resumeJson),
    jobDescription: buildInterviewJobText(interview),
    personalNote: buildCandidateContextNote({ profile, personalNote, profileName, meetingNotes }),
    manualExtraContext: formatPipelineEvidence(interview.pipelineEvidence),
  };
}

/** A text in two: what was filled in, as far as it still stands there, and what the person wrote beside it. */
function splitText(text: string, filledIn: string) {
  const known = new Set(filledIn.split("\n"));
  const linesThat = (areKnown: boolean) =>
    text
      .split("\n")
      .filter((line) => line === "" || known.has(line) === areKnown)
      .join("\n")
      .replace(/\n{3,}/g, "\n\n")
      .trim();
  return { given: linesThat(true), typed: linesThat(false) };
}

const TEXTS = ["candidateProfileText", "jobDescription", "personalNote", "manualExtraContext"] as const;

function hasResumePreview(interview: RegisteredInterview): boolean {
  const { rowId, profileId, resumeJson } = interview;
  return (
    Boolean(rowId && profileId) &&
    (needsManualCopilotPrep(interview) ||
      checkInterviewResumeAvailable({ rowId, profileId, interviewResumeJson: resumeJson }))
  );
}

function loadedText(interview: RegisteredInterview, profile: ResumeProfile | null): string {
  const candidate = candidateOf(interview, profile);
  return needsManualCopilotPrep(interview)
    ? `Loaded ${candidate}'s interview. Paste resume and job context below, then prepare the assistant.`
    : `Loaded interview agenda for ${candidate}. Prepare the assistant, then press Start to select microphone and system audio.`;
}

export function createForm(context: CopilotContext<"form">, onInterviewLoaded: () => void) {
  const { state, activeInterview, interviewProfile } = context;
  const { form } = state;
  /** Whose draft is shown: each interview has one, and "" is the one without an interview. */
  let shownKey: string;
  let draft: Draft<FormFields>;
  /** What a live start took out of the steering note; null before one. In the draft it stays, for the next preparation. */
  let evidence: string | null = null;

  function showDraft(note: string): void {
    patchStore<FormState>(form, { ...draft.get(), ...(evidence !== null && { manualExtraContext: note }) });
  }

  function show(key: string, given: FormFields): void {
    if (key !== shownKey) evidence = null;
    shownKey = key;
    draft = openDraft(`co-pilot ${key}`, given);
    patchStore(form, { givenNote: given.personalNote });
    showDraft(form.get().manualExtraContext);
  }

  function change(values: Partial<FormFields>): void {
    const { manualExtraContext: note = form.get().manualExtraContext } = values;
    const manualExtraContext = [evidence, note].filter(Boolean).join("\n\n");
    patchStore(draft, { ...values, manualExtraContext });
    showDraft(note);
  }

  async function lookUpProject(interviewId: string): Promise<void> {
    const target = context.syncTarget();
    if (!target) return;
    // The name only adds to a status text.
    const { data } = await callServer(target, "GET /api/projects/linked", { query: { interviewId } }).catch(
      () => ({ data: undefined }),
    );
    if (activeInterview.get()?.id === interviewId)
      patchStore(form, { linkedProjectName: data?.project?.name ?? "" });
  }

  /**
   * What was filled in for a cancelled interview must not get into the next call. The person's own words stay in sight, notes
   * below those that they had begun by hand. Two candidates' resumes never stand in one field.
   */
  function leaveCancelled(): void {
    const [fields, given] = [draft.get(), draft.base()];
    draft.end();
    reset();
    const texts = TEXTS.map((name) => {
      const begun = draft.get()[name];
      const { given: left, typed } = splitText(fields[name], given[name]);
      // A line that was corrected in a resume is still that candidate's.
      const own = name === "candidateProfileText" && left ? "" : typed;
      const isNote = name === "personalNote" || name === "manualExtraContext";
      return [name, isNote ? [begun, own].filter(Boolean).join("\n\n") : begun || own];
    });
    change(Object.fromEntries(texts));
    context.setStatus(CANCELLED_TEXT);
  }

  function reset(): void {
    if (!shownKey) draft.end();
    form.set(initialForm);
    show("", emptyFields);
  }

  function follow(): void {
    const interview = activeInterview.get();
    if (!interview) {
      if (shownKey) leaveCancelled();
      return;
    }
    const key = interviewKey(interview);
    const isAnother = key !== shownKey;
    show(key, fieldsOf(interview, interviewProfile.get()));
    patchStore(form, { showResumePreviewColumn: hasResumePreview(interview) });
    if (!isAnother) return;
    patchStore(form, { linkedProjectName: "" });
    onInterviewLoaded();
    if (key !== state.preparation.get().preparedInterviewKey)
      context.setStatus(loadedText(interview, interviewProfile.get()));
    void lookUpProject(interview.id);
  }

  show("", emptyFields);
  follow();
  return {
    set: change,
    /** The preparation has taken what tailoring found. From now on the note says what the next answer should heed. */
    beginRun(): void {
      const found = formatPipelineEvidence(activeInterview.get()?.pipelineEvidence);
      const note = splitText(draft.get().manualExtraContext, found);
      evidence = note.given;
      showDraft(note.typed);
    },
    /** The last language stays. */
    toggleLanguage(code: string): void {
      const chosen = form.get().selectedInterviewLanguages;
      const next = chosen.includes(code) ? chosen.filter((other) => other !== code) : [...chosen, code];
      if (next.length > 0) change({ selectedInterviewLanguages: next });
    },
    /** After "End Interview". An interview's own draft is there when it is opened again. */
    reset,
    stop: derive([activeInterview, interviewProfile], (...followed) => followed).subscribe(follow),
  };
}
