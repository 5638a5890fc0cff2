import { GripHorizontal } from "lucide-react";
import { type KeyboardEvent, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { GridLayout, type Layout } from "react-grid-layout";
import { classNames, useViewportTier } from "#kit";
import { AnalyticsWidget } from "../widgets/AnalyticsWidget";
import type { WidgetInputs } from "../widgets/widgetInputs";
import {
  BOARD_COLUMNS,
  type BoardLayout,
  STACKED_COLUMNS,
  stackedMobileLayout,
  withRegistryMinSizes,
} from "./boardLayout";
import { stepWidget } from "./steps";
import { analyticsWidgetRegistry } from "./widgetCatalog";

const GAP = [12, 12] as const;
const NO_PADDING = [0, 0] as const;
/** In less, a chart of a third of the board would have room for its axes alone. */
const LEAST_WIDTH_FOR_COLUMNS = 700;

/** Whoever drags the window's edge sees the board move; drawn anew with each step, it would stand still. */
const REST_MS = 120;

function useContainerWidth() {
  const [width, setWidth] = useState(1200);
  const ref = useCallback((container: HTMLElement | null) => {
    if (!container) return;
    const measure = () => {
      const { paddingLeft, paddingRight } = getComputedStyle(container);
      const padding = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
      setWidth(Math.max(320, container.clientWidth - padding));
    };
    measure();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = new ResizeObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(measure, REST_MS);
    });
    observer.observe(container);
    return () => {
      observer.disconnect();
      clearTimeout(timer);
    };
  }, []);
  return { ref, width };
}

/** "column 4, row 1, 3 wide, 2 high" */
function placeOf(layout: BoardLayout, id: string): string {
  const { x = 0, y = 0, w = 0, h = 0 } = layout.find(({ i }) => i === id) ?? {};
  return `column ${x + 1}, row ${y + 1}, ${w} wide, ${h} high`;
}

interface DragHandleProps {
  title: string;
  place: string;
  onKey(event: KeyboardEvent): void;
}

function DragHandle({ title, place, onKey }: DragHandleProps) {
  const handle = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: wherever it was moved to, it stays in sight
  useEffect(() => {
    const button = handle.current;
    if (document.activeElement !== button) return;
    const arrival = button?.closest(".react-grid-item")?.getAnimations() ?? [];
    void Promise.allSettled(arrival.map(({ finished }) => finished)).then(() =>
      button?.scrollIntoView({ block: "nearest" }),
    );
  }, [place]);
  return (
    <button
      ref={handle}
      type="button"
      aria-label={`Move ${title}, ${place}`}
      aria-description="The arrow keys move it, and with Shift they change its size."
      data-tooltip="Drag to move"
      className="analytics-drag-handle"
      onKeyDown={onKey}
    >
      <GripHorizontal />
    </button>
  );
}

interface AnalyticsGridBoardProps {
  layout: BoardLayout;
  /** The same record for as long as nothing in it changes: a widget that is moved is not drawn again. */
  widgetInputs: WidgetInputs;
  onLayoutChange(layout: BoardLayout): void;
}

export function AnalyticsGridBoard({ layout, widgetInputs, onLayoutChange }: AnalyticsGridBoardProps) {
  const { editMode } = widgetInputs;
  const { isMobile } = useViewportTier();
  const { ref, width } = useContainerWidth();
  const isStacked = !editMode && (isMobile || width < LEAST_WIDTH_FOR_COLUMNS);
  const shown = useMemo(() => (isStacked ? stackedMobileLayout(layout) : layout), [isStacked, layout]);

  const stepOf = useCallback(
    (id: string) => (event: KeyboardEvent) => {
      const next = stepWidget(layout, id, event);
      if (!next) return;
      event.preventDefault();
      onLayoutChange(withRegistryMinSizes(next));
    },
    [layout, onLayoutChange],
  );
  const cells = useMemo(
    () =>
      layout
        .flatMap(({ i }) => analyticsWidgetRegistry.get(i) ?? [])
        .map((widget) => (
          <div key={widget.id}>
            <AnalyticsWidget widget={widget} inputs={widgetInputs} />
            {widgetInputs.editMode && (
              <DragHandle title={widget.title} place={placeOf(layout, widget.id)} onKey={stepOf(widget.id)} />
            )}
          </div>
        )),
    [layout, widgetInputs, stepOf],
  );

  const takeReport = (reported: Layout) => {
    if (editMode) onLayoutChange(withRegistryMinSizes(reported));
  };

  return (
    <div ref={ref} className={classNames("analytics-board", editMode && "analytics-board--editing")}>
      <GridLayout
        // A grid that changes its columns would report the layout of the others.
        key={String(isStacked)}
        layout={shown}
        width={width}
        gridConfig={{
          cols: isStacked ? STACKED_COLUMNS : BOARD_COLUMNS,
          rowHeight: isMobile ? 52 : 56,
          margin: GAP,
          containerPadding: NO_PADDING,
        }}
        dragConfig={{ enabled: editMode, handle: ".analytics-drag-handle" }}
        resizeConfig={{ enabled: editMode }}
        onLayoutChange={takeReport}
        onDragStop={takeReport}
        onResizeStop={takeReport}
      >
        {cells}
      </GridLayout>
    </div>
  );
}
