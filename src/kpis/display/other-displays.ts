/** Displays other than charts: a map, and a single figure. */
import type { EntityBase } from '@contract/wire';
import { markersOfMissions, popupOf } from '@core/services/missions/mission-markers';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { MapMarker, MapPosition } from '@media/maps/map-entry';
import type { ChartDefinition, KpiData, KpiDataRow } from '../kpi-type';
import { getNumberFormat } from './labels';

export interface MapConfig {
  markers: MapMarker[];
  position: MapPosition | null;
  getPopupTemplate(markers: MapMarker[]): string;
}

/**
 * The popup depends on the collection as well as the markers do. The map is placed at the first
 * marker, or has no position if there are no markers.
 */
export function getMapConfig({ collectionName = 'missions' }: ChartDefinition, rows: readonly KpiDataRow[]): MapConfig {
  const records = rows as unknown as EntityBase[];
  const markers = collectionName === 'missions' ? markersOfMissions(records) : records.flatMap(markerOf);
  const [first] = markers as MapMarker[];
  return { markers: markers as MapMarker[], position: first ?? null, getPopupTemplate: popupOf(collectionName) };
}

/**
 * Gives a list of one marker or none, so that `flatMap` drops records without a usable place. The
 * stored pair has the longitude first: [8.5, 47.3] becomes latitude 47.3 and longitude 8.5. A
 * coordinate of 0 is valid, as only the type is tested.
 */
function markerOf({ _id, _geoloc }: EntityBase): object[] {
  const [longitude, latitude] = (_geoloc ?? []) as unknown[];
  return typeof longitude === 'number' && typeof latitude === 'number' ? [{ _id, latitude, longitude, title: '' }] : [];
}

export interface FigureConfig {
  value: string;
  title: string;
}

/** A single figure with its name and its change. */
export function getMicroConfig(definition: ChartDefinition, data: KpiData): FigureConfig {
  const { title = '', microInfo, unit } = definition;
  // Rows are added up, with a missing value as 0: 5, nothing and 7 give 12, and an empty list
  // gives 0. Only a single result can bring a `delta`.
  const { value, delta } = (Array.isArray(data) ? { value: data.reduce((sum, row) => sum + (row.value ?? 0), 0) } : data) as {
    value?: number | string;
    delta?: number;
  };
  // A text is shown as it is, without the unit. The dash appears only for a missing value, not for
  // 0.
  const figure = typeof value === 'number' ? `${getNumberFormat(definition)(value)}${unit ? ` ${unit}` : ''}` : (value ?? '–');
  const change = typeof delta === 'number' ? `${delta > 0 ? '+' : ''}${getNumberFormat(definition)(delta)} %` : '';
  // Empty parts are dropped before joining, so no stray spaces remain.
  return { value: figure, title: [translateStoredText(translateKey(title)), change, microInfo].filter(Boolean).join(' ') };
}
