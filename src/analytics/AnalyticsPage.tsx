import { ChartColumn, Check, LayoutGrid, Move, RefreshCw, RotateCcw } from "lucide-react";
import { useMemo, useState } from "react";
import { Alert, Button, classNames, EmptyState, PageHeader, useStore } from "#kit";
import { analyticsPeriodKey } from "#lib/time/analyticsPeriods";
import { AnalyticsFilterBar } from "./AnalyticsFilterBar";
import type { AnalyticsInputs } from "./analyticsInputs";
import { AnalyticsGridBoard } from "./board/AnalyticsGridBoard";
import { useAnalyticsBoardState } from "./board/boardState";
import { WidgetsPanel } from "./board/WidgetsPanel";
import { analyticsWidgetCatalog } from "./board/widgetCatalog";
import { useAnalyticsDashboard } from "./data/useAnalyticsDashboard";
import { AnalyticsDetailPanel } from "./detail/AnalyticsDetailPanel";
import type { AnalyticsDrillRequest } from "./detail/drill";
import "./analytics.css";

export function AnalyticsPage({ inputs }: { inputs: AnalyticsInputs }) {
  const { serverUrl, orgId, clientId } = useStore(inputs.workspace);
  const centralizedEnabled = serverUrl !== "";
  if (centralizedEnabled) return <ConnectedPage key={`${serverUrl} ${orgId} ${clientId}`} inputs={inputs} />;
  return (
    <EmptyState icon={<ChartColumn />} title="Analytics" className="m-auto">
      Connect to your Kestrova backend to unlock visual analytics for jobs, applications, and interviews.
    </EmptyState>
  );
}

function ConnectedPage({ inputs }: { inputs: AnalyticsInputs }) {
  const { serverUrl, orgId, clientId, ownershipReady } = useStore(inputs.workspace);
  const profiles = useStore(inputs.profiles);
  const [{ layout, ...scope }, board] = useAnalyticsBoardState({ orgId, clientId });
  const figures = useAnalyticsDashboard(inputs, scope, clientId !== "");
  const { dashboard, loading, error, refresh } = figures;
  const [editMode, setEditMode] = useState(false);
  const [showsWidgets, setShowsWidgets] = useState(false);
  const [drill, setDrill] = useState<AnalyticsDrillRequest | null>(null);
  const showsDetail = drill !== null && clientId !== "";

  const newestKey = [
    analyticsPeriodKey(scope),
    scope.profileId,
    scope.locations.join(","),
    dashboard?.serverTime ?? 0,
  ].join("|");
  // While the widgets are hidden, making them anew would draw the old numbers once more.
  const [animationKey, setAnimationKey] = useState(newestKey);
  if (!loading && animationKey !== newestKey) setAnimationKey(newestKey);
  const widgetInputs = useMemo(
    () => ({ dashboard, animationKey, loading, editMode, onDetailOpen: setDrill }),
    [dashboard, animationKey, loading, editMode],
  );

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <PageHeader
        icon={<ChartColumn />}
        title="Analytics"
        subtitle="Live metrics from your organization's jobs, applications, and interviews"
      >
        <div className="flex flex-wrap gap-2">
          <Button
            icon={<RefreshCw className={classNames(loading && "animate-spin")} />}
            tooltip="Refresh analytics"
            onClick={refresh}
          >
            Refresh
          </Button>
          <Button
            kind={editMode ? "selected" : "plain"}
            icon={editMode ? <Check /> : <Move />}
            onClick={() => setEditMode(!editMode)}
          >
            {editMode ? "Done editing" : "Customize layout"}
          </Button>
          <Button
            kind={showsWidgets ? "selected" : "plain"}
            icon={<LayoutGrid />}
            aria-pressed={showsWidgets}
            onClick={() => setShowsWidgets(!showsWidgets)}
          >
            Widgets
          </Button>
          {editMode && (
            <Button icon={<RotateCcw />} onClick={board.resetLayout}>
              Reset layout
            </Button>
          )}
        </div>
      </PageHeader>
      <AnalyticsFilterBar
        scope={scope}
        covered={dashboard?.period}
        board={board}
        profiles={profiles}
        currentClientId={clientId}
        ownershipReady={ownershipReady}
      />
      {error && <Alert className="mx-5.5 mb-3">{error}</Alert>}
      {editMode && (
        <Alert tone="info" className="mx-5.5 mb-3">
          Drag widgets to rearrange · drag corners to resize
        </Alert>
      )}
      {/* Where less is left, in a low window or with large text, the page scrolls. */}
      <div className="relative isolate min-h-130 flex-1 overflow-clip">
        {/* It stays under the details, so that the way back ends where it began. */}
        <div inert={showsDetail} className="isolate h-full">
          <AnalyticsGridBoard
            layout={layout}
            widgetInputs={widgetInputs}
            onLayoutChange={board.persistLayout}
          />
        </div>
        {showsDetail && (
          <AnalyticsDetailPanel
            request={drill}
            scope={scope}
            figures={figures}
            inputs={inputs}
            cellInputs={{ serverUrl, openJob: inputs.openJob }}
            onClose={() => setDrill(null)}
          />
        )}
        {showsWidgets && (
          <WidgetsPanel
            widgets={analyticsWidgetCatalog}
            activeWidgetIds={layout.map(({ i }) => i)}
            onToggle={board.toggleWidget}
            onClose={() => setShowsWidgets(false)}
          />
        )}
      </div>
    </div>
  );
}
