import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { restoreAuthSession } from "#client/backend/session";
import { installPointerCaptureCleanup } from "#client/ui/pointerState";
import { GlobalOverlayProvider, TimeZoneProvider } from "#kit";
import { AppRoot } from "./root/AppRoot";
import { announceUpdate, hearAppliedVersion } from "./root/settings/appUpdater";
import { start } from "./root/start";
import "./kit/theme.css";

async function mountWorkspaceWindow(container: HTMLElement): Promise<void> {
  installPointerCaptureCleanup();
  const appliedVersion = hearAppliedVersion();
  await restoreAuthSession();
  start();
  void appliedVersion.then(announceUpdate);
  createRoot(container).render(
    <StrictMode>
      <GlobalOverlayProvider>
        <TimeZoneProvider>
          <AppRoot />
        </TimeZoneProvider>
      </GlobalOverlayProvider>
    </StrictMode>,
  );
}

const container = document.getElementById("root");
if (container) void mountWorkspaceWindow(container);
