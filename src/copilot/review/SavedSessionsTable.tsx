/*
 * Shows the saved sessions as a table that can be filtered, sorted, paged and resized. The rows
 * are derived from the interviews and profiles in the stores, then pass through the filters, the
 * sort and the cut to one page on each render. The header and the pager write to one shared view
 * state, which those steps read. A deletion first waits in its own state until the dialog confirms
 * it.
 */
import { Clapperboard } from "lucide-react";
import { useMemo, useState } from "react";
import { loadLocalUiPrefs, patchLocalUiPrefs } from "#client/ui/localUiState";
import { mergeRecordingColumnWidths, recordingColumnOrder } from "#client/ui/recordingColumns";
import {
  ConfirmDialog,
  EmptyState,
  ErrorState,
  Spinner,
  Table,
  TablePager,
  useAppTimeZone,
  useColumnResize,
  useStore,
} from "#kit";
import { clampColumnWidth } from "#lib/jobs/list/columns";
import { reviewableInterviews } from "#lib/profiles/access";
import { deviceStorage } from "#lib/storage";
import type { Copilot } from "../copilot";
import { SessionRow } from "./SessionRow";
import { SessionsHead } from "./SessionsHead";
import {
  columnWidthPercentages,
  filterChoices,
  filterSessions,
  formatSessionTime,
  listSavedSessions,
  NO_FILTERS,
  nextSort,
  type SavedSessionRow,
  type SessionSort,
  sortSessions,
} from "./savedSessions";

const PAGE_SIZES = [5, 10, 20, 100];

/**
 * Storage is read once, in the state's initializer. After that the state leads, and each resize is
 * written back to the device.
 */
function useColumnWidths() {
  const [widths, setWidths] = useState(() =>
    mergeRecordingColumnWidths(loadLocalUiPrefs(deviceStorage()).copilotReviewTableColumnWidths),
  );
  const { handleResizeStart } = useColumnResize(widths, (key, width) => {
    // Spreads the current widths first, so that resizing one column keeps the others, in the state
    // as well as in storage.
    const copilotReviewTableColumnWidths = { ...widths, [key]: width };
    setWidths(copilotReviewTableColumnWidths);
    patchLocalUiPrefs({ copilotReviewTableColumnWidths }, deviceStorage());
  });
  return { widths, handleResizeStart };
}

/**
 * Stands in for the table when there are no rows at all. A failed load comes first, so its retry
 * stays in reach even while a session is ending.
 */
function NoSessions({ copilot: { inputs, state } }: { copilot: Copilot }) {
  const { interviews } = inputs;
  const load = useStore(interviews, (known) => known.load);
  // While a session is ending, the spinner shows instead of the claim that there are no
  // recordings.
  const isSaving = useStore(state.session, ({ phase }) => phase === "ending");
  if (load === "failed") {
    return (
      <ErrorState
        title="Could not refresh interviews."
        onRetry={interviews.reloadInterviews}
        className="m-auto"
      />
    );
  }
  return load === "waiting" || isSaving ? (
    <EmptyState icon={<Spinner />} title="Loading saved recordings" className="m-auto">
      Fetching interview sessions with saved captions or recordings.
    </EmptyState>
  ) : (
    <EmptyState icon={<Clapperboard />} title="No recordings yet" className="m-auto">
      Complete a live Co-pilot session or open one from the calendar - saved captions and recordings appear
      here automatically.
    </EmptyState>
  );
}

export function SavedSessionsTable({ copilot }: { copilot: Copilot }) {
  const { inputs, review } = copilot;
  const { interviews, jobRowMetaByRowId, review: requested } = useStore(inputs.interviews);
  const profiles = useStore(inputs.profiles);
  const { clientId, serverUrl } = useStore(inputs.workspace);
  const { timeZone } = useAppTimeZone();
  const { widths, handleResizeStart } = useColumnWidths();
  const [view, setView] = useState({
    filters: NO_FILTERS,
    sort: { key: "startedAt", dir: "desc" } as SessionSort,
    pageSize: 10,
    page: 1,
  });
  // The row whose deletion awaits an answer; null keeps the dialog closed.
  const [doomed, setDoomed] = useState<SavedSessionRow | null>(null);
  const rows = useMemo(
    () =>
      listSavedSessions(reviewableInterviews(interviews, profiles, clientId), profiles, jobRowMetaByRowId),
    [interviews, profiles, clientId, jobRowMetaByRowId],
  );
  // This return has to stay below the hooks above: React needs the same hooks in the same order on
  // each render, and the rows may arrive later.
  if (rows.length === 0) return <NoSessions copilot={copilot} />;

  const { filters, sort, pageSize } = view;
  // Goes back to page 1 unless the change names a page itself, because `changes` is spread last.
  // On page 3, `{ pageSize: 20 }` leads to page 1, while `{ page: 4 }` leads to page 4.
  const change = (changes: Partial<typeof view>) => setView((held) => ({ ...held, page: 1, ...changes }));
  // Takes the present time anew on each render, so this step stays outside the memo.
  const matching = sortSessions(filterSessions(rows, filters, timeZone, Date.now()), sort);
  const totalPages = Math.max(1, Math.ceil(matching.length / pageSize));
  // The held page can lie past the end once rows disappear. With 11 matches at 10 a page, deleting
  // one while on page 2 leaves one page, and page 1 is shown.
  const page = Math.min(view.page, totalPages);
  // With 23 matches at 10 a page, page 3 skips 20 and shows 3, so the range reads "21–23 of 23".
  const skipped = (page - 1) * pageSize;
  const shown = matching.slice(skipped, skipped + pageSize);
  const range =
    shown.length === 0 ? "0 sessions" : `${skipped + 1}–${skipped + shown.length} of ${matching.length}`;
  // Counts on an unset filter having a falsy value.
  const isFiltered = Object.values(filters).some(Boolean);
  // Looks at all rows, not just those on the page, so that the profile column doesn't come and go
  // with paging or filtering. The head gets this through `columns` and the rows through the flag
  // itself; the two must agree or the cells shift.
  const showsProfile = rows.some(({ interview }) => interview.profileId);
  const columns = recordingColumnOrder(showsProfile);

  return (
    <>
      <div className="@container min-h-0 flex-1 overflow-auto">
        <Table aria-label="Saved sessions" className="min-w-300 table-fixed">
          <SessionsHead
            columns={columns}
            percentages={columnWidthPercentages(columns.map((key) => clampColumnWidth(widths[key])))}
            sort={sort}
            filters={filters}
            choices={filterChoices(rows)}
            onSort={(key) => change({ sort: nextSort(sort, key) })}
            onFilter={(name, value) =>
              value !== filters[name] && change({ filters: { ...filters, [name]: value } })
            }
            onResizeStart={handleResizeStart}
          />
          <tbody>
            {shown.map((row, index) => (
              <SessionRow
                key={`${row.interview.id}:${row.session.id}`}
                row={row}
                number={skipped + index + 1}
                showsProfile={showsProfile}
                isFocused={row.interview.id === requested?.interviewId}
                serverUrl={serverUrl}
                onOpen={() => review.openSession(row)}
                onDelete={() => setDoomed(row)}
              />
            ))}
            {shown.length === 0 && (
              <tr>
                <td colSpan={columns.length} className="py-16 text-muted">
                  <p className="sticky left-0 w-[100cqw] text-center">No sessions match your filters.</p>
                </td>
              </tr>
            )}
          </tbody>
        </Table>
      </div>
      <footer className="flex flex-wrap items-center gap-x-2 gap-y-1.5 border-line border-t py-2.5 pr-20 pl-4 [anchor-name:--view-foot] text-muted text-xs tabular-nums">
        {matching.length < rows.length && <span>{rows.length} total saved</span>}
        <TablePager
          page={page}
          totalPages={totalPages}
          pageSize={pageSize}
          pageSizes={PAGE_SIZES}
          range={isFiltered ? `${range} matching filters` : range}
          onPageChange={(chosen) => change({ page: chosen })}
          onPageSizeChange={(size) => change({ pageSize: size })}
        />
      </footer>
      {doomed && (
        <ConfirmDialog
          open
          danger
          title="Delete this saved session?"
          confirmLabel="Delete"
          onCancel={() => setDoomed(null)}
          onConfirm={() => {
            // Closes the dialog without waiting for the deletion. `doomed` is a constant of this
            // render, so the next line still has the row.
            setDoomed(null);
            void review.deleteSession(doomed);
          }}
        >
          <p className="mt-3 text-text">
            {doomed.companyName} · {doomed.title} · R{doomed.roundNumber}
          </p>
          <p>{formatSessionTime(doomed.startedAt, timeZone)}</p>
          <p className="mt-3">It will be removed from your saved recordings list.</p>
        </ConfirmDialog>
      )}
    </>
  );
}
