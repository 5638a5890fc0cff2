import type { Ask } from "#client/backend/callServer";
import type { SendEdit } from "#lib/api/kinds";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { Readable, Store } from "#lib/store";
import type { Written } from "./page/written";
import type { ProjectQuestion } from "./projects/page/questions";
import type { ChatBackgroundSync } from "./sync/background";

export interface TeamChatInputs {
  /** Of the open workspace; it says who the person is, and where. */
  sync: ChatBackgroundSync;
  written: Store<Written>;
  group: Readable<{ orgRole: string; managerClientId: string; workspaceName: string }>;
  sendEdit: SendEdit;
  askPerson(question: {
    title: string;
    text: string;
    confirmLabel: string;
    danger: boolean;
  }): Promise<boolean>;
}

export interface ProjectsInputs {
  /** Of the open workspace, and kept as long as it is open. */
  questions: Store<readonly ProjectQuestion[]>;
  workspace: Readable<{ serverUrl: string; clientId: string; orgId: string }>;
  ask: Ask;
  sendEdit: SendEdit;
  interviews: Readable<readonly RegisteredInterview[]>;
  profiles: Readable<readonly { id: string; name: string; fullName: string }[]>;
}
