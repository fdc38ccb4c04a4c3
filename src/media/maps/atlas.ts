/** The map that the client brings along: countries, water and towns. It needs no service of maps. */
import { feature } from 'topojson-client';
import { readMapFile } from './map-files';

type Shapes = GeoJSON.FeatureCollection;

export interface Town {
  name: string;
  longitude: number;
  latitude: number;
  population: number;
  /** Its code. */
  country: string;
}

export interface Atlas {
  countries: Shapes;
  lakes: Shapes;
  rivers: Shapes;
  /** The largest first. */
  towns: Town[];
}

/** Whom the towns come from is told on every map. */
export const ATLAS_SOURCE = 'Natural Earth, GeoNames';

/** From here on coasts and rivers would lie beside their places, and some stores in the sea: only towns are shown. */
export const ATLAS_ZOOM = 12;

let loading: Promise<Atlas> | undefined;

/** Fetched once; after a failure the next map tries again. */
export function loadAtlas(): Promise<Atlas> {
  loading ??= readAtlas().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function readAtlas(): Promise<Atlas> {
  const [countries, water, towns] = await Promise.all([
    readMapFile<Parameters<typeof feature>[0]>('countries'),
    readMapFile<{ lakes: GeoJSON.Geometry[]; rivers: (GeoJSON.Geometry & { width: number })[] }>('water'),
    readMapFile<[string, number, number, number, string][]>('towns'),
  ]);
  return {
    countries: feature(countries, countries.objects['countries']) as Shapes,
    lakes: collect(water.lakes.map((geometry) => ({ type: 'Feature', properties: {}, geometry }))),
    rivers: collect(water.rivers.map(({ width, ...geometry }) => ({ type: 'Feature', properties: { width }, geometry }))),
    towns: towns.map(([name, longitude, latitude, population, country]) => ({ name, longitude, latitude, population, country })),
  };
}

export const collect = (features: GeoJSON.Feature[]): Shapes => ({ type: 'FeatureCollection', features });
