/** A file that the assistant wrote. Its path is a label: nothing is ever written or run there. */
export interface CodingFile {
  /** As the reply named it; inside a solution it begins with the solution's folder. */
  path: string;
  language: string;
  content: string;
  /** When it entered a solution or was last replaced there. */
  updatedAt?: number;
}

/** What a reply holds of code and design. */
export interface CodingResult {
  codingFiles: CodingFile[];
  artifactText: string;
}

/** A change to show. Nothing applies it: the files change through the reply's files alone. */
export interface FileChange {
  path: string;
  language: string;
  unifiedDiff: string;
  before: string;
  after: string;
}

export interface FollowUpDiff {
  commitMessage: string;
  files: FileChange[];
}

export interface CodingCommit {
  id: string;
  /** 0 for the baseline. */
  index: number;
  message: string;
  at: number;
  isBaseline: boolean;
  /** Their paths lie within the solution's folder. */
  files: FileChange[];
}

/** One problem: a folder of files, and how it changed. Only files, history and `updatedAt` ever change. */
export interface CodingSolution {
  id: string;
  folderName: string;
  slug: string;
  title: string;
  /** The question that opened it; later questions are compared with it. */
  questionAnchor: string;
  /** Sorted by path. */
  files: CodingFile[];
  commitHistory: CodingCommit[];
  createdAt: number;
  updatedAt: number;
}

export interface CodingSession {
  solutions: CodingSolution[];
  /** Null stands for the last solution. */
  activeSolutionId: string | null;
}

export type CodingScope = "new_solution" | "follow_up" | "none";
