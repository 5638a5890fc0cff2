import { beginDrafts } from "#client/drafts";
import { subscribeToasts } from "#client/ui/toastBus";
import { together } from "#lib/store";
import { followFocus } from "../kit/overlays/focus";
import { followViewport } from "../kit/viewport";
import { followChat } from "./chat/chat";
import { followClosing } from "./closing";
import { followActiveProfile } from "./exports/exportSettings";
import { followActiveInterview } from "./interviews/copilot";
import { followInterviews } from "./interviews/loading";
import { followReminders } from "./interviews/reminders";
import { followAppliedStates } from "./jobs/actions/applied";
import { followRowChanges } from "./jobs/actions/editing";
import { followJobEditor } from "./jobs/actions/editor";
import { followJobFocus } from "./jobs/actions/opening";
import { followJobChanges } from "./jobs/changes";
import { followJobAttention } from "./jobs/list/attention";
import { followTableProfile } from "./jobs/list/forWhom";
import { followJobList } from "./jobs/list/jobList";
import { followJobsPage } from "./jobs/list/loading";
import { followGroupMembers } from "./jobs/list/members";
import { followJobTags } from "./jobs/list/tags";
import { followAppearance } from "./navigation/appearance";
import { followRedirects } from "./navigation/navigation";
import { followFeed } from "./notifications/feed";
import { followLiveChanges } from "./notifications/liveChanges";
import { followNotices } from "./notifications/notices";
import { type Outside, outside } from "./outside";
import { followStarredPrompts } from "./prompts/library";
import { restorePrompts } from "./prompts/prompts";
import { followConnection } from "./session/connection";
import { followSession } from "./session/session";
import { followAnswerOverlay } from "./settings/answerOverlay";
import { followAppUpdates } from "./settings/appUpdater";
import { followSettings } from "./settings/settings";
import { followTimeZone } from "./settings/timeZone";
import { beginStores } from "./stores";
import { followTailoring } from "./tailoring/start";
import { showToast } from "./toast";
import { followWorkspace } from "./workspace/load";
import { followAppState } from "./workspace/saving";

/**
 * What happens by itself when state changes. The first four come first: whoever follows can say what happened, finds what
 * belonged to another workspace emptied, and asks for nothing on its behalf. All others may stand in any order.
 */
const reactions = [
  () => subscribeToasts(({ message, variant }) => showToast(message, variant)),
  followSession,
  followConnection,
  followWorkspace,
  followAppState,
  followRedirects,
  followNotices,
  followLiveChanges,
  followJobAttention,
  followTableProfile,
  followJobList,
  followJobsPage,
  followJobTags,
  followGroupMembers,
  followJobChanges,
  followJobEditor,
  followJobFocus,
  followAppliedStates,
  followRowChanges,
  followTailoring,
  followInterviews,
  followActiveInterview,
  followReminders,
  followChat,
  followFeed,
  followActiveProfile,
  followStarredPrompts,
  followTimeZone,
  followSettings,
  followAnswerOverlay,
  followAppearance,
  followViewport,
  followFocus,
  followAppUpdates,
  followClosing,
];

/** Starts the window's state. Returns what stops it. */
export function start(surroundings: Partial<Outside> = {}): () => void {
  Object.assign(outside, surroundings);
  // First, for some stores begin with a draft.
  beginDrafts(outside.now());
  beginStores();
  restorePrompts();
  return together(...reactions.map((follow) => follow()));
}
