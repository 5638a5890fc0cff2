import type { CodingSession } from "#lib/coding/codingRecords";
import { emptyCodingSession } from "#lib/coding/session";

export interface CodingState {
  liveCodingSession: CodingSession;
  activeCodingFilePath: string | null;
  focusFollowUpCommitId: string | null;
  liveCodeDraft: string;
  codingPaneOpen: boolean;
  codingPaneUnread: boolean;
}

export const initialCoding: CodingState = {
  liveCodingSession: emptyCodingSession(),
  activeCodingFilePath: null,
  focusFollowUpCommitId: null,
  liveCodeDraft: "",
  codingPaneOpen: false,
  codingPaneUnread: false,
};
