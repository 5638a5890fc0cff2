import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { GlobalOverlayProvider, TimeZoneProvider } from "./kit";
import { restoreAuthSession } from "./lib/backend/session";
import { deviceStorage } from "./lib/storage";
import { applyAppearanceToDocument, loadAppearanceSettings } from "./lib/ui/appearance";
import { FirstPage } from "./root/FirstPage";
import "./kit/theme.css";

async function mountWorkspaceWindow(container: HTMLElement): Promise<void> {
  const prefersDark = matchMedia("(prefers-color-scheme: dark)").matches;
  applyAppearanceToDocument(loadAppearanceSettings(deviceStorage()), prefersDark, document.documentElement);
  await restoreAuthSession();
  createRoot(container).render(
    <StrictMode>
      <GlobalOverlayProvider>
        <TimeZoneProvider>
          <FirstPage />
        </TimeZoneProvider>
      </GlobalOverlayProvider>
    </StrictMode>,
  );
}

const container = document.getElementById("root");
if (container) void mountWorkspaceWindow(container);
