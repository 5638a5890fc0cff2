import { Trash2, X } from "lucide-react";
import type { ReactNode } from "react";
import { Button, JobLocationRegionSelect, SelectMenu, useStore } from "#kit";
import type { ExportFormat } from "#lib/records/renderConfig";
import { useJobs } from "../context";
import type { BatchAction, BatchChoices } from "../jobsInputs";

const FORMATS = [
  { value: "", label: "Format" },
  { value: "pdf", label: "PDF" },
  { value: "docx", label: "DOCX" },
];
const STATUSES = [
  { value: "", label: "Status" },
  { value: "applied", label: "Applied" },
  { value: "not-applied", label: "Not applied" },
];

/** What can be done to all jobs with a tick; there while there are any. */
export function BatchBar() {
  const { batch, page } = useJobs();
  const shownCount = useStore(page, ({ pageRows }) => pageRows.filter((row) => row.includeInBatch).length);
  const { batchSelectedCount, batchFormat, batchApplied, batchLocations } = useStore(batch);
  if (batchSelectedCount === 0) return null;
  const unseenCount = batchSelectedCount - shownCount;

  const action = (name: BatchAction, label: string, disabled = false) => (
    <Button size="s" disabled={disabled} onClick={() => batch.handleBatchAction(name)}>
      {label} ({batchSelectedCount})
    </Button>
  );
  return (
    <div
      role="toolbar"
      aria-label="Selected jobs"
      className="flex animate-rise flex-wrap items-center gap-x-4 gap-y-1.5 border-line border-t bg-accent-soft/40 py-2 pr-20 pl-4"
    >
      <Group>
        <SelectMenu
          ariaLabel="Batch export format"
          value={batchFormat}
          options={FORMATS}
          onChange={(format) => batch.setBatchChoices({ batchFormat: format as ExportFormat | "" })}
          dropdownDirection="up"
          triggerClassName={SELECT_CLASS}
          className="w-24"
        />
        {action("setFormat", "Set format", !batchFormat)}
      </Group>
      <Group>
        <SelectMenu
          ariaLabel="Batch applied status"
          value={batchApplied}
          options={STATUSES}
          onChange={(status) =>
            batch.setBatchChoices({ batchApplied: status as BatchChoices["batchApplied"] })
          }
          dropdownDirection="up"
          triggerClassName={SELECT_CLASS}
          className="w-32"
        />
        {action("setApplied", "Set applied", !batchApplied)}
      </Group>
      <Group>
        <JobLocationRegionSelect
          ariaLabel="Batch job location regions"
          value={batchLocations}
          onChange={(regions) => batch.setBatchChoices({ batchLocations: regions })}
        />
        {action("setLocation", "Set location")}
      </Group>
      <div className="ml-auto flex items-center gap-1.5">
        {unseenCount > 0 && <span className="text-muted text-xs">{unseenCount} not on this page</span>}
        <Button kind="quiet" size="s" icon={<X />} onClick={() => batch.handleBatchAction("clearAll")}>
          Clear selection ({batchSelectedCount})
        </Button>
        <Button
          kind="danger"
          size="s"
          icon={<Trash2 />}
          onClick={() => batch.handleBatchAction("removeSelected")}
        >
          Remove selected ({batchSelectedCount})
        </Button>
      </div>
    </div>
  );
}

const SELECT_CLASS = "h-8 rounded-[9px] px-2.5 text-xs";

function Group({ children }: { children: ReactNode }) {
  return <div className="flex items-center gap-1.5">{children}</div>;
}
