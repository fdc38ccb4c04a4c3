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
  shapes.features.flatMap(ringsOf).forEach(keepInEast);
  return {
    countries: shapes,
    lakes: collect(water.lakes.map((geometry) => ({ type: 'Feature', properties: {}, geometry }))),
    rivers: collect(water.rivers.map(({ width, ...geometry }) => ({ type: 'Feature', properties: { width }, geometry }))),
    towns: towns.map(([name, longitude, latitude, population, country]) => ({ name, longitude, latitude, population, country })),
  };
});

const ringsOf = ({ geometry }: GeoJSON.Feature): GeoJSON.Position[][] =>
  geometry.type === 'Polygon' ? geometry.coordinates : geometry.type === 'MultiPolygon' ? geometry.coordinates.flat() : [];

/** The data has no 180° east, only 180° west: so the eastern end of Russia would be drawn around the world. */
function keepInEast(ring: GeoJSON.Position[]): void {
  if (ring.some(([longitude]) => longitude > -180 && longitude < 0)) return;
  for (const point of ring) point[0] = Math.abs(point[0]);
}

export const collect = (features: GeoJSON.Feature[]): Shapes => ({ type: 'FeatureCollection', features });
