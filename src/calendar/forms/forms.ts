/** The two forms of the calendar. They share their fields, which stay as they were left. */

import { buildCandidateContextNote } from "../../client/interviews/candidateNote";
import {
  isLiveJobRowId,
  profileDisplayName,
  profilesWithRegisteredInterview,
  resolveProfileRef,
} from "../../client/interviews/rows";
import { type KeptForm, openKeptForm } from "../../client/keptForms";
import { addDaysToDayKey } from "../../client/time/zones";
import type { InterviewDetails } from "../../lib/api/interviews";
import { createId } from "../../lib/ids";
import { INTERVIEW_TYPES } from "../../lib/interviews/catalog";
import { DEFAULT_DURATION_MINUTES } from "../../lib/interviews/list";
import { PLACEHOLDER_CANDIDATE_RESUME } from "../../lib/profiles/access";
import { interviewProfiles } from "../../lib/profiles/shares";
import type { RegisteredInterview } from "../../lib/records/interviews";
import type { ResumeProfile } from "../../lib/records/profiles";
import { createStore, derive, patchStore } from "../../lib/store";
import { firstText } from "../../lib/values";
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

export interface FormFields extends ZonedDateTime {
  /** Only says how to read the date and the time; it is not stored. */
  timeZone: string;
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

export type OpenForm = InterviewFormMode | { kind: "hold"; edited: Entry | null };

/** What the fields say of an interview; of none, what a new one starts with. */
function meetingFields(interview: Partial<RegisteredInterview> = {}) {
  return {
    durationMinutes: interviewDurationMinutes(interview),
    profileId: interview.profileId ?? "",
    meetingType: firstText(interview.meetingType, INTERVIEW_TYPES[0]),
    meetingMode: firstText(interview.meetingMode, "desktop-call"),
    meetingLanguages: interview.meetingLanguages?.length ? interview.meetingLanguages : ["en"],
    companyName: interview.companyName ?? "",
    meetingLink: interview.meetingLink ?? "",
    meetingNotes: interview.meetingNotes ?? "",
    jobTitle: interview.title ?? "",
  };
}

/** These belong to one interview, and never go with the form to the next. */
const NO_DETAILS = { companyName: "", meetingLink: "", meetingNotes: "" };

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

const startOf = ({ date, time, timeZone }: ZonedDateTime & { timeZone: string }) =>
  zonedDateTimeToIso(date, time, timeZone) ?? "";

function interviewDetails(fields: FormFields, { interview }: Entry): Required<InterviewDetails> {
  return {
    title: firstText(fields.jobTitle, interview.title, "Interview"),
    ...meetingDetails(fields),
    scheduleIso: startOf(fields),
  };
}

function holdDetails(fields: FormFields): Required<HoldFields> {
  const { holdLabel, durationMinutes } = fields;
  return { title: firstText(holdLabel, "Reserved"), scheduleIso: startOf(fields), durationMinutes };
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

/** For what is written in it to be found again. */
function nameOf(form: OpenForm): string {
  if (form.kind === "register") return `interview of ${form.seed?.rowId ?? ""}`;
  const { id = "" } = (form.kind === "next-round" ? form.base : form.edited) ?? {};
  return `${form.kind} ${id}`;
}

export type Forms = ReturnType<typeof createForms>;

export function createForms(
  { interviews, profiles, workspace }: CalendarInputs,
  view: CalendarView,
  agenda: Agenda,
) {
  /** Without a start that can be read, the next free slot. */
  const startFields = (iso = "") => {
    const timeZone = view.timeZone.get();
    return {
      timeZone,
      ...(isoToZonedDateTime(iso, timeZone) ?? defaultNewInterviewSlot(timeZone, Date.now())),
    };
  };
  const fields = createStore<FormFields>({ ...startFields(), ...meetingFields(), holdLabel: "" });
  const open = createStore<OpenForm | null>(null);
  /** A start that the person chose for a new interview outlives a form that was closed without it. */
  let hasChosenStart = false;

  function startOfNew(): Partial<FormFields> {
    const { date, time, timeZone } = fields.get();
    const isAhead = Date.parse(zonedDateTimeToIso(date, time, timeZone) ?? "") > Date.now();
    return hasChosenStart && isAhead ? {} : startFields();
  }

  const availableProfiles = derive([profiles, workspace], (known, { clientId }) =>
    interviewProfiles(known, clientId),
  );

  /** A job has one interview for each profile. */
  const selectableProfiles = derive([availableProfiles, open, interviews], (available, form, state) => {
    const rowId = (form?.kind === "register" && form.seed?.rowId) || "";
    if (!isLiveJobRowId(rowId)) return available;
    const { clientId } = workspace.get();
    const taken = profilesWithRegisteredInterview(
      state.registeredInterviews,
      rowId,
      profiles.get(),
      clientId,
    );
    return available.filter(({ id }) => !taken.has(id));
  });

  /** The chosen one, else the first. */
  const selectedProfile = derive(
    [availableProfiles, fields],
    (available, { profileId }) => resolveProfileRef(available, { profileId }) ?? available.at(0),
  );

  /** Of what the form makes. When it is sent once more, for want of an answer, that is the same interview. */
  let newId = createId();
  let kept: KeptForm<FormFields> | null = null;
  /** What the form says as long as nobody changes anything. */
  let untouched = fields.get();

  function show(form: OpenForm, prefill: Partial<FormFields>): void {
    newId = createId();
    kept = openKeptForm(nameOf(form), { ...fields.get(), ...prefill });
    untouched = kept.base;
    fields.set(kept.edited);
    if ("date" in prefill) hasChosenStart = false;
    if (agenda.open.get()) {
      // The details hand the focus back to their block first, so that the form returns it there too.
      agenda.close();
      requestAnimationFrame(() => open.set(form));
    } else {
      open.set(form);
    }
  }

  function leaveKept(): void {
    kept?.leave(fields.get());
    kept = null;
  }

  function close(): void {
    leaveKept();
    const form = open.get();
    if (form?.kind === "register") interviews.dismissPendingSeed();
    else hasChosenStart = false;
    // What was typed for a new one outlives a form that was closed without it.
    const isNew = form?.kind === "register" && !form.seed;
    if (form?.kind === "hold") patchStore(fields, { holdLabel: "" });
    else patchStore(fields, { ...(isNew ? {} : NO_DETAILS), jobTitle: "" });
    open.set(null);
  }

  function submitCalendarHoldForm(form: OpenForm & { kind: "hold" }): Promise<boolean> | false {
    const hold = holdDetails(fields.get());
    if (form.edited) {
      return interviews.saveInterviewUpdate(form.edited.id, { base: holdDetails(untouched), edited: hold });
    }
    const profile = selectedProfile.get();
    if (!profile) return false;
    const { scheduleIso, ...details } = hold;
    return interviews.registerReservation(scheduleIso, { ...details, id: newId, profileId: profile.id });
  }

  function submitInterviewForm(form: InterviewFormMode, scheduleIso: string): Promise<boolean> | false {
    if (form.kind === "edit") {
      const base = interviewDetails(untouched, form.edited);
      const edited = interviewDetails(fields.get(), form.edited);
      return interviews.saveInterviewUpdate(form.edited.id, { base, edited });
    }
    const { jobTitle } = fields.get();
    const details = meetingDetails(fields.get());
    if (form.kind === "next-round") {
      const { id: parentInterviewId, interview } = form.base;
      return interviews.registerInterview(nextRoundSeed(interview), scheduleIso, details, {
        id: newId,
        parentInterviewId,
      });
    }
    const profile = selectedProfile.get();
    if (!profile) return false;
    if (selectableProfiles.get().includes(profile)) {
      return interviews.registerInterview(seedFor(profile, form.seed, jobTitle), scheduleIso, details, {
        id: newId,
      });
    }
    // A teammate was quicker. Their interview is shown already.
    close();
    return false;
  }

  /** What could not be saved stays in the form. */
  async function submit(): Promise<void> {
    const form = open.get();
    const scheduleIso = startOf(fields.get());
    if (!form || !scheduleIso || interviews.get().saveUnderWay) return;
    const isSaved = await (form.kind === "hold"
      ? submitCalendarHoldForm(form)
      : submitInterviewForm(form, scheduleIso));
    if (!isSaved) return;
    hasChosenStart = false;
    view.showInstant(scheduleIso);
    if (form.kind !== "hold") view.search.set("");
    if (open.get() !== form) return;
    close();
    if (form.kind !== "hold") patchStore(fields, NO_DETAILS);
  }

  return {
    fields,
    open,
    availableProfiles,
    selectableProfiles,
    selectedProfile,
    change(changes: Partial<FormFields>) {
      if ("date" in changes || "time" in changes || "timeZone" in changes) hasChosenStart = true;
      patchStore(fields, changes);
    },
    /** The last one stays. */
    toggleLanguage(code: string) {
      const chosen = fields.get().meetingLanguages;
      const toggled = chosen.includes(code) ? chosen.filter((other) => other !== code) : [...chosen, code];
      if (toggled.length > 0) patchStore(fields, { meetingLanguages: toggled });
    },
    submit,
    close,
    /** For a calendar that goes with its form still open. */
    leaveKept,
    /** The same for a window. */
    keep: () => kept?.keep(fields.get()),

    startRegisterForm: () =>
      show(
        { kind: "register", seed: interviews.get().pendingInterviewSeed },
        { ...startOfNew(), jobTitle: "" },
      ),
    startSeededForm(seed: InterviewSeed) {
      const { profileId, companyName } = seed;
      show({ kind: "register", seed }, { ...startFields(), ...meetingFields({ profileId, companyName }) });
    },
    startEditForm(edited: Entry) {
      const { interview, durationMinutes } = edited;
      const start = startFields(interview.scheduleIso);
      if (edited.isHold) {
        show({ kind: "hold", edited }, { ...start, durationMinutes, holdLabel: interview.title.trim() });
      } else {
        show({ kind: "edit", edited }, { ...start, ...meetingFields(interview) });
      }
    },
    /** A week later, at the same time. */
    startNextRoundForm(base: Entry) {
      const start = startFields(base.interview.scheduleIso);
      const meeting = { ...meetingFields(base.interview), jobTitle: "", meetingLink: "", meetingNotes: "" };
      show({ kind: "next-round", base }, { ...start, date: addDaysToDayKey(start.date, 7), ...meeting });
    },
    startHoldForm: (startIso?: string, durationMinutes = DEFAULT_DURATION_MINUTES) =>
      show({ kind: "hold", edited: null }, { ...startFields(startIso), durationMinutes, holdLabel: "" }),
  };
}
