/*
 * Mounts `zux-entity` with records of many types and reads what it draws through nested shadow
 * roots: the entity's root holds a `zux-card-list` or a `zux-tag`, and the row's own root holds
 * the words. The last tests call the entry functions directly, without that element. Before each
 * test an app element with a stubbed session is mounted, and after it everything mounted is
 * removed, so that no test builds on the elements of another.
 */
import { html, render } from 'lit';
import '../foundation/components/zux-app';
import type { HostBridge } from '@helpers/host-bridge';
import { setCurrentLanguage } from '@helpers/texts';
import { mount, settled, unmountAll } from '../testing/mount';
import { getCustomModelValue } from './entries/custom-model-entry';
import { formEntry, getMissionAddress } from './entries/mission-entry';
import './zux-entity';
import type { ZuxEntityComponent } from './zux-entity';

let app: HTMLElement & HostBridge;
beforeEach(async () => {
  app = await mount(html`
    <zux-app></zux-app>
  `);
  // The `locationRef` of this user is what the missions with `locationRef: 'mine'` are compared
  // with further down.
  app.getSession = () => ({ userId: 'me', user: { locationRef: 'mine' }, isExternal: false });
});
afterEach(unmountAll);

/**
 * The settings are assigned after the first drawing and win over the attributes: this is how
 * `displayType: 'card-tag'` replaces the `card-list` of the template. The second wait lets that
 * change be drawn before the element is returned.
 */
async function entity(item: unknown, entityType: string, settings: Partial<ZuxEntityComponent> = {}) {
  const element = await mount<ZuxEntityComponent>(html`
    <zux-entity class="layout-01" displayType="card-list" entityType=${entityType} .item=${item}></zux-entity>
  `);
  Object.assign(element, settings);
  await settled(element);
  return element;
}
/**
 * Gives null where the entity drew a tag instead of a row.
 */
const rowOf = (element: Element): Element | null | undefined => element.shadowRoot?.querySelector('zux-card-list');
const wordsOf = (element: Element | null | undefined): string =>
  [...(element?.shadowRoot?.querySelectorAll('.heading, .line, .tags, .person, zux-tag') ?? [])]
    .map((part) => part.textContent.trim())
    .join(' ');

// prettier-ignore
const TYPES = [
  'users', 'userranks', 'contacts', 'locations', 'visits', 'missions', 'missiondatas', 'missiondescriptions', 'memos', 'memolist', 'notes',
  'calendarEvents', 'products', 'productbatch', 'files', 'folders', 'dashboards', 'charttype', 'feedsComments', 'questionsAnswers', 'channel',
  'channels', 'questions', 'anything', 'toString',
];
// prettier-ignore
const LISTS = ['tags', 'users', 'others', 'subheadings', 'mentions', 'mediaSrc', 'kpiData', 'editorsRef', 'usersInline', 'location', 'user', 'description', 'product', 'aisle', 'image'];

// Fields are once absent and once null, because defaults in destructuring replace only undefined.
// The type `toString` is a name that plain objects inherit, so a lookup by type must not take the
// inherited function for a card.
it.each(TYPES)('stands with a record of "%s" that has nothing but an id', async (entityType) => {
  const empty = Object.fromEntries(LISTS.map((name) => [name, null]));
  for (const item of [{ _id: '1' }, { _id: '2', ...empty }]) {
    expect(rowOf(await entity(item, entityType))?.shadowRoot?.querySelector('.outer-container, .question')).toBeTruthy();
  }
});

it.each(TYPES)('runs nothing that stands in a record of "%s"', async (entityType) => {
  // The first characters would end an attribute, the image would run its handler on failing to
  // load, and `&lt;b&gt;` must stay as typed instead of being turned into a tag.
  const evil = `"><img src=x onerror="window.hacked=1"><script>window.hacked=1</script>&lt;b&gt;`;
  // prettier-ignore
  const names = ['title', 'name', 'firstName', 'lastName', 'text', 'address', 'email', 'company', 'reference', 'lastMessage', '_filename', 'productTitle'];
  const item = {
    ...Object.fromEntries(names.map((name) => [name, evil])),
    imageData: 'javascript:window.hacked=1',
    icon: 'javascript:window.hacked=1',
  };
  // The same values stand in the related records too, since cards also take words from the user,
  // the place or the product of a record.
  const nested = {
    ...item,
    user: item,
    others: [item],
    users: [item],
    location: item,
    mission: item,
    product: item,
    aclRole: item,
  };
  const element = await entity({ ...nested, _id: entityType === 'memolist' ? [evil] : '1', tags: [evil] }, entityType);
  // An image reports its failure later, not while it is drawn, so the check of `window` has to
  // wait.
  await new Promise((resolve) => setTimeout(resolve, 20));
  // This also proves that the values were drawn: with an empty row the next check would pass
  // without saying anything.
  expect(wordsOf(rowOf(element))).toMatch(/&lt;b&gt;/i);
  expect('hacked' in window).toBe(false);
});

// `isOnline` is a plain variable whose change nobody notices. The change on the app is what makes
// the entity ask `isVisible` again, hence the wait for the app first and then for the element.
it('offers again what needs a network, once it is back', async () => {
  let isOnline = false;
  const topActions = [{ text: 'Confirm reading', isVisible: () => isOnline }];
  const element = await entity({ _id: '1' }, 'notes', { topActions } as never);
  const offered = () => (rowOf(element) as unknown as { entry: { topActions: unknown[] } }).entry.topActions.length;
  expect(offered()).toBe(0);
  isOnline = true;
  app.isOffline = true;
  await settled(app);
  await settled(element);
  expect(offered()).toBe(1);
});

it('gives its card one set of classes', async () => {
  const settings = { isFramed: true, direction: 'horizontal', extraClass: 'recommendations wide' };
  const card = rowOf(await entity({ _id: 'offline_1', extraClasses: 'mine' }, 'missions', settings));
  // The names come from several sources: `offline` from the start of the id, `mine` from the
  // record, `layout-01` from the entity's own class, and `recommendations` and `wide` from one
  // setting with two names. Filtering leaves the missing ones, so a failure lists them.
  const expected = ['offline', 'framed', 'horizontal', 'mine', 'missions', 'recommendations', 'wide', 'layout-01'];
  expect(expected.filter((name) => !card?.classList.contains(name))).toEqual([]);
});

it('draws the row of a changed record again, and no other', async () => {
  const list = await mount(html`
    <div></div>
  `);
  // An empty title means "pass the same object again". The second call, `['', 'B', '']`, thus
  // hands over records 0 and 2 unchanged and a new object for 1.
  const draw = async (titles: string[], records: object[]): Promise<object[]> => {
    const items = titles.map((title, index) => (title ? { _id: index, title } : records[index])) as object[];
    render(
      items.map(
        (item) => html`
          <zux-entity displayType="card-list" .item=${item}></zux-entity>
        `,
      ),
      list,
    );
    await settled(list);
    return items;
  };
  const records = await draw(['a', 'b', 'c'], []);
  const drawn: number[] = [];
  // The observers start after the first drawing, which is therefore not recorded. They watch the
  // root of each row, because changes within a shadow root are not reported to observers outside
  // it.
  [...list.children].forEach((child, index) => {
    const root = rowOf(child)?.shadowRoot as ShadowRoot;
    new MutationObserver(() => drawn.push(index)).observe(root, { subtree: true, childList: true, characterData: true });
  });
  await draw(['', 'B', ''], records);
  expect(drawn).toEqual([1]);
});

it('lets a chosen value be taken away, or only read', async () => {
  const element = await entity({ title: 'Lyon <3' }, 'locations', { displayType: 'card-tag', clearable: true });
  const closed = vi.fn();
  element.addEventListener('closed', closed);
  const tag = element.shadowRoot?.querySelector('zux-tag');
  // The button lies two shadow roots deep, yet the listener on the entity must hear exactly one
  // `closed`.
  tag?.shadowRoot?.querySelector('button')?.click();
  expect([tag?.textContent.trim(), closed.mock.calls.length]).toEqual(['Lyon <3', 1]);
  // `clearable` is still true here: `readonly` has to outweigh it.
  element.readonly = true;
  await settled(element);
  expect(element.shadowRoot?.querySelector('zux-tag')).toMatchObject({ closable: false });
});

it.each([
  ['translations', { en: 'Hello', fr: 'Bonjour', key: 'HI' }, 'Bonjour'],
  ['translations', { en: 'Hello', key: 'HI' }, 'HI'],
  ['currencies', { currency: 'EUR', symbol: '€' }, 'EUR - €'],
  ['tag', ['spring', 'window'], 'spring'],
  ['tag', 'spring', 'spring'],
  ['files', { _filename: 'plan.pdf', _downloadURL: 'https://a.example/plan.pdf' }, 'plan.pdf'],
  ['anything', { name: 'Ada', _id: '1' }, 'Ada'],
  ['anything', 12, '12'],
  // An id says nothing to people.
  ['anything', { _id: '64b1f0a2c3d4e5f60718293a' }, 'WITHOUTTITLE'],
])('calls a chosen value of "%s" %o "%s"', async (entityType, item, text) => {
  setCurrentLanguage('fr');
  const element = await entity(item, entityType, { displayType: 'card-tag' });
  // The language is put back before the check, so that a failing case does not leave French to the
  // tests after it. The tag has been drawn by then.
  setCurrentLanguage('en');
  expect(element.shadowRoot?.querySelector('zux-tag')?.textContent.trim()).toBe(text);
});

it('tells where a mission is, unless it is in the own store', () => {
  const [location, aisle] = [{ title: 'Lyon', address: 'Rue 1' }, { title: 'Dairy' }];
  const addresses = [
    { locationRef: 'mine', location },
    { locationRef: 'mine', location, aisle },
    { locationRef: 'other', location, aisle },
    { locationRef: 'other', location, address: 'Place 2' },
    {},
  ].map((mission) => {
    const place = getMissionAddress(mission);
    // An address comes as plain text, as a template or not at all. Only a template has to be
    // rendered before its words can be compared.
    if (typeof place !== 'object') return place;
    const drawn = document.createElement('span');
    render(place, drawn);
    return drawn.textContent.replace(/\s+/g, ' ').trim();
  });
  // In the own store only the aisle is worth telling, and without one there is nothing to say.
  // Elsewhere aisle, title and address are joined, and an address of the mission itself replaces
  // those of the location.
  expect(addresses).toEqual([undefined, 'Dairy', 'Dairy - Lyon - Rue 1', 'Place 2', undefined]);
});

it.each([
  ['catalog', { catalog: { a: 2, b: 1, total: 3, price: 12 } }, '3 PRODUCTS - 12 CURRENCY'],
  ['catalog', { catalog: { a: 1 } }, '1 PRODUCT'],
  ['_ect', { _ect: '2026-03-04T08:00:00' }, '04/03/2026 08:00'],
  ['when', { when: '2026-03-04T08:00:00' }, '04/03/2026 08:00'],
  ['who', { who: { firstName: 'ada', lastName: 'roy' } }, 'Ada Roy'],
  ['location', { location: { title: 'Lyon' } }, 'Lyon'],
  ['colours', { colours: ['red', '', null, 'blue'] }, 'red, blue'],
])('says of the field "%s" of a dataset with %o: %s', (name, item, text) => {
  const fields = [
    { name: 'when', type: 'datetime-local' },
    { name: 'who', type: 'user' },
  ];
  // `_ect` and `catalog` are missing from `fields` but known to the function itself; `location`
  // and `colours` are known to neither, so their words follow from the value alone. In the first
  // catalog 2 + 1 makes 3 products: `total` and `price` are not counted as such.
  expect(getCustomModelValue(name, item, fields)).toBe(text);
});

it('tells how much of a campaign is done, and nothing where nobody knows how many will answer', () => {
  // A rate of 0 is a known result and gives 0, while a missing rate gives no progress at all.
  const progressOf = (completionRate?: number) => formEntry({ active: true, campaignStats: { completionRate } }).progress;
  expect([progressOf(0.4), progressOf(0), progressOf()]).toEqual([40, 0, undefined]);
});
