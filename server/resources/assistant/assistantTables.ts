import type { CodingSession } from "#lib/coding/codingRecords";
import type { AssistantSnapshot } from "#lib/records/assistant";
import type { Briefing } from "../../ai/assistant/briefing";
import type { Store } from "../../frame/store";

/** What the assistant remembers for one interview of a person, from a preparation to the reset. */
export interface AssistantMemory {
  orgId: string;
  clientId: string;
  /** "" where none of the calendar was open. */
  interviewId: string;
  preparedAt: number;
  briefing: Briefing;
  snapshot: AssistantSnapshot;
  /** The window does not send its files back, and a follow-up changes them. */
  coding: CodingSession;
  conversation: { id: string; notes: string } | null;
}

export function assistantTables({ collection, write }: Store) {
  // Old data holds one for each person, whatever the interview. Whoever misses theirs is prepared again.
  const earlier = collection<AssistantMemory>("assistant_memories", { key: ["orgId", "clientId"] });
  write(() => earlier.remove({}));
  return {
    assistantMemories: collection<AssistantMemory>("interview_assistants", {
      key: ["orgId", "clientId", "interviewId"],
      columns: ["preparedAt"],
    }),
  };
}
