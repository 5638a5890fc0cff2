import { Info, SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import {
  Button,
  ConfirmDialog,
  Dialog,
  Drawer,
  Field,
  HoverCard,
  type OverlayEntry,
  Popover,
  renderHoverCardContent,
  SelectMenu,
  Switch,
  TextInput,
  Toast,
  useGlobalOverlayEntry,
} from "..";

const overlays: Record<string, OverlayEntry> = {
  loading: {
    title: "Loading workspace…",
    detail: "Restoring your profiles, jobs, and settings from the server.",
    progress: { completed: 3, total: 8, label: "Profiles" },
  },
  connection: {
    kind: "connection",
    title: "Connection lost... Retrying...",
    detail: "Kestrova cannot reach the backend right now.",
    reason:
      "The centralized jobs API is unavailable. The app will keep retrying and resume once the backend responds.",
    connection: { serverUrl: "http://127.0.0.1:8787", retryBusy: false, onApplyAndRetry: () => {} },
  },
};

const toasts = {
  info: "Stopped in-flight generation for that chip.",
  success: "Exported 12 selected row(s).",
  error: "Could not load prompt library.",
} as const;

type Layer = "dialog" | "confirm" | "drawer" | keyof typeof toasts | keyof typeof overlays;

export function Overlays() {
  const [shown, show] = useState<Layer | null>(null);
  const [role, setRole] = useState("owner");
  const close = () => show(null);
  useGlobalOverlayEntry("gallery", (shown && overlays[shown]) || null);

  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Button size="s" onClick={() => show("dialog")}>
          Dialog
        </Button>
        <Button size="s" onClick={() => show("confirm")}>
          Question
        </Button>
        <Button size="s" onClick={() => show("drawer")}>
          Drawer
        </Button>
        <Popover label="Filters" trigger={<Button size="s">Popover</Button>} placement="bottom-end">
          <Field label="Role">
            <SelectMenu
              ariaLabel="Role"
              value={role}
              onChange={setRole}
              options={["owner", "profile manager", "support"].map((value) => ({ value, label: value }))}
            />
          </Field>
        </Popover>
        <HoverCard
          content={renderHoverCardContent({
            title: "Applied",
            subtitle: "Click to cycle: Applied → Not applied → Not set",
            sections: [{ heading: "Applied", lines: ["Maya Ruiz", "Teo Lind"] }],
          })}
        >
          <Button size="s" icon={<Info />} onClick={() => show("dialog")}>
            Hover card
          </Button>
        </HoverCard>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        {Object.keys(toasts).map((variant) => (
          <Button key={variant} size="s" onClick={() => show(variant)}>
            Toast: {variant}
          </Button>
        ))}
        {Object.keys(overlays).map((kind) => (
          <Button key={kind} size="s" onClick={() => show(kind)}>
            Blocked: {kind}
          </Button>
        ))}
      </div>

      <Dialog
        open={shown === "dialog"}
        title="Save view"
        description="Keeps the filters and the sorting under a name."
        onClose={close}
        onSubmit={close}
        actions={
          <>
            <Button kind="quiet" onClick={close}>
              Cancel
            </Button>
            <Button type="submit" kind="primary">
              Save
            </Button>
          </>
        }
      >
        <Field label="Name">
          <TextInput defaultValue="US, platform, over $180k" data-autofocus />
        </Field>
      </Dialog>
      <ConfirmDialog
        open={shown === "confirm"}
        title="Delete this profile?"
        confirmLabel="Delete profile"
        danger
        onConfirm={close}
        onCancel={close}
      >
        Its 14 tailored resumes go with it. This cannot be undone.
      </ConfirmDialog>
      <Drawer open={shown === "drawer"} title="Account" subtitle="maya@example.com" onClose={close}>
        <div className="flex items-center gap-3 rounded-[12px] bg-surface p-4">
          <SlidersHorizontal className="text-muted" />
          <span className="flex-1">Notices on this device</span>
          <Switch checked onCheckedChange={() => {}} aria-label="Notices on this device" />
        </div>
      </Drawer>
      {shown && shown in toasts && (
        <Toast
          message={toasts[shown as keyof typeof toasts]}
          variant={shown as keyof typeof toasts}
          onDismiss={close}
        />
      )}
    </>
  );
}
