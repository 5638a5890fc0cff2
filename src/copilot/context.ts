/** What every folder of the Co-pilot is handed: all the state to read, its own to write, and a few things to say. */
import type { KestrovaBridge } from "#bridge";
import { toSyncTarget } from "#client/backend/syncConfig";
import { labelWithPerson } from "#lib/profiles/names";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import type { SyncTarget } from "#lib/records/session";
import { createStore, derive, type Readable } from "#lib/store";
import { firstText } from "#lib/values";
import { initialAssist } from "./assist/assistState";
import { initialAudio } from "./audio/audioState";
import { initialCaptions } from "./captions/captionsState";
import { initialCaptures } from "./captures/capturesState";
import { initialCoding } from "./coding/codingState";
import type { CopilotInputs } from "./copilotInputs";
import { initialDevices } from "./devices/devicesState";
import { initialForm } from "./form/formState";
import { initialPreparation } from "./preparation/preparationState";
import { initialRecording } from "./recording/recordingState";
import { initialReview } from "./review/reviewState";
import { createReporter, type Reporter } from "./session/reporter";
import { initialSession } from "./session/sessionState";
import { initialShortcuts } from "./shortcuts/shortcutsState";
import { initialStorage } from "./storage/storageState";

function createStores() {
  return {
    session: createStore(initialSession),
    devices: createStore(initialDevices),
    form: createStore(initialForm),
    audio: createStore(initialAudio),
    captions: createStore(initialCaptions),
    storage: createStore(initialStorage),
    recording: createStore(initialRecording),
    review: createStore(initialReview),
    preparation: createStore(initialPreparation),
    assist: createStore(initialAssist),
    coding: createStore(initialCoding),
    captures: createStore(initialCaptures),
    shortcuts: createStore(initialShortcuts),
  };
}

type Stores = ReturnType<typeof createStores>;
export type StoreName = keyof Stores;

type ReadableStores = { [Name in StoreName]: Readable<ReturnType<Stores[Name]["get"]>> };

/** The stores named in `Own` can be written; all others are there to be read. */
export type CopilotContext<Own extends StoreName = never> = Surroundings & {
  state: Pick<Stores, Own> & ReadableStores;
};

/** One stretch of capture, from a start to the pause or the end. */
export interface LiveRun {
  micStream: MediaStream;
  /** The call's sound alone. */
  systemStream: MediaStream;
  /** Aborted when the run is over: after its last words were taken in, or at once when its start is given up. */
  signal: AbortSignal;
}

interface Surroundings extends Reporter {
  inputs: CopilotInputs;
  bridge: Partial<KestrovaBridge>;
  activeInterview: Readable<RegisteredInterview | null>;
  interviewProfile: Readable<ResumeProfile | null>;
  names: Readable<{ candidateDisplayName: string; interviewerDisplayName: string }>;
  /** A preparation or a reply is running. */
  assistantBusy: Readable<boolean>;
  /** Stealth is on, and a session is being prepared, started, run or kept open. */
  stealthArmed: Readable<boolean>;
  /** Captions or a recording may be on their way to being stored. */
  hasWorkInHand: Readable<boolean>;
  syncTarget(): SyncTarget | null;
  /**
   * Take it before asking for something, and drop the answer when it is aborted: the interview was ended or left
   * for another meanwhile, or the workspace was closed.
   */
  interviewSignal(): AbortSignal;
}

/** Tells one interview from another, and from the same one held for another profile; ":" for none. */
export function interviewKey(interview: RegisteredInterview | null): string {
  return `${firstText(interview?.id)}:${firstText(interview?.profileId)}`;
}

/** Whose interview it is: "Front desk 2025" may be four people. */
export const candidateOf = ({ profileName }: RegisteredInterview, profile: ResumeProfile | null) =>
  profile ? labelWithPerson(profile) : profileName;

function profileOf(interview: RegisteredInterview | null, profiles: readonly ResumeProfile[]) {
  if (!interview) return null;
  const name = firstText(interview.profileName);
  const isNamed = (profile: ResumeProfile) =>
    [profile.name, profile.fullName].some((own) => firstText(own) === name);
  return (
    profiles.find(({ id }) => id === interview.profileId) ?? (name ? profiles.find(isNamed) : null) ?? null
  );
}

/** The context with every store writable, for whoever hands the folders theirs. */
export function createContext(
  inputs: CopilotInputs,
  bridge: Partial<KestrovaBridge>,
): CopilotContext<StoreName> & { abortInterview(): void } {
  const state = createStores();
  const activeInterview = {
    get: () => inputs.interviews.get().activeInterview,
    subscribe: inputs.interviews.subscribe,
  };
  const interviewProfile = derive([activeInterview, inputs.profiles], profileOf);
  let interview = new AbortController();

  return {
    inputs,
    bridge,
    state,
    ...createReporter(state.session),
    activeInterview,
    interviewProfile,
    names: derive(
      [activeInterview, interviewProfile, state.preparation, state.assist],
      (active, profile, { assistantSnapshot }, { interviewNotes }) => {
        const prepared = assistantSnapshot.candidateProfile?.profile_name;
        // A profile's own name is often a label, such as "Backend, payments".
        const fullName = firstText(profile?.fullName, active?.profileName, profile?.name, prepared);
        return {
          candidateDisplayName: fullName.split(/\s+/)[0] || "You",
          interviewerDisplayName: firstText(interviewNotes?.interviewerName, "Interviewer"),
        };
      },
    ),
    assistantBusy: derive(
      [state.preparation, state.assist],
      (preparation, assist) => preparation.isPreparingAgent || assist.isGeneratingReply,
    ),
    stealthArmed: derive(
      [state.session, state.preparation],
      ({ stealthEnabled, stealthSupported, phase }, { isPreparingAgent }) =>
        stealthEnabled && stealthSupported && (isPreparingAgent || phase !== "closed"),
    ),
    hasWorkInHand: derive(
      [state.session, state.recording],
      ({ phase }, { saveProgress }) => (phase !== "closed" && phase !== "ready") || saveProgress !== null,
    ),
    syncTarget() {
      const { clientId, serverUrl } = inputs.workspace.get();
      return toSyncTarget({ clientId, serverUrl });
    },
    interviewSignal: () => interview.signal,
    abortInterview() {
      const ended = interview;
      interview = new AbortController();
      ended.abort();
    },
  };
}
