/*
 * Types for what the chat and the projects are given from outside: stores to be read, not plain
 * values, so that a change can reach their readers without new inputs.
 */
import type { RegisteredInterview } from "../lib/records/interviews";
import type { Readable } from "../lib/store";

export interface TeamChatWorkspace {
  serverUrl: string;
  clientId: string;
  orgId: string;
  orgRole: string;
  managerClientId: string;
  /** The group's name. */
  workspaceName: string;
}

export interface TeamChatInputs {
  workspace: Readable<TeamChatWorkspace>;
}

export interface ProjectsInputs {
  workspace: Readable<{ serverUrl: string; clientId: string; orgId: string }>;
  interviews: Readable<readonly RegisteredInterview[]>;
  profiles: Readable<readonly { id: string; name: string; fullName: string }[]>;
}
