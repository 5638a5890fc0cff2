import type { CodingSession } from "../../../src/lib/coding/records";
import type { AssistantSnapshot } from "../../../src/lib/records/assistant";
import type { Briefing } from "../../ai/assistant/briefing";
import type { Store } from "../../frame/store";

/** What the assistant remembers for one person in one workspace, from a preparation to the reset. */
export interface AssistantMemory {
  orgId: string;
  clientId: string;
  briefing: Briefing;
  snapshot: AssistantSnapshot;
  /** The window does not send its files back, and a follow-up changes them. */
  coding: CodingSession;
  conversation: { id: string; notes: string } | null;
}

export function assistantTables({ collection }: Store) {
  return {
    assistantMemories: collection<AssistantMemory>("assistant_memories", { key: ["orgId", "clientId"] }),
  };
}
