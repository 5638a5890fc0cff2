import { createRoot } from "react-dom/client";
import { GlobalOverlayProvider, TimeZoneProvider } from "..";
import { Gallery } from "./Gallery";
import "../theme.css";

const container = document.getElementById("root");
if (container) {
  createRoot(container).render(
    <GlobalOverlayProvider>
      <TimeZoneProvider>
        <Gallery />
      </TimeZoneProvider>
    </GlobalOverlayProvider>,
  );
}
