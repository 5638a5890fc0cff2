/*
 * Lays the rows behind a clicked widget over the board, with a way to move between segments and
 * series. The request and the dashboard give a navigation model, the model and the person's picks
 * give a query, and the query gives the rows. Metrics without a model skip the navigation and ask
 * with the request as it came. The same key marks the view state and the loaded rows, so rows of
 * one selection are not shown under another.
 */
import { ArrowLeft } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useRef, useState } from "react";
import { Button, Clipped, ErrorState, Spinner } from "#kit";
import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import type { DetailQuery } from "#lib/api/analytics";
import { counted } from "#lib/counted";
import { useAnswer } from "../../kit/useAnswer";
import type { AnalyticsInputs } from "../analyticsInputs";
import type { BoardScope } from "../board/boardState";
import { analyticsQueryParams, fetchAllAnalyticsDetailRows } from "../data/analyticsApi";
import type { Figures } from "../data/useAnalyticsDashboard";
import type { CellInputs } from "./AnalyticsDetailCell";
import { SegmentList, SeriesTabs } from "./DetailNavigation";
import { DetailResult, useDetailView } from "./DetailResult";
import { type AnalyticsDrillRequest, detailTitleForWidget } from "./drill";
import {
  detailNavigationModel,
  detailXAxisHeading,
  initialDetailSegment,
  initialDetailSeries,
} from "./navigation";
import { detailThemeForWidget } from "./tones";

interface AnalyticsDetailPanelProps {
  request: AnalyticsDrillRequest;
  scope: BoardScope;
  /**
   * Gives the counts for the navigation and also the version, which makes the rows load again when
   * the figures are refreshed.
   */
  figures: Figures;
  inputs: AnalyticsInputs;
  cellInputs: CellInputs;
  onClose(): void;
}

/** Which segment and series are shown: at first those that were clicked on the board. */
function useSelection(request: AnalyticsDrillRequest, dashboard: AnalyticsDashboard | null) {
  // Null for a metric that can't be split into segments. It is worked out again with each new
  // dashboard, so the counts beside the segments follow the figures.
  const model = useMemo(() => detailNavigationModel(request.metric, dashboard), [request.metric, dashboard]);
  // The picks are kept together with the request they were made for, so that they can be told from
  // those of an earlier one.
  const [picked, setPicked] = useState({ request, wanted: request });
  if (!model) return null;
  // Compared by identity: a new request makes old picks void at once, in the same render, without
  // an effect to reset them.
  const wanted = picked.request === request ? picked.wanted : request;
  return {
    model,
    segment: initialDetailSegment(model, wanted.segment),
    series: initialDetailSeries(model, wanted.series),
    // Merged into the earlier wishes, so picking another series keeps the segment, and the other
    // way round.
    pick: (choice: Partial<DetailQuery>) => setPicked({ request, wanted: { ...wanted, ...choice } }),
  };
}

/** The board comes back with the focus where it was. */
function useFocusOnOpening() {
  const first = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Has to be read before the focus moves, or the back button itself would be remembered.
    const opener = document.activeElement;
    first.current?.focus();
    return () => {
      // Runs when the panel goes away. Without preventScroll the browser could scroll the board to
      // bring the opener into view.
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, []);
  return first;
}

export function AnalyticsDetailPanel({
  request,
  scope,
  figures,
  inputs,
  cellInputs,
  onClose,
}: AnalyticsDetailPanelProps) {
  const { widgetId, metric } = request;
  const theme = detailThemeForWidget(widgetId);
  const back = useFocusOnOpening();
  const selection = useSelection(request, figures.dashboard);
  // A single series needs no tabs, and the query then leaves the series out.
  const hasTabs = !!selection && selection.model.ySeries.length > 1;

  const query: DetailQuery = selection
    ? { metric, segment: selection.segment.segment, series: hasTabs ? selection.series.key : undefined }
    : request;
  // Names the rows by what they show, without the version of the figures. A refresh therefore
  // keeps the key, and with it the view and the rows on screen, while a change of segment, series
  // or scope makes a new one.
  const rowsOf = JSON.stringify([query, analyticsQueryParams(scope)]);
  const [view, changeView] = useDetailView(rowsOf);
  // Which segment it will be, only the new numbers tell.
  const isWaiting = selection !== null && figures.loading;
  const { last, error, askAgain } = useAnswer({
    about: isWaiting ? null : JSON.stringify([rowsOf, figures.version]),
    // The answer carries the key it was asked under, because the last answer may still belong to
    // the selection before; the comparison below then holds it back.
    ask: async (isWanted) => ({
      rowsOf,
      result: await fetchAllAnalyticsDetailRows(inputs.ask, scope, query, isWanted),
    }),
    onReturn: inputs.onReturn,
  });
  // While they are read anew, the rows stay.
  const result = !error && last?.rowsOf === rowsOf ? last.result : null;

  // With a selection the number comes from the dashboard's counts, so it stands there before the
  // rows have loaded. Otherwise it is the total that came with the rows.
  const summary = selection
    ? `${counted(selection.segment.counts[selection.series.key] ?? 0, "row")} · ${selection.series.label} · ${selection.segment.label}`
    : `${counted(result?.total ?? 0, "row")} in period`;
  const navigation = selection && { ...selection, seriesKey: selection.series.key, theme };

  function content(): ReactNode {
    // Has to be tested first: after an error there is no result either, and the spinner would hide
    // the message and its retry.
    if (error) return <ErrorState title={error} onRetry={askAgain} className="m-auto" />;
    if (!result) {
      return (
        <Notice>
          <Spinner /> Loading rows…
        </Notice>
      );
    }
    // Goes before the test for columns, since an unsupported metric may come without columns and
    // would get the wrong notice.
    if (!result.supported) return <Notice>Row detail is not available for this metric yet.</Notice>;
    if (!result.columns.length) return <Notice>No columns configured.</Notice>;
    return <DetailResult {...{ metric, result, theme, cellInputs, view }} onViewChange={changeView} />;
  }

  return (
    <section
      aria-label="Row details"
      className="absolute inset-0 z-10 flex flex-col border-line border-t bg-panel"
    >
      <header className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-2 border-line border-b px-5.5 py-3">
        <Button ref={back} size="s" icon={<ArrowLeft />} onClick={onClose}>
          Back to dashboard
        </Button>
        <div className="min-w-0 flex-1 basis-48">
          <h2 style={theme.headerTone} className="font-semibold text-m leading-tight">
            <Clipped>{detailTitleForWidget(widgetId, metric)}</Clipped>
          </h2>
          <p className="text-muted text-xs tabular-nums">{summary}</p>
        </div>
      </header>
      <div className="flex min-h-0 flex-1 max-lg:flex-col">
        {navigation && (
          <SegmentList
            {...navigation}
            heading={detailXAxisHeading(metric)}
            onSelect={(segment) => navigation.pick({ segment })}
          />
        )}
        <div className="flex min-h-0 min-w-0 flex-1 flex-col">
          {navigation && hasTabs && (
            <SeriesTabs {...navigation} onSelect={(series) => navigation.pick({ series })} />
          )}
          {content()}
        </div>
      </div>
    </section>
  );
}

/**
 * The status role lets screen readers announce the text when it changes, without moving the focus.
 */
function Notice({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="m-auto flex items-center gap-2 p-6 text-muted">
      {children}
    </p>
  );
}
