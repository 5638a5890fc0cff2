import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeAuthSession } from "#client/backend/session";
import { beginDrafts } from "#client/drafts";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { createStore, patchStore, type Store } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import type { CalendarInputs, InterviewSeed, InterviewsState } from "../calendarInputs";
import { createAgenda } from "../state/agenda";
import { createView } from "../state/view";
import { createForms } from "./forms";

const ZONE = "Europe/Stockholm";
const ANA = { clientId: "ana", serverUrl: "http://sync.test" };

/** The calendar as it is after a look at another view. */
function openCalendar() {
  const save = vi.fn(async () => true);
  const inputs = {
    workspace: createStore({ ...ANA, currentOrgRole: "owner", timeZone: ZONE }),
    profiles: createStore(
      ["p1", "p2"].map((id) => ({ id, name: id, clientId: "ana" }) as Partial<ResumeProfile>),
    ),
    interviews: {
      ...createStore({ registeredInterviews: [], saveUnderWay: null } as unknown as InterviewsState),
      registerInterview: save,
      registerReservation: save,
      saveInterviewUpdate: save,
      changePendingSeed() {},
      dismissPendingSeed() {},
    },
  } as unknown as CalendarInputs;
  const view = createView(inputs, null);
  const forms = createForms(inputs, view, createAgenda(inputs, view));
  return { view, forms, save, profiles: inputs.profiles, draft: () => forms.open.get()!.draft };
}

/** The same after a quit. */
function startAgain() {
  beginDrafts(Date.now());
  return openCalendar();
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-02T09:20:00Z") });
  vi.stubGlobal("localStorage", testStorage());
  storeAuthSession({
    ...ANA,
    username: "ana",
    email: "ana@example.com",
    fullName: "Ana",
    accessToken: "token",
    orgId: "clinic",
    groups: [],
    expiresAt: null,
    hasAvatar: false,
    avatarUpdatedAt: null,
  });
  beginDrafts(Date.now());
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a new interview comes back as it was left; only a start that has passed gives way", () => {
  const { forms, draft } = openCalendar();
  forms.startRegisterForm();
  expect(draft().get().start).toBe(`2026-03-02 11:30 ${ZONE}`);
  patchStore(draft(), { start: "2026-03-03 09:15 Asia/Tokyo", profileId: "p2", meetingNotes: "Bring it." });

  const next = startAgain();
  next.forms.startRegisterForm();
  const left = { start: "2026-03-03 09:15 Asia/Tokyo", profileId: "p2", meetingNotes: "Bring it." };
  expect(next.draft().get()).toMatchObject(left);

  for (const [now, start] of [
    ["2026-03-03T09:20:00Z", "11:30"],
    ["2026-03-03T10:00:00Z", "12:00"],
  ]) {
    vi.setSystemTime(new Date(now!));
    const later = startAgain();
    later.forms.startRegisterForm();
    expect(later.draft().get()).toMatchObject({ ...left, start: `2026-03-03 ${start} ${ZONE}` });
  }
});

test("after Cancel as after its save, a new interview has only what was chosen for the one before", async () => {
  const { forms, draft, save } = openCalendar();
  const typed = { jobTitle: "Nurse", meetingNotes: "Her own cabin.", start: `2026-03-05 10:00 ${ZONE}` };
  const write = () => {
    forms.startRegisterForm();
    patchStore(draft(), { ...typed, profileId: "p2", durationMinutes: 90 });
  };
  const expectNew = () => {
    forms.startRegisterForm();
    const start = `2026-03-02 11:30 ${ZONE}`;
    const chosen = { profileId: "p2", durationMinutes: 90 };
    expect(draft().get()).toMatchObject({ jobTitle: "", meetingNotes: "", start, ...chosen });
  };
  write();
  forms.cancel();
  expectNew();

  write();
  save.mockResolvedValueOnce(false);
  await forms.submit();
  expect(draft().get()).toMatchObject(typed);
  await forms.submit();
  expect(forms.open.get()).toBeNull();
  expectNew();
});

test("an interview whose answer a quit swallowed is sent again as the same", async () => {
  const { forms, draft, save } = openCalendar();
  forms.startRegisterForm();
  patchStore(draft(), { jobTitle: "Nurse" });
  save.mockResolvedValueOnce(false);
  await forms.submit();

  const next = startAgain();
  next.forms.startRegisterForm();
  await next.forms.submit();
  const [first, second] = [save, next.save].map(({ mock }) => (mock.calls as unknown[][])[0]!.at(3));
  expect(second).toEqual(first);
});

test.each(["p1", "p2"])(
  "a form whose candidate %s goes registers for nobody else until another is chosen",
  async (gone) => {
    const { forms, draft, save, profiles } = openCalendar();
    const known = profiles as Store<ResumeProfile[]>;
    forms.startRegisterForm();
    if (gone === "p2") patchStore(draft(), { profileId: "p2" });
    known.set((all) => all.filter(({ id }) => id !== gone));
    await forms.submit();
    expect(save).not.toHaveBeenCalled();
    const other = gone === "p1" ? "p2" : "p1";
    patchStore(draft(), { profileId: other });
    await forms.submit();
    expect(save).toHaveBeenCalledWith(
      expect.objectContaining({ profileId: other }),
      expect.anything(),
      expect.anything(),
      expect.anything(),
    );
  },
);

test("a saved hold is in sight, though its candidate was hidden and a search was on", async () => {
  const { view, forms } = openCalendar();
  view.toggleHidden("hiddenProfileKeys", "p1");
  view.search.set("nurse");
  forms.startHoldForm({ scheduleIso: "2026-03-12T14:00:00Z", durationMinutes: 60 });
  await forms.submit();
  expect(view.legend.get().hiddenProfileKeys).toEqual([]);
  expect([view.search.get(), view.place.get().focusDay, view.selectedId.get()]).toEqual([
    "",
    "2026-03-12",
    null,
  ]);
});

test("a drawn hold is where it was drawn, with the label that was begun elsewhere", () => {
  const draw = (calendar: ReturnType<typeof openCalendar>, time: string, durationMinutes: number) =>
    calendar.forms.startHoldForm({ scheduleIso: `2026-03-04T${time}:00Z`, durationMinutes });
  const first = openCalendar();
  draw(first, "14:00", 90);
  patchStore(first.draft(), { holdLabel: "Prepare", start: `2026-03-04 16:00 ${ZONE}` });

  const next = startAgain();
  draw(next, "10:00", 30);
  const drawn = { holdLabel: "Prepare", start: `2026-03-04 11:00 ${ZONE}`, durationMinutes: 30 };
  expect(next.draft().get()).toMatchObject(drawn);
  const last = startAgain();
  last.forms.startHoldForm();
  expect(last.draft().get()).toMatchObject(drawn);
  last.forms.close();
  last.forms.startHoldForm();
  expect(last.draft().get()).toMatchObject(drawn);
  patchStore(last.draft(), { holdLabel: "" });
  last.forms.close();
  last.forms.startHoldForm();
  expect(last.draft().get()).toMatchObject({ holdLabel: "", durationMinutes: 60 });
});

test("an edit is sent with what it was made from, and what was typed before the update is there", async () => {
  const interview = { id: "i1", title: "Nurse", scheduleIso: "2026-03-04T09:00:00Z", meetingNotes: "" };
  const old = { date: "2026-03-04", time: "10:00", timeZone: ZONE, companyName: "", meetingNotes: "" };
  const edited = { ...old, time: "11:00", meetingNotes: "Bring it." };
  localStorage.setItem("form-draft:ana:clinic:edit i1", JSON.stringify({ base: old, edited }));

  const { forms, draft, save } = startAgain();
  const entry = { id: "i1", isHold: false, interview: interview as RegisteredInterview };
  forms.startEditForm(entry as Parameters<typeof forms.startEditForm>[0]);
  forms.close();
  forms.startEditForm(entry as Parameters<typeof forms.startEditForm>[0]);
  expect(draft().get()).toMatchObject({ start: `2026-03-04 10:00 ${ZONE}`, meetingNotes: "Bring it." });
  await forms.submit();
  const start = { title: "Nurse", scheduleIso: "2026-03-04T09:00:00.000Z" };
  expect(save).toHaveBeenCalledWith("i1", {
    base: expect.objectContaining({ ...start, meetingNotes: "" }),
    edited: expect.objectContaining({ ...start, meetingNotes: "Bring it." }),
  });
});

test("what was typed for one candidate of a job is not there for the next", () => {
  const { forms, draft } = openCalendar();
  const start = (profileId: string) =>
    forms.startSeededForm({ rowId: "job", profileId, jobTitle: "Cook" } as InterviewSeed);
  start("p1");
  patchStore(draft(), { meetingNotes: "Ana needs a ramp." });
  forms.close();
  start("p2");
  expect(draft().get()).toMatchObject({ profileId: "p2", meetingNotes: "" });
  forms.close();
  start("p1");
  expect(draft().get()).toMatchObject({ profileId: "p1", meetingNotes: "Ana needs a ramp." });

  // Chosen in the form, what was typed goes along, but never over what was begun for the other.
  forms.chooseProfile("p2");
  expect(draft().get()).toMatchObject({ profileId: "p2", meetingNotes: "Ana needs a ramp." });
  forms.close();
  start("p1");
  expect(draft().get()).toMatchObject({ profileId: "p1", meetingNotes: "" });
  patchStore(draft(), { meetingNotes: "Parks behind the house." });
  forms.chooseProfile("p2");
  expect(draft().get()).toMatchObject({ profileId: "p2", meetingNotes: "Ana needs a ramp." });
  forms.chooseProfile("p1");
  expect(draft().get()).toMatchObject({ profileId: "p1", meetingNotes: "Parks behind the house." });
});
