/*
 * Checks who can read a record once it is made, and again after its store, folder, dataset or
 * group has changed. Each test gets a freshly started backend with a small company, acts on it
 * mostly through the HTTP API, and compares the people who get an answer with those expected.
 * Records filled in directly carry readers exactly as a test needs them. What a change passes on
 * to other records arrives later, so those tests wait for it, while the readers of the changed
 * record itself are checked at once.
 */
import type { EntityBase } from '@contract/wire';
import { rmSync } from 'node:fs';
import { stableId } from '../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';
import { closeToChosen } from './readers.module';

const own = { _tenantRef: 'garden' };
/**
 * Sets the `group` and the readers alike, as changes of the two are compared separately when they
 * are passed on.
 */
const group = (name: string) => ({ ...own, group: [name], _acl: acl([name]) });

/**
 * One test makes a group with this id through the API, and then names it as the group above
 * another.
 */
const south = stableId('south');

describe('who reads what people make by hand', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const shop = (_id: string) => ({ _id, username: _id, ...own, roles: ['store'], _acl: acl([]) });
    // Two sides that share only what is for `all`: `seller` and `colleague` are in `north-1` with
    // the store `lyon`, `other` is in `south-1` with `nice`. A wrong reader therefore shows up as
    // a name from the other side.
    await backend.fill({
      groups: [
        { _id: 'north-1', ...own, groups: ['north'], users: { list: ['seller', 'colleague'] } },
        { _id: 'south-1', ...own, groups: ['all'], users: { list: ['other'] } },
      ],
      user: [shop('colleague'), shop('other')],
      locations: [
        { _id: 'lyon', ...group('north-1') },
        { _id: 'nice', ...group('south-1') },
      ],
      catalogs: [{ _id: 'food', ...group('all') }],
      folders: [{ _id: 'safety', ...group('all') }],
      custommodels: [{ _id: 'keys', name: 'keys', ...group('north-1') }],
    });
  });
  afterEach(() => backend.stop());

  // Asks for the record as each of the three and joins the names of those who get a 200. The names
  // come in the order of `people`, so expected texts must keep it, and an empty text means nobody.
  // Managers and admins are not among them.
  const readersOf = async (collection: string, id: string): Promise<string> => {
    const people = ['seller', 'colleague', 'other'];
    const answers = await Promise.all(people.map((who) => backend.call(who as PersonName, 'GET', `/api/${collection}/${id}`)));
    return people.filter((_, at) => answers[at]!.status === 200).join(' ');
  };
  // The status is not looked at. A refused request gives no id of a new record, so `readersOf`
  // then finds nobody, which is what the refused note in the table expects.
  const make = async (who: PersonName, collection: string, record: object): Promise<string> =>
    ((await backend.call(who, 'POST', `/api/${collection}`, record)).body as EntityBase)._id;
  const change = (who: PersonName, collection: string, id: string, changes: object) =>
    backend.call(who, 'PATCH', `/api/${collection}/${id}`, changes);

  // Each row has a title, who makes the record, where, with what, and who reads it then. Whoever
  // makes something keeps reading it: the note for `other` is read by `seller` too, but not by
  // `colleague`, although both belong to its store. For records made by `admin` the maker does not
  // show, as he is not among the three.
  it.each<[string, PersonName, string, object, string]>([
    ['a batch', 'seller', 'productbatch', { locationRef: 'lyon' }, 'seller colleague'],
    ['an aisle', 'seller', 'aisles', { locationRef: 'lyon' }, 'seller colleague'],
    ['a note for others than its store', 'seller', 'notes', { notableRef: 'lyon', group: ['other'] }, 'seller other'],
    ['a note about a store that one does not know, which is refused', 'seller', 'notes', { notableRef: 'nice' }, ''],
    ['a scanned product', 'seller', 'products', { catalogRef: 'food' }, 'seller colleague other'],
    ['a product for some', 'seller', 'products', { catalogRef: 'food', group: ['south-1'] }, 'seller other'],
    ['the row of a dataset', 'seller', 'custommodelinstances', { custommodelRef: 'keys' }, 'seller colleague'],
    ['an event', 'admin', 'calendarEvents', { group: ['south-1'] }, 'other'],
    ['a live show', 'admin', 'liveshoppings', {}, 'seller colleague other'],
    ['a record with readers by hand', 'admin', 'memos', { group: ['seller'], _acl: acl(['other']) }, 'seller other'],
  ])('%s', async (_, who, collection, record, readers) => {
    // Read right after the answer, without waiting: a new record must have its readers as soon as
    // it is stored.
    expect(await readersOf(collection, await make(who, collection, record))).toBe(readers);
  });

  it('closes notes to their store that were for chosen groups before these alone counted, once, and to nobody else', async () => {
    // `north-1` stands for the readers of the store, `other` for the chosen group, and `office`
    // for somebody added in another way.
    const note = { ...own, notableRef: 'lyon', _acl: acl(['north-1', 'other', 'office']) };
    await backend.fill({
      notes: [
        { _id: 'chosen', group: ['other'], ...note },
        { _id: 'common', ...note },
      ],
    });
    const readers = async () => {
      await closeToChosen(backend);
      return [await readersOf('notes', 'chosen'), await readersOf('notes', 'common')];
    };
    // The start of the backend runs the same function, which notes that it is done. Without this
    // deletion the call below would return at once and close nothing.
    await backend.database.collection('settings').delete(['notesAreForChosen']);
    // The chosen note loses `north-1` and with it `seller` and `colleague`. The common one has no
    // `group` and stays as it was.
    expect(await readers()).toEqual(['other', 'seller colleague other']);
    expect(backend.database.collection('notes').get('chosen')!._acl!.groups.r).toEqual(['other', 'office']);
    // Opens the note to the store again by hand. The next run finds its mark among the settings
    // and must leave that alone.
    await change('admin', 'notes', 'chosen', { _acl: note._acl });
    expect((await readers())[0]).toBe('seller colleague other');
  });

  it('follows the groups and the store of a record, and leaves those who were given otherwise', async () => {
    const event = await make('admin', 'calendarEvents', { group: ['north-1'], _acl: acl(['other']) });
    // `north-1` goes with the former group, and `colleague` with it. `other` was added by hand and
    // stays.
    await change('admin', 'calendarEvents', event, { group: ['seller'] });
    expect(await readersOf('calendarEvents', event)).toBe('seller other');
    // Changing many at once must move the readers just as a single change does.
    await backend.call('admin', 'POST', '/api/calendarEvents/updateAll', { where: {}, update: { group: ['colleague'] } });
    expect(await readersOf('calendarEvents', event)).toBe('colleague other');

    const note = await make('admin', 'notes', { notableRef: 'lyon' });
    await change('admin', 'notes', note, { notableRef: 'nice' });
    expect(await readersOf('notes', note)).toBe('other');
  });

  it.each<[string, object]>([
    ['dashboards', { isNewSharing: true }],
    ['missiondescriptions', { type: 'mission' }],
  ])('of %s leaves out who has handed them over', async (collection, record) => {
    const id = await make('manager', collection, { ...record, ownerRef: 'manager', creatorRef: 'manager' });
    // The former owner stays on as an editor at first, so the next change by `manager` still
    // succeeds.
    await change('manager', collection, id, { ownerRef: 'seller', editorsRef: ['manager'] });
    expect((await change('manager', collection, id, { title: 'Mine' })).status).toBe(200);
    // Now nothing but `creatorRef` still names `manager`, and that alone must not let him read: he
    // gets a 404, as if there were no such record.
    await change('seller', collection, id, { editorsRef: [] });
    expect((await backend.call('manager', 'GET', `/api/${collection}/${id}`)).status).toBe(404);
    expect((await backend.call('seller', 'DELETE', `/api/${collection}/${id}`)).status).toBe(200);
  });

  it('stays in the company when the own group is gone, and one between', async () => {
    // `north` lies between `north-1` and `all`. Once it is gone, `seller` must still reach `all`.
    await backend.call('admin', 'DELETE', '/api/groups/north');
    await vi.waitFor(() => expect(backend.caller('seller').groups).toContain('all'));
    await change('admin', 'locations', 'lyon', { group: ['all'] });
    await backend.call('admin', 'DELETE', '/api/groups/north-1');
    // The whole list is compared: his own id, the company and his role are left, and neither of
    // the deleted groups.
    await vi.waitFor(() => expect(backend.caller('seller').groups).toEqual(['seller', 'all', 'store']));
  });

  it('follows what a record belongs to when that is opened to others', async () => {
    const row = await make('seller', 'custommodelinstances', { custommodelRef: 'keys' });
    const file = await make('admin', 'files', { folder: 'safety', origin: 'document' });
    // This file has a `group` of its own, unlike the one before, so the change of the folder must
    // pass it by.
    const secret = await make('admin', 'files', { folder: 'safety', origin: 'document', group: ['seller'] });
    await change('admin', 'custommodels', 'keys', { group: ['south-1'] });
    await change('admin', 'folders', 'safety', { group: ['south-1'] });
    await vi.waitFor(async () => {
      // `seller` made the row and keeps it, while `colleague` read it only through `north-1`. The
      // file was made by `admin`, so `other` is the only one of the three left.
      expect(await readersOf('custommodelinstances', row)).toBe('seller other');
      expect(await readersOf('files', file)).toBe('other');
    });
    // Checked only after the wait, since before the change came through it would hold in any case.
    expect(await readersOf('files', secret)).toBe('seller');
  });

  it('lets everybody of the company find who is made by hand, wherever his group moves', async () => {
    // The new group has none above it, so whoever is moved below it is cut off from `all`.
    await backend.call('admin', 'POST', '/api/groups', { _id: south, title: 'South', groups: [], users: { list: [] } });
    const nadine = await make('admin', 'user', { username: 'nadine', roles: ['store'] });
    const join = (name: string, groupIds: string[]) =>
      backend.call('admin', 'POST', `/api/businesslogic/${name}`, { params: { groupIds, userIds: [nadine] } });
    await join('addUsersToGroups', ['north-1']);
    const finds = async (who: PersonName) => (await backend.call(who, 'GET', `/api/user/${nadine}`)).status === 200;
    const found = async () => [await finds('manager'), await finds('other' as PersonName)];
    await vi.waitFor(async () => expect(await found()).toEqual([true, true]));
    await join('removeUsersFromGroups', ['north']);
    expect(await found()).toEqual([true, true]);
    // The way up from `nadine` now ends at `north-1` and `south`, so neither of the two finds her.
    await change('admin', 'groups', 'north-1', { groups: [south] });
    await vi.waitFor(async () => expect(await found()).toEqual([false, false]));
    // The way leads from `north-1` over `south` to `all` again. Her own record is not touched in
    // either step.
    await change('admin', 'groups', south, { groups: ['all'] });
    await vi.waitFor(async () => expect(await found()).toEqual([true, true]));
  });

  it('takes the published work of a store along when its people change, and nothing else', async () => {
    const work = { ...own, locationRef: 'lyon', missionRef: 'window' };
    await backend.fill({
      missions: [
        { ...work, _id: 'window', _acl: acl(['north-1', 'office']) },
        { ...work, _id: 'private', _acl: acl(['colleague']) },
      ],
      photos: [{ ...work, _id: 'shelf', _acl: acl(['north-1']) }],
    });
    const open = () =>
      Promise.all([
        readersOf('missions', 'window'),
        readersOf('photos', 'shelf'),
        readersOf('missiondatas', 'answers'),
        readersOf('missions', 'private'),
      ]);
    await backend.fill({ missiondatas: [{ ...work, _id: 'answers', _acl: acl(['north-1']) }] });
    await change('admin', 'locations', 'lyon', { group: ['north-1', 'south-1'] });
    const everybody = 'seller colleague other';
    await vi.waitFor(async () => expect(await open()).toEqual([everybody, everybody, everybody, 'colleague']));
    // The former readers are now `north-1` and `south-1`. The published records have had both
    // since the first change, so they count as shared again and lose `north-1`.
    await change('admin', 'locations', 'lyon', { group: ['south-1'] });
    await vi.waitFor(async () => expect(await open()).toEqual(['other', 'other', 'other', 'colleague']));
  });

  it('… also when the backend is started anew in the midst of it, and writes each record once', async () => {
    // So many that the backend is closed while most of the work is still to be done.
    const ids = Array.from({ length: 2000 }, (_, at) => `mission-${at}`);
    await backend.fill({ missions: ids.map((_id) => ({ ...own, _id, locationRef: 'lyon', _acl: acl(['north-1', 'office']) })) });
    // `office` reads the missions already and now comes from the store as well. It must not be
    // listed twice, so `office south-1` is expected at the end.
    await change('admin', 'locations', 'lyon', { group: ['south-1', 'office'] });
    await backend.app.close();
    const { dataDir } = backend.settings;
    // The same directory, so the noted change is found again and worked off by the new backend.
    backend = await startTestBackend({ dataDir });
    const missions = backend.database.collection('missions');
    const readers = () => new Set(missions.all('garden').map(({ _acl }) => _acl?.groups.r.toSorted().join(' ')));
    // At least one mission still has its former readers, which shows that the work was not
    // finished before the restart.
    expect(readers()).toContain('north-1 office');
    // The noted change goes once it is worked off, so an empty collection means that all is passed
    // on.
    await vi.waitFor(() => expect(backend.database.collection('changesOfReaders').all()).toEqual([]), 5000);
    expect([...readers()]).toEqual(['office south-1']);
    // Two versions each: the one filled in and the one with new readers. A third would mean that
    // the restart wrote finished records again.
    expect(new Set(ids.map((id) => [...missions.history(id)].length))).toEqual(new Set([2]));
    await backend.app.close();
    rmSync(dataDir, { recursive: true });
    // `afterEach` stops whatever backend is held here, and the one before is closed already.
    backend = await startTestBackend();
  });

  it('opens what is asked for to the store, to those who answer and to the author of the form, and visits to the store', async () => {
    // `colleague` owns the form, which is why he reads even a request that names no store.
    const form = { ...own, ownerRef: 'colleague', serviceGroups: ['manager'], _acl: acl(['all'], 'colleague') };
    await backend.fill({ missiondescriptions: [{ _id: 'posters', ...form }] });
    // The request asks for `all` as readers. With a store, that must be narrowed to the people of
    // the store.
    const request = { type: 'service', isService: true, descriptionRef: 'posters', _acl: acl(['all', 'admin']) };
    const ask = (more: object) => make('seller', 'missions', { ...request, ...more });
    const id = await ask({ locationRef: 'lyon', serviceGroups: ['manager'] });
    expect(await readersOf('missions', id)).toBe('seller colleague');
    expect((await backend.call('manager', 'GET', `/api/missions/${id}`)).status).toBe(200);
    // Whoever answers a request is named by its form. Without a store and without such groups, everybody may answer who may ask.
    expect(await readersOf('missions', await ask({ serviceGroups: ['manager', 'all'] }))).toBe('seller colleague');
    expect(await readersOf('missions', await ask({}))).toBe('seller colleague other');
    const visit = await make('manager', 'missions', { type: 'visit', locationRef: 'lyon', _acl: acl(['all']) });
    // Sends `all` once more, as a later change must not open the visit beyond its store either.
    await change('manager', 'missions', visit, { visitDescription: 'Good spirit', _acl: acl(['all']) });
    expect(await readersOf('missions', visit)).toBe('seller colleague');
  });
});
