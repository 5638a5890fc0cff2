import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { FirstPage } from "./root/FirstPage";
import "./kit/theme.css";

const container = document.getElementById("root");
if (container) {
  createRoot(container).render(
    <StrictMode>
      <FirstPage />
    </StrictMode>,
  );
}
