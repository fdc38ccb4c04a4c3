/** Parts that maps and their legends share. */

/** The names of the colours in which a map shows the states of missions. */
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
  /** Whether the map shows the markers of this group. */
  visible: boolean;
}

/** Counts how many entries have each value of the field; the rarest value comes first. */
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

// Without groups, all markers are on the layers that these two functions know; with groups, each has a layer with its name.
export const isMarkersLayer = (layer: string): boolean => layer === 'markers';
export const isSelectedMarkersLayer = (layer: string): boolean => layer === 'markers_selected';

interface MarkerLayer {
  markers: { _id?: string; selected?: boolean }[];
}

/** Whether two layers need no new drawing: their first markers are the same, or both selected, or both not. */
export function sameMarkerSelection({ markers: [first] }: MarkerLayer, { markers: [second] }: MarkerLayer): boolean {
  return first?._id === second?._id || first?.selected === second?.selected;
}

let hasWebGl: boolean | undefined;

/** Vector maps are drawn by the graphics card. Where the browser offers none, maps consist of pictures. */
export function isVectorMapSupported(): boolean {
  if (hasWebGl === undefined) {
    const context = document.createElement('canvas').getContext('webgl2');
    hasWebGl = Boolean(context);
    // Browsers allow only a few of these contexts, so this one is given back.
    context?.getExtension('WEBGL_lose_context')?.loseContext();
  }
  return hasWebGl;
}
