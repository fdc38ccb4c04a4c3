/*
 * Checks the pure functions behind the app creator: which tab a tile ends up on, how choices reach
 * a dataset, and how pages are changed or a whole app copied. They take plain objects and return
 * their result, so no services are set up. Tiles and pages come from two small helpers, and the
 * tables pair each change with the outcome it must have.
 */
import { FormFieldType } from '@helpers/field-types';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import { withChoicesOf } from './answer-places';
import { copyOfApp, retabbed, tilesOn, withPage, withTiles } from './app-edits';

const tile = (_id: string, tab?: string): Tile => ({ _id, type: 'chat', tab });
/**
 * The list of tiles is there even if empty, which the test with two changes relies on.
 */
const page = (tabs: string[], ...tiles: Tile[]): CustomAppPage => ({ _id: 'page', tabs, tiles });

// The page had the tabs A and B, with a tile on each and one without a tab. The last column tells
// where the first two must be afterwards.
it.each([
  ['both renamed', ['A2', 'B2'], 'A2 B2'],
  ['one renamed, the order changed and one more', ['B', 'A2', 'C'], 'A2 B'],
  ['the order changed', ['B', 'A'], 'A B'],
  ['one in the place of two', ['X'], 'X X'],
  ['one removed', ['B'], 'B B'],
  ['none left', [], 'undefined undefined'],
])('keeps tiles on their tab: %s', (_what, tabs, places) => {
  const changed = retabbed({ ...page(['A', 'B'], tile('1', 'A'), tile('2', 'B'), tile('on all')), tabs }, ['A', 'B']);
  // The text form makes a missing tab visible, as join would turn it into nothing. The tile
  // without a tab must stay without one in every case.
  expect(changed.tiles?.map(({ tab }) => String(tab)).join(' ')).toBe(`${places} undefined`);
});

// The columns are the question before, the question now, and the choices the dataset must have.
// The dataset itself starts with A B C each time. If two choices go and one comes, no rename is
// assumed: C stays and C2 is appended.
it.each([
  ['one is called otherwise, and one more', 'A B C', 'A B2 C D', 'A B2 C D'],
  ['one more, another gone', 'A B C', 'A C D E', 'A B C D E'],
  ['one gone', 'A B C', 'A C', 'A B C'],
  ['one is called otherwise, another gone before', 'A C', 'A C2', 'A B C2'],
  ['one is called otherwise, another gone at once', 'A B C', 'A C2', 'A B C C2'],
  ['the order changed', 'A B C', 'C B A', 'A B C'],
])('carries the choices of a question over to its dataset: %s', (_what, before, now, choices) => {
  // The question has a colour for D even where it doesn't offer D. The dataset may get it only
  // together with the choice.
  const valuesColor = [{ key: 'D', value: 'red' }];
  const field = (options: string) => ({ name: 'state', type: FormFieldType.select, values: options.split(' ') });
  const carried = withChoicesOf(field('A B C'), [{ field: { ...field(now), valuesColor }, former: field(before) }]);
  expect(carried.values?.join(' ')).toBe(choices);
  expect(carried.valuesColor).toEqual(choices.includes('D') ? valuesColor : undefined);
});

it('arranges the tiles of one tab, and no others', () => {
  const before = page(['A', 'B'], tile('1', 'B'), tile('2', 'A'), tile('on all'), tile('3', 'B'));
  // Tab B shows 1, the tile for all tabs and 3. They are put back in reverse with a new one behind
  // them, while tile 2 on tab A must stay.
  const changed = withTiles(before, [...tilesOn(before, 'B').toReversed(), tile('4', 'B')], 'B');
  const shownOn = (tab: string) => tilesOn(changed, tab).map(({ _id }) => _id);
  expect(shownOn('B')).toEqual(['3', 'on all', '1', '4']);
  expect(shownOn('A')).toEqual(['2', 'on all']);
});

it('keeps both of two changes to a page that steps open', () => {
  const other = { _id: 'other' };
  let app = { _id: 'app', pages: [other], modalPages: [page([])] } as CustomApp;
  // Each round starts from the app that the previous one returned, so a lost first change would
  // leave one tile.
  for (const id of ['1', '2']) app = withPage(app, withTiles(app.modalPages![0], [...app.modalPages![0].tiles!, tile(id)]));
  expect(app.modalPages?.[0].tiles).toHaveLength(2);
  // The very same object, so a page that wasn't edited is not even copied.
  expect(app.pages?.[0]).toBe(other);
});

it('opens its own pages in a copy', () => {
  // One step refers to a page and one to a form; both references must follow the copy.
  const flow = {
    drawflow: {
      Home: {
        data: { 2: { data: { type: 'openmodal', config: { pageRef: 'steps' } } }, 3: { data: { config: { formRef: 'form' } } } },
      },
    },
  };
  const way = { ...tile('2'), type: 'page', page: { name: 'custompage/page' } };
  // A chart finds its dataset by name and not by id, so the name has to change, too.
  const list = { ...tile('3'), chartDefinition: { _id: 'chart', collectionName: 'dataset' } };
  const pages = [page([], { ...tile('1'), flow }, way, list)];
  const app = { _id: 'app', isTemplate: true, isActive: true, pages, modalPages: [{ _id: 'steps' }] };
  const customAppRef = 'app';
  const datasets = [{ _id: 'data', name: 'dataset', customAppRef }];
  const forms = [{ _id: 'form', customAppRef, datasetfields: { selectedDescription: { _id: 'data', name: 'dataset' } } }];
  const whole = copyOfApp({ app, forms, datasets });
  const copy = whole.app;
  const text = JSON.stringify(whole);
  expect(text).toContain(`"pageRef":"${copy.modalPages?.[0]._id}"`);
  expect(text).toContain(`"name":"custompage/${copy.pages?.[0]._id}"`);
  expect(text).toContain(`"config":{"formRef":"${whole.forms[0]._id}"}`);
  expect(text).toContain(`"collectionName":"${whole.datasets[0].name}"`);
  // No old id or name may be left as a value. Members starting with "type" are exempt, because the
  // type of a tile is also "page".
  expect(text).not.toMatch(/"(?!type)\w+":"(app|page|steps|form|data|dataset|1|2)"|isTemplate/);
  // The source was active; its copy must not be.
  expect(copy.isActive).toBe(false);
});
