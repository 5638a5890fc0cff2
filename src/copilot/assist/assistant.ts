import type { CopilotShortcutId } from "#bridge";
import { patchStore, together } from "#lib/store";
import { trimmedText } from "#lib/values";
import type { Captures } from "../captures/captures";
import { createCoding } from "../coding/coding";
import type { CopilotContext } from "../context";
import { createPreparation, type PreparationNeeds } from "../preparation/preparation";
import { isCapturingSession, workspaceOpen } from "../session/sessionState";
import { type AssistState, initialAssist } from "./assistState";
import { createAutoPrefs } from "./autoPrefs";
import { heardSoFar } from "./conversation";
import { followShortcutKeys } from "./keys";
import { createNotes } from "./notes";
import { createReplies } from "./replies";
import { alternateOf } from "./shown";
import { followConversation } from "./triggers";

export interface AssistantNeeds extends PreparationNeeds {
  captures: Pick<
    Captures,
    "takeScreenCapture" | "selectCaptureRegion" | "clearCaptures" | "takeStagedCaptures" | "capturesTaken"
  >;
}

/** What the person sets in the panel. */
type Choices = Pick<AssistState, "lastMessageDraft" | "questionType" | "activeVariantId">;

export type Assistant = ReturnType<typeof createAssistant>;

/** The assistant as the page, the overlay and the shortcuts use it. */
export function createAssistant(
  context: CopilotContext<"preparation" | "assist" | "coding">,
  needs: AssistantNeeds,
) {
  const { state, bridge, setStatus, tellInCall } = context;
  const { answerOverlay } = context.inputs;
  const { captures } = needs;
  const store = state.assist;

  const prefs = createAutoPrefs(store);
  const coding = createCoding(state.coding);
  const preparation = createPreparation(context, {
    validateRecordingsFolder: needs.validateRecordingsFolder,
    onPrepared() {
      patchStore(store, { replyAnalysis: null, activeVariantId: "primary", replyFailure: "" });
      needs.onPrepared();
    },
  });
  const replies = createReplies(context, {
    coding,
    takeSnapshot: preparation.takeSnapshot,
    prepareAgain: preparation.prepareAgain,
    takeStagedCaptures: captures.takeStagedCaptures,
    capturesTaken: captures.capturesTaken,
  });
  const notes = createNotes(context);
  const triggers = followConversation(context, {
    takeNotes: notes.refreshQuietly,
    announceReply: replies.announceReply,
    leaveRequest: replies.leaveRequest,
    reply: () => replies.sendNewInterviewerSegment("auto"),
  });

  const shortcutActions: Record<CopilotShortcutId, () => unknown> = {
    noteTake: notes.refreshInterviewNotes,
    helpMe: replies.submitReply,
    toggleAnswerVariant() {
      if (!alternateOf(store.get())) return tellInCall("No alternative answer is available yet.");
      patchStore(store, { activeVariantId: store.get().activeVariantId === "alt" ? "primary" : "alt" });
    },
    processCaption: () =>
      isCapturingSession(state.session.get()) && replies.sendNewInterviewerSegment("space"),
    captureScreen: captures.takeScreenCapture,
    pickCaptureRegion: captures.selectCaptureRegion,
    clearCaptures: captures.clearCaptures,
    toggleCopilotAssist: () => answerOverlay.setAnswerOverlayEnabled(!answerOverlay.get().enabled),
    // Pressed outside an interview, it would open the pane over the next one's start.
    toggleCodePanel: () =>
      workspaceOpen(state.session.get()) && coding.setCodingPaneOpen(!state.coding.get().codingPaneOpen),
    assistantRegionSelection: () => answerOverlay.pickAnswerOverlayRegion(),
    lockUnlockCopilotAssist() {
      if (answerOverlay.get().enabled) answerOverlay.toggleAnswerOverlayDraggable();
      else setStatus("Turn on Copilot assist before locking or unlocking the overlay.");
    },
  };

  function takeInterview(): void {
    notes.resetContextConversation();
    patchStore(state.preparation, { preparationFailure: "" });
    patchStore(store, { replyAnalysis: null, activeVariantId: "primary" });
  }

  return {
    ...prefs,
    coding,
    prepareAssistant: preparation.prepareAssistant,
    refreshAssistantSnapshot: preparation.refreshAssistantSnapshot,
    submitReply: replies.submitReply,
    canGenerateReply: replies.canGenerateReply,
    refreshInterviewNotes: notes.refreshInterviewNotes,
    choose: (choices: Partial<Choices>) => patchStore<AssistState>(store, choices),
    takeInterview,
    /** Before the lanes start: what was said earlier is never sent again. */
    beginRun(): void {
      triggers.beginRun();
      notes.clearNotes();
      preparation.beginRun();
      patchStore(store, { answeredWords: heardSoFar(state.captions.get().captionLines) });
    },
    /** Forgets the interview, here and on the server. Its signal must be aborted by now. `isEnded`: not left for another. */
    reset(isEnded: boolean): Promise<void> {
      const { autoNotesEnabled, autoReplyEnabled, replyStreamKey } = store.get();
      takeInterview();
      notes.clearNotes();
      coding.reset();
      store.set({ ...initialAssist, autoNotesEnabled, autoReplyEnabled, replyStreamKey });
      return preparation.reset(isEnded);
    },
    stop: together(
      triggers.stop,
      replies.stop,
      followShortcutKeys(context, (action) => shortcutActions[action]()),
      bridge.onCopilotRequestNoteTake?.(notes.refreshInterviewNotes),
      bridge.onCopilotAutoPrefToggle?.((key) => {
        if (key === "auto-notes") prefs.toggleAutoNotes();
        if (key === "auto-reply") prefs.toggleAutoReply();
      }),
      bridge.onCopilotAnswerDisplaySetCodingActivePath?.(({ path }) => {
        if (trimmedText(path)) coding.selectCodingFile(trimmedText(path));
      }),
    ),
  };
}
