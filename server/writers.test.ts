import { expect, test } from "vitest";
import type { Address } from "#lib/api/kinds";
import { type Json, joinGroup, signIn, signUp, startTestServer, type TestWindow } from "./testing";

interface Opened {
  save: Address;
  /** Where a record of this kind can be deleted while another window has it open. */
  remove?: Address;
  read(): Promise<Json>;
  /** Puts the fields where a request has them. */
  body?(fields: object): object;
  /** The window saves it by itself: nobody is asked, and of two values for one thing the later stays. */
  isUnasked?: true;
}

/** A record that two windows have open, and what they make of it. */
interface Case {
  open(ann: TestWindow, bo: TestWindow): Promise<Opened>;
  /** What both saw. */
  before: Record<string, unknown>;
  /** Of two other fields, and once more of the first. */
  changes: [one: object, another: object, clash: object];
  /** What two make of one list, and what it says then. */
  list?: [one: object, another: object, both: object];
}

const profile = { name: "Backend", fullName: "Ann Lee", bio: "Sails.", color: "red" };

const cook = (company: string, ...bullets: string[]) => ({ title: "Cook", company, bullets });

const cases: Record<string, Case> = {
  "a project's source": {
    async open(ann) {
      const materials = `${await openProject(ann)}/materials` as const;
      const entry = { type: "note", ...cases["a project's source"].before };
      const { material } = (await ann.ask(`POST ${materials}`, entry)).data;
      const address = `${materials}/${material.id}` as const;
      const read = async () => (await ann.ask(`GET ${address}`)).data.material;
      return { save: `PATCH ${address}`, remove: `DELETE ${address}`, read };
    },
    before: { title: "Call", content: "They pay well.", materialRole: "source" },
    changes: [
      { content: "They pay well.\nAnd the team is kind." },
      { title: "First call", materialRole: "canonical" },
      { content: "They pay." },
    ],
  },

  "a project's instructions": {
    async open(ann) {
      const address = await openProject(ann);
      const read = async () => (await ann.ask("GET /api/projects")).data.projects[0];
      return { save: `PATCH ${address}`, remove: `DELETE ${address}`, read };
    },
    before: { instructions: "" },
    changes: [{ instructions: "Be brief." }, {}, { instructions: "Be kind." }],
  },

  "a project's chat": {
    async open(ann) {
      const chats = `${await openProject(ann)}/chat/sessions` as const;
      const { session } = (await ann.ask(`POST ${chats}`, cases["a project's chat"].before)).data;
      const address = `${chats}/${session.id}` as const;
      const read = async () => (await ann.ask(`GET ${chats}`)).data.sessions[0];
      return { save: `PATCH ${address}`, remove: `DELETE ${address}`, read };
    },
    before: { title: "Moving" },
    changes: [{ title: "Moving costs" }, {}, { title: "Relocation" }],
  },

  "a chat message": {
    async open(ann) {
      const harbour = { name: "harbour", visibility: "global" };
      const { channel } = (await ann.ask("POST /api/chat/channels", harbour)).data;
      const messages = `/api/chat/channels/${channel.id}/messages` as const;
      const { message } = (await ann.ask(`POST ${messages}`, cases["a chat message"].before)).data;
      const address = `/api/chat/messages/${message.id}` as const;
      const read = async () => (await ann.ask(`GET ${messages}`)).data.messages.at(-1);
      return { save: `PATCH ${address}`, remove: `DELETE ${address}`, read };
    },
    before: { body: "At ten." },
    changes: [{ body: "At eleven." }, {}, { body: "At noon." }],
  },

  interview: {
    open: (ann) => openEntry(ann, cases.interview.before),
    before: { title: "Call", scheduleIso: "2026-06-01T10:00:00.000Z", meetingNotes: "Bring the laptop." },
    changes: [
      { scheduleIso: "2026-06-02T10:00:00.000Z" },
      { meetingNotes: "" },
      { scheduleIso: "2026-06-03T10:00:00.000Z" },
    ],
  },

  "a calendar hold": {
    open: (ann) => openEntry(ann, { calendarKind: "reservation", ...cases["a calendar hold"].before }),
    before: { title: "Prepare", scheduleIso: "2026-06-01T10:00:00.000Z", durationMinutes: 30 },
    changes: [{ durationMinutes: 45 }, { title: "Rehearse" }, { durationMinutes: 60 }],
  },

  profile: {
    async open(ann) {
      await ann.ask("PUT /api/workspace/profiles/p", { profile });
      return {
        save: "PUT /api/workspace/profiles/p",
        remove: "DELETE /api/workspace/profiles/p",
        read: async () => (await ann.ask("GET /api/workspace/profiles")).state.profiles[0],
        body: (fields) => ({ profile: fields }),
      };
    },
    before: profile,
    changes: [{ bio: "Sails at night." }, { fullName: "Ann Lee-Park" }, { bio: "Rows." }],
  },

  prompt: {
    async open(ann) {
      await ann.ask("PUT /api/workspace/profiles/p", { profile });
      const body = (fields: object) => ({ state: { gptPromptPresets: [{ id: "m", ...fields }] } });
      await ann.ask("PUT /api/prompts/profiles/p", body(cases.prompt.before));
      const read = async () => (await ann.ask("GET /api/prompts/m")).prompt;
      return { save: "PUT /api/prompts/profiles/p", read, body };
    },
    before: { title: "Mobile", text: "Write for phones.", segments: ["Mobile"] },
    changes: [{ text: "Write for watches." }, { title: "Small screens" }, { text: "Write for tablets." }],
  },

  "a profile's share": {
    async open(ann, bo) {
      await joinGroup(ann, bo);
      await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bo.clientId}`, { role: "profile_manager" });
      const body = (permissions: object) => ({
        profile,
        profileShareSync: {
          profileId: "p",
          shares: [{ collaboratorClientId: bo.clientId, canView: true, ...permissions }],
        },
      });
      await ann.ask("PUT /api/workspace/profiles/p", body({}));
      const read = async () => (await ann.ask("GET /api/profiles/p/shares")).shares[0];
      return { save: "PUT /api/workspace/profiles/p", read, body };
    },
    before: { canEdit: false, canApply: false, canInterview: false },
    // Two who give the same access agree.
    changes: [{ canEdit: true }, { canApply: true }, { canEdit: true, canInterview: true }],
  },

  "a group": {
    async open(ann) {
      const read = async () => (await ann.ask("GET /api/groups/mine")).groups[0];
      await ann.ask(`PATCH /api/groups/${ann.orgId}`, cases["a group"].before);
      return { save: `PATCH /api/groups/${ann.orgId}`, read };
    },
    before: { name: "Harbour", maxSlots: 10, maxDailyCredits: 200 },
    changes: [{ maxSlots: 20 }, { name: "Harbour Careers" }, { maxSlots: 30 }],
  },

  "a member's allowances": {
    async open(ann, bo) {
      await joinGroup(ann, bo);
      const member = `/api/groups/${ann.orgId}/members/${bo.clientId}` as const;
      await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
      const read = async () => (await ann.ask(`GET /api/groups/${ann.orgId}/members`)).members[1];
      return { save: `PATCH ${member}/allocations`, read };
    },
    before: { profileQuota: 0, dailyCreditQuota: 40, canDirectMessage: true },
    changes: [{ profileQuota: 3 }, { canDirectMessage: false }, { profileQuota: 5 }],
  },

  job: {
    async open(ann) {
      await ann.ask("POST /api/jobs", { job: { id: "j", ...cases.job.before } });
      const read = async () => (await ann.ask("POST /api/jobs/by-ids", { jobIds: ["j"] })).jobs[0];
      return { save: "PATCH /api/jobs/j", remove: "DELETE /api/jobs/j", read, body: (patch) => ({ patch }) };
    },
    before: { jobTitle: "Cook", url: "acme.test/1", companyName: "Acme", tags: ["fintech"] },
    changes: [{ companyName: "Acme Ltd" }, { jobTitle: "Head cook" }, { companyName: "Acme Inc" }],
    list: [
      { tags: ["fintech", "urgent", "visa"] },
      { tags: ["fintech", "Urgent"] },
      { tags: ["fintech", "Urgent", "visa"] },
    ],
  },

  "a tailored resume": {
    async open(ann) {
      await ann.ask("PUT /api/workspace/profiles/p", { profile });
      await ann.ask("POST /api/jobs", { job: { id: "j", jobDescription: "We cook." } });
      const ids = { jobId: "j", profileId: "p" };
      const result = { resumeJson: cases["a tailored resume"].before };
      await ann.ask("PUT /api/jobs/applications", { ...ids, result });
      // Whoever saves a word of the resume knows nothing of this.
      await ann.ask("PATCH /api/jobs/applications/j/p", { patch: { applied: true } });
      const read = async () => {
        const { application } = await ann.ask("GET /api/jobs/applications/j/p");
        expect(application).toMatchObject({ applied: true, appliedAt: expect.any(Number) });
        return application.resumeJson;
      };
      const body = (resumeJson: object) => ({ ...ids, result: { resumeJson } });
      return { save: "PUT /api/jobs/applications", remove: "DELETE /api/jobs/j", read, body };
    },
    before: {
      headline: "Cook",
      summary: ["Bakes."],
      experience: [cook("Acme", "Bakes.", "Brews."), cook("Reef", "Fries.")],
    },
    changes: [{ summary: ["Bakes and brews."] }, { headline: "Head cook" }, { summary: ["Brews."] }],
    list: [
      { experience: [cook("Acme", "Bakes.", "Brews."), cook("Reef", "Fries fish.")] },
      { experience: [cook("Acme", "Bakes bread.", "Brews."), cook("Reef", "Fries.")] },
      { experience: [cook("Acme", "Bakes bread.", "Brews."), cook("Reef", "Fries fish.")] },
    ],
  },

  "the answers in a job's chat": {
    async open(ann) {
      await ann.ask("PUT /api/workspace/profiles/p", { profile });
      await ann.ask("POST /api/jobs", { job: { id: "j" } });
      const body = (answers: object) => {
        const list = Object.entries(answers).map(([question, answer]) => ({
          question,
          answer,
          updatedAt: 1,
        }));
        const result = { resumeJson: { headline: "Cook" }, applicationQuestions: list };
        return { jobId: "j", profileId: "p", result };
      };
      const save = "PUT /api/jobs/applications";
      await ann.ask(save, body({}));
      const read = async () => {
        const { application } = await ann.ask("GET /api/jobs/applications/j/p");
        return Object.fromEntries(
          application.applicationQuestions.map(({ question, answer }: Json) => [question, answer]),
        );
      };
      return { save, read, body, isUnasked: true };
    },
    before: {},
    changes: [{ "Why us?": "The sea." }, { "Why now?": "I move." }, { "Why us?": "The bread." }],
  },

  "the way somebody works": {
    async open(ann) {
      const read = async () => (await ann.ask("GET /api/app-state/settings")).state;
      return { save: "PUT /api/app-state", read, body: (state) => ({ state }), isUnasked: true };
    },
    before: {
      activeTab: "jobs",
      jobFilterFolders: [{ id: "go", name: "Go" }],
      jobTableColumnWidths: { company: 100, location: 100 },
    },
    changes: [
      {
        jobFilterFolders: [{ id: "go", name: "Go in Lisbon" }],
        jobTableColumnWidths: { company: 300, location: 100 },
      },
      { activeTab: "chat" },
      { jobFilterFolders: [{ id: "go", name: "Golang" }] },
    ],
  },

  "account settings": {
    async open(ann) {
      const read = async () => (await ann.ask("GET /api/auth/settings")).settings;
      await ann.ask("PATCH /api/auth/settings", cases["account settings"].before);
      return { save: "PATCH /api/auth/settings", read, isUnasked: true };
    },
    before: { appearanceMode: "dark", colorTheme: "cyan", calendarTimezone: "Europe/Lisbon" },
    changes: [{ colorTheme: "rose" }, { calendarTimezone: "Asia/Tokyo" }, { colorTheme: "amber" }],
  },
};

async function openProject(ann: TestWindow) {
  await ann.ask("PUT /api/workspace/profiles/p", { profile });
  const { project } = (await ann.ask("POST /api/projects", { name: "Tidewater", profileId: "p" })).data;
  return `/api/projects/${project.id}` as const;
}

async function openEntry(ann: TestWindow, entry: object): Promise<Opened> {
  await ann.ask("PUT /api/workspace/profiles/p", { profile });
  const { interview } = await ann.ask("POST /api/interviews", { profileId: "p", ...entry });
  const address = `/api/interviews/${interview.id}` as const;
  return {
    save: `PATCH ${address}`,
    remove: `DELETE ${address}`,
    read: async () => ({ meetingNotes: "", ...(await ann.ask(`GET ${address}`)).interview }),
  };
}

test.each(Object.entries(cases))("two windows change %s", async (_kind, { open, before, changes, list }) => {
  const { url } = await startTestServer();
  const [desk, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  const laptop = await signIn(url, "ann.lee@example.com");
  const { save, remove, read, body = (fields) => fields, isUnasked } = await open(desk, bo);
  await laptop.enter(desk.orgId);
  const send = (
    window: TestWindow,
    change: object,
    more: object = { base: body(before), replace: isUnasked },
  ) => window.call(save, { ...body({ ...before, ...change }), ...more });
  const [one, another, clash] = changes;

  expect((await send(laptop, one)).status).toBe(200);
  expect((await send(desk, another)).status).toBe(200);
  expect(await read(), "each changed another field").toMatchObject({ ...before, ...one, ...another });

  const refused = await send(desk, clash);
  if (isUnasked) expect(refused.status).toBe(200);
  if (refused.status === 200) {
    expect(await read()).toMatchObject({ ...one, ...another, ...clash });
  } else {
    expect(refused.body).toMatchObject({
      code: "CHANGED_MEANWHILE",
      // Of a list, the text alone.
      details: { lost: [{ theirs: Object.values(one).flat()[0] }] },
    });
    expect(await read(), "nothing is replaced unseen").toMatchObject({ ...one, ...another });
    await send(desk, clash, { base: body(before), replace: true });
    expect(await read(), "the person has decided").toMatchObject({ ...another, ...clash });
  }

  expect((await send(laptop, one, {})).status).toBe(200);
  expect(await read(), "an older program has the last word").toMatchObject({ ...before, ...one });

  if (list) {
    const [mine, theirs, both] = list;
    await send(laptop, {}, {});
    await send(laptop, mine);
    await send(desk, theirs);
    expect(await read(), "both wrote in one list").toMatchObject(both);
  }

  if (!remove) return;
  await laptop.ask(remove);
  expect((await send(desk, another)).status, "it was deleted").toBe(404);
  expect((await send(desk, another, {})).status, "nor does an older program bring it back").toBe(404);
});
