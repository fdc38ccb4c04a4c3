/**
 * What authors change in a custom app. Each function returns a new app and leaves the given one unchanged. Pages and tiles that stay the
 * same stay the same objects, so that only what has changed is drawn again.
 */
import { newObjectId } from '@helpers/ids';
import { isDeepEqual } from '@helpers/objects';
import { asWritten } from '@helpers/texts';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { choicesNow, mentionsAsNow } from '@models/form-definition/same-answers';
import type { MissionDescription } from '@models/mission-description.model';
import type { Tile } from '@models/tile.model';

export const PAGE_LISTS = ['pages', 'topPages', 'modalPages'] as const;
export type PageList = (typeof PAGE_LISTS)[number];

export const allPagesOf = (app: CustomApp): CustomAppPage[] => PAGE_LISTS.flatMap((list) => app[list] ?? []);

export const listOfPage = (app: CustomApp, id: string): PageList | undefined =>
  PAGE_LISTS.find((list) => app[list]?.some(({ _id }) => _id === id));

/** Replaces the page with the same id, or adds the page at the end of the list. */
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

/** The tiles that a tab shows: its own ones, and those that all tabs show. */
export const tilesOn = ({ tabs, tiles = [] }: CustomAppPage, tab?: string): Tile[] =>
  tabs?.length ? tiles.filter((tile) => !tile.tab || tile.tab === tab) : tiles;

/** Puts the tiles of one tab in a new order. Those of other tabs keep their places; new tiles come last. */
export function withTiles(page: CustomAppPage, tiles: readonly Tile[], tab?: string): CustomAppPage {
  const before = new Set(tilesOn(page, tab));
  const next = [...tiles];
  const arranged = (page.tiles ?? []).flatMap((tile) => (before.has(tile) ? next.splice(0, 1) : [tile]));
  return { ...page, tiles: [...arranged, ...next] };
}

/**
 * Keeps the tiles on their tabs after the tabs were changed: on the same tab if it still exists, otherwise on the new tab in its place,
 * otherwise on the first one.
 */
export function retabbed(page: CustomAppPage, before: readonly string[] = []): CustomAppPage {
  const tabs = page.tabs ?? [];
  if (isDeepEqual(tabs, before)) return page;
  const added = tabs.filter((tab) => !before.includes(tab));
  const gone = before.filter((tab) => !tabs.includes(tab));
  const tabOf = (tab = ''): string | undefined => (tabs.includes(tab) ? tab : (added[gone.indexOf(tab)] ?? tabs[0]));
  // Tiles that all tabs show stay so.
  const isMoved = (tab?: string): boolean => tabs.length > 0 && (!!tab || !before.length);
  const tiles = page.tiles?.map(({ tab, ...tile }) => ({ ...tile, ...(isMoved(tab) && { tab: tabOf(tab) }) }));
  return { ...page, tiles: tiles as Tile[] | undefined };
}

/**
 * Puts the choices of datasets that were renamed since `before` into the tiles and steps that ask for them, as the backend does with stored
 * apps.
 */
export function withRenamedChoices(app: CustomApp, datasets: readonly CustomModel[], before: readonly CustomModel[]): CustomApp {
  const renewals = datasets.flatMap((dataset) => {
    const former = before.find(({ _id }) => _id === dataset._id);
    return former && !isDeepEqual(former.slides, dataset.slides)
      ? [{ _id: dataset._id, choices: choicesNow(dataset, asWritten, former) }]
      : [];
  });
  if (!renewals.length) return app;
  const renew = <Part>(given: Part): Part =>
    renewals.reduce(
      (part, { _id, choices }) => (JSON.stringify(part)?.includes(_id) ? mentionsAsNow(part, choices) : part),
      given,
    );
  const renewed = PAGE_LISTS.map((list) => [
    list,
    app[list]?.map((page) => ({ ...page, flow: renew(page.flow), tiles: page.tiles?.map(renew) })),
  ]);
  return { ...app, ...(Object.fromEntries(renewed) as Pick<CustomApp, PageList>) };
}

/** Fields that belong to one record only: copies don't take them over. */
const OF_RECORD = ['_ect', '_lmt', '_acl', 'isTemplate'];
/** Fields by which the parts of an app refer to each other. */
const NAMING = ['_id', 'pageRef', 'formRef', 'customAppRef', 'collectionName', 'name'];
const CUSTOM_PAGE = 'custompage/';

/** A custom app with the forms and datasets that belong to it. */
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
 * A copy of an app that shares nothing with it. Every part gets an id of its own, also where steps and tiles refer to it: whatever is
 * changed or saved in one app leaves the other as it is.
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
