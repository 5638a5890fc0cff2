import { Keyboard } from "lucide-react";
import { useEffect } from "react";
import { Button, Dialog, IconButton, Kbd, useStore } from "#kit";
import { COPILOT_SHORTCUT_GROUPS, COPILOT_SHORTCUT_IDS, COPILOT_SHORTCUT_META } from "#lib/copilotShortcuts";
import type { CopilotContext } from "../context";
import { acceleratorFromKeyEvent, formatAcceleratorLabel } from "./accelerators";
import type { Shortcuts } from "./shortcuts";

interface Props {
  copilot: CopilotContext & { shortcuts: Shortcuts };
}

export function ShortcutsButton({ copilot }: Props) {
  const capture = useStore(copilot.state.shortcuts, ({ settings }) =>
    formatAcceleratorLabel(settings.captureScreen),
  );
  return (
    <IconButton
      size="s"
      label="Configure copilot keyboard shortcuts"
      tooltip={`Shortcuts · Capture ${capture}`}
      icon={<Keyboard />}
      onClick={copilot.shortcuts.openDialog}
    />
  );
}

/** Takes every key press before anything else sees it. */
function useNewKeys(shortcuts: Shortcuts, isListening: boolean): void {
  useEffect(() => {
    if (!isListening) return;
    const onKeyDown = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.key === "Escape") shortcuts.cancelListening();
      const accelerator = acceleratorFromKeyEvent(event);
      if (accelerator && !event.repeat) void shortcuts.assign(accelerator);
    };
    // Letting go of the space bar would press the focused button.
    const onKeyUp = (event: KeyboardEvent) => event.preventDefault();
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener("keydown", onKeyDown, options);
    window.addEventListener("keyup", onKeyUp, options);
    return () => listening.abort();
  }, [shortcuts, isListening]);
}

export function CopilotShortcutsDialog({ copilot: { state, shortcuts } }: Props) {
  const { settings, dialogOpen, listeningFor, status, error } = useStore(state.shortcuts);
  useNewKeys(shortcuts, listeningFor !== null);

  return (
    <Dialog
      open={dialogOpen}
      title="Copilot shortcuts"
      description="Global hotkeys work in other apps and while Kestrova is focused. Each binding needs a modifier."
      closeLabel="Close shortcuts"
      onClose={shortcuts.closeDialog}
      className="w-190"
      actions={
        <div className="min-w-0 flex-1">
          <div className="mb-3 flex min-h-5 flex-wrap gap-x-3">
            <p role="status" className="text-muted empty:sr-only">
              {status}
            </p>
            {error && (
              <p role="alert" className="text-danger">
                {error}
              </p>
            )}
          </div>
          <div className="flex gap-2">
            <Button onClick={shortcuts.reloadSaved}>Reload saved</Button>
            <Button onClick={shortcuts.resetDefaults}>Reset defaults</Button>
            <Button kind="primary" className="ml-auto" onClick={shortcuts.closeDialog}>
              Done
            </Button>
          </div>
        </div>
      }
    >
      {COPILOT_SHORTCUT_GROUPS.map((group) => (
        <section key={group.id} className="not-first:mt-4">
          <h3 className="mb-1 font-[560] text-faint text-xs">{group.label}</h3>
          <ul className="divide-y divide-line">
            {COPILOT_SHORTCUT_IDS.filter((id) => COPILOT_SHORTCUT_META[id].group === group.id).map((id) => {
              const { label, helper } = COPILOT_SHORTCUT_META[id];
              return (
                <li key={id} className="flex items-center gap-4 py-2">
                  <div className="min-w-0 flex-1">
                    <p className="font-[560]">{label}</p>
                    <p className="text-faint text-xs">{helper}</p>
                  </div>
                  <Kbd>{formatAcceleratorLabel(settings[id])}</Kbd>
                  <Button
                    size="s"
                    kind={id === listeningFor ? "selected" : "plain"}
                    aria-description={label}
                    className="w-24"
                    onClick={() => shortcuts.listenFor(id)}
                  >
                    {id === listeningFor ? "Listening…" : "Change"}
                  </Button>
                </li>
              );
            })}
          </ul>
        </section>
      ))}
    </Dialog>
  );
}
