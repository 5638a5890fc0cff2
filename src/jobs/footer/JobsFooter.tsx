import { Download, Plus, Upload } from "lucide-react";
import { useState } from "react";
import { Button, FileChooser, TablePager, useStore } from "#kit";
import { AutoFillButton } from "../autoFill/FillControls";
import { useJobs } from "../context";
import { TableColumnsMenu } from "../table/TableColumnsMenu";

const PAGE_SIZES = [5, 10, 20, 100];

/** "11-20 of 57"; as long as not all jobs are searched, that is only so far. */
function rangeText(page: number, pageSize: number, total: number, searched: string | null): string {
  if (searched) return `${total} found so far, searched ${searched}`;
  if (total === 0) return "0 results";
  const first = Math.min((page - 1) * pageSize + 1, total);
  return `${first}-${Math.min(page * pageSize, total)} of ${total}`;
}

/** The button of the notifications floats in the corner at its end, unless somebody has moved it. */
export function JobsFooter() {
  const { rows, files } = useJobs();
  return (
    <footer className="flex flex-wrap items-center gap-x-2 gap-y-1.5 border-line border-t py-2.5 pr-20 pl-4 text-muted text-xs">
      <Button size="s" icon={<Plus />} onClick={rows.addRow}>
        Add job row
      </Button>
      <AutoFillButton />
      <TableColumnsMenu />
      <ImportButton />
      <Button kind="quiet" size="s" icon={<Download />} onClick={files.exportSelectedRowsCsv}>
        Export CSV
      </Button>
      <Pager />
    </footer>
  );
}

/** A long file takes its time: each of its jobs goes to the server. */
function ImportButton() {
  const { files } = useJobs();
  const [isImporting, setImporting] = useState(false);
  const importCsv = async (file: File) => {
    setImporting(true);
    await files.importCsv(file);
    setImporting(false);
  };
  return (
    <FileChooser
      accept=".csv,.txt,text/csv"
      aria-label="CSV file"
      onChoose={([file]) => file && importCsv(file)}
    >
      {(open) => (
        <Button kind="quiet" size="s" icon={<Upload />} busy={isImporting} onClick={open}>
          Import CSV
        </Button>
      )}
    </FileChooser>
  );
}

function Pager() {
  const { list, page } = useJobs();
  const { page: current, pageSize } = useStore(list, (state) => ({
    page: state.page,
    pageSize: state.pageSize,
  }));
  const { totalFiltered, totalPages, searched } = useStore(page, (state) => ({
    totalFiltered: state.totalFiltered,
    totalPages: state.totalPages,
    searched: state.searched,
  }));
  return (
    <TablePager
      page={current}
      totalPages={totalPages}
      pageSize={pageSize}
      pageSizes={PAGE_SIZES}
      range={rangeText(current, pageSize, totalFiltered, searched)}
      onPageChange={list.setPage}
      onPageSizeChange={list.setPageSize}
    />
  );
}
