/*
 * Shows the version of the app and how far an update has come, with one button that changes its
 * meaning on the way. The update status is looked up in a table whose entry gives the label, the
 * icon and the method to call on updates; a status without an entry falls back to checking.
 * Progress and error show only in the status they belong to.
 */
import { Download, RefreshCw, RotateCw } from "lucide-react";
import type { ReactElement } from "react";
import { Alert, Button, ProgressBar, Section, useStore } from "#kit";
import packageInfo from "../../../package.json";
import type { AppUpdate, Updates } from "./settingsInputs";

const ABOUT_UPDATES =
  "Check for new versions from the release CDN. On launch, the startup splash checks for updates and downloads/installs before the workspace opens. Manual check below is optional. Only changed blocks are downloaded when a differential update is available.";

/**
 * What the button offers. The value of "take" is the name of a method of Updates, which the click
 * looks up and calls.
 */
interface NextStep {
  label: string;
  icon: ReactElement;
  take: "check" | "download" | "install";
}

const CHECK: NextStep = {
  label: "Check for updates",
  icon: <RefreshCw />,
  take: "check",
};
/**
 * Partial, as a status such as "error" has no step of its own and gets CHECK instead.
 */
const NEXT_STEPS: Partial<Record<AppUpdate["updateStatus"], NextStep>> = {
  available: { label: "Download update", icon: <Download />, take: "download" },
  downloaded: { label: "Restart to update", icon: <RotateCw />, take: "install" },
};

export function ServiceSettings({ updates }: { updates: Updates }) {
  const { updateStatus, statusText, downloadProgress, updateError } = useStore(updates);
  // Kept apart from the fallback because it also decides the look: "available" gives a primary
  // button that downloads, "error" a plain one that checks.
  const next = NEXT_STEPS[updateStatus];
  const { label, icon, take } = next ?? CHECK;
  // This status has no entry either, so the button reads as the check but is disabled, and none
  // can be started during a download.
  const isDownloading = updateStatus === "downloading";
  return (
    <Section title="App Updates" description={ABOUT_UPDATES}>
      <dl className="grid grid-cols-[auto_1fr] gap-x-6 gap-y-2 tabular-nums [&>dt]:text-muted">
        <dt>Current version</dt>
        <dd className="font-[560]">v{packageInfo.version}</dd>
        <dt>Update status</dt>
        <dd className="font-[560]">{statusText}</dd>
      </dl>
      {isDownloading && downloadProgress && (
        <ProgressBar
          className="mt-4"
          value={Math.min(100, downloadProgress.percent)}
          label="Downloading the update"
        />
      )}
      {updateStatus === "error" && updateError && <Alert className="mt-4">{updateError}</Alert>}
      <p className="mt-4 text-faint text-xs">
        {updateStatus === "downloaded"
          ? "Update downloaded. Restart to apply."
          : "Differential updates download only changed blocks."}
      </p>
      <Button
        className="mt-4"
        kind={next ? "primary" : "plain"}
        icon={icon}
        busy={updateStatus === "checking"}
        disabled={isDownloading}
        onClick={() => updates[take]()}
      >
        {label}
      </Button>
    </Section>
  );
}
