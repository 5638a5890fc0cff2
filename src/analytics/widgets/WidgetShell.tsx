import type { ReactNode } from "react";
import { Clipped, classNames, Spinner } from "#kit";
import { InTurn } from "./InTurn";

interface WidgetShellProps {
  title: string;
  loading: boolean;
  drillEnabled: boolean;
  children: ReactNode;
}

/** The frame of every widget. */
export function WidgetShell({ title, loading, drillEnabled, children }: WidgetShellProps) {
  return (
    <section aria-label={title} className={classNames("analytics-widget", drillEnabled && "is-drillable")}>
      <div inert={loading} className={classNames("flex h-full flex-col", loading && "invisible")}>
        {children}
      </div>
      {loading && (
        <div
          role="status"
          aria-label="Loading"
          className="absolute inset-0 flex items-center justify-center gap-2 rounded-l bg-surface/95 text-muted text-xs"
        >
          <Spinner />
          Loading
        </div>
      )}
    </section>
  );
}

export function WidgetHeading({ title, description }: { title: string; description?: string }) {
  return (
    <span className="block min-w-0 flex-1">
      <Clipped className="font-semibold">{title}</Clipped>
      {description && <span className="analytics-widget-description">{description}</span>}
    </span>
  );
}

interface ChartCardProps {
  title: string;
  description?: string;
  animationKey: string;
  empty: boolean;
  loading: boolean;
  /** Missing where the rows cannot be opened. */
  onTitleClick?: () => void;
  children: ReactNode;
}

const HEADER_CLASS = "flex shrink-0 rounded-t-l px-4 pt-3 pb-2 text-left";

export function ChartCard({
  animationKey,
  empty,
  loading,
  onTitleClick,
  children,
  ...heading
}: ChartCardProps) {
  return (
    <WidgetShell title={heading.title} loading={loading} drillEnabled={!!onTitleClick}>
      {onTitleClick ? (
        <button
          type="button"
          data-tooltip="Click for all rows in this period"
          onClick={onTitleClick}
          className={classNames(HEADER_CLASS, "cursor-pointer -outline-offset-2 hover:bg-accent/6")}
        >
          <WidgetHeading {...heading} />
        </button>
      ) : (
        <div className={HEADER_CLASS}>
          <WidgetHeading {...heading} />
        </div>
      )}
      <div className="relative mx-3 mb-2.5 min-h-30 flex-1">
        {empty ? (
          !loading && <p className="grid h-full place-items-center text-faint">No data for this period</p>
        ) : (
          <InTurn key={animationKey}>{children}</InTurn>
        )}
      </div>
    </WidgetShell>
  );
}
