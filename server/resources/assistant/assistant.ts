import type { AssistantApi } from "#lib/api/ai";
import { defaultAssistantSnapshot } from "#lib/assistant/snapshot";
import { activeCodingSolution, emptyCodingSession } from "#lib/coding/session";
import { createId } from "#lib/ids";
import type {
  AssistantMessage,
  AssistantSnapshot,
  PrepareProgress,
  ReplyProgress,
} from "#lib/records/assistant";
import { trimmedText } from "#lib/values";
import { MOST_QUESTIONS } from "../../ai/ai";
import { notesTask } from "../../ai/assistant/notes";
import { prepareTask } from "../../ai/assistant/prepare";
import { type Reply, replyTask } from "../../ai/assistant/reply";
import { refuse } from "../../frame/refusals";
import { profilesAllowing, requireRole } from "../../frame/rights";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { interviewFilter } from "../interviews/interviews";
import { analysisOf, sessionAsShown } from "./analysis";
import { streamAnswer } from "./answerStream";
import { readAsked, readBriefing, readLanguages, readNotesRequest } from "./assistantRequests";
import type { AssistantMemory } from "./assistantTables";
import { preparationReport } from "./report";

/** The whole snapshot travels with every reply. */
const KEPT_MESSAGES = 40;
const KEPT_CHARS = 200_000;

/** With nothing left to do for them, these are only in the way. */
const KEPT_MEMORIES = 8;

/** Who asks, and what: each field of it is read before it is used. */
type Asking = Pick<MemberCall, "account" | "member" | "reply"> & { body: Readonly<Record<string, unknown>> };

const askerOf = ({ account }: Asking, signal: AbortSignal) => ({
  person: account.id,
  signal,
  timeZone: account.settings.calendarTimezone,
});

/** Whose assistant it is. Every route asks, and only a role with the Co-pilot has one. */
function ownerOf({ member }: Pick<Asking, "member">) {
  requireRole(member, "copilot", "read");
  return { orgId: member.orgId, clientId: member.clientId };
}

type MemoryKey = Pick<AssistantMemory, "orgId" | "clientId" | "interviewId">;

/** The AI's work under way for each interview, so that what is forgotten does not come back with a late answer. */
function openWork() {
  const running = new Map<AbortController, MemoryKey>();
  const givenUp = () => refuse(409, "The assistant was reset before it could answer.");
  return {
    /** Also aborted when the window stops waiting. */
    begin(call: Asking, key: MemoryKey): AbortSignal {
      const work = new AbortController();
      running.set(work, key);
      call.reply.raw.on("close", () => {
        running.delete(work);
        work.abort(givenUp());
      });
      return work.signal;
    },
    /** All of the person's, unless an interview is named. */
    abortAll(of: Partial<MemoryKey>, but?: AbortSignal): void {
      for (const [work, key] of running) {
        const isMeant = Object.entries(of).every(([field, value]) => key[field as keyof MemoryKey] === value);
        if (isMeant && work.signal !== but) work.abort(givenUp());
      }
    },
  };
}

const interviewIdOf = (sent: Record<string, unknown>) => trimmedText(sent.interviewId).slice(0, 200);

export function assistantRoutes({ routes, data, write, ai, now }: Server): void {
  const memories = data.assistantMemories;
  const work = openWork();

  /**
   * A memory holds a resume and more of an interview, and is open to nobody who has lost the interview itself. One that is
   * taken off the calendar during its call goes on for whoever has the Co-pilot for its profile.
   */
  function hasInterview({ member }: Pick<Asking, "member">, id: string, profileId?: string): boolean {
    if (!id) return true;
    const interview = data.interviews.held(member.orgId).get(id);
    if (interview) return interviewFilter(data, member)(interview);
    return profilesAllowing(data, member, "copilot", "read").some((profile) => profile.id === profileId);
  }

  /** Where no interview is named, that of the last preparation. */
  function findMemory(call: Pick<Asking, "member">, interviewId: string): AssistantMemory | undefined {
    const owner = ownerOf(call);
    const wanted = interviewId ? { ...owner, interviewId } : owner;
    const [memory] = memories.list(wanted, { orderBy: "preparedAt", descending: true, limit: 1 });
    const isOpen = memory && hasInterview(call, memory.interviewId, memory.snapshot.profileId);
    return isOpen ? memory : undefined;
  }

  function preparedMemory(call: Asking): AssistantMemory {
    const memory = findMemory(call, interviewIdOf(call.body));
    if (!memory) throw refuse("ASSISTANT_NOT_PREPARED");
    return memory;
  }

  async function prepare(call: Asking, report: (progress: PrepareProgress) => void) {
    const { body } = call;
    const briefing = readBriefing(body);
    const sources = { briefing, ...readLanguages(body) };
    const key = { ...ownerOf(call), interviewId: interviewIdOf(body) };
    const profileId = trimmedText(body.profileId) || undefined;
    const requireInterview = () => {
      if (!hasInterview(call, key.interviewId, profileId)) throw refuse("INTERVIEW_NOT_FOUND");
    };
    requireInterview();
    const signal = work.begin(call, key);
    report({ pct: 5, label: "Reading your materials…", details: preparationReport(ai, sources, null) });
    const onProgress = (pct: number, label: string) => report({ pct, label });
    const prepared = await ai.run(prepareTask, { ...sources, onProgress }, askerOf(call, signal));
    signal.throwIfAborted();
    requireInterview();
    work.abortAll(key, signal);

    const snapshot: AssistantSnapshot = {
      ...defaultAssistantSnapshot,
      ...prepared,
      isPrepared: true,
      interviewId: key.interviewId || undefined,
      profileId,
      interviewType: briefing.interviewType,
      personalNote: briefing.personalNote || null,
      preparationReport: preparationReport(ai, sources, prepared),
    };
    write(() => {
      const memory = { ...key, preparedAt: now(), briefing, snapshot, coding: emptyCodingSession() };
      memories.put({ ...memory, conversation: null });
      const all = memories.list(ownerOf(call), { orderBy: "preparedAt", descending: true });
      for (const { orgId, clientId, interviewId } of all.slice(KEPT_MEMORIES))
        memories.remove({ orgId, clientId, interviewId });
    });
    return { snapshot, message: `Assistant prepared (${ai.providerLabel}).` };
  }

  async function generateReply(call: Asking, report: (progress: ReplyProgress) => void) {
    const asked = readAsked(call.body);
    const { briefing, snapshot: known, coding: kept, interviewId } = preparedMemory(call);
    const key = { ...ownerOf(call), interviewId };
    const session = sessionAsShown(kept, call.body.activeCodingSolutions);
    // The steering note begins as the evidence, which would pull every answer the same way.
    const extraContext = asked.extraContext.replace(briefing.evidence, "").trim();
    const signal = work.begin(call, key);
    if (ai.hasModel && asked.screenshots.length > 0) {
      report({ stage: "vision", statusLabel: "Analyzing screen capture…" });
    }

    /** The answer counts from here on, whatever becomes of its alternative. */
    function take(reply: Reply) {
      signal.throwIfAborted();
      const { analysis, coding } = analysisOf(reply, session, now());
      const exchange: AssistantMessage[] = [
        { role: "interviewer", text: `${asked.question}\n${reply.taskOnScreen}`.trim() },
        { role: "candidate", text: reply.answer },
      ];
      const memory = memories.find(key);
      if (!memory) throw refuse("ASSISTANT_NOT_PREPARED");
      const messages = [...memory.snapshot.messages, ...exchange].slice(-KEPT_MESSAGES);
      while (messages.reduce((sum, { text }) => sum + text.length, 0) > KEPT_CHARS) messages.shift();
      const snapshot = { ...memory.snapshot, messages };
      write(() => memories.put({ ...memory, snapshot, coding }));
      return { analysis, snapshot };
    }

    let answered: ReturnType<typeof take> | undefined;
    const reply = await ai.run(
      replyTask,
      {
        ...asked,
        // The built-in writer says only that it can't read them.
        screenshots: ai.hasModel
          ? asked.screenshots
          : asked.screenshots.map(() => ({ base64: "", mimeType: "" })),
        extraContext,
        briefing,
        rehearsed: known.mustKnowItems,
        earlier: known.messages,
        solution: activeCodingSolution(session),
        onPreview: (replyPreview) => replyPreview && report({ replyPreview }),
        onAnswered(reply) {
          answered = take(reply);
          report({ stage: "answered", ...answered });
        },
      },
      askerOf(call, signal),
    );
    if (!answered) return take(reply);
    signal.throwIfAborted();
    const { alternativeQuestion: alternative_question, alternativeAnswer: alternative_reply } = reply;
    return { ...answered, analysis: { ...answered.analysis, alternative_question, alternative_reply } };
  }

  async function takeNotes(call: Asking) {
    const { conversationId, ...request } = readNotesRequest(call.body);
    const known = findMemory(call, interviewIdOf(call.body));
    const key = { ...ownerOf(call), interviewId: known?.interviewId ?? "" };
    const kept = known?.conversation;
    const { id, notes: earlierNotes } =
      kept && kept.id === conversationId ? kept : { id: createId(), notes: "" };
    const signal = work.begin(call, key);
    const notes = await ai.run(notesTask, { ...request, earlierNotes }, askerOf(call, signal));
    signal.throwIfAborted();

    const memory = memories.find(key);
    if (memory) write(() => memories.put({ ...memory, conversation: { id, notes: notes.notes } }));
    return { data: { conversationId: id, reply: JSON.stringify(notes) } };
  }

  routes.member<AssistantApi>(
    {
      "POST /api/ai/assistant/preprocess": (call) =>
        streamAnswer(call.reply, (report) => prepare(call, report)),
      "POST /api/ai/assistant/generate-reply": (call) =>
        streamAnswer(call.reply, (report) => generateReply(call, report)),
      "POST /api/ai/copilot/analyze-context": takeNotes,
      "GET /api/ai/assistant/snapshot": (call) => ({
        data: findMemory(call, interviewIdOf(call.query))?.snapshot ?? defaultAssistantSnapshot,
      }),
      "POST /api/ai/assistant/reset"(call) {
        // Without a name, all of this person's go.
        const isNamed = call.body.interviewId !== undefined;
        const forgotten = { ...ownerOf(call), ...(isNamed && { interviewId: interviewIdOf(call.body) }) };
        work.abortAll(forgotten);
        memories.remove(forgotten);
        return { data: { snapshot: defaultAssistantSnapshot } };
      },
    },
    {
      "POST /api/ai/assistant/preprocess": { waits: true, atOnce: MOST_QUESTIONS },
      "POST /api/ai/assistant/generate-reply": { waits: true, large: true, atOnce: MOST_QUESTIONS },
      "POST /api/ai/copilot/analyze-context": { waits: true, atOnce: MOST_QUESTIONS },
    },
  );
}
