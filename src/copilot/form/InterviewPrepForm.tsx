/*
 * Lays out the form that prepares the assistant for an interview and starts the preparation when
 * it is submitted. The fields show what the form store holds and write each change back through
 * copilot.form, so no text is kept in the components. A busy assistant disables the fields laid
 * out here, and an interview that brings its own job data locks some of them as well. The footer
 * follows the preparation, recording and session stores for progress and problems. It holds the
 * submit button, so it has to stay inside the form element.
 */
import { Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import {
  Button,
  Clipped,
  CompanyLogo,
  classNames,
  Field,
  SelectMenu,
  TextArea,
  TextInput,
  useStore,
} from "#kit";
import { INTERVIEW_TYPES } from "#lib/interviews/catalog";
import { resolveCompanyDomain } from "#lib/jobs/companyDomains";
import type { RegisteredInterview } from "#lib/records/interviews";
import { hasRealResume, isManualRowId, needsManualCopilotPrep } from "#lib/resume/content";
import { candidateOf } from "../context";
import type { Copilot } from "../copilot";
import { NO_MATERIALS_TEXT } from "../preparation/preparation";
import { RecordingOptions } from "../recording/RecordingOptions";
import { InterviewResumeSource } from "./InterviewResumeSource";
import { PreparationTransparency } from "./PreparationTransparency";
import { LanguagePills, PrepStep } from "./pieces";

/** What is locked is still there to be read. */
const LOCKED_CLASS = "bg-transparent! text-muted! opacity-100!";
/**
 * The menu takes pairs of value and label. Both are the type's own text here, so the text shown is
 * also what the form stores.
 */
const TYPE_OPTIONS = INTERVIEW_TYPES.map((type) => ({ value: type, label: type }));

function InterviewHeading({
  interview,
  candidate,
  logo,
  isManual,
}: {
  interview: RegisteredInterview;
  candidate: string;
  /**
   * The logo comes ready made, because the form already holds the domain and server address that
   * it needs.
   */
  logo: ReactNode;
  isManual: boolean;
}) {
  // The note tells the user beforehand whether the materials have to be typed in or are locked.
  // Together with the title and candidate it forms one line, from which empty parts are left out.
  const note = isManual ? "Add your materials below" : "Company & job description locked from calendar";
  return (
    <header className="flex items-center gap-3">
      {logo}
      <div className="min-w-0">
        <Clipped className="font-[620] text-m">
          {interview.companyName || "Interview"} · Round {interview.roundNumber ?? 1}
        </Clipped>
        <Clipped className="text-muted text-xs">
          {[interview.title, candidate, note].filter(Boolean).join(" · ")}
        </Clipped>
      </div>
    </header>
  );
}

/**
 * Chooses the hint under the third step. It must agree with what the step and the dock show, since
 * it sends the user to one or the other.
 */
function resumeStepDescription(interview: RegisteredInterview | null, hasDock: boolean): string {
  // The panel is named only if all three hold: the dock is open, the interview has a real resume,
  // and its materials are not entered by hand. If one fails, the hint speaks of the text alone.
  if (hasDock && hasRealResume(interview) && !needsManualCopilotPrep(interview)) {
    return "PDF preview is in the resume panel - edit text here if needed.";
  }
  return needsManualCopilotPrep(interview)
    ? "Paste the candidate resume text the assistant should use."
    : "Candidate resume and talking points for the assistant.";
}

/**
 * Joins the stores into one form and works out what may be edited. The submit button is held back
 * until both the resume text and the job description contain more than white space; the personal
 * notes do not count towards this.
 */
export function InterviewPrepForm({ copilot }: { copilot: Copilot }) {
  const { state, inputs, form } = copilot;
  // The whole form state is read, because nearly every step shows some part of it. A change made
  // elsewhere, such as in the resume dock, therefore shows up here too.
  const values = useStore(state.form);
  const interview = useStore(copilot.activeInterview);
  const profile = useStore(copilot.interviewProfile);
  const isBusy = useStore(copilot.assistantBusy);
  const serverUrl = useStore(inputs.workspace, (workspace) => workspace.serverUrl);
  const knownDomain = useStore(inputs.interviews, (known) => known.interviewCompanyDomain);
  // While a preparation runs, its own details are shown, even if there are none yet, so the report
  // of an earlier one does not pass for the current state. Afterwards the report kept in the
  // snapshot takes their place. With neither, the section is left out.
  const details = useStore(state.preparation, (held) =>
    held.isPreparingAgent ? held.preparationDetails : held.assistantSnapshot.preparationReport,
  );

  const isManual = needsManualCopilotPrep(interview);
  // Without an interview nothing is locked and the user fills in the job freely. With one, the job
  // description is locked unless the materials have to be entered by hand. The interview type,
  // languages and personal notes stay open in both cases, as they depend on the busy flag alone.
  const isJobLocked = interview !== null && !isManual;
  // The company has a narrower lock than the job description: an interview on a manual row may
  // have its description locked while the company name can still be corrected.
  const isCompanyLocked = isJobLocked && !isManualRowId(interview.rowId);
  // The domain known for the interview wins over one looked up from the typed company name. A
  // lookup that finds nothing ends as undefined, which leaves the logo without a domain.
  const domain = knownDomain ?? resolveCompanyDomain({ company: values.companyName }) ?? undefined;
  // The heading and the company field share this helper, so both logos use the same domain and
  // server. Only the name and size differ: the heading passes the interview's company and the
  // field passes the typed one.
  const logo = (company: string, size: "brand" | "input") => (
    <CompanyLogo company={company} domain={domain} serverUrl={serverUrl} size={size} jobRowDomainOnly />
  );

  return (
    <form
      aria-label="Interview preparation"
      className="@container flex min-h-0 min-w-0 flex-1 flex-col"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew, losing the
        // running state.
        event.preventDefault();
        // The result is not awaited. Progress and failure reach the footer through the preparation
        // store instead.
        void copilot.assistant.prepareAssistant();
      }}
    >
      <div className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex max-w-260 flex-col gap-8 px-5.5 py-5">
          {interview && (
            <InterviewHeading
              interview={interview}
              logo={logo(interview.companyName || "Company", "brand")}
              candidate={candidateOf(interview, profile)}
              isManual={isManual}
            />
          )}

          <PrepStep
            step={1}
            title="Interview setup"
            description="Format, company, and languages the assistant should follow."
          >
            <div className="grid gap-4 @xl:grid-cols-2">
              <Field label="Interview type">
                <SelectMenu
                  value={values.meetingType}
                  placeholder={values.meetingType}
                  options={TYPE_OPTIONS}
                  onChange={(meetingType) => form.set({ meetingType })}
                  disabled={isBusy}
                />
              </Field>
              <Field label="Company name">
                <span className="flex items-center gap-2">
                  {values.companyName.trim() && (
                    <span aria-hidden className="flex">
                      {logo(values.companyName, "input")}
                    </span>
                  )}
                  <TextInput
                    placeholder="Company name"
                    value={values.companyName}
                    onChange={(event) => form.set({ companyName: event.target.value })}
                    disabled={isBusy || isCompanyLocked}
                    readOnly={isCompanyLocked}
                    className={classNames(isCompanyLocked && LOCKED_CLASS)}
                  />
                </span>
              </Field>
            </div>
            <LanguagePills
              label="Interview languages"
              chosen={values.selectedInterviewLanguages}
              disabled={isBusy}
              onPress={form.toggleLanguage}
            />
            <LanguagePills
              label="Assist language"
              chosen={[values.assistLanguage]}
              disabled={isBusy}
              onPress={(assistLanguage) => form.set({ assistLanguage })}
            />
            <LanguagePills
              label="Answer language"
              chosen={[values.answerLanguage]}
              disabled={isBusy}
              onPress={(answerLanguage) => form.set({ answerLanguage })}
            />
          </PrepStep>

          <PrepStep
            step={2}
            title="Recording"
            description="Folder, FFmpeg, and audio sources for session capture."
          >
            <RecordingOptions copilot={copilot} />
          </PrepStep>

          {isManual && (
            <div role="status" className="rounded-m bg-info/12 px-4 py-3">
              <p className="font-semibold text-info">No Kestrova application linked</p>
              <p className="mt-0.5 text-muted">
                This interview was added on the calendar without a generated resume in Kestrova. Paste your
                resume, job description, and personal notes in the sections below - the assistant uses what
                you enter here.
              </p>
            </div>
          )}

          <PrepStep
            step={3}
            title="Resume & context"
            description={resumeStepDescription(interview, values.showResumePreviewColumn)}
          >
            {isManual && values.showResumePreviewColumn ? (
              <p className="text-muted">
                Paste your resume in the resume panel. Job description and personal notes stay in the sections
                below.
              </p>
            ) : (
              <InterviewResumeSource copilot={copilot} variant="inline" />
            )}
          </PrepStep>

          <div className="grid gap-8 @3xl:grid-cols-2">
            <PrepStep
              step={4}
              title="Job description"
              description="Role context and requirements for answers."
            >
              <TextArea
                aria-label="Job description"
                rows={10}
                placeholder={
                  isManual
                    ? "Paste the full job description, requirements, and any interview notes from the employer"
                    : "Paste the role, company, and interview context"
                }
                value={values.jobDescription}
                onChange={(event) => form.set({ jobDescription: event.target.value })}
                disabled={isBusy || isJobLocked}
                readOnly={isJobLocked}
                className={classNames("max-h-80", isJobLocked && LOCKED_CLASS)}
              />
            </PrepStep>
            <PrepStep
              step={5}
              title="Personal notes"
              description="Optional stories and reminders for the assistant."
            >
              <TextArea
                aria-label="Personal notes"
                rows={8}
                placeholder="Optional: paste real incidents to override synthesized stories. Otherwise prep auto-generates walkthroughs from your resume product scope."
                value={values.personalNote}
                onChange={(event) => form.set({ personalNote: event.target.value })}
                disabled={isBusy}
                className="max-h-80"
              />
            </PrepStep>
          </div>

          {details && <PreparationTransparency details={details} />}
        </div>
      </div>
      <PrepFooter
        copilot={copilot}
        hasMaterials={Boolean(values.candidateProfileText.trim() && values.jobDescription.trim())}
      />
    </form>
  );
}

/** Each new label slides in. */
function PrepStatusMarquee({ label, percent }: { label: string; percent: number }) {
  // The label serves as the key, so React mounts a new element when the text changes and the
  // animation runs again. A new percentage under the same label leaves the element in place and
  // does not restart it.
  return (
    <>
      <Clipped key={label} className="animate-rise font-[520]">
        {label}
      </Clipped>
      {percent > 0 && <p className="text-faint text-xs tabular-nums">{percent}% complete</p>}
    </>
  );
}

/**
 * Shows one message at a time beside the submit button: progress while a preparation runs,
 * otherwise a problem if there is one. Missing materials switch the button off with a tooltip that
 * gives the reason, while a session that is ending disables it.
 */
function PrepFooter({ copilot: { state }, hasMaterials }: { copilot: Copilot; hasMaterials: boolean }) {
  const { isPreparingAgent, prepareProgressPct, prepareProgressLabel, preparationFailure } = useStore(
    state.preparation,
  );
  // A folder error matters only while interview audio is to be recorded; with recording off it is
  // dropped. If it stands, it is shown in place of a preparation failure, so that failure appears
  // once the folder is put right.
  const folderError = useStore(state.recording, (held) =>
    held.recordInterviewAudio ? held.recordingsFolderError : null,
  );
  const isEnding = useStore(state.session, ({ phase }) => phase === "ending");
  // A label of nothing but spaces counts as missing, so the status line is not left blank during a
  // preparation.
  const label = prepareProgressLabel.trim() || "Preparing…";
  // The rounded number decides whether a percentage is shown at all. At 0.4 it is 0 and the button
  // reads "Preparing…"; at 0.5 it is 1 and the button reads "Preparing 1%".
  const percent = Math.round(prepareProgressPct);
  // The folder's field may be scrolled out of sight.
  const problem = folderError ?? preparationFailure;

  return (
    <footer className="flex h-16 shrink-0 items-center gap-4 border-line border-t px-5.5 [anchor-name:--view-foot] [form:last-child>&]:pr-20">
      <div role="status" className="min-w-0 flex-1">
        {isPreparingAgent && <PrepStatusMarquee label={label} percent={percent} />}
        {problem && !isPreparingAgent && <Clipped className="font-[520] text-danger">{problem}</Clipped>}
      </div>
      <Button
        kind="primary"
        type="submit"
        icon={<Sparkles />}
        busy={isPreparingAgent}
        off={isPreparingAgent || !hasMaterials}
        tooltip={hasMaterials ? undefined : NO_MATERIALS_TEXT}
        disabled={isEnding}
      >
        {!isPreparingAgent ? "Prepare Agent" : percent > 0 ? `Preparing ${percent}%` : "Preparing…"}
      </Button>
    </footer>
  );
}
