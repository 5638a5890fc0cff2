export interface CodingFile {
  path: string;
  language: string;
  content: string;
  /** Set once the file is part of a solution. */
  updatedAt?: number;
}

export interface FileChange {
  path: string;
  language: string;
  unifiedDiff: string;
  before: string;
  after: string;
}

export interface CodingCommit {
  id: string;
  index: number;
  message: string;
  at: number;
  isBaseline: boolean;
  files: FileChange[];
}

export interface CodingSolution {
  id: string;
  folderName: string;
  slug: string;
  title: string;
  questionAnchor: string;
  files: CodingFile[];
  commitHistory: CodingCommit[];
  createdAt: number;
  updatedAt: number;
}

export interface CodingSession {
  solutions: CodingSolution[];
  activeSolutionId: string | null;
}

export interface CodingState {
  liveCodingSession: CodingSession;
  activeCodingFilePath: string | null;
  focusedFollowUpCommitId: string | null;
  liveCodeDraft: string;
  codingPaneOpen: boolean;
  codingPaneUnread: boolean;
}

export const emptyCodingSession: CodingSession = { solutions: [], activeSolutionId: null };

export const initialCoding: CodingState = {
  liveCodingSession: emptyCodingSession,
  activeCodingFilePath: null,
  focusedFollowUpCommitId: null,
  liveCodeDraft: "",
  codingPaneOpen: false,
  codingPaneUnread: false,
};
