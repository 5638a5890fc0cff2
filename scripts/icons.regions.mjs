import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { geoArea, geoAzimuthalEqualArea, geoCentroid, geoPath } from "d3-geo";
import { merge } from "topojson-client";
import { root } from "./lib/run.mjs";

/**
 * Draws the icons of the four job regions from the world atlas: the region's land on a disc of its own colour.
 * Their results are committed (`node scripts/icons.regions.mjs`).
 */
const isUnitedStates = (country) => country === "United States of America";
const beyondEurope = ["Russia", "Turkey", "Georgia", "Syria", "Algeria", "Tunisia", "Morocco"];
const regions = [
  {
    name: "us",
    color: "#2f6fd6",
    holds: isUnitedStates,
    west: -126,
    east: -65,
    south: 24,
    north: 50,
    margin: 2.6,
  },
  {
    name: "latam",
    color: "#1f9d63",
    holds: (country) => !isUnitedStates(country),
    west: -118,
    east: -33,
    south: -56,
    north: 33,
    // Its corner lies far from the middle of the disc.
    margin: 4.4,
  },
  {
    name: "eu",
    color: "#5a55d6",
    holds: (country) => !beyondEurope.includes(country),
    west: -12,
    east: 41,
    south: 34,
    north: 72,
    margin: 3,
  },
  {
    name: "asia",
    color: "#d2553f",
    holds: (country) => country !== "Russia",
    west: 34,
    east: 147,
    south: -11,
    north: 56,
    margin: 2.6,
  },
];
const SIZE = 24;
/** Steradians. Smaller islands are specks at the size of a chip. */
const LEAST_AREA = 0.0006;

const atlas = JSON.parse(readFileSync(join(root, "node_modules/world-atlas/countries-110m.json"), "utf8"));
const countries = atlas.objects.countries.geometries;

const isWithin = ({ west, east, south, north }, [longitude, latitude]) =>
  longitude > west && longitude < east && latitude > south && latitude < north;

/** The pieces of a country that lie in the region: France without its overseas parts, the US without Alaska. */
function piecesWithin(region, country) {
  const polygons = country.type === "Polygon" ? [country.arcs] : (country.arcs ?? []);
  return polygons
    .map((arcs) => ({ type: "Polygon", arcs }))
    .filter((piece) => {
      const shape = { type: "MultiPolygon", coordinates: merge(atlas, [piece]).coordinates };
      return geoArea(shape) > LEAST_AREA && isWithin(region, geoCentroid(shape));
    });
}

for (const region of regions) {
  const pieces = countries
    .filter(({ properties }) => region.holds(properties.name))
    .flatMap((country) => piecesWithin(region, country));
  const land = merge(atlas, pieces);
  const [longitude, latitude] = geoCentroid(land);
  const projection = geoAzimuthalEqualArea()
    .rotate([-longitude, -latitude])
    .fitExtent(
      [
        [region.margin, region.margin],
        [SIZE - region.margin, SIZE - region.margin],
      ],
      land,
    );
  const outline = geoPath(projection).digits(1)(land);
  writeFileSync(
    join(root, "assets/page/regions", `${region.name}.svg`),
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIZE} ${SIZE}">
  <circle cx="${SIZE / 2}" cy="${SIZE / 2}" r="${SIZE / 2}" fill="${region.color}"/>
  <path fill="#fff" d="${outline}"/>
</svg>
`,
  );
}
