import { geoEqualEarth, geoPath } from "d3-geo";
import { useEffect, useState } from "react";
import { feature } from "topojson-client";
import shippedCountries from "world-atlas/countries-110m.json?url";

/** A setting of the build may name another topology. Its first object holds the countries. */
const WORLD_MAP_URL: string = import.meta.env.VITE_WORLD_MAP_URL || shippedCountries;

export const MAP_WIDTH = 920;
export const MAP_HEIGHT = 480;

/** Centred on the equator, Europe's marker would lie above what is in sight. */
export const projection = geoEqualEarth()
  .center([0, 14])
  .scale(210)
  .translate([MAP_WIDTH / 2, MAP_HEIGHT / 2]);

/** The outlines of all countries, as one path. The map is made anew with every filter; they stay the same. */
let land = "";

async function loadLand(): Promise<string> {
  if (land) return land;
  const topology: Parameters<typeof feature>[0] = await (await fetch(WORLD_MAP_URL)).json();
  const [countries] = Object.values(topology.objects);
  land = geoPath(projection).digits(1)(feature(topology, countries!)) ?? "";
  return land;
}

/** Empty until it has come. */
export function useLand(): string {
  const [outlines, setOutlines] = useState(land);
  useEffect(() => {
    // The markers tell their numbers without it too.
    loadLand().then(setOutlines, () => {});
  }, []);
  return outlines;
}
