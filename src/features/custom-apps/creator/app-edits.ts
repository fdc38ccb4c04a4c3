/**
 * What editors change of an app: each function answers a new one and leaves the old one as it was. Pages and tiles that stay
 * the same are the same objects, so that only what has changed is drawn anew.
 */
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';

export const PAGE_LISTS = ['pages', 'topPages', 'modalPages'] as const;
export type PageList = (typeof PAGE_LISTS)[number];

export const allPagesOf = (app: CustomApp): CustomAppPage[] => PAGE_LISTS.flatMap((list) => app[list] ?? []);

export const listOfPage = (app: CustomApp, id: string): PageList | undefined =>
  PAGE_LISTS.find((list) => app[list]?.some(({ _id }) => _id === id));

/** Takes the place of the page with the same id, or comes last in the list. */
export function withPage(app: CustomApp, page: CustomAppPage, list = listOfPage(app, page._id)): CustomApp {
  const pages = (list && app[list]) ?? [];
  const place = pages.findIndex(({ _id }) => _id === page._id);
  return list ? { ...app, [list]: place < 0 ? [...pages, page] : pages.with(place, page) } : app;
}

export const withoutPage = (app: CustomApp, id: string): CustomApp => {
  const list = listOfPage(app, id);
  return list ? { ...app, [list]: app[list]?.filter(({ _id }) => _id !== id) } : app;
};

export const moved = <Entry>(entries: readonly Entry[], from: number, to: number): Entry[] => {
  const entry = entries[from];
  return entry === undefined ? [...entries] : entries.toSpliced(from, 1).toSpliced(to, 0, entry);
};

/** Those that stand on a tab, also because they stand on all of them. */
export const tilesOn = ({ tabs, tiles = [] }: CustomAppPage, tab?: string): Tile[] =>
  tabs?.length ? tiles.filter((tile) => !tile.tab || tile.tab === tab) : tiles;

/** They take the places of those that stood on the tab, so that nothing moves on the others. New ones come last. */
export function withTiles(page: CustomAppPage, tiles: readonly Tile[], tab?: string): CustomAppPage {
  const before = new Set(tilesOn(page, tab));
  const next = [...tiles];
  const arranged = (page.tiles ?? []).flatMap((tile) => (before.has(tile) ? next.splice(0, 1) : [tile]));
  return { ...page, tiles: [...arranged, ...next] };
}

/**
 * Tiles stay where they were: on their tab as long as it exists, and else on the one that has come in its place. Those of
 * a tab without successor go to the first one.
 */
export function retabbed(page: CustomAppPage, before: readonly string[] = []): CustomAppPage {
  const tabs = page.tabs ?? [];
  if (isDeepEqual(tabs, before)) return page;
  const added = tabs.filter((tab) => !before.includes(tab));
  const gone = before.filter((tab) => !tabs.includes(tab));
  const tabOf = (tab = ''): string | undefined => (tabs.includes(tab) ? tab : (added[gone.indexOf(tab)] ?? tabs[0]));
  // What stood on all tabs does so still.
  const isMoved = (tab?: string): boolean => tabs.length > 0 && (!!tab || !before.length);
  const tiles = page.tiles?.map(({ tab, ...tile }) => ({ ...tile, ...(isMoved(tab) && { tab: tabOf(tab) }) }));
  return { ...page, tiles: tiles as Tile[] | undefined };
}

/** What makes it that record. */
const OF_TEMPLATE = ['_id', '_ect', '_lmt', '_acl', 'isTemplate'];
/** Where one part of an app names another one. */
const NAMING = ['_id', 'pageRef', 'name'];
const CUSTOM_PAGE = 'custompage/';

/** Pages are found by their ids among all apps, so each copy has its own, also in what its steps and tiles open. */
function renamed<Value>(value: Value, ids: readonly string[]): Value {
  const others = new Map(ids.flatMap((id) => [[id, newObjectId()] as const]));
  for (const [id, other] of [...others]) others.set(CUSTOM_PAGE + id, CUSTOM_PAGE + other);
  const rename = (name: string, part: unknown): unknown => (NAMING.includes(name) && others.get(part as string)) || part;
  return JSON.parse(JSON.stringify(value), rename) as Value;
}

const idsOf = (page: CustomAppPage): string[] => [page._id, ...(page.tiles ?? []).map(({ _id }) => _id)];

/** One that nobody uses yet. */
export function copyOfApp(template: CustomApp): CustomApp {
  const app = Object.fromEntries(Object.entries(template).filter(([name]) => !OF_TEMPLATE.includes(name)));
  const copy = renamed(app, allPagesOf(template).flatMap(idsOf));
  return { ...copy, _id: newObjectId(), isActive: false } as CustomApp;
}

export const copyOfTile = (tile: Tile): Tile => ({ ...structuredClone(tile), _id: newObjectId() });
