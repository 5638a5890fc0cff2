/*
 * Fills the table body with a single cell across the columns when the page has no rows. The notice
 * appears only once loading has ended without an error, and the button that resets the feed only
 * while the current view leaves some jobs out.
 */
import { ListFilter, Plus } from "lucide-react";
import { Button, EmptyState, useStore } from "#kit";
import { useJobs } from "../context";
import { showsAllJobs } from "../feeds/feedView";

/** In place of the rows. As long as it is not known that there are none, it says nothing. */
export function EmptyTable({ columnCount }: { columnCount: number }) {
  const { page, feeds, rows } = useJobs();
  // After an error the cell stays blank as well, since an empty page then does not prove that
  // there are no jobs.
  const isKnown = useStore(
    page,
    ({ remoteJobsBusy, remoteJobsError }) => !remoteJobsBusy && !remoteJobsError,
  );
  const isNarrowed = useStore(feeds, ({ currentSnapshot }) => !showsAllJobs(currentSnapshot));
  return (
    <tr className="block">
      <td colSpan={columnCount} className="job-table-notice">
        {isKnown && (
          <EmptyState
            icon={<ListFilter />}
            title="No jobs on this page. Adjust filters or add a row."
            action={
              <>
                {isNarrowed && <Button onClick={feeds.resetFeed}>Show all jobs</Button>}
                <Button icon={<Plus />} onClick={rows.addRow}>
                  Add a row
                </Button>
              </>
            }
          />
        )}
      </td>
    </tr>
  );
}
