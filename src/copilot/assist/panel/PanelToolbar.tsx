/*
 * Shows what the assistant is doing and holds the switches that steer it. The status is one chip
 * at most, chosen by precedence from the assist and preparation stores. The toolbar reads its
 * switches from the stores and sends clicks to the assistant, the session or the answer overlay,
 * without keeping any state of its own. What a button shows therefore changes only when its store
 * does.
 */
import { Blend, CodeXml, EyeOff, NotebookPen, PictureInPicture2, SquareDashed, Zap } from "lucide-react";
import { type ComponentProps, useEffect, useState } from "react";
import { AttentionDot, Chip, IconButton, ProgressRing, useStore } from "#kit";
import { STEALTH_PARTIAL_TEXT, STEALTH_UNSUPPORTED_TEXT } from "../../session/sessionState";
import { ShortcutsButton } from "../../shortcuts/CopilotShortcutsDialog";
import type { PanelProps } from "./cells";

/**
 * It is filled with the current text colour, so one element serves chips of different tones.
 */
const DOT = <span className="size-2 animate-breathe rounded-full bg-current shadow-[0_0_8px_currentColor]" />;

/**
 * `since` is the start in milliseconds, on the same clock as `Date.now`. Only this chip redraws
 * with each second.
 */
function GeneratingChip({ since }: { since: number }) {
  // Passed as a function, it is called on mount and not again with each redraw.
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  // Whole seconds, rounded down: 2700 ms after the start gives 2 and "Generating · 2s". During the
  // first second no number is shown.
  const replyGenerationElapsedSec = Math.floor((now - since) / 1000);
  return (
    <Chip tone="accent" icon={DOT} className="tabular-nums">
      {replyGenerationElapsedSec >= 1 ? `Generating · ${replyGenerationElapsedSec}s` : "Generating"}
    </Chip>
  );
}

/**
 * A reply under way hides the progress of a preparation, and that hides the note taking. With none
 * of them there is no chip.
 */
export function PanelStatus({ copilot: { state } }: PanelProps) {
  const { isGeneratingReply, replyStartedAt, isContextAnalyzing } = useStore(state.assist, (assist) => ({
    isGeneratingReply: assist.isGeneratingReply,
    replyStartedAt: assist.replyStartedAt,
    isContextAnalyzing: assist.isContextAnalyzing,
  }));
  const { isPreparingAgent, prepareProgressPct, prepareProgressLabel } = useStore(state.preparation);

  // The start time as key mounts a new chip for each reply, so its clock and its interval begin
  // anew. The interval is set up on mount only.
  if (isGeneratingReply) return <GeneratingChip key={replyStartedAt} since={replyStartedAt} />;
  if (isPreparingAgent) {
    const ring = <ProgressRing value={prepareProgressPct} size={18} strokeWidth={2.5} showLabel={false} />;
    return (
      <Chip tone="accent" icon={ring}>
        {prepareProgressLabel || "Preparing…"}
      </Chip>
    );
  }
  // Notes that are refreshed quietly leave this flag false, so the chip stands for a refresh whose
  // status is told as well.
  if (!isContextAnalyzing) return null;
  return (
    <Chip tone="warning" icon={DOT}>
      Taking notes
    </Chip>
  );
}

/**
 * The other props are spread last, so a caller can override the size, the kind or `aria-pressed`.
 */
function ToolSwitch({ isOn, ...button }: ComponentProps<typeof IconButton> & { isOn: boolean }) {
  return <IconButton size="s" kind={isOn ? "selected" : "quiet"} aria-pressed={isOn} {...button} />;
}

export function PanelToolbar({ copilot }: PanelProps) {
  const { state, assistant, bridge } = copilot;
  const { answerOverlay } = copilot.inputs;
  const isPaneOpen = useStore(state.coding, (coding) => coding.codingPaneOpen);
  // Unread code counts as new only while the pane is closed. This drives both the dot and the
  // words in the label.
  const hasNewCode = useStore(state.coding, (coding) => coding.codingPaneUnread) && !isPaneOpen;
  // Each value is picked singly, because the assist store also holds the streamed reply, whose
  // pieces should not redraw the toolbar.
  const autoNotes = useStore(state.assist, (assist) => assist.autoNotesEnabled);
  const autoReply = useStore(state.assist, (assist) => assist.autoReplyEnabled);
  const canHide = useStore(state.session, (session) => session.stealthSupported);
  const hidesFromSome = useStore(state.session, (session) => session.stealthPartial);
  // Where hiding is not supported the switch stays unlit, even if the stored setting is on.
  const isStealthy = useStore(state.session, (session) => session.stealthEnabled) && canHide;
  const answerOverlayEnabled = useStore(answerOverlay, (overlay) => overlay.enabled);
  // First the present state, then what a click leads to: with auto notes on, the tooltip reads
  // "Auto notes on. Click to turn off."
  const [notesNow, notesNext] = autoNotes ? ["on", "off"] : ["off", "on"];

  // A Shift+click on the notes button starts a refresh and leaves the switch as it is.
  // `toggleAutoReply` is handed over bare, so it has to work without its object and gets the click
  // event as its argument. The region button exists only where the bridge can pick a region.
  return (
    <div role="toolbar" aria-label="Assistant" className="flex items-center gap-1 [&_button]:rounded-full">
      <span className="relative flex">
        <ToolSwitch
          isOn={isPaneOpen}
          label={`Open coding and diagrams pane${hasNewCode ? " (new content)" : ""}`}
          icon={<CodeXml />}
          onClick={() => assistant.coding.setCodingPaneOpen(true)}
        />
        {hasNewCode && <AttentionDot className="pointer-events-none absolute top-0.5 right-0.5" />}
      </span>
      <ToolSwitch
        isOn={autoNotes}
        label={`Auto notes ${notesNow}`}
        tooltip={`Auto notes ${notesNow}. Click to turn ${notesNext}. Shift+click to take notes now.`}
        icon={<NotebookPen />}
        onClick={({ shiftKey }) =>
          shiftKey ? assistant.refreshInterviewNotes() : assistant.toggleAutoNotes()
        }
      />
      <ToolSwitch isOn={autoReply} label="Auto reply" icon={<Zap />} onClick={assistant.toggleAutoReply} />
      {bridge.pickScreenRegion && (
        <IconButton
          size="s"
          label="Pick overlay region"
          icon={<SquareDashed />}
          onClick={() => answerOverlay.pickAnswerOverlayRegion()}
        />
      )}
      <ToolSwitch
        isOn={isStealthy}
        label="Toggle stealth protection"
        tooltip={canHide ? (hidesFromSome ? STEALTH_PARTIAL_TEXT : undefined) : STEALTH_UNSUPPORTED_TEXT}
        aria-disabled={!canHide}
        icon={<EyeOff />}
        onClick={() => copilot.session.toggleStealth()}
      />
      <IconButton
        size="s"
        label="Cycle transparency"
        icon={<Blend />}
        onClick={() => answerOverlay.cycleAnswerOverlayOpacity()}
      />
      <ShortcutsButton copilot={copilot} />
      <ToolSwitch
        isOn={answerOverlayEnabled}
        label="Toggle external answer overlay"
        icon={<PictureInPicture2 />}
        onClick={() => answerOverlay.setAnswerOverlayEnabled(!answerOverlayEnabled)}
      />
    </div>
  );
}
