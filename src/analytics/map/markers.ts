import type { JobRegionCode } from "#lib/records/jobs";
import { ownEntry } from "#lib/values";
import type { AnalyticsMapRow } from "../data/chartRows";

type Position = [longitude: number, latitude: number];

const regionCentroids: Record<JobRegionCode, Position> = {
  US: [-98, 39],
  LATAM: [-58, -12],
  EU: [15, 54],
  ASIA: [105, 34],
};

// biome-ignore format: a table
const countryCentroids: Record<string, Position> = {
  US: [-98, 39], CA: [-106, 56], GB: [-2, 54], DE: [10, 51], FR: [2, 46], NL: [5, 52],
  IE: [-8, 53], ES: [-4, 40], IT: [12, 43], PL: [19, 52], PT: [-8, 39], SE: [15, 62],
  CH: [8, 47], AT: [14, 47], BE: [4, 50], DK: [10, 56], NO: [9, 62], FI: [26, 64],
  IN: [78, 22], SG: [104, 1], AU: [133, -25], NZ: [174, -41], JP: [138, 36], KR: [128, 36],
  CN: [104, 35], HK: [114, 22], TW: [121, 24], IL: [35, 31], AE: [54, 24], BR: [-55, -10],
  MX: [-102, 23], AR: [-64, -34], CO: [-74, 4], ZA: [25, -29], PH: [122, 13], MY: [102, 4],
  TH: [101, 15], VN: [108, 14], ID: [113, -2], TR: [35, 39], RO: [25, 46], UA: [32, 49],
  CZ: [15, 50], HU: [19, 47], GR: [22, 39], EG: [30, 27], NG: [8, 10], KE: [38, 0],
};

const LEGEND_ENTRIES = 6;

export interface Marker extends AnalyticsMapRow {
  position: Position;
  radius: number;
}

/** A place that the map does not know is left out. */
export function placeMarkers(rows: readonly AnalyticsMapRow[]) {
  const located = rows.flatMap((row) => {
    const position = ownEntry(regionCentroids, row.code) ?? ownEntry(countryCentroids, row.code);
    return position ? { ...row, position } : [];
  });
  const most = Math.max(...located.map(({ count }) => count));
  const markers: Marker[] = located.map((row) => ({ ...row, radius: 5 + (7 * row.count) / most }));
  return {
    markers,
    legend: markers.toSorted((a, b) => b.count - a.count).slice(0, LEGEND_ENTRIES),
    remoteCount: rows.reduce((sum, { code, count }) => sum + (code === "REMOTE" ? count : 0), 0),
  };
}
