import { defaultAssistantSnapshot } from "../../../src/lib/assistant/snapshot";
import { activeCodingSolution, emptyCodingSession } from "../../../src/lib/coding/session";
import { createId } from "../../../src/lib/ids";
import type {
  AssistantMessage,
  AssistantSnapshot,
  PrepareProgress,
  ReplyProgress,
} from "../../../src/lib/records/assistant";
import { trimmedText } from "../../../src/lib/values";
import { notesTask } from "../../ai/assistant/notes";
import { prepareTask } from "../../ai/assistant/prepare";
import { replyTask } from "../../ai/assistant/reply";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { analysisOf, sessionAsShown } from "./analysis";
import { streamAnswer } from "./answerStream";
import { preparationReport } from "./report";
import { readAsked, readBriefing, readLanguages, readNotesRequest } from "./requests";
import type { AssistantMemory } from "./tables";

/** The whole snapshot travels with every reply. */
const KEPT_MESSAGES = 40;

/** Whose assistant it is. Every route asks, and only a role with the Co-pilot has one. */
function ownerOf({ member }: MemberCall) {
  requireRole(member, "copilot", "read");
  return { orgId: member.orgId, clientId: member.clientId };
}

/** The AI's work under way for each person, so that what is forgotten does not come back with a late answer. */
function openWork() {
  const running = new Map<AbortController, string>();
  const keyOf = (call: MemberCall) => Object.values(ownerOf(call)).join();
  const givenUp = () => refuse(409, "The assistant was reset before it could answer.");
  return {
    /** Also aborted when the window stops waiting. */
    begin(call: MemberCall): AbortSignal {
      const work = new AbortController();
      running.set(work, keyOf(call));
      call.reply.raw.on("close", () => {
        running.delete(work);
        work.abort(givenUp());
      });
      return work.signal;
    },
    abortAll(call: MemberCall, but?: AbortSignal): void {
      for (const [work, key] of running)
        if (key === keyOf(call) && work.signal !== but) work.abort(givenUp());
    },
  };
}

export function assistantRoutes({ routes, data, write, ai, now }: Server): void {
  const memories = data.assistantMemories;
  const work = openWork();

  function preparedMemory(call: MemberCall): AssistantMemory {
    const memory = memories.find(ownerOf(call));
    if (!memory) throw refuse(409, "Prepare the interview assistant before generating replies.");
    const interviewId = trimmedText(call.body.interviewId);
    if (interviewId && interviewId !== memory.snapshot.interviewId) {
      throw refuse(409, "The assistant is prepared for another interview. Prepare it for this one.");
    }
    return memory;
  }

  async function prepare(call: MemberCall, report: (progress: PrepareProgress) => void) {
    const { body } = call;
    const briefing = readBriefing(body);
    const sources = { briefing, ...readLanguages(body) };
    const signal = work.begin(call);
    report({ pct: 5, label: "Reading your materials…", details: preparationReport(ai, sources, null) });
    const onProgress = (pct: number, label: string) => report({ pct, label });
    const prepared = await ai.run(prepareTask, { ...sources, onProgress }, { signal });
    signal.throwIfAborted();
    work.abortAll(call, signal);

    const snapshot: AssistantSnapshot = {
      ...defaultAssistantSnapshot,
      ...prepared,
      isPrepared: true,
      interviewId: trimmedText(body.interviewId) || undefined,
      profileId: trimmedText(body.profileId) || undefined,
      interviewType: briefing.interviewType,
      personalNote: briefing.personalNote || null,
      preparationReport: preparationReport(ai, sources, prepared),
    };
    write(() =>
      memories.put({
        ...ownerOf(call),
        briefing,
        snapshot,
        coding: emptyCodingSession(),
        conversation: null,
      }),
    );
    return { snapshot, message: `Assistant prepared (${ai.providerLabel}).` };
  }

  async function generateReply(call: MemberCall, report: (progress: ReplyProgress) => void) {
    const asked = readAsked(call.body);
    const { briefing, snapshot: known, coding: kept } = preparedMemory(call);
    const session = sessionAsShown(kept, call.body.activeCodingSolutions);
    // The steering note begins as the evidence, which would pull every answer the same way.
    const extraContext = asked.extraContext.replace(briefing.evidence, "").trim();
    const signal = work.begin(call);
    if (ai.hasModel && asked.screenshots.length > 0) {
      report({ stage: "vision", statusLabel: "Analyzing screen capture…" });
    }
    const onPreview = (replyPreview: string) => replyPreview && report({ replyPreview });
    const solution = activeCodingSolution(session);
    const reply = await ai.run(
      replyTask,
      { ...asked, extraContext, briefing, earlier: known.messages, solution, onPreview },
      { signal },
    );
    signal.throwIfAborted();

    const { analysis, coding } = analysisOf(reply, session, now());
    const exchange: AssistantMessage[] = [
      { role: "interviewer", text: asked.question },
      { role: "candidate", text: reply.answer },
    ];
    const memory = preparedMemory(call);
    const messages = [...memory.snapshot.messages, ...exchange].slice(-KEPT_MESSAGES);
    const snapshot = { ...memory.snapshot, messages };
    write(() => memories.put({ ...memory, snapshot, coding }));
    return { analysis, snapshot };
  }

  async function takeNotes(call: MemberCall) {
    const { conversationId, ...request } = readNotesRequest(call.body);
    const kept = memories.find(ownerOf(call))?.conversation;
    const { id, notes: earlierNotes } =
      kept && kept.id === conversationId ? kept : { id: createId(), notes: "" };
    const signal = work.begin(call);
    const notes = await ai.run(notesTask, { ...request, earlierNotes }, { signal });
    signal.throwIfAborted();

    const memory = memories.find(ownerOf(call));
    if (memory) write(() => memories.put({ ...memory, conversation: { id, notes: notes.notes } }));
    return { data: { conversationId: id, reply: JSON.stringify(notes) } };
  }

  routes.member(
    "POST /api/ai/assistant/preprocess",
    (call) => streamAnswer(call.reply, (report) => prepare(call, report)),
    { waits: true },
  );
  routes.member(
    "POST /api/ai/assistant/generate-reply",
    (call) => streamAnswer(call.reply, (report) => generateReply(call, report)),
    { waits: true, large: true },
  );
  routes.member("POST /api/ai/copilot/analyze-context", takeNotes, { waits: true });

  routes.member("GET /api/ai/assistant/snapshot", (call) => ({
    data: memories.find(ownerOf(call))?.snapshot ?? defaultAssistantSnapshot,
  }));

  routes.member("POST /api/ai/assistant/reset", (call) => {
    work.abortAll(call);
    memories.remove(ownerOf(call));
    return { data: { snapshot: defaultAssistantSnapshot } };
  });
}
