/** What maps and their legends share. */

/** The colour names of a mission's states on the map. */
export const markerStatusColours = (): Record<string, string> => ({
  available: 'accent',
  booked: 'warning',
  validated: 'success',
  rejected: 'danger',
  tobevalidated: 'info',
  archived: 'dark',
});

export interface MarkerGroup {
  title: string;
  value: string;
  count: number;
  /** Its markers are shown. */
  visible: boolean;
}

/** How many entries have each value of the field, the rarest first. */
export function countByValue(list: readonly object[] | null | undefined, field: string): MarkerGroup[] {
  const counts = new Map<string, number>();
  for (const entry of list ?? []) {
    const value = String((entry as Record<string, unknown>)[field]);
    counts.set(value, (counts.get(value) ?? 0) + 1);
  }
  return [...counts]
    .map(([value, count]) => ({ title: value.toUpperCase(), value, count, visible: true }))
    .sort((a, b) => a.count - b.count);
}

export const valuesOf = <T>(list: readonly { value: T }[] | null | undefined): T[] => (list ?? []).map(({ value }) => value);

// Without groups the markers lie on these two layers; with groups each has a layer of its name.
export const isMarkersLayer = (layer: string): boolean => layer === 'markers';
export const isSelectedMarkersLayer = (layer: string): boolean => layer === 'markers_selected';

interface MarkerLayer {
  markers: { _id?: string; selected?: boolean }[];
}

/** Whether the layers need no new drawing: their first markers are the same or stand out alike. */
export function sameMarkerSelection({ markers: [first] }: MarkerLayer, { markers: [second] }: MarkerLayer): boolean {
  return first?._id === second?._id || first?.selected === second?.selected;
}

let hasWebGl: boolean | undefined;

/** Vector maps draw on the graphics card; where none can be had, maps are made of pictures. */
export function isVectorMapSupported(): boolean {
  if (hasWebGl === undefined) {
    const context = document.createElement('canvas').getContext('webgl2');
    hasWebGl = Boolean(context);
    // Browsers allow a few of them only.
    context?.getExtension('WEBGL_lose_context')?.loseContext();
  }
  return hasWebGl;
}
