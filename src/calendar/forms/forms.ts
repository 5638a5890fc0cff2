/** The two forms of the calendar. */

import { type Draft, hasDraft, openDraft } from "#client/drafts";
import { buildCandidateContextNote } from "#client/interviews/candidateNote";
import { isLiveJobRowId, profileDisplayName, profilesWithRegisteredInterview } from "#client/interviews/rows";
import { addDaysToDayKey } from "#client/time/zones";
import type { InterviewDetails } from "#lib/api/interviews";
import { createId } from "#lib/ids";
import { INTERVIEW_TYPES } from "#lib/interviews/catalog";
import { PLACEHOLDER_CANDIDATE_RESUME } from "#lib/profiles/access";
import { interviewProfiles } from "#lib/profiles/shares";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { createStore, derive, patchStore } from "#lib/store";
import { firstText } from "#lib/values";
import type { CalendarInputs, InterviewMeetingDetails, InterviewSeed } from "../calendarInputs";
import type { Entry } from "../model/entries";
import {
  defaultNewInterviewSlot,
  interviewDurationMinutes,
  isoToZonedDateTime,
  type ZonedDateTime,
  zonedDateTimeToIso,
} from "../model/times";
import type { Agenda } from "../state/agenda";
import type { CalendarView } from "../state/view";

export interface FormFields {
  /** As `startText` writes it. One text, since what others change is merged field by field. */
  start: string;
  durationMinutes: number;
  profileId: string;
  meetingType: string;
  meetingMode: string;
  meetingLanguages: string[];
  companyName: string;
  meetingLink: string;
  meetingNotes: string;
  jobTitle: string;
  holdLabel: string;
}

export type InterviewFormMode =
  | { kind: "register"; seed: InterviewSeed | null }
  | { kind: "next-round"; base: Entry }
  | { kind: "edit"; edited: Entry };

type HoldFields = Pick<InterviewDetails, "title" | "scheduleIso" | "durationMinutes">;

type FormMode = InterviewFormMode | { kind: "hold"; edited: Entry | null };

export type OpenForm = FormMode & {
  draft: Draft<FormFields>;
  /** Of what the form makes. When it is sent once more, for want of an answer, that is the same interview. */
  newId: string;
};

export interface Start extends ZonedDateTime {
  /** Only says how to read the date and the time; it is not stored. */
  timeZone: string;
}

/** "2024-03-05 09:45 Europe/Stockholm"; without a date it begins with the blank. */
export const startText = ({ date, time, timeZone }: Start) => `${date} ${time} ${timeZone}`;

export function readStart(text: string): Start {
  const [date = "", time = "", timeZone = ""] = text.split(" ");
  return { date, time, timeZone };
}

function startIsoOf({ start }: FormFields): string {
  const { date, time, timeZone } = readStart(start);
  return zonedDateTimeToIso(date, time, timeZone) ?? "";
}

/** Without a start that can be read, the next free slot. */
const slotOf = (iso = "", timeZone: string) =>
  isoToZonedDateTime(iso, timeZone) ?? defaultNewInterviewSlot(timeZone, Date.now());

/** What a form says of an interview or a hold; of none, what a new one starts with. */
function fieldsOf(interview: Partial<RegisteredInterview>, timeZone: string): FormFields {
  return {
    start: startText({ ...slotOf(interview.scheduleIso, timeZone), timeZone }),
    durationMinutes: interviewDurationMinutes(interview),
    profileId: interview.profileId ?? "",
    meetingType: firstText(interview.meetingType, INTERVIEW_TYPES[0]),
    meetingMode: firstText(interview.meetingMode, "desktop-call"),
    meetingLanguages: interview.meetingLanguages?.length ? interview.meetingLanguages : ["en"],
    companyName: interview.companyName ?? "",
    meetingLink: interview.meetingLink ?? "",
    meetingNotes: interview.meetingNotes ?? "",
    jobTitle: interview.title ?? "",
    holdLabel: interview.title?.trim() ?? "",
  };
}

function choicesOf(fields: FormFields) {
  const { durationMinutes, profileId, meetingType, meetingMode, meetingLanguages } = fields;
  return { durationMinutes, profileId, meetingType, meetingMode, meetingLanguages };
}

function meetingDetails(fields: FormFields): Required<InterviewMeetingDetails> {
  const { meetingType, meetingMode, meetingLanguages, durationMinutes } = fields;
  return {
    companyName: fields.companyName.trim(),
    meetingType,
    meetingMode,
    durationMinutes,
    meetingLanguages,
    meetingLink: fields.meetingLink.trim(),
    meetingNotes: fields.meetingNotes.trim(),
  };
}

function interviewDetails(fields: FormFields, { interview }: Entry): Required<InterviewDetails> {
  return {
    title: firstText(fields.jobTitle, interview.title, "Interview"),
    ...meetingDetails(fields),
    scheduleIso: startIsoOf(fields),
  };
}

function holdDetails(fields: FormFields): Required<HoldFields> {
  const { holdLabel, durationMinutes } = fields;
  return { title: firstText(holdLabel, "Reserved"), scheduleIso: startIsoOf(fields), durationMinutes };
}

function nextRoundSeed(base: RegisteredInterview): InterviewSeed {
  const { id, title, rowId, profileId, profileName, jobDescription, resumeJson, sourceUrl } = base;
  const token = `${id}-next-round`;
  return { token, jobTitle: title, rowId, profileId, profileName, jobDescription, resumeJson, sourceUrl };
}

/** For the profile that was chosen in the form: that of a job, or one without a job. */
function seedFor(profile: ResumeProfile, ofJob: InterviewSeed | null, jobTitle: string): InterviewSeed {
  const whose = { profileId: profile.id, profileName: profileDisplayName(profile) };
  if (ofJob) return { ...ofJob, ...whose, personalNote: buildCandidateContextNote({ profile }) };
  const rowId = `manual-${Date.now()}`;
  const resumeJson = { ...PLACEHOLDER_CANDIDATE_RESUME, headline: "Target Role" };
  return {
    token: rowId,
    rowId,
    jobTitle: jobTitle.trim() || undefined,
    ...whose,
    jobDescription: "",
    resumeJson,
  };
}

/** What is edited, or has its next round. */
function entryBehind(form: FormMode): Entry | null {
  if (form.kind === "register") return null;
  return form.kind === "next-round" ? form.base : form.edited;
}

/** For its draft to be found again. */
function nameOf(form: FormMode): string {
  if (form.kind !== "register") return `${form.kind} ${entryBehind(form)?.id ?? ""}`;
  // Each candidate of a job has their own: nobody's notes are there for the next one.
  const whose = form.seed && `${form.seed.rowId} for ${form.seed.profileId}`;
  return `interview of ${whose ?? ""}`;
}

const isEdit = (form: FormMode) => "edited" in form && form.edited !== null;

/** Nobody stands in for one that has gone while the form was open: it asks for another. */
export const selectedProfile = (available: readonly ResumeProfile[], { profileId }: FormFields) =>
  available.find(({ id }) => id === profileId);

export type Forms = ReturnType<typeof createForms>;

export function createForms(
  { interviews, profiles, workspace }: CalendarInputs,
  view: CalendarView,
  agenda: Agenda,
) {
  const open = createStore<OpenForm | null>(null);

  const availableProfiles = derive([profiles, workspace], (known, { clientId }) =>
    interviewProfiles(known, clientId),
  );

  /** A job has one interview for each profile. The form's own stays, also when a teammate was quicker. */
  const selectableProfiles = derive([availableProfiles, open, interviews], (available, form, state) => {
    const seed = form?.kind === "register" ? form.seed : null;
    if (!seed || !isLiveJobRowId(seed.rowId)) return available;
    const { clientId } = workspace.get();
    const taken = profilesWithRegisteredInterview(
      state.registeredInterviews,
      seed.rowId,
      profiles.get(),
      clientId,
    );
    return available.filter(({ id }) => id === seed.profileId || !taken.has(id));
  });

  /** What was chosen in the form before. A new interview starts with it, a new hold with its profile. */
  let choices: Partial<FormFields> = {};

  /** `chosen` counts as the person's own, and is there again with what they typed. */
  function show(
    mode: FormMode,
    interview: Partial<RegisteredInterview>,
    chosen: Partial<FormFields> = {},
  ): void {
    const profileId = interview.profileId || availableProfiles.get().at(0)?.id;
    const present = fieldsOf({ ...interview, profileId }, view.timeZone.get());
    const draft = openDraft(nameOf(mode), present);
    if (!isEdit(mode) && Date.parse(startIsoOf(draft.get())) < Date.now()) {
      // It has passed since it was chosen. As if nobody had, it follows what the form shows by itself.
      patchStore(draft, { start: draft.base().start });
      openDraft(nameOf(mode), present);
    }
    patchStore(draft, chosen);
    const form = { ...mode, draft, newId: createId() };
    if (agenda.open.get()) {
      // The details hand the focus back to their block first, so that the form returns it there too.
      agenda.close();
      requestAnimationFrame(() => open.set(form));
    } else {
      open.set(form);
    }
  }

  const startSeededForm = (seed: InterviewSeed, typed?: FormFields) =>
    show({ kind: "register", seed }, { profileId: seed.profileId, companyName: seed.companyName }, typed);

  /** For a job, what was typed goes along to the other candidate, unless they have a draft already. */
  function chooseProfile(profileId: string): void {
    const form = open.get();
    if (form?.kind !== "register" || !form.seed) {
      if (form) patchStore(form.draft, { profileId });
      return;
    }
    const seed = { ...form.seed, profileId };
    const typed = hasDraft(nameOf({ kind: "register", seed }))
      ? undefined
      : { ...form.draft.get(), profileId };
    if (typed) form.draft.end();
    // Whoever looks at another view comes back to this candidate.
    interviews.changePendingSeed(seed);
    startSeededForm(seed, typed);
  }

  function leave(form: OpenForm): void {
    const left = choicesOf(form.draft.get());
    choices = form.kind === "hold" ? { ...choices, profileId: left.profileId } : left;
    if (form.kind === "register") interviews.dismissPendingSeed();
    open.set(null);
  }

  function cancel(): void {
    const form = open.get();
    if (!form) return;
    leave(form);
    form.draft.end();
  }

  /** By Escape, which is soon pressed once too often: what was typed is there at the next opening. */
  function close(): void {
    const form = open.get();
    if (!form) return;
    const isOnlyDrawn = form.kind === "hold" && !form.edited && !form.draft.get().holdLabel;
    if (isOnlyDrawn) cancel();
    else leave(form);
  }

  function submitCalendarHoldForm(
    { edited, draft, newId }: OpenForm & { kind: "hold" },
    fields: FormFields,
  ): Promise<boolean> | false {
    const hold = holdDetails(fields);
    if (edited) {
      return interviews.saveInterviewUpdate(edited.id, { base: holdDetails(draft.base()), edited: hold });
    }
    const profile = selectedProfile(availableProfiles.get(), fields);
    if (!profile) return false;
    const { scheduleIso, ...details } = hold;
    const id = draft.sentAs(newId);
    return interviews.registerReservation(scheduleIso, { ...details, id, profileId: profile.id });
  }

  function submitInterviewForm(
    form: OpenForm & InterviewFormMode,
    fields: FormFields,
  ): Promise<boolean> | false {
    if (form.kind === "edit") {
      const base = interviewDetails(form.draft.base(), form.edited);
      const edited = interviewDetails(fields, form.edited);
      return interviews.saveInterviewUpdate(form.edited.id, { base, edited });
    }
    const id = form.draft.sentAs(form.newId);
    const scheduleIso = startIsoOf(fields);
    const details = meetingDetails(fields);
    if (form.kind === "next-round") {
      const { id: parentInterviewId, interview } = form.base;
      return interviews.registerInterview(nextRoundSeed(interview), scheduleIso, details, {
        id,
        parentInterviewId,
      });
    }
    const profile = selectedProfile(availableProfiles.get(), fields);
    if (!profile) return false;
    // Where a teammate was quicker, this says so, and what was typed stays.
    return interviews.registerInterview(seedFor(profile, form.seed, fields.jobTitle), scheduleIso, details, {
      id,
    });
  }

  /** What could not be saved stays in the form. */
  async function submit(): Promise<void> {
    const form = open.get();
    if (!form || interviews.get().saveUnderWay) return;
    const fields = form.draft.get();
    const scheduleIso = startIsoOf(fields);
    if (!scheduleIso) return;
    const isSaved = await (form.kind === "hold"
      ? submitCalendarHoldForm(form, fields)
      : submitInterviewForm(form, fields));
    if (!isSaved) return;
    view.uncover({ profileKey: entryBehind(form)?.profileKey ?? fields.profileId, scheduleIso });
    if (open.get() === form) leave(form);
    form.draft.end(isEdit(form) ? fields : undefined);
  }

  return {
    open,
    availableProfiles,
    selectableProfiles,
    chooseProfile,
    submit,
    cancel,
    close,

    startRegisterForm() {
      const { pendingInterviewSeed: seed } = interviews.get();
      if (seed) return startSeededForm(seed);
      const form: FormMode = { kind: "register", seed };
      show(form, {}, hasDraft(nameOf(form)) ? {} : choices);
    },
    startSeededForm,
    startEditForm: (edited: Entry) =>
      show({ kind: edited.isHold ? "hold" : "edit", edited }, edited.interview),
    /** A week later, at the same time. */
    startNextRoundForm(base: Entry) {
      const timeZone = view.timeZone.get();
      const { date, time } = slotOf(base.interview.scheduleIso, timeZone);
      const scheduleIso = zonedDateTimeToIso(addDaysToDayKey(date, 7), time, timeZone) ?? "";
      const ownTexts = { title: "", meetingLink: "", meetingNotes: "" };
      show({ kind: "next-round", base }, { ...base.interview, scheduleIso, ...ownTexts });
    },
    /** A drawn hold is where it was drawn, whatever was begun before. */
    startHoldForm(drawn?: Pick<RegisteredInterview, "scheduleIso" | "durationMinutes">) {
      const form: FormMode = { kind: "hold", edited: null };
      const { start, durationMinutes } = fieldsOf(drawn ?? {}, view.timeZone.get());
      show(
        form,
        {},
        {
          ...(!hasDraft(nameOf(form)) && choices.profileId && { profileId: choices.profileId }),
          ...(drawn && { start, durationMinutes }),
        },
      );
    },
  };
}
