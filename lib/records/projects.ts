import type { Person } from "./groups";

/** A workspace of its own for one resume profile: material, and chats that answer from it. */
export interface Project {
  id: string;
  name: string;
  icon: string;
  profileId: string;
  profileName: string;
  ownerClientId: string;
  ownerUsername: string;
  ownerEmail: string;
  ownerFullName: string;
  /** Someone else's, shared with the user. */
  isShared: boolean;
  instructions: string;
  /** The first interview of the hiring path that the project follows; empty when none. */
  chainRootId: string;
}

export type MaterialRole = "source" | "revision" | "canonical";

export interface ProjectMaterial {
  id: string;
  type: string;
  title: string;
  content?: string;
  contentPreview: string;
  /** Only the beginning of its file could be taken in. */
  isCut?: true;
  materialRole: MaterialRole;
  /** The day that the entry is about. */
  occurredAt?: number;
  createdAt: number;
  /** Of material that the server made from the hiring path. */
  sourceRef?: { kind: string; layer: string } | "";
}

export interface ProjectChatSession {
  id: string;
  title: string;
  updatedAt: number;
}

export interface ProjectChatMessage {
  id: string;
  sessionId: string;
  role: "user" | "assistant";
  content: string;
  attachments?: ProjectChatAttachment[];
  citations?: ProjectCitation[];
  createdAt: number;
}

export interface ProjectCitation {
  materialId: string;
  title: string;
}

export interface ProjectChatReply {
  sessionId: string;
  reply: string;
  citations: ProjectCitation[];
}

export interface HiringPathSyncResult {
  /** The materials that were added or brought up to date. */
  synced: number;
  captions: number;
  scheduled: number;
  interviews: number;
}

export interface ProjectChatAttachment {
  id: string;
  /** Empty until the server has it. */
  assetId: string;
  fileName: string;
  mimeType: string;
  byteSize: number;
  /** Only until the server has it. */
  previewUrl?: string;
}

/** A saved session with captions, which a project can start from. */
export interface CaptionGroup {
  id: string;
  interviewId: string;
  sessionId: string;
  chainRootId: string;
  interviewTitle: string;
  companyName: string;
  profileId: string | null;
  profileName: string;
  jobId: string | null;
  roundNumber: number;
  startedAt: number;
  lineCount: number;
}

export interface ProjectShare {
  collaboratorClientId: string;
  collaborator?: Person;
}
