/**
 * What editors change of an app: each function answers a new one and leaves the old one as it was. Pages and tiles that stay
 * the same are the same objects, so that only what has changed is drawn anew.
 */
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import type { MissionDescription } from '@models/mission-description.model';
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
const OF_RECORD = ['_ect', '_lmt', '_acl', 'isTemplate'];
/** Where one part of an app names another one. */
const NAMING = ['_id', 'pageRef', 'formRef', 'customAppRef', 'collectionName', 'name'];
const CUSTOM_PAGE = 'custompage/';

/** An app with the forms and datasets that belong to it. */
export interface WholeApp {
  app: CustomApp;
  forms: MissionDescription[];
  datasets: CustomModel[];
}

const withoutRecord = <Value extends object>(record: Value): Value =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !OF_RECORD.includes(name))) as Value;

const idsOf = ({ _id, tiles = [] }: CustomAppPage): (string | undefined)[] => [
  _id,
  ...tiles.flatMap((tile) => [tile._id, (tile.chartDefinition as { _id?: string } | undefined)?._id]),
];

/**
 * One that nobody uses yet. All parts are found by their ids, so each copy has its own, also in what its steps and tiles
 * open: what is changed or saved in one changes nothing in the other.
 */
export function copyOfApp({ app, forms, datasets }: WholeApp): WholeApp {
  const others = new Map<unknown, string>();
  for (const { _id, name } of datasets) others.set(_id, newObjectId()).set(name, newObjectId());
  for (const id of [app._id, ...forms.map(({ _id }) => _id)]) others.set(id, newObjectId());
  for (const id of allPagesOf(app).flatMap(idsOf)) if (id) others.set(id, newObjectId());
  for (const { _id } of allPagesOf(app)) others.set(CUSTOM_PAGE + _id, CUSTOM_PAGE + others.get(_id));
  const rename = (name: string, part: unknown): unknown => (NAMING.includes(name) && others.get(part)) || part;
  const whole = {
    app: { ...withoutRecord(app), isActive: false },
    forms: forms.map(withoutRecord),
    datasets: datasets.map(withoutRecord),
  };
  return JSON.parse(JSON.stringify(whole), rename) as WholeApp;
}

export const copyOfTile = (tile: Tile): Tile => ({ ...structuredClone(tile), _id: newObjectId() });
