import { expect, onTestFinished, test, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { openTestWindow, signInAt, startOddServer } from "#client/backend/testWindow";
import { beginDrafts, hasDraft } from "#client/drafts";
import { formatPipelineEvidence } from "#lib/assistant/evidence";
import { defaultAssistantSnapshot } from "#lib/assistant/snapshot";
import type { RegisteredInterview } from "#lib/records/interviews";
import { createStore, patchStore, type Store } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import { createCopilot } from "../copilot";
import type { CopilotInputs } from "../copilotInputs";
import { initialForm } from "../form/formState";
import { INITIAL_STATUS, type SessionState } from "./sessionState";

const interviewWith = (fields: Partial<RegisteredInterview>) =>
  ({
    id: "first",
    rowId: "row",
    profileId: "elena",
    profileName: "Elena Markova",
    companyName: "Lumen Pay",
    jobDescription: "You will own the pipelines that move our money every night.",
    resumeJson: { name: "Elena Markova", summary: ["Likes ledgers."] },
    ...fields,
  }) as RegisteredInterview;

function fakeStream(kinds: string[]) {
  const tracks = kinds.map((kind) => ({ kind, stop: vi.fn() }));
  const ofKind = (wanted: string) => () => tracks.filter(({ kind }) => kind === wanted);
  return {
    getTracks: () => tracks,
    getAudioTracks: ofKind("audio"),
    getVideoTracks: ofKind("video"),
    isReleased: () => tracks.every(({ stop }) => stop.mock.calls.length > 0),
  };
}

/** A Co-pilot whose server remembers a preparation for the interview "first". The screen is shared when the test says so. */
async function openCopilot(
  activeInterview: RegisteredInterview | null,
  { storage = testStorage(), canHide = true, resumed = "found" } = {},
) {
  const bridge = {
    displayMediaListSources: async () => ({ sources: [{ id: "screen" }], suggestedSourceId: "" }),
    displayMediaRememberSource: vi.fn(async () => true),
    stealthGetStatus: async () => ({ enabled: false, supported: canHide }),
    stealthSetEnabled: vi.fn(async (stealth: { enabled: boolean }) => stealth),
  };
  openTestWindow({ storage });
  beginDrafts(Date.now());
  const microphone = fakeStream(["audio"]);
  const screenRequests: ((stream: object) => void)[] = [];
  vi.stubGlobal("navigator", {
    mediaDevices: {
      enumerateDevices: async () => [{ kind: "audioinput", deviceId: "headset", label: "Headset" }],
      getUserMedia: async () => microphone,
      getDisplayMedia: () => new Promise((share) => screenRequests.push(share)),
    },
  });
  const snapshot = {
    ...defaultAssistantSnapshot,
    isPrepared: true,
    interviewId: "first",
    profileId: "elena",
  };
  const { url, requests } = await startOddServer((response, { address }) =>
    response.end(JSON.stringify({ data: address.includes("/snapshot") ? snapshot : {} })),
  );
  signInAt(url);

  const interviews = createStore({ activeInterview, interviews: [], load: "waiting", review: null });
  const activate = (interview: RegisteredInterview | null) =>
    patchStore(interviews, { activeInterview: interview });
  const overlay = createStore({ enabled: true });
  const inputs = {
    workspace: createStore({ serverUrl: url, clientId: "client-1" }),
    profiles: createStore([]),
    interviews: { ...interviews, endInterview: () => activate(null), setLiveSessionActive() {} },
    resumeInterview: vi.fn(async (id: string) => {
      if (resumed === "found") activate(interviewWith({ id }));
      return resumed;
    }),
    answerOverlay: { ...overlay, setAnswerOverlayEnabled: (enabled: boolean) => overlay.set({ enabled }) },
  };
  const copilot = createCopilot(inputs as unknown as CopilotInputs, bridge as unknown as KestrovaBridge);
  onTestFinished(copilot.stop);

  const session = () => copilot.state.session.get();
  const phases = new Set<string>();
  copilot.state.session.subscribe(() => phases.add(session().phase));
  const resets = () => requests.filter(({ address }) => address.endsWith("/reset")).length;
  const isAnswered = () => phases.has("ready") || phases.has("ending");
  await vi.waitFor(() => expect(resumed === "unanswered" || isAnswered()).toBe(true));
  async function openStartDialog(): Promise<void> {
    copilot.session.openStartDialog();
    await vi.waitFor(() => expect(copilot.state.devices.get().selectedSystemSourceId).toBe("screen"));
  }
  async function beginStart() {
    await openStartDialog();
    void copilot.session.confirmStartSession();
    await vi.waitFor(() => expect(screenRequests).toHaveLength(1));
    return screenRequests[0];
  }
  /** The calendar no longer has the interview. */
  const cancel = () => patchStore(interviews, { load: "done", interviews: [] });
  return {
    copilot,
    inputs,
    bridge,
    overlay,
    microphone,
    session,
    resets,
    activate,
    cancel,
    openStartDialog,
    beginStart,
  };
}

test("after a restart the prepared assistant comes back with the interview that it was prepared for", async () => {
  const { copilot, session, resets } = await openCopilot(null);
  expect([session().phase, copilot.activeInterview.get()?.id, resets()]).toEqual(["ready", "first", 0]);
});

test.each([{ id: "second" }, { profileId: "theo" }])(
  "it never opens the workspace of another (%o)",
  async (other) => {
    const { copilot, session } = await openCopilot(interviewWith(other));
    await vi.waitFor(() => expect(session().phase).toBe("closed"));
    expect(copilot.state.preparation.get().assistantSnapshot.isPrepared).toBe(false);
    expect(copilot.state.form.get().companyName).toBe("Lumen Pay");
  },
);

test.each(["here", "by a colleague"])(
  "what was prepared for an interview that is cancelled %s is over, but for the person's own words",
  async (where) => {
    const storage = testStorage();
    const before = await openCopilot(interviewWith({}), { storage });
    await before.copilot.session.endInterview();
    before.copilot.form.set({ personalNote: "Nights are paid double.", candidateProfileText: "Theo, nurse" });
    const { copilot, session, activate, cancel } = await openCopilot(interviewWith({}), { storage });
    const note = copilot.state.form.get().personalNote;
    copilot.form.set({ personalNote: `${note}\nAsk about on-call.`, candidateProfileText: "Elena, midwife" });
    if (where === "here") activate(null);
    else cancel();
    await vi.waitFor(() => expect(session().phase).toBe("closed"));
    expect(session().status).toContain("no longer in the calendar");
    expect(copilot.state.review.get().copilotTab).toBe("new-session");
    expect(copilot.activeInterview.get()).toBeNull();
    expect(copilot.state.preparation.get().assistantSnapshot.isPrepared).toBe(false);
    const personalNote = "Nights are paid double.\n\nAsk about on-call.";
    const kept = { personalNote, candidateProfileText: "Theo, nurse" };
    expect(copilot.state.form.get()).toEqual({ ...initialForm, ...kept });
    expect(hasDraft("co-pilot first:elena")).toBe(false);
  },
);

test("whoever looks at a recording while a colleague cancels stays there, and no line of a corrected resume is left", async () => {
  const { copilot, cancel } = await openCopilot(interviewWith({}));
  const resume = copilot.state.form.get().candidateProfileText;
  copilot.form.set({ candidateProfileText: resume.replace("ledgers", "ledgers and tides") });
  copilot.review.setTab("saved-recordings");
  cancel();
  expect(copilot.state.form.get()).toEqual(initialForm);
  expect(copilot.state.review.get().copilotTab).toBe("saved-recordings");
});

test("a call that has begun goes on when a colleague cancels its interview, also after a pause", async () => {
  const { copilot, session, cancel } = await openCopilot(interviewWith({}));
  patchStore(copilot.state.session as Store<SessionState>, { startedOnce: true });
  cancel();
  expect([session().phase, copilot.activeInterview.get()?.id]).toEqual(["ready", "first"]);
});

test("what was begun by hand outlasts a call whose interview a colleague cancels", async () => {
  const storage = testStorage();
  const before = await openCopilot(interviewWith({}), { storage });
  await before.copilot.session.endInterview();
  before.copilot.form.set({ jobDescription: "Night nurse, ward 4." });
  const { copilot, session, cancel } = await openCopilot(interviewWith({}), { storage });
  patchStore(copilot.state.session as Store<SessionState>, { startedOnce: true });
  cancel();
  await copilot.session.endInterview();
  expect(copilot.state.form.get()).toEqual({ ...initialForm, jobDescription: "Night nurse, ward 4." });
  expect(session().status).toBe(INITIAL_STATUS);
});

test.each([
  ["nothing is left of what was prepared for an interview that has gone", "gone", false],
  ["what was prepared for one that can't be loaded now is there when it is opened", "unanswered", true],
])("after a restart %s", async (_title, resumed, isPrepared) => {
  const { copilot, inputs, session, activate } = await openCopilot(null, { resumed });
  await vi.waitFor(() => expect(inputs.resumeInterview).toHaveBeenCalled());
  await vi.waitFor(() => expect(session().phase).toBe("closed"));
  activate(interviewWith({}));
  expect([copilot.state.preparation.get().assistantSnapshot.isPrepared, session().phase]).toEqual(
    isPrepared ? [true, "ready"] : [false, "closed"],
  );
});

test("a newer record of the interview leaves what was edited, another interview takes all away", async () => {
  const { copilot, session, activate, resets } = await openCopilot(interviewWith({}));
  copilot.form.set({ personalNote: "Ask about on-call." });
  copilot.form.toggleLanguage("en");
  activate(interviewWith({ companyName: "Lumen", sessionArtifacts: [] }));
  expect(session().phase).toBe("ready");
  expect(copilot.state.form.get()).toMatchObject({
    personalNote: "Ask about on-call.",
    companyName: "Lumen",
    selectedInterviewLanguages: ["en"],
  });

  activate(interviewWith({ id: "second", meetingLanguages: ["de", "en"] }));
  await vi.waitFor(() => expect(session().phase).toBe("closed"));
  // Another device of this person may be in the middle of that interview.
  expect(resets()).toBe(0);
  expect(copilot.state.form.get()).toMatchObject({
    personalNote: "Profile: Elena Markova",
    answerLanguage: "de",
  });
  expect(copilot.state.review.get().copilotTab).toBe("new-session");
  activate(interviewWith({}));
  expect(copilot.state.form.get()).toMatchObject({
    personalNote: "Ask about on-call.",
    companyName: "Lumen Pay",
  });
});

test("each preparation outlasts another one and a crash, and an interview's also its end", async () => {
  const storage = testStorage();
  const { copilot, session, activate } = await openCopilot(interviewWith({}), { storage });
  copilot.form.set({ personalNote: "Ask about on-call." });
  activate(interviewWith({ id: "second" }));
  copilot.form.set({ personalNote: "Mention the audit." });
  await vi.waitFor(() => expect(session().phase).toBe("closed"));
  await copilot.session.endInterview();
  expect(copilot.state.form.get()).toEqual(initialForm);
  copilot.form.set({ jobDescription: "Night nurse, ward 4." });

  const next = await openCopilot(interviewWith({ id: "second" }), { storage });
  const shown = next.copilot.state.form;
  expect(shown.get().personalNote).toBe("Mention the audit.");
  next.activate(interviewWith({}));
  expect(shown.get().personalNote).toBe("Ask about on-call.");
  await vi.waitFor(() => expect(next.session().phase).toBe("closed"));
  await next.copilot.session.endInterview();
  expect(shown.get()).toEqual({ ...initialForm, jobDescription: "Night nurse, ward 4." });
  // Without an interview it is over: nobody could open it again.
  await next.copilot.session.endInterview();
  expect(shown.get()).toEqual(initialForm);
});

test("a live start leaves in the steering note what was typed, and the next preparation has all of it", async () => {
  const pipelineEvidence = { metrics: ["9 minutes"], companies: ["Lumen"] };
  const first = interviewWith({ pipelineEvidence } as Partial<RegisteredInterview>);
  const evidence = formatPipelineEvidence(pipelineEvidence);
  const { copilot, session, activate } = await openCopilot(first);
  const note = () => copilot.state.form.get().manualExtraContext;
  const reopen = async () => {
    activate(interviewWith({ id: "second" }));
    await vi.waitFor(() => expect(session().phase).toBe("closed"));
    expect(note()).toBe("");
    activate(first);
  };
  expect(note()).toBe(evidence);
  copilot.form.beginRun();
  expect(note()).toBe("");
  activate({ ...first, sessionArtifacts: [] });
  expect(note()).toBe("");
  expect(hasDraft("co-pilot first:elena")).toBe(false);
  await reopen();
  expect(note()).toBe(evidence);

  copilot.form.set({ manualExtraContext: `Stress Kafka.\n\nAnd Go.\n\n${evidence}` });
  copilot.form.beginRun();
  expect(note()).toBe("Stress Kafka.\n\nAnd Go.");
  copilot.form.set({ manualExtraContext: "Stress Go. " });
  expect(note()).toBe("Stress Go. ");
  await reopen();
  expect(note()).toBe(`${evidence}\n\nStress Go. `);
});

test("ending the interview during a start ends it once and releases everything, also what comes later", async () => {
  const { copilot, microphone, session, resets, beginStart } = await openCopilot(interviewWith({}));
  const share = await beginStart();
  await Promise.all([copilot.session.endInterview(), copilot.session.endInterview()]);
  expect([microphone.isReleased(), resets()]).toEqual([true, 1]);

  const screen = fakeStream(["audio", "video"]);
  share(screen);
  await vi.waitFor(() => expect(screen.isReleased()).toBe(true));
  expect(session()).toMatchObject({ phase: "closed", copilotError: null });
  expect(copilot.state.review.get().copilotTab).toBe("saved-recordings");
});

test("a source without sound fails the start and releases the microphone", async () => {
  const { copilot, microphone, session, beginStart } = await openCopilot(interviewWith({}));
  (await beginStart())(fakeStream(["video"]));
  await vi.waitFor(() =>
    expect(session().copilotError).toBe("No system audio available in the selected source."),
  );
  expect([session().phase, session().startedOnce, microphone.isReleased()]).toEqual(["ready", false, true]);
  expect(copilot.state.captions.get().connectionState).toBe("idle");
});

test("a source that has gone keeps the start dialog open, and the overlay out of its way", async () => {
  const { copilot, bridge, overlay, session, openStartDialog } = await openCopilot(interviewWith({}));
  await openStartDialog();
  bridge.displayMediaRememberSource.mockResolvedValue(false);
  await copilot.session.confirmStartSession();
  expect(session()).toMatchObject({
    startDialogOpen: true,
    copilotError: expect.stringContaining("no longer available"),
  });
  expect(overlay.get().enabled).toBe(false);
  copilot.session.closeStartDialog();
  expect(overlay.get().enabled).toBe(true);
});

test.each([true, false])(
  "stealth holds until the interview ends, where windows can be hidden (%s)",
  async (canHide) => {
    const storage = testStorage();
    storage.setItem("kestrova.copilot-stealth-enabled.v1", "1");
    const { copilot, bridge, session } = await openCopilot(interviewWith({}), { storage, canHide });
    expect(session().stealthEnabled).toBe(canHide);
    await copilot.session.endInterview();
    const told = bridge.stealthSetEnabled.mock.calls.map(([{ enabled }]) => enabled);
    expect(told).toEqual(canHide ? [false, true, false] : [false]);
  },
);
