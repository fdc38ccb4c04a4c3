/** The style of the vector map: the client's own map or the style of a map service, and the layers for the markers. */
import type { AddLayerObject, GeoJSONSourceSpecification, LayerSpecification, StyleSpecification } from 'maplibre-gl';
import { settings } from '@core/platform/settings';
import { ATLAS_ZOOM, type Atlas, collect } from './atlas';
import { type MarkerLayer, mapColor } from './map-entry';

/** The address of the service's style in the settings. Without one, the client's own map is shown. */
export const serviceStyle = (): string => settings.addresses['mapStyle'] ?? '';

/**
 * A function and not a constant, as the colours are looked up at each call: `paint` in the vector
 * map calls it again to recolour an open map. The sea covers the page colour below `ATLAS_ZOOM`;
 * from there on, only the page colour is left.
 */
export const emptyStyle = (): StyleSpecification => ({
  version: 8,
  sources: {},
  layers: [
    { id: 'atlas:page', type: 'background', paint: { 'background-color': mapColor('page') } },
    { id: 'atlas:sea', type: 'background', maxzoom: ATLAS_ZOOM, paint: { 'background-color': mapColor('accent-10') } },
  ],
});

/** Adds the token to requests for the map service. */
export function withToken(url: string): { url: string } {
  // The token goes only to addresses with the same origin as the style. Tiles or fonts from
  // another host are requested without it, and so is everything if no style or token is set.
  // Relative addresses are resolved against the page before the comparison.
  const [style, token] = [serviceStyle(), settings.keys['maps']];
  if (!style || !token || new URL(url, location.href).origin !== new URL(style, location.href).origin) return { url };
  const address = new URL(url, location.href);
  // A token that is already in the address is kept.
  if (!address.searchParams.has('access_token')) address.searchParams.set('access_token', token);
  return { url: address.href };
}

/**
 * The keys become the ids of the sources, to which `atlasLayers` refers by name. Points have the
 * longitude first, as GeoJSON demands. The population is passed on because the layer of towns
 * filters and sorts by it.
 */
export const atlasSources = ({ countries, lakes, rivers, towns }: Atlas): Record<string, GeoJSONSourceSpecification> => ({
  countries: { type: 'geojson', data: countries },
  lakes: { type: 'geojson', data: lakes },
  rivers: { type: 'geojson', data: rivers },
  towns: {
    type: 'geojson',
    data: collect(
      towns.map(({ name, longitude, latitude, population }) => ({
        type: 'Feature',
        properties: { name, population },
        geometry: { type: 'Point', coordinates: [longitude, latitude] },
      })),
    ),
  },
});

const flat = { type: 'fill', maxzoom: ATLAS_ZOOM } as const;

/**
 * The order is the order of drawing: lakes lie on the countries, then come rivers and borders, and
 * the names of towns are on top. A town with 500,000 people fails the filter at zoom 4, which asks
 * for 900,000, and passes at zoom 5, which asks for 400,000. The negative sort key lets larger
 * towns take their place first when names collide.
 */
export const atlasLayers = (): LayerSpecification[] => [
  { ...flat, id: 'atlas:countries', source: 'countries', paint: { 'fill-color': mapColor('surface') } },
  { ...flat, id: 'atlas:lakes', source: 'lakes', paint: { 'fill-color': mapColor('accent-10') } },
  {
    id: 'atlas:rivers',
    type: 'line',
    source: 'rivers',
    minzoom: 3,
    maxzoom: ATLAS_ZOOM,
    paint: { 'line-color': mapColor('accent-20'), 'line-width': ['interpolate', ['linear'], ['zoom'], 3, 0.5, 10, 3] },
  },
  {
    id: 'atlas:borders',
    type: 'line',
    source: 'countries',
    maxzoom: ATLAS_ZOOM,
    paint: { 'line-color': mapColor('stable'), 'line-width': ['interpolate', ['linear'], ['zoom'], 1, 0.4, 8, 1.6] },
  },
  {
    id: 'atlas:towns',
    type: 'symbol',
    source: 'towns',
    // At first only the largest towns are shown, and smaller ones when the user zooms in.
    filter: ['>=', ['get', 'population'], ['step', ['zoom'], 8_000_000, 3, 3_000_000, 4, 900_000, 5, 400_000, 6, 100_000, 8, 0]],
    layout: {
      'text-field': ['get', 'name'],
      'text-font': ['Lato'],
      'text-size': ['interpolate', ['linear'], ['zoom'], 2, 11, 10, 15],
      // The name may move aside for the pin of a store in the middle of the town.
      'text-variable-anchor': ['center', 'top', 'bottom', 'left', 'right'],
      'text-radial-offset': 1,
      'symbol-sort-key': ['-', 0, ['get', 'population']],
      'text-padding': 6,
    },
    paint: { 'text-color': mapColor('ink-soft'), 'text-halo-color': mapColor('surface'), 'text-halo-width': 1.5 },
  },
];

const CLUSTER_SIZE = 25;
/**
 * The map library sets `point_count` on clusters only, so this tells them from single markers. It
 * is spread where it is used, as the types of the library want a list that is not read-only.
 */
const isCluster = ['has', 'point_count'] as const;

/**
 * Clicks find their layer by comparing this id with the source of the feature, so both must be
 * built here.
 */
export const sourceId = ({ name }: MarkerLayer): string => `data_${name}`;

/** The ids of the layers that the map library needs for one layer of markers. */
export const layerIds = (name: string, useCluster: boolean): string[] =>
  useCluster ? [`unclustered_${name}`, `cluster_${name}`, `cluster_count_${name}`] : [name];

/**
 * Returns the layers from bottom to top: pins, circles, then the counts on the circles. They only
 * name their source, which must have been added to the map before.
 */
export function markerLayers(layer: MarkerLayer, useCluster: boolean, isVisible: boolean): AddLayerObject[] {
  const source = sourceId(layer);
  const visibility = isVisible ? 'visible' : 'none';
  // Relies on the order in `layerIds`. For `booked` with clusters these are `unclustered_booked`,
  // `cluster_booked` and `cluster_count_booked`; without clusters there is only `booked`, and the
  // other two are undefined and unused.
  const [pins, circles, counts] = layerIds(layer.name, useCluster);
  // The tip of the pin points to the place, hence the anchor at the bottom. Pins may overlap, as
  // the library would otherwise hide those that collide. The colour comes from each feature, which
  // works only because the image `marker` is registered as a distance field.
  const pin: AddLayerObject = {
    id: pins,
    type: 'symbol',
    source,
    layout: {
      visibility,
      'icon-image': 'marker',
      'icon-anchor': 'bottom',
      'icon-allow-overlap': true,
      'icon-size': layer.name === 'markers_selected' ? 1.25 : 1,
    },
    paint: { 'icon-color': ['get', 'color'], 'icon-halo-color': '#fff', 'icon-halo-width': 1.5 },
  };
  if (!useCluster) return [pin];
  return [
    { ...pin, filter: ['!', [...isCluster]] },
    {
      id: circles,
      type: 'circle',
      source,
      filter: [...isCluster],
      layout: { visibility },
      paint: {
        'circle-color': layer.color,
        'circle-radius': CLUSTER_SIZE,
        'circle-opacity': 0.7,
        'circle-stroke-color': '#fff',
        'circle-stroke-width': 2,
      },
    },
    {
      id: counts,
      type: 'symbol',
      source,
      filter: [...isCluster],
      layout: {
        visibility,
        'text-field': '{point_count}',
        'text-font': ['Lato'],
        'text-size': 12,
        'text-allow-overlap': true,
      },
      paint: { 'text-color': '#FFFFFF', 'text-halo-color': layer.color, 'text-halo-width': 1 },
    },
  ];
}
