/** The places of a tab's charts: on a grid of 12 columns, and on the phone one below the other. */
import type { LayoutEntry } from '@design-system/widgets/sections/zux-gridstack';
import type { DashboardItem } from '@models/dashboard.model';

const COLUMNS = 12;
/** Height and width for the sizes that charts on older dashboards have. */
const SIZES: Record<number, [h: number, w: number]> = {
  1: [8, 4],
  2: [10, 6],
  3: [10, 12],
  4: [12, 12],
  5: [14, 12],
  6: [16, 12],
};
const LEAST = { minW: 4, minH: 5 };

export type Place = LayoutEntry & Required<Pick<LayoutEntry, 'x' | 'y' | 'w' | 'h'>>;

export function getGridStackDefinition({ definition, ...item }: DashboardItem): LayoutEntry & { w: number; h: number } {
  const { _id: id = '', type } = definition;
  if (type === 'header') return { id, resizable: false, h: 1, w: COLUMNS };
  if (item.isGridstack) {
    const { x, y, w = 6, h = 4 } = item;
    return { id, resizable: true, x, y, w, h, ...LEAST };
  }
  // The oldest charts have two numbers in the place of a size.
  const size = item.size ?? ((item.sizey ?? 0) > 1 || (item.sizex ?? 0) > 3 ? 2 : 0);
  const [height, w] = SIZES[size] ?? [12, 12];
  const h = item.customHeight ? Math.round((item.customHeight / 460) * 10) : height;
  return { id, resizable: true, h, w, ...LEAST };
}

/** A place for every chart. Those that nobody has placed get the first place that is free. */
export function placesOf(items: readonly DashboardItem[]): Place[] {
  const entries = items.map(getGridStackDefinition);
  const taken: Place[] = entries.filter((entry): entry is Place => entry.x !== undefined && entry.y !== undefined);
  /** Rows above the last heading are no longer used, so that charts which follow a heading stay below it. */
  let top = 0;
  return entries.map((entry) => {
    const isPlaced = entry.x !== undefined && entry.y !== undefined;
    const place = (isPlaced ? entry : { ...entry, ...firstFree(entry, taken, top) }) as Place;
    if (!isPlaced) taken.push(place);
    if (entry.resizable === false) top = place.y + place.h;
    return place;
  });
}

function firstFree({ w, h }: { w: number; h: number }, taken: readonly Place[], top: number): { x: number; y: number } {
  const isFree = (x: number, y: number): boolean =>
    taken.every((place) => x + w <= place.x || place.x + place.w <= x || y + h <= place.y || place.y + place.h <= y);
  // A free place begins where another chart ends, or at the top.
  const ends = taken.map(({ y, h: height }) => y + height).filter((end) => end > top);
  const rows = [top, ...new Set(ends)].sort((one, other) => one - other);
  for (const y of rows) for (let x = 0; x + w <= COLUMNS; x++) if (isFree(x, y)) return { x, y };
  return { x: 0, y: rows.at(-1) ?? 0 };
}

/** The charts one below the other, row by row and from left to right. */
export function stacked(places: readonly Place[]): Place[] {
  let next = 0;
  return [...places]
    .sort((one, other) => one.y - other.y || one.x - other.x)
    .map((place) => {
      const y = next;
      next += place.h;
      return { ...place, x: 0, y, w: 1 };
    });
}
