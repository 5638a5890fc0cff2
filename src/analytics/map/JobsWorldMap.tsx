/*
 * Draws job locations as glowing markers on a dotted world map that can be dragged, with a legend
 * below. The rows become markers, a legend and a remote count, and the markers are placed with the
 * projection that also draws the land. Map and legend share one pointed marker, so hovering either
 * names the place in the pill over the map, and a click on either asks the parent to open that
 * location. The land arrives later than the rest, and the markers do not wait for it.
 */
import { Move } from "lucide-react";
import { useId, useState, useSyncExternalStore } from "react";
import { classNames } from "#kit";
import { counted } from "#lib/counted";
import type { AnalyticsMapRow } from "../data/chartRows";
import { MAP_HEIGHT, MAP_WIDTH, projection, useLand } from "./land";
import { type Marker, placeMarkers } from "./markers";
import { usePan } from "./usePan";

/**
 * Values that differ by theme mode. The markers themselves use the accent variable, so only the
 * land's dots and outline, the halo's strength and the marker edge are set here.
 */
const LOOKS = {
  light: {
    dot: "color-mix(in oklab, var(--accent) 72%, #0e7490)",
    dotOpacity: 0.72,
    outline: "#0e74901f",
    haloOpacity: 0.22,
    edge: "#ffffff",
  },
  dark: {
    dot: "color-mix(in oklab, var(--accent) 85%, #7dd3fc)",
    dotOpacity: 0.58,
    outline: "#7dd3fc14",
    haloOpacity: 0.3,
    edge: "#f8fafc",
  },
};

/**
 * Naming an attribute filter is enough to observe attributes. The function stands outside the
 * component so that its identity is stable and React does not subscribe again at each render.
 */
function watchThemeMode(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ["data-theme-mode"] });
  return () => observer.disconnect();
}

function useThemeMode(): keyof typeof LOOKS {
  // Any value other than "light", including a missing attribute, counts as dark. The snapshot is a
  // plain string, so a change of the attribute that gives the same mode causes no new render.
  return useSyncExternalStore(watchThemeMode, () =>
    document.documentElement.dataset.themeMode === "light" ? "light" : "dark",
  );
}

interface JobsWorldMapProps {
  data: readonly AnalyticsMapRow[];
  /** Missing where the rows cannot be opened. */
  onOpenLocation?: (code: string) => void;
}

const ENTRY_CLASS = "flex items-center gap-2 rounded-s";
const SWATCH_CLASS = "size-2 rounded-full";

export function JobsWorldMap({ data, onOpenLocation }: JobsWorldMapProps) {
  const { markers, legend, remoteCount } = placeMarkers(data);
  // Null while the pointer is over no marker or legend entry; the pill then shows the hint about
  // dragging.
  const [pointed, setPointed] = useState<Marker | null>(null);
  const { shift, handlers } = usePan();
  const look = LOOKS[useThemeMode()];
  const land = useLand();
  // The pattern and the filter are referenced by id across the whole document, so each map needs
  // its own, or a second map could paint with the first one's colours.
  const [dotsId, glowId] = [useId(), useId()];

  // Given to both the marker on the map and its legend button, so they behave alike. Without
  // onOpenLocation hovering still works, a click does nothing, and the pointer cursor is left off.
  const answering = (marker: Marker) => ({
    onPointerEnter: () => setPointed(marker),
    onPointerLeave: () => setPointed(null),
    onClick: () => onOpenLocation?.(marker.code),
    style: onOpenLocation && { cursor: "pointer" },
  });

  // The drawing measures 124% of its frame and starts 12% outside it, which leaves map beyond each
  // edge to drag into. Panning moves the whole drawing, so land and markers stay aligned without
  // projecting again. Each marker is three circles: with a radius of 4, the halo has 9 and the
  // ring 5.5. Legend buttons use aria-disabled instead of disabled, so they still take the pointer
  // and can name their place when rows cannot be opened.
  return (
    <div className="flex h-full flex-col gap-2">
      <div className="relative min-h-0 flex-1">
        <div
          role="img"
          aria-label="Jobs by location world map. Drag to pan."
          className="absolute inset-0 cursor-grab touch-none select-none overflow-hidden rounded-m active:cursor-grabbing"
          {...handlers}
        >
          <svg
            aria-hidden="true"
            viewBox={`0 0 ${MAP_WIDTH} ${MAP_HEIGHT}`}
            style={{ translate: `${shift.x}px ${shift.y}px` }}
            className="absolute -top-[12%] -left-[12%] size-[124%] overflow-visible"
          >
            <defs>
              <pattern id={dotsId} width={5} height={5} patternUnits="userSpaceOnUse">
                <circle cx={1.25} cy={1.25} r={0.85} fill={look.dot} opacity={look.dotOpacity} />
              </pattern>
              <filter id={glowId} x="-50%" y="-50%" width="200%" height="200%">
                <feGaussianBlur stdDeviation={3} />
                <feMerge>
                  <feMergeNode />
                  <feMergeNode in="SourceGraphic" />
                </feMerge>
              </filter>
            </defs>
            {land && <path d={land} fill={`url(#${dotsId})`} stroke={look.outline} strokeWidth={0.25} />}
            {markers.map((marker) => (
              <g
                key={marker.code}
                data-location={marker.code}
                transform={`translate(${projection(marker.position)})`}
                filter={`url(#${glowId})`}
                fill="var(--accent)"
                {...answering(marker)}
              >
                <circle r={marker.radius + 5} opacity={look.haloOpacity} />
                <circle
                  r={marker.radius + 1.5}
                  fill="none"
                  stroke="var(--accent)"
                  strokeWidth={1.1}
                  opacity={0.85}
                />
                <circle r={marker.radius} stroke={look.edge} strokeWidth={1.2} />
              </g>
            ))}
          </svg>
        </div>
        <p
          aria-live="polite"
          className="pointer-events-none absolute bottom-1 left-1/2 flex -translate-x-1/2 items-center gap-2 whitespace-nowrap rounded-full bg-panel/90 px-3 py-1 text-muted text-xs"
        >
          {pointed ? (
            <>
              <span className="font-semibold text-text">{pointed.label}</span> {counted(pointed.count, "job")}
            </>
          ) : (
            <>
              <Move className="size-3.5!" /> Drag to explore
            </>
          )}
        </p>
      </div>
      <div className="flex flex-wrap gap-x-5 gap-y-1 px-1 text-muted text-xs tabular-nums">
        {legend.map((marker) => (
          <button
            key={marker.code}
            type="button"
            aria-disabled={!onOpenLocation}
            data-tooltip={onOpenLocation && "Click for job rows in this location"}
            className={classNames(ENTRY_CLASS, onOpenLocation && "hover:text-text")}
            {...answering(marker)}
          >
            <span className={`${SWATCH_CLASS} bg-accent shadow-[0_0_6px_var(--accent)]`} />
            {`${marker.label}: ${marker.count}`}
          </button>
        ))}
        {markers.length === 0 && <span className="text-faint">No location-tagged jobs in this period</span>}
        {remoteCount > 0 && (
          <span className={ENTRY_CLASS}>
            <span className={`${SWATCH_CLASS} bg-faint`} />
            {`Remote: ${remoteCount}`}
          </span>
        )}
      </div>
    </div>
  );
}
