/** Missions on a map. */
import type { EntityBase } from '@contract/wire';
import { escapeMarkup } from '@helpers/markup';
import { recordState } from '@helpers/record-states';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';

export interface MissionMarker {
  _id: string;
  title?: string;
  address?: string;
  status: string;
  validated?: boolean;
  color: string;
  latitude: number;
  longitude: number;
  locationRef?: string;
  missionRef?: string;
}

export const MISSION_LEGEND: Record<string, string> = {
  available: 'energized',
  booked: 'info',
  validated: 'app-color',
  rejected: 'danger',
  tobevalidated: 'stable',
  archived: 'dark',
};

/**
 * A verdict from `recordState` comes before the stored status. 'available' stands in only when
 * both are null or undefined; an empty status stays empty.
 */
const stateOf = (mission: EntityBase): string =>
  recordState('verdict', mission) ?? (mission['status'] as string | undefined) ?? 'available';

export function markersOfMissions(records: unknown): MissionMarker[] {
  if (!Array.isArray(records)) return [];
  return (records as (EntityBase & Partial<MissionMarker>)[]).flatMap((record) => {
    // The stored pair has the longitude first. A missing pair becomes an empty array, so both
    // values are undefined and the next check drops the record instead of failing.
    const [longitude, latitude] = (record['_geoloc'] ?? []) as unknown[];
    if (typeof longitude !== 'number' || typeof latitude !== 'number' || record.status === 'archived') return [];
    const { _id, address, validated, locationRef, title, missionRef } = record;
    const status = stateOf(record);
    // A status without an entry in the legend gets the color of 'available': 'finished', for
    // example, becomes 'energized'.
    const color = (status !== 'archived' && MISSION_LEGEND[status]) || 'energized';
    return { _id, address, status, validated, locationRef, latitude, longitude, title, missionRef, color };
  });
}

const MOST_NAMED = 8;

/** What stands at one point of the map, as markup. */
export function popupOf(collectionName: string): (markers: readonly Partial<MissionMarker>[]) => string {
  // For missions the stored title is translated and the state follows it; for other collections
  // the bare title is returned. A finished mission titled 'Shelves' with `validated` false gives
  // 'Shelves', then the translations of FINISHED and REJECTED, joined by ' - '.
  const textOf = ({ title = '', status, validated }: Partial<MissionMarker>): string => {
    if (collectionName !== 'missions') return title;
    const verdict = validated === undefined ? 'TOBEVALIDATED' : validated ? 'VALIDATED' : 'REJECTED';
    const states = [(status ?? 'available').toUpperCase(), ...(status === 'finished' ? [verdict] : [])];
    return [translateStoredText(title), ...states.map((state) => translateKey(state))].join(' - ');
  };
  return (markers) => {
    // Other collections show just their first marker, missions up to eight. The address below the
    // titles is that of the first marker, whatever the others have. An empty list gives no titles
    // and an empty subtitle.
    const named = markers.slice(0, collectionName === 'missions' ? MOST_NAMED : 1);
    const titles = named.map((marker) => `<div class="popup-title">${escapeMarkup(textOf(marker))}</div>`);
    return `${titles.join('')}<p class="popup-subtitle">${escapeMarkup(markers[0]?.address ?? '')}</p>`;
  };
}
