import { GripHorizontal } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { GridLayout, type Layout } from "react-grid-layout";
import { classNames, useViewportTier } from "../../kit";
import { AnalyticsWidget } from "../widgets/AnalyticsWidget";
import type { WidgetInputs } from "../widgets/widgetInputs";
import {
  BOARD_COLUMNS,
  type BoardLayout,
  STACKED_COLUMNS,
  stackedMobileLayout,
  withRegistryMinSizes,
} from "./boardLayout";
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

  const cells = useMemo(
    () =>
      layout
        .flatMap(({ i }) => analyticsWidgetRegistry.get(i) ?? [])
        .map((widget) => (
          <div key={widget.id}>
            <AnalyticsWidget widget={widget} inputs={widgetInputs} />
            {widgetInputs.editMode && (
              <span data-tooltip="Drag to move" className="analytics-drag-handle">
                <GripHorizontal />
              </span>
            )}
          </div>
        )),
    [layout, widgetInputs],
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
