import type { ChatMessage, ChatPin, ChatReaction } from "../records/chat";
import type { RegisteredInterview } from "../records/interviews";
import type { JobActivityMap, JobRow } from "../records/jobs";
import type { GenerationResult } from "../records/tailoring";
import type { Nothing } from "./kinds";

interface InChannel {
  orgId: string;
  channelId: string;
}

interface OneChatMessage extends InChannel {
  message: ChatMessage;
}

interface OneMessageId extends InChannel {
  messageId: string;
}

interface OfGeneration {
  generationId: string;
  progressKey: string;
  jobId: string;
  profileId: string;
}

/** What the server pushes to every window that may know of it. `change` sends one, and `workspaceSync` reads it. */
export interface News {
  "interview.upsert": { interview: RegisteredInterview };
  "interview.removed": { interviewId: string };

  "jobs.invalidate": Nothing;
  "jobs.upsert": { job: JobRow; isSubmission?: boolean; jdAnalyzing?: boolean };
  "jobs.removed": { jobId: string };
  "jobs.result": { jobId: string; profileId: string; isRemoved: boolean };
  "jobs.profileActivity": { activityByJobId: JobActivityMap };

  "chat.message": OneChatMessage;
  "chat.message.updated": OneChatMessage;
  "chat.message.deleted": OneMessageId;
  "chat.message.pinned": InChannel & { pin: ChatPin };
  "chat.message.unpinned": OneMessageId;
  "chat.reaction.updated": OneMessageId & { reactions: ChatReaction[] };
  "chat.typing": InChannel & { typistClientIds: string[] };
  /** The person's channels, their counts or the group's people are others than the window knows. */
  "chat.channels.changed": { orgId: string };
  /** Which projects the person may see, or what is in them. */
  "projects.changed": { orgId: string };
  "presence.updated": { orgId: string; onlineClientIds: string[] };

  /** The lists themselves may come along. */
  "app-state.reload": {
    sections: ("profiles" | "interviews")[];
    profiles?: unknown[];
    interviews?: unknown[];
  };

  "generation.queued": OfGeneration & { queuePosition?: number; stage: string };
  "generation.started": OfGeneration & { stage: string };
  "generation.progress": OfGeneration & { pct: number; stage: string };
  "generation.result": OfGeneration & { result: Omit<GenerationResult, "savedJob"> & { savedJob: JobRow } };
  "generation.failed": OfGeneration & { message: string; code?: string };
  "generation.cancelled": OfGeneration;
}
