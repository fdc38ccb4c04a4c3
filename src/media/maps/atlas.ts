/** The client's own map with countries, water and towns. It needs no map service. */
import { once } from '@helpers/async';
import { feature } from 'topojson-client';
import { readMapFile } from './map-files';

type Shapes = GeoJSON.FeatureCollection;

export interface Town {
  name: string;
  longitude: number;
  latitude: number;
  population: number;
  /** The code of the country. */
  country: string;
}

export interface Atlas {
  countries: Shapes;
  lakes: Shapes;
  rivers: Shapes;
  /** The largest town comes first. */
  towns: Town[];
}

/** The sources of the data, which every map must name. */
export const ATLAS_SOURCE = 'Natural Earth, GeoNames';

/** From this zoom on, only towns are shown: coasts and rivers are not exact enough, and some stores would lie in the sea. */
export const ATLAS_ZOOM = 12;

export const loadAtlas = once(async (): Promise<Atlas> => {
  const [countries, water, towns] = await Promise.all([
    readMapFile<Parameters<typeof feature>[0]>('countries'),
    readMapFile<{ lakes: GeoJSON.Geometry[]; rivers: (GeoJSON.Geometry & { width: number })[] }>('water'),
    readMapFile<[string, number, number, number, string][]>('towns'),
  ]);
  const shapes = feature(countries, countries.objects['countries']) as Shapes;
  for (const country of shapes.features) country.geometry = cutAtDateLine(country.geometry);
  return {
    countries: shapes,
    lakes: collect(water.lakes.map((geometry) => ({ type: 'Feature', properties: {}, geometry }))),
    rivers: collect(water.rivers.map(({ width, ...geometry }) => ({ type: 'Feature', properties: { width }, geometry }))),
    towns: towns.map(([name, longitude, latitude, population, country]) => ({ name, longitude, latitude, population, country })),
  };
});

type Ring = GeoJSON.Position[];

/** Countries that go on behind 180° are cut there: in one piece, Russia would be drawn around the whole world. */
export function cutAtDateLine(geometry: GeoJSON.Geometry): GeoJSON.Geometry {
  if (geometry.type !== 'Polygon' && geometry.type !== 'MultiPolygon') return geometry;
  const polygons = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  const sides = (polygon: Ring[]): Ring[][] =>
    [false, true].map((isBehind) => polygon.map((ring) => sideOf(ring, isBehind)).filter(({ length }) => length));
  const coordinates = polygons.flatMap((polygon) =>
    goesOn(polygon[0]) ? sides(polygon).filter(({ length }) => length) : [polygon],
  );
  return { type: 'MultiPolygon', coordinates };
}

/** Antarctica crosses the line only once, as it lies around the pole. */
const goesOn = (ring: Ring): boolean => ring.filter(([x], at) => at && Math.abs(x - ring[at - 1][0]) > 180).length > 1;

/** The part of a ring before 180° or behind it, where it begins anew with -180°. */
function sideOf(ring: Ring, isBehind: boolean): Ring {
  const whole = ring.map(([x, y]) => [x < 0 ? x + 360 : x, y]);
  const isIn = ([x]: GeoJSON.Position): boolean => x > 180 === isBehind;
  const part = whole.flatMap((point, at) => {
    const [[x, y], [fromX, fromY]] = [point, whole[at - 1] ?? point];
    const crossing = isIn(point) === isIn([fromX]) ? [] : [[180, fromY + ((y - fromY) * (180 - fromX)) / (x - fromX)]];
    return isIn(point) ? [...crossing, point] : crossing;
  });
  return [...part, ...part.slice(0, 1)].map(([x, y]) => [isBehind ? x - 360 : x, y]);
}

export const collect = (features: GeoJSON.Feature[]): Shapes => ({ type: 'FeatureCollection', features });
