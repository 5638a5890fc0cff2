import { createRoot } from "react-dom/client";
import { followViewport, GlobalOverlayProvider, TimeZoneProvider } from "../../kit";
import { applyAppearanceToDocument } from "../../lib/ui/appearance";
import { JobsContext } from "../context";
import { JobTable } from "../table/JobTable";
import { TableColumnsMenu } from "../table/TableColumnsMenu";
import { createSampleJobs } from "./sampleJobs";
import "../../kit/theme.css";

/** The job table alone. `?rows=100`, `?tailored` and `?empty` change what it shows, `?mode=light` its colours. */
const address = new URLSearchParams(location.search);
const mode = address.get("mode") === "light" ? "light" : "dark";
const jobs = createSampleJobs({
  pageSize: Number(address.get("rows") ?? 20),
  isTailored: address.has("tailored"),
  isEmpty: address.has("empty"),
});

applyAppearanceToDocument({ mode, colorTheme: "cyan" }, true, document.documentElement);
followViewport();
const container = document.getElementById("root");
if (container) {
  // For measuring, and for trying things out in the console.
  Object.assign(window, { jobs });
  createRoot(container).render(
    <GlobalOverlayProvider>
      <TimeZoneProvider>
        <JobsContext value={jobs}>
          <main className="flex h-screen p-2.5">
            <section className="flex min-w-0 flex-1 flex-col overflow-hidden rounded-l bg-panel pt-3">
              <JobTable />
              <footer className="flex items-center gap-2 border-line border-t px-4 py-2.5">
                <TableColumnsMenu />
              </footer>
            </section>
          </main>
        </JobsContext>
      </TimeZoneProvider>
    </GlobalOverlayProvider>,
  );
}
