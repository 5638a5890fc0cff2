/** The preparation form follows the active interview, without taking away what the person has changed in it. */

import { callServer } from "../../client/backend/callServer";
import { onWindowEvent } from "../../client/backend/environment";
import { buildCandidateContextNote } from "../../client/interviews/candidateNote";
import { openKeptForm } from "../../client/keptForms";
import { formatPipelineEvidence } from "../../lib/assistant/evidence";
import type { RegisteredInterview } from "../../lib/records/interviews";
import type { ResumeProfile } from "../../lib/records/profiles";
import {
  buildInterviewJobText,
  checkInterviewResumeAvailable,
  needsManualCopilotPrep,
  resumeToPlainText,
} from "../../lib/resume/content";
import { patchStore, sameShallow, together } from "../../lib/store";
import { type CopilotContext, interviewKey } from "../context";
import { type FormState, initialForm } from "./formState";

export type Form = ReturnType<typeof createForm>;
type FormValues = Omit<FormState, "linkedProjectName">;

function valuesOf(interview: RegisteredInterview, profile: ResumeProfile | null): FormValues {
  const { rowId, profileId, resumeJson, personalNote, profileName, meetingNotes } = interview;
  const isManual = needsManualCopilotPrep(interview);
  const languages = interview.meetingLanguages?.length ? interview.meetingLanguages : ["en"];
  return {
    meetingType: interview.meetingType || initialForm.meetingType,
    companyName: interview.companyName ?? "",
    selectedInterviewLanguages: languages,
    assistLanguage: languages[0] ?? "en",
    answerLanguage: languages[0] ?? "en",
    candidateProfileText: isManual ? "" : resumeToPlainText(resumeJson),
    jobDescription: buildInterviewJobText(interview),
    personalNote: buildCandidateContextNote({ profile, personalNote, profileName, meetingNotes }),
    manualExtraContext: formatPipelineEvidence(interview.pipelineEvidence),
    showResumePreviewColumn:
      Boolean(rowId && profileId) &&
      (isManual || checkInterviewResumeAvailable({ rowId, profileId, interviewResumeJson: resumeJson })),
  };
}

/** Of a newer record of the same interview, the fields that still hold what the older one gave them. */
function untouched(next: FormValues, given: FormValues, held: FormValues): Partial<FormValues> {
  const fields = Object.keys(next) as (keyof FormValues)[];
  const kept = fields.filter((field) => sameShallow(held[field], given[field]));
  return Object.fromEntries(kept.map((field) => [field, next[field]]));
}

function loadedText(interview: RegisteredInterview): string {
  return needsManualCopilotPrep(interview)
    ? `Loaded ${interview.profileName}'s interview. Paste resume and job context below, then prepare the assistant.`
    : `Loaded interview agenda for ${interview.profileName}. Prepare the assistant, then press Start to select microphone and system audio.`;
}

/** Without an interview it is the form that was opened empty. */
const keptForm = (interview = "", given: Partial<FormState> = {}) =>
  openKeptForm<FormState>(`co-pilot ${interview}`, { ...initialForm, ...given });

/** As it was when the person quit. From here on the window has it. */
function reopened(interview?: string, given?: FormValues): FormState {
  const kept = keptForm(interview, given);
  kept.leave(kept.edited);
  return kept.edited;
}

export function createForm(context: CopilotContext<"form">, onInterviewLoaded: () => void) {
  const { state, activeInterview, interviewProfile } = context;
  const { form } = state;
  let loaded: {
    key: string;
    interview: RegisteredInterview;
    profile: ResumeProfile | null;
    values: FormValues;
  } | null = null;

  form.set(reopened());

  /** What the person made of each interview's form, with what that had given them. */
  const left = new Map<string, { given: FormValues; held: FormState }>();

  function leave(): void {
    if (loaded) left.set(loaded.key, { given: loaded.values, held: form.get() });
    loaded = null;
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

  function follow(): void {
    const interview = activeInterview.get();
    const profile = interviewProfile.get();
    if (!interview || (interview === loaded?.interview && profile === loaded.profile)) return;
    const before = loaded;
    if (before && before.key !== interviewKey(interview)) leave();
    loaded = { key: interviewKey(interview), interview, profile, values: valuesOf(interview, profile) };
    if (before?.key === loaded.key) {
      patchStore<FormState>(form, untouched(loaded.values, before.values, form.get()));
      return;
    }
    const known = left.get(loaded.key);
    const values = known && { ...known.held, ...untouched(loaded.values, known.given, known.held) };
    form.set(values ?? reopened(loaded.key, loaded.values));
    onInterviewLoaded();
    if (loaded.key !== state.preparation.get().preparedInterviewKey) context.setStatus(loadedText(interview));
    void lookUpProject(interview.id);
  }

  /** For a quit. What came into the form by itself is no change of the person's. */
  function keep(): void {
    const { linkedProjectName } = form.get();
    keptForm(loaded?.key, { ...loaded?.values, linkedProjectName }).keep(form.get());
  }

  follow();
  return {
    set: (values: Partial<FormValues>) => patchStore<FormState>(form, values),
    /** The last language stays. */
    toggleLanguage(code: string): void {
      const chosen = form.get().selectedInterviewLanguages;
      const next = chosen.includes(code) ? chosen.filter((other) => other !== code) : [...chosen, code];
      if (next.length > 0) patchStore(form, { selectedInterviewLanguages: next });
    },
    reset(): void {
      leave();
      form.set(initialForm);
    },
    stop: together(
      activeInterview.subscribe(follow),
      interviewProfile.subscribe(follow),
      onWindowEvent("pagehide", keep),
    ),
  };
}
