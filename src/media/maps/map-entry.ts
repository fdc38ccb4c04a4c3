/** What all maps share: markers, settings, and the distribution of markers over layers. */
import { cssColor } from '@design-system/foundation/fields/choices';
import { themeColorValue } from '@helpers/colors';
import { type MarkerGroup, countByValue, markerStatusColours } from '@helpers/map-markers';

export interface MapPosition {
  latitude: number;
  longitude: number;
  zoom?: number;
}

export interface MapMarker {
  latitude: number;
  longitude: number;
  _id?: string;
  title?: string;
  address?: string;
  selected?: boolean;
  status?: string;
  /** The name of a theme colour, which goes before the colour for the status. */
  color?: string;
  /** Markers can be grouped by any further field. */
  [field: string]: unknown;
}

export interface MapLegendColor {
  markerStatus: string;
  color: string;
}

/** All markers with the same value, which can be hidden together. */
export type MapFilterGroup = MarkerGroup;

export interface MapEntry {
  markers?: MapMarker[] | null;
  useCluster?: boolean;
  currentLanguage?: string;
  position?: MapPosition | null;
  zoom?: number;
  minZoom?: number;
  maxZoom?: number;
  showFullscreenControl?: boolean;
  /** The field by which markers are grouped. */
  groupBy?: string;
  showLegend?: boolean;
  filterGroups?: MapFilterGroup[] | null;
  legendColors?: MapLegendColor[];
  fitToMarkers?: boolean;
  showControls?: boolean;
  /** Shows a button with the way to a marker and, if there is only one marker, its name. */
  showDirections?: boolean;
  disableZoom?: boolean;
  icon?: string;
}

/** The zoom for single markers, and for a marker that was chosen. */
export const FOCUS_MAP_ZOOM = 16;
export const DEFAULT_POSITION: MapPosition = { longitude: 2.352222, latitude: 48.856614 };
export const LEGEND_COLORS: MapLegendColor[] = [
  { markerStatus: 'available', color: '#F2C83A' },
  { markerStatus: 'booked', color: '#1C76FC' },
  { markerStatus: 'validated', color: '#07ccc0' },
  { markerStatus: 'rejected', color: '#ef6e7f' },
  { markerStatus: 'tobevalidated', color: '#6A61FF' },
  { markerStatus: 'archived', color: '#3A3569' },
];

/** Markers that are drawn, hidden and clustered together. */
export interface MarkerLayer {
  name: string;
  /** The value of the group; missing if there are no groups. */
  group?: string;
  markers: MapMarker[];
  color: string;
}

/** Leaves out markers without a position, as a single one would stop the whole map. */
export const placedMarkers = (markers: readonly MapMarker[] | null | undefined): MapMarker[] =>
  (markers ?? []).filter(
    ({ latitude, longitude }) => Number.isFinite(latitude) && Number.isFinite(longitude) && Math.abs(latitude) <= 90,
  );

/** The given groups, or else one for each value. Groups that were hidden stay hidden. */
export function groupsOf(entry: MapEntry, markers: readonly MapMarker[], former: readonly MapFilterGroup[]): MapFilterGroup[] {
  if (!entry.groupBy) return [];
  if (entry.filterGroups?.length) return entry.filterGroups;
  const isHidden = (value: string): boolean => former.some((group) => group.value === value && !group.visible);
  return countByValue(markers, entry.groupBy).map((group) => ({ ...group, visible: !isHidden(group.value) }));
}

/** `colors` contains the colour of each state of a mission, which differs from map to map. */
export function layersOf(
  entry: MapEntry,
  markers: readonly MapMarker[],
  groups: readonly MapFilterGroup[],
  colors = markerStatusColours(),
): MarkerLayer[] {
  const { groupBy } = entry;
  if (groupBy) {
    return groups.map(({ value }) => {
      const members = markers.filter((marker) => String(marker[groupBy]) === value);
      return { name: value, group: value, markers: members, color: groupColor(value, members, colors) };
    });
  }
  return [
    { name: 'markers', markers: markers.filter(({ selected }) => !selected), color: mapColor('app-color') },
    { name: 'markers_selected', markers: markers.filter(({ selected }) => selected), color: mapColor('success') },
  ];
}

/** The colour of a group, on the map and in the legend. */
const groupColor = (value: string, [first]: readonly MapMarker[], colors: Record<string, string>): string =>
  mapColor(first?.color ?? colors[value] ?? colors[first?.status ?? ''] ?? 'app-color');

export function markerColor({ color, status, selected }: MapMarker, layer: MarkerLayer, colors = markerStatusColours()): string {
  const own = color ?? (layer.group === undefined && !selected ? colors[status ?? ''] : undefined);
  return own ? mapColor(own) : layer.color;
}

/** Maps are drawn on canvases, which know no CSS variables. */
export const mapColor = (name: string): string =>
  themeColorValue(name) || cssColor(name) || themeColorValue('app-color', '#276ef1');

/** The different places of the markers, to see whether they have changed, and whether there is more than one. */
export function placesOf(markers: readonly MapMarker[]): Set<string> {
  return new Set(markers.map(({ latitude, longitude }) => `${longitude},${latitude}`));
}
