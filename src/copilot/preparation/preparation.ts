/*
 * Has the server prepare its assistant for an interview and mirrors the outcome in the preparation
 * store. A run started by the person passes its checks first, then sends the built request, shows
 * progress while it waits, and stores the snapshot with a key for the interview it was made from.
 * The closure variable `remembered` is shared by preparing, refreshing, starting a run and
 * resetting, and decides whether a reset also clears the server. Abort signals keep a late answer
 * from being written into the store.
 */
import {
  fetchAssistantSnapshot,
  isSyncBackendConfigured,
  preprocessAssistant,
  resetAssistant,
} from "#client/backend/askAi";
import { defaultAssistantSnapshot, readSnapshot } from "#lib/assistant/snapshot";
import { userFacingError } from "#lib/backend/errors";
import type { AssistantSnapshot, PrepareProgress } from "#lib/records/assistant";
import { patchStore } from "#lib/store";
import { firstText, isFiniteNumber, isRecord, trimmedText } from "#lib/values";
import type { CopilotContext } from "../context";
import { initialPreparation } from "./preparationState";
import { buildPrepareRequest } from "./request";

export interface PreparationNeeds {
  /** Shows the folder's error itself. */
  validateRecordingsFolder(): Promise<{ ok: boolean; message?: string }>;
  onPrepared(): void;
}

export const NO_MATERIALS_TEXT = "Resume text and job description are required before Prepare can run.";

/**
 * Leaves out `preparationFailure` on purpose of order: the `finally` that spreads this in runs
 * after the failure was stored and must not wipe it.
 */
const IDLE = {
  isPreparingAgent: false,
  prepareProgressPct: 0,
  prepareProgressLabel: "",
  preparationDetails: null,
};

/**
 * Builds the key for requests and for server snapshots alike, so both can be compared. Ids "a" and
 * "b" give "a:b".
 */
function preparedKeyOf(prepared: { interviewId?: string; profileId?: string }): string {
  return `${firstText(prepared.interviewId)}:${firstText(prepared.profileId)}`;
}

/** What the server's assistant knows: making it, reading it and forgetting it. */
export function createPreparation(context: CopilotContext<"preparation">, needs: PreparationNeeds) {
  const { state, setStatus, syncTarget } = context;
  const store = state.preparation;

  // A report may carry just some of its parts. Spreading `false` adds nothing, so a report with a
  // percentage alone keeps the label and details shown before.
  function showProgress({ pct, label, details }: PrepareProgress): void {
    patchStore(store, {
      ...(isFiniteNumber(pct) && { prepareProgressPct: pct }),
      ...(trimmedText(label) && { prepareProgressLabel: trimmedText(label) }),
      ...(isRecord(details) && { preparationDetails: details }),
    });
  }

  /** What the server's memory is of, and whether it was made or used here, not on another of the person's devices. */
  let remembered = { interviewId: "", isOurs: false };

  /** Answers with what the server says of it. */
  async function askForPreparation(signal: AbortSignal): Promise<string> {
    const request = buildPrepareRequest(state.form.get(), context.activeInterview.get());
    // Set before the request is sent, so a reset after a failed or aborted attempt still asks the
    // server to forget what it may have taken in.
    remembered = { interviewId: request.interviewId ?? "", isOurs: true };
    const result = await preprocessAssistant(request, syncTarget(), { signal, onProgress: showProgress });
    // Must stay ahead of the patch below: an answer that arrives after the abort is dropped here.
    signal.throwIfAborted();
    const assistantSnapshot = readSnapshot(result?.snapshot);
    // An unreadable snapshot and an unprepared one both count as a failure, so the store keeps its
    // previous snapshot and key.
    if (!assistantSnapshot?.isPrepared) throw new Error("The assistant was not prepared. Try again.");
    patchStore(store, { ...IDLE, assistantSnapshot, preparedInterviewKey: preparedKeyOf(request) });
    return trimmedText(result.message);
  }

  async function prepare(signal: AbortSignal): Promise<void> {
    const message = await askForPreparation(signal);
    needs.onPrepared();
    const project = state.form.get().linkedProjectName;
    const said = [
      message,
      project && `Using project: ${project}.`,
      "Review Must know, then press Start live to pick microphone and system audio.",
    ];
    setStatus(said.filter(Boolean).join(" "));
  }

  /** The last interview may still be stored while the next one's form is shown, and its reset comes last. */
  const lastInterviewPutAway = () =>
    new Promise<void>((resolve) => {
      // The subscription is made before the first direct call, because `look` itself uses
      // `stopLooking`. The wait does not watch the interview's signal, so the caller checks that
      // afterwards.
      const look = () => {
        if (state.session.get().phase === "ending") return;
        stopLooking();
        resolve();
      };
      const stopLooking = state.session.subscribe(look);
      look();
    });

  async function prepareAssistant(): Promise<void> {
    if (!isSyncBackendConfigured(syncTarget()))
      return setStatus("Interview assistant bridge is unavailable.");
    const { candidateProfileText, jobDescription } = state.form.get();
    if (!candidateProfileText.trim() || !jobDescription.trim()) {
      return setStatus(NO_MATERIALS_TEXT);
    }
    // Taken before the waits below, so that an abort during them is noticed.
    const signal = context.interviewSignal();
    await lastInterviewPutAway();
    const folder = await needs.validateRecordingsFolder();
    // Checked after both waits, since either value may have changed meanwhile.
    if (signal.aborted || context.assistantBusy.get()) return;
    // A bad folder blocks preparing just when recording is on; with recording off, preparation
    // goes ahead.
    if (!folder.ok && state.recording.get().recordInterviewAudio) return setStatus(folder.message ?? "");

    patchStore(store, {
      ...IDLE,
      isPreparingAgent: true,
      prepareProgressLabel: "Starting…",
      preparationFailure: "",
    });
    setStatus("Preparing…");
    try {
      await prepare(signal);
    } catch (error) {
      if (signal.aborted) return;
      patchStore(store, { preparationFailure: userFacingError(error) ?? "" });
      // Clears "Preparing…", as the reason now stands in `preparationFailure`.
      setStatus("");
    } finally {
      patchStore(store, IDLE);
    }
  }

  async function refreshAssistantSnapshot(): Promise<void> {
    if (!isSyncBackendConfigured(syncTarget())) return;
    const signal = context.interviewSignal();
    // Compared by identity after the fetch: if another snapshot was stored meanwhile, the fetched
    // one is dropped.
    const known = store.get().assistantSnapshot;
    try {
      const assistantSnapshot = readSnapshot(await fetchAssistantSnapshot(syncTarget(), { signal }));
      if (!assistantSnapshot || signal.aborted || store.get().assistantSnapshot !== known) return;
      // Null, not ":", for an unprepared assistant, because ":" stands for a preparation without
      // an interview.
      const preparedInterviewKey = assistantSnapshot.isPrepared ? preparedKeyOf(assistantSnapshot) : null;
      remembered = { interviewId: assistantSnapshot.interviewId ?? "", isOurs: false };
      patchStore(store, { assistantSnapshot, preparedInterviewKey });
    } catch (error) {
      if (!signal.aborted) setStatus(userFacingError(error) ?? "");
    }
  }

  return {
    prepareAssistant,
    refreshAssistantSnapshot,
    takeSnapshot: (assistantSnapshot: AssistantSnapshot) => patchStore(store, { assistantSnapshot }),
    /** During a call, for a memory that the server has lost: the interview may have been ended on another device. */
    async prepareAgain(signal: AbortSignal): Promise<void> {
      // Errors go to the caller, and no status is set here. The patch clears the progress that
      // `showProgress` wrote.
      await askForPreparation(signal).finally(() => patchStore(store, IDLE));
    },
    beginRun(): void {
      remembered.isOurs = true;
    },
    async reset(isEnded: boolean): Promise<void> {
      // Read and cleared before the request is awaited, so a preparation begun in the meantime
      // keeps its own entry.
      const { interviewId, isOurs } = remembered;
      remembered = { interviewId: "", isOurs: false };
      // The copy gives the snapshot a new identity, so a refresh under way sees the change and
      // drops its answer even if the default was stored before.
      store.set({ ...initialPreparation, assistantSnapshot: { ...defaultAssistantSnapshot } });
      // Only looked at here, it may be in use on another of the person's devices.
      if (!isEnded && !isOurs) return;
      // Where the server can't be reached it keeps its memory, until the next preparation replaces it.
      await resetAssistant(interviewId, syncTarget()).catch(() => {});
    },
  };
}
