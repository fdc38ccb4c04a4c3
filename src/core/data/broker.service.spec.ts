/*
 * Tests the broker together with its services against a fake backend, which gives prepared answers
 * by method and path, records the calls and can cut the network. Many cases write offline, look at
 * what the device answers alone, then bring the network back and compare the recorded calls with
 * what the caller gets. Where an answer is a function, it sees the request; some cases use this to
 * keep a stored record and apply the sent change to it. The access lists at the end are worked out
 * on a plain object, without a prepared answer.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { PromiseService } from '@core/services/promise.service';
import { SessionService } from '@core/session/session.service';
import { type Observable, firstValueFrom as first } from 'rxjs';
import type { GetAllOptions } from './broker-options';
import { NoConnection } from './failures';
import { BrokerService } from './broker.service';
import type { UploadProgress } from './request-options';
import { ProceduresService } from './procedures.service';
import { writtenLate$ } from './offline/unsent-changes';
import { CacheService } from './offline/cache.service';
import { WHOLE_LISTS } from './offline/local-records';
import { FakeBackend, refusal } from './testing/fake-backend';
import { changedMembers } from './update-document';

/**
 * The address takes the place of an uploaded file in its record. Width and height come back as the
 * dimensions of a post's video.
 */
const UPLOADED = { url: 'https://media.example/a.png', cloudinary: { width: 4, height: 3 } };
/**
 * Echoes the sent body as the saved record. The body is spread last, so an id that was sent wins
 * over "new": a patch of "b" answers with "b".
 */
const created = ({ body }: { body: unknown }) => ({ _id: 'new', ...(body as object) });
const photo = (name = 'a.png') => new File(['x'], name, { type: 'image/png' });

describe('BrokerService', () => {
  let backend: FakeBackend;
  let broker: BrokerService;

  // Each test calls this itself, since the answers differ. The fake backend is started first and
  // the broker injected after it; keep that order.
  const start = (answers: Record<string, unknown> = {}) => {
    backend = new FakeBackend().start(answers);
    broker = TestBed.inject(BrokerService);
  };
  // Spies come off before the backend stops, so that stopping meets the real functions again, such
  // as the opening of the local database.
  afterEach(() => {
    vi.restoreAllMocks();
    backend.stop();
  });

  describe('reading', () => {
    it('puts what was created offline before the records of the backend, and counts it', async () => {
      start({ 'GET contacts': [{ _id: 'a', title: 'A' }], 'POST contacts/count': 41 });
      backend.offline();
      await first(broker.upsert('contacts', { title: 'Mine' }));
      expect(await first(broker.getAll({ collectionName: 'contacts', limit: 20 }))).toMatchObject({
        count: 1,
        data: [{ title: 'Mine' }],
      });
      // Neither the creation nor the list made a call: while offline, both are served by the
      // device.
      expect(backend.calls).toEqual([]);

      backend.offline(false);
      const page = await first(broker.getAll({ collectionName: 'contacts', limit: 20 }));
      expect([page.count, page.data.map(({ title }) => title)]).toEqual([41, ['Mine', 'A']]);
      // The backend counts 41 and knows nothing of the record that waits here, so the device adds
      // one: 42. With `noOffline` below, the count stays 41 and the list has just the backend's
      // row.
      expect((await first(broker.getCount({ collectionName: 'contacts' }))).count).toBe(42);
      const online = { collectionName: 'contacts', limit: 20, noOffline: true } as const;
      expect(await first(broker.getAll({ ...online, noCount: true }))).toHaveLength(1);
      expect((await first(broker.getCount(online))).count).toBe(41);
    });

    it('puts what was taken over here where the order wants it, and counts it once', async () => {
      // The ids have 24 characters, as long as the part behind the prefix of an offline id. The
      // comparison further down needs that form.
      const stored = ['a', 'c', 'e'].map((title) => ({ _id: title.repeat(24), title }));
      start({ 'GET missions': stored, 'POST missions/count': 9 });
      // The prefix marks a record that was made on the device. What follows it is the id under
      // which the backend will know the record.
      const mine = { _id: `offline_${'d'.repeat(24)}`, title: 'd' };
      await TestBed.inject(CacheService).updateDatabaseCollection('missions', [mine]);
      const page = await first(
        broker.getAll({ collectionName: 'missions', limit: 20, sorts: [{ colId: 'title', sort: 'asc' }] }),
      );
      // The record is merged at the place that its title gives it, between "c" and "e", and not
      // simply put in front.
      expect(page.data.map(({ title }) => title)).toEqual(['a', 'c', 'd', 'e']);
      await first(broker.getCount({ collectionName: 'missions' }));
      // The backend may have stored the record already, so the count excludes it by its id without
      // the prefix. The device can then add its own record without counting it twice.
      expect(JSON.stringify(backend.calls.at(-1))).toContain(`{"_id":{"nin":["${'d'.repeat(24)}"]}}`);
    });

    it('asks the local copy for no more than the backend', async () => {
      // No answers are prepared, as the whole selection has to happen on the device: placeholders,
      // operators, sub queries and conditions in the backend's form.
      start();
      backend.offline();
      const store = await first(broker.upsert('locations', { title: 'Lyon' }));
      const me = TestBed.inject(SessionService).userId;
      // The two contacts differ in user, store and tags, so each case below can tell them apart by
      // one condition. "Other" has no store at all.
      await first(broker.upsert('contacts', { title: 'Mine', userRef: me, locationRef: store._id, tags: ['mine'] }));
      await first(broker.upsert('contacts', { title: 'Other', userRef: 'other', tags: ['other'] }));
      // Builds the smallest filter: one group with one condition, which compares for equality
      // unless another operator is given.
      const is = (field: string, value: unknown, _id = 'eq') => [[{ field, operator: { _id }, value }]];
      // A sub query that finds stores by title and compares their `_id` with the `locationRef` of
      // the contacts.
      const stores = (title: string) => ({ collectionName: 'locations', where: { title }, field: 'locationRef', values: '_id' });
      // Here the condition itself is on the title of the store, and its sub query tells how stores
      // lead to contacts.
      const inStore = (title: string) => ({ ...is('title', title)[0][0], collectionName: 'locations', subQuery: stores('') });
      // Expected titles, then the options that select them. An exclusion by "geofilters", which
      // this device has no records of, gives nothing rather than both contacts, since nobody here
      // can tell whom it excludes. A condition marked `removeFromOffline` is dropped on the
      // device, so both contacts remain although no store is called "Nice".
      const cases: [string[], Partial<GetAllOptions>][] = [
        [['Mine'], { filters: is('userRef', '#sessionUserId#') }],
        [['Mine'], { filters: is('userRef', ['#sessionUserId#'], 'inq') }],
        [[], { filters: is('userRef', '#sessionLocationId#', 'neq') }],
        [[], { filters: is('userRef', ['#sessionLocationId#'], 'inq') }],
        [['Other'], { queryBuilderFilters: is('title', 'Other') }],
        [['Other'], { customFilter: { userRef: { inq: ['other', 'nobody'] } } }],
        [['Mine'], { subQuery: stores('Lyon') }],
        [[], { subQuery: stores('Nice') }],
        [['Other'], { subQuery: { ...stores('Lyon'), exclude: true } }],
        [[], { subQuery: { ...stores('Lyon'), collectionName: 'geofilters', exclude: true } }],
        [['Mine'], { filters: [[inStore('Lyon')]] }],
        [[], { filters: [[inStore('Nice')]] }],
        [['Mine', 'Other'], { filters: [[{ ...inStore('Nice'), removeFromOffline: true }]] }],
      ];
      for (const [titles, given] of cases) {
        // Several cases expect nothing. Without `orNone`, an empty result on a device that does
        // not know the whole list would fail instead.
        const options = { collectionName: 'contacts', limit: 20, sorts: ['title ASC'], orNone: true, ...given };
        const found = await first(broker.getAll({ ...options, noCount: true }));
        // The options stand on both sides of the comparison, so that a failure shows which case it
        // was.
        expect([given, found.map(({ title }) => title)]).toEqual([given, titles]);
        // The count has to select like the list, or a page would show another total than its rows.
        expect((await first(broker.getCount(options))).count).toBe(titles.length);
      }
      // Tags are counted over the selected records, so the tag of "Other" must not appear.
      const tags = await first(broker.getAllTags({ collectionName: 'contacts', filters: is('userRef', '#sessionUserId#') }));
      expect(tags.data.map(({ tag }) => tag)).toEqual(['mine']);
    });

    it('gives an answer that was kept again while there is no network', async () => {
      start({ 'GET contacts': [{ _id: 'a' }] });
      // The random name keeps an answer from an earlier run from passing for the one of this test.
      const kept = { collectionName: 'contacts', cacheId: `kept-${Math.random()}`, limit: 1 };
      const online = await first(broker.getAll(kept));
      backend.offline();
      // The caller may have its answer before the device has finished keeping it, so the question
      // is repeated until the kept answer is there.
      await vi.waitFor(async () => expect(await first(broker.getAll(kept))).toEqual(online));
      // Another name must not get the kept answer. As the device has no contacts either, `orNone`
      // turns the failure into an empty list.
      expect(await first(broker.getAll({ ...kept, cacheId: 'never', noCount: true, orNone: true }))).toEqual([]);
    });

    it('keeps no answer for the next user that comes when its own has left', async () => {
      // Changes the user while the request is under way, so that the answer arrives in the session
      // of somebody else.
      const answered = (body: unknown) => () => {
        TestBed.inject(SessionService).userId = crypto.randomUUID();
        return body;
      };
      const rows = [{ _id: 'a' }];
      start({ 'GET contacts': answered(rows), 'POST businesslogic/aggregateQuery': answered({ data: rows }) });
      const kept = {
        collectionName: 'contacts',
        cacheId: `kept-${Math.random()}`,
        limit: 20,
        noCount: true,
      } as const;
      // Lists and grouped rows are both tried, as each can keep an answer under a `cacheId`. The
      // caller that asked still gets its rows; the next user must find nothing kept.
      for (const read of [() => broker.getAll(kept), () => broker.aggregateQuery(kept)]) {
        backend.offline(false);
        expect(await first<unknown>(read())).toEqual(rows);
        backend.offline();
        // Leaves time for a late write. Without the pause, the question could come before a
        // wrongly kept answer and the test would pass by luck.
        await new Promise((resolve) => setTimeout(resolve, 50));
        await expect(first<unknown>(read())).rejects.toBeInstanceOf(NoConnection);
      }
    });

    it('does not wait for a local database that does not open', async () => {
      start({ 'GET contacts': [{ _id: 'a' }], 'GET contacts/a': { _id: 'a' }, 'POST contacts/count': 1 });
      // An open request that accepts listeners and drops them, so neither success nor failure is
      // reported. It inherits from the real prototype, so that `instanceof` still recognises it.
      const request = Object.create(IDBOpenDBRequest.prototype, { addEventListener: { value: () => undefined } });
      vi.spyOn(indexedDB, 'open').mockReturnValue(request as IDBOpenDBRequest);
      const begun = performance.now();
      expect(await first(broker.getAll({ collectionName: 'contacts', limit: 20, noCount: true }))).toEqual([{ _id: 'a' }]);
      expect(await first(broker.getById('contacts', 'a'))).toEqual({ _id: 'a' });
      expect((await first(broker.getCount({ collectionName: 'contacts' }))).count).toBe(1);
      // Real time is measured over the three reads together: whatever each waits for the database
      // has to fit into 3000 ms in total.
      expect(performance.now() - begun).toBeLessThan(3000);
    });

    it('leaves the filters of its callers as they are', async () => {
      start({ 'GET contacts': [] });
      const filters = [[{ field: 'userRef', operator: { _id: 'eq' }, value: '#sessionUserId#' }]];
      await first(broker.getAll({ collectionName: 'contacts', limit: 20, filters }));
      // The placeholder goes out as the id of the current user, 36 characters of hexadecimal
      // digits and hyphens.
      expect(backend.calls[0].query).toMatchObject({ where: { userRef: expect.stringMatching(/^[\da-f-]{36}$/) } });
      // The caller may use its filter again for another user. If the replacement were written into
      // the given object, the first user's id would stay in it.
      expect(filters[0][0].value).toBe('#sessionUserId#');
    });

    it('sends a query that is too long for an address in a body', async () => {
      start({ 'POST contacts/query': [{ _id: 'a' }] });
      // 400 ids of 24 digits make 9600 characters before any punctuation. An answer is prepared
      // just for the form with a body, so a list asked for by address would not give this row.
      const customFilter = { _id: { inq: Array.from({ length: 400 }, (_, index) => String(index).padStart(24, '0')) } };
      expect(await first(broker.getAll({ collectionName: 'contacts', limit: 20, customFilter }))).toMatchObject({ count: 41 });
    });

    it.each([
      ['contacts', 'a/../b', 'GET contacts/a%2F..%2Fb'],
      ['user', 'a%2Fb', 'GET user/a%2Fb'],
    ])('finds nothing in %s under %s', async (collection, id, call) => {
      // Nothing is prepared, so the record is missing: for "user" that gives an empty object,
      // otherwise null. The calls show that a slash in an id is encoded and stays within one
      // segment of the path, and that an id which is encoded already is not encoded again.
      start();
      expect(await first(broker.getById(collection, id))).toEqual(collection === 'user' ? {} : null);
      expect(backend.names()).toEqual([call]);
    });
  });

  it('offers icons like the records of a collection', async () => {
    start();
    vi.spyOn(window, 'fetch').mockResolvedValue(Response.json(['star', 'arrow-up', 'arrow-down', 'arrow-left']));
    // "Arrow" matches three names regardless of case. In alphabetical order they are down, left
    // and up, so skipping one and taking one gives left; in the order of the file it would be
    // down. The result is the bare list although `noCount` is absent.
    const icons = await first(broker.getAll({ collectionName: 'icons', search: 'Arrow', skip: 1, limit: 1 }));
    expect(icons).toEqual([{ title: 'ARROW-LEFT', icon: 'arrow-left' }]);
  });

  describe('grouping', () => {
    // Shows how the answer is unwrapped. Plain rows come as they are; with `includeCount` the
    // first row is itself the page with its count; with `preventCount` too, whatever came stays
    // under `data` and no count is made.
    it.each([
      ['the rows', {}, [1, 2], [1, 2]],
      ['one page with its count', { includeCount: true }, [{ count: 5, data: [1] }], { count: 5, data: [1] }],
      ['all that came', { includeCount: true, preventCount: true }, [1], { data: [1] }],
      ['no rows', {}, [], []],
    ])('answers %s', async (_, options, data, expected) => {
      start({ 'POST businesslogic/aggregateQuery': { data } });
      expect(await first(broker.aggregateQuery({ collectionName: 'contacts', ...options }))).toEqual(expected);
    });

    it('keeps an answer as it came, whatever its caller makes of the rows', async () => {
      start({ 'POST businesslogic/aggregateQuery': { data: [{ _id: 'a' }] } });
      const kept = { collectionName: 'contacts', cacheId: `kept-${Math.random()}` };
      const [row] = await first(broker.aggregateQuery(kept));
      // The caller works on its own rows. A changed title must not reach the kept answer, and a
      // function could not be stored in IndexedDB at all.
      Object.assign(row, { title: 'Changed', open: () => undefined });
      backend.offline();
      await vi.waitFor(async () => expect(await first(broker.aggregateQuery(kept))).toEqual([{ _id: 'a' }]));
    });

    it('gives each of several queries its rows', async () => {
      // `index` says which query a row belongs to and `doc` holds the row itself. Rows of
      // different queries may come mixed, as here with 0, 2, 0.
      const rows = [0, 2, 0].map((index) => ({ index, doc: { index } }));
      start({ 'POST businesslogic/aggregateQueries': { data: rows } });
      const query = broker.getAggregateQuery({ collectionName: 'contacts' });
      // The same query is asked three times, so the position alone tells the lists apart. The
      // second gets no rows and must still have its empty list, or the third would move up.
      const lists = await first(broker.aggregateQueries([query, query, query]));
      expect(lists).toEqual([[{ index: 0 }, { index: 0 }], [], [{ index: 2 }]]);
    });

    it('shows whole lists of tasks when some of their tasks are not yet sent', async () => {
      // The backend knows two lists and nothing of the task that is created offline next.
      start({ 'POST businesslogic/aggregateQuery': { data: [{ count: 2, data: [{ _id: ['Shop'] }, { _id: ['Stock'] }] }] } });
      backend.offline();
      await first(broker.upsert('memos', { title: 'Sweep', tags: ['Shop'] }));
      backend.offline(false);
      // Turns the tasks on the device into rows of the same shape as the backend's.
      const aggregateOptionsOffline = (memos: EntityBase[]) => [{ _id: ['Shop'], total: memos.length }];
      const page = await first(broker.aggregateQuery({ collectionName: 'memos', includeCount: true, aggregateOptionsOffline }));
      // The row made on the device replaces the backend's row for "Shop", and "Stock" stays. The
      // ids are arrays, so they have to be matched by content: two arrays are never the same
      // object here.
      expect(page.data).toEqual([{ _id: ['Shop'], total: 1 }, { _id: ['Stock'] }]);
    });

    it('fails without a network where nobody knows, and answers nothing where there is nothing', async () => {
      start({ 'GET notes': [] });
      const asked = { collectionName: 'notes', limit: 20, noCount: true } as const;
      // An empty answer while online does not teach the device that there are no notes. The same
      // question fails below once the network is gone.
      expect(await first(broker.getAll(asked))).toEqual([]);
      backend.offline();
      const aggregateOptionsOffline = (records: EntityBase[]) => records;
      // The order matters: the first six can be answered from a complete local copy and are run
      // again below. The last two have no function that makes rows on the device, so they are left
      // out there.
      const calls = [
        () => first(broker.getById('notes', 'gone')),
        () => first(broker.getAll(asked)),
        () => first(broker.getCount({ collectionName: 'notes' })),
        () => first(broker.aggregateQuery({ ...asked, aggregateOptionsOffline })),
        () => first(broker.deleteAll('notes', { where: { title: 'Old' } })),
        () => first(broker.updateAll('notes', { title: 'Old' }, { title: 'New' })),
        () => first(broker.aggregateQuery({ collectionName: 'notes' })),
        () => first(broker.aggregateQueries([broker.getAggregateQuery({ collectionName: 'notes' })])),
      ];
      for (const call of calls) await expect(call()).rejects.toBeInstanceOf(NoConnection);
      // An entry named after the collection says that the device holds the whole list. From then
      // on, finding nothing is an answer and no longer a failure.
      await TestBed.inject(CacheService).updateDatabaseCollection(WHOLE_LISTS, [{ _id: 'notes' }]);
      const none = { count: 0 };
      expect(await Promise.all(calls.slice(0, 6).map((call) => call()))).toEqual([
        null,
        [],
        { count: 0, data: [] },
        [],
        none,
        none,
      ]);
      // The device knows that this record is gone, as the user has deleted it here.
      await first(broker.delete('contacts', 'a'));
      // "contacts" is not entered as a whole list, so this null rests on the deletion alone.
      expect(await first(broker.getById('contacts', 'a'))).toBeNull();
    });

    it('selects on the device what the query selects, too', async () => {
      start();
      const all = ['finished', 'booked', 'pending'].map((status) => ({ _id: status, status }));
      await TestBed.inject(CacheService).updateDatabaseCollection('missions', all);
      backend.offline();
      const rowsOf = (status: string) => {
        const filters = [[{ field: 'status', operator: { _id: 'eq' }, value: status }]];
        // Receives the records after the filters were applied, so the ids it returns show what was
        // selected.
        const aggregateOptionsOffline = (missions: EntityBase[]) => missions.map(({ _id }) => _id);
        return first(broker.aggregateQuery({ collectionName: 'missions', filters, aggregateOptionsOffline }));
      };
      // A mission whose answers wait to be sent is not finished yet.
      expect([await rowsOf('finished'), await rowsOf('booked')]).toEqual([['finished'], ['booked', 'pending']]);
      const booked = [[{ field: 'status', operator: { _id: 'inq' }, value: ['booked'] }]];
      // The plain list must treat "pending" as booked too, also with another operator. The records
      // come back with their stored status, as `all.slice(1)` shows.
      const { data } = await first(broker.getAll({ collectionName: 'missions', filters: booked, limit: 20 }));
      expect(data).toEqual(all.slice(1));
    });

    it('counts tags without a network, the most used first', async () => {
      start();
      backend.offline();
      // Tag "a" is on three records and "b" on two. "b" is written first, so its second place
      // comes from the sorting. The count of 2 means different tags, not the four records.
      for (const tags of [['b'], ['a', 'b'], ['a'], ['a']]) await first(broker.upsert('contacts', { tags }));
      const { data, count } = await first(broker.getAllTags({ collectionName: 'contacts' }));
      expect([count, data.map(({ tag, count: uses }) => `${tag} ${uses}`)]).toEqual([2, ['a 3', 'b 2']]);
    });
  });

  describe('writing', () => {
    // Title, call, the request that it must make and the body of that request. The request's name
    // serves twice: as the key of the prepared answer and as the expected call. A whole record and
    // a bare id lead to the same list of ids when archiving and taking back.
    const calls: [string, (use: BrokerService) => Observable<unknown> | Promise<unknown>, string, unknown][] = [
      ['creates', (use) => use.create('contacts', { title: 'A' }), 'POST contacts', { title: 'A' }],
      ['changes', (use) => use.patch('contacts', { _id: '1', title: 'A' }), 'PATCH contacts/1', { _id: '1', title: 'A' }],
      // A change says nothing of who may read the record.
      [
        'saves one change',
        (use) => use.upsert('contacts', { _id: '1', title: 'A' }),
        'PATCH contacts/1',
        { _id: '1', title: 'A' },
      ],
      ['replaces', (use) => use.createOrReplace('mirrordata', { _id: '1' }), 'POST mirrordata/replaceOrCreate', { _id: '1' }],
      ['replaces groups', (use) => use.update('groups', { _id: '1', _ect: 'x' }), 'PUT groups', { _id: '1', _ect: 'x' }],
      [
        'keeps the tags that the author of a photo question gave',
        (use) => {
          // Both questions carry tags, but the change may send just those of the photo question.
          // The tags of the other one are stripped before the patch.
          const items = [
            { type: 'multiphotos', tags: ['Door'] },
            { type: 'autocomplete', tags: ['Read for it'] },
          ];
          return use.patch('missiondescriptions', { _id: '1', slides: [{ items }] });
        },
        'PATCH missiondescriptions/1',
        { _id: '1', slides: [{ items: [{ type: 'multiphotos', tags: ['Door'] }, { type: 'autocomplete' }] }] },
      ],
      ['deletes', (use) => use.delete('contacts', '1'), 'DELETE contacts/1', null],
      ['deletes many', (use) => use.deleteAll('contacts', { where: { a: 1 } }), 'POST contacts/deleteAll', { where: { a: 1 } }],
      [
        'changes many',
        (use) => use.updateAll('contacts', { a: 1 }, { b: 2 }),
        'POST contacts/updateAll',
        { where: { a: 1 }, update: { b: 2 } },
      ],
      ['changes a list', (use) => use.patchAll('contacts', [{ _id: '1' }]), 'PATCH contacts', [{ _id: '1' }]],
      ['archives', (use) => use.archive('missions', { _id: '1' }), 'POST missions/archive', { ids: ['1'] }],
      ['takes back', (use) => use.unarchive('missions_archive', '1'), 'POST missions_archive/unarchive', { ids: ['1'] }],
      ['restores', (use) => use.restoreDocument('contacts', 'row'), 'POST contacts/restore', { id: 'row' }],
    ];
    it.each(calls)('%s', async (_, call, name, body) => {
      // A list of records needs a list as its answer. For the rest, one object serves both the
      // calls that expect a record and those that expect a count.
      start({ [name]: Array.isArray(body) ? body : { _id: '1', count: 1 } });
      const result = call(broker);
      await (result instanceof Promise ? result : first(result));
      // Compares the complete list of calls, so an additional request would fail the test as well.
      expect(backend.calls.map((sent) => [sent.name, sent.body])).toEqual([[name, body]]);
    });

    const lyon = { _id: 'lyon', title: 'Lyon' };
    // Collection, what the caller changes, and what is sent. A chosen record is sent as its id in
    // the field with "Ref" behind its name, and several records as a list of ids. Null clears the
    // object and its reference. A reference that the caller gives itself stands, even when it is
    // null, and an object without an id is sent as it is.
    it.each<[string, string, object, object]>([
      ['the store that was chosen', 'user', { location: lyon }, { locationRef: 'lyon' }],
      ['a store that was taken away', 'user', { location: null }, { location: null, locationRef: null }],
      ['several people', 'calendarEvents', { users: [{ _id: 'ana' }] }, { usersRef: ['ana'] }],
      ['a product of a catalogue', 'products', { catalog: { _id: 'food' } }, { catalogRef: 'food' }],
      [
        'a reference that is given',
        'missions',
        { owner: { _id: 'ana' }, ownerRef: null },
        { owner: { _id: 'ana' }, ownerRef: null },
      ],
      [
        'a picture that is no record yet',
        'groups',
        { icon: { _downloadURL: 'https://x' } },
        { icon: { _downloadURL: 'https://x' } },
      ],
    ])('refers to %s', async (_, collectionName, changes, sent) => {
      start({ [`PATCH ${collectionName}/a`]: created, [`POST ${collectionName}/updateAll`]: { count: 1 } });
      const saved = await first(broker.patch(collectionName, { _id: 'a', ...changes }));
      expect(backend.calls[0].body).toEqual({ _id: 'a', ...sent });
      // The caller gets back the objects it gave, not just their ids, so a form can go on showing
      // them.
      expect(saved).toMatchObject(changes);
      // A change of many records must shorten its references in the same way as a patch.
      await first(broker.updateAll(collectionName, { where: { _id: 'a' } }, { ...changes }));
      expect(backend.calls.at(-1)?.body).toMatchObject({ update: sent });
    });

    it('leaves what others have changed since the record was read', async () => {
      // Plays the record at the backend. The prepared answer below applies each sent change to it,
      // so it shows the result of both users' work.
      let stored: object = { _id: 'a', title: 'Tour', phone: '1', tags: ['old', 'kept'], usersRef: ['ana'], days: ['Mo', 'Tu'] };
      // What both users have read: the stored record with its people filled in. It stays the base
      // of both changes, although the first one makes it outdated.
      const read = { ...stored, _id: 'a', users: [{ _id: 'ana' }] };
      const patched = ({ body }: { body: object }) => (stored = { ...stored, ...changedMembers(stored, body) });
      start({ 'PATCH calendarEvents/a': patched, 'POST businesslogic/tags/incrementTags': {} });
      const change = (now: object) => first(broker.change('calendarEvents', { ...read, ...now }, read));
      await change({ phone: '2', tags: ['old', 'kept', 'hers'], users: [{ _id: 'ana' }, { _id: 'bob' }] });
      // Against what was read, this removes "old", adds "mine" and "eve", and swaps the days.
      // "hers" and "bob" are missing here because this user has not seen them, and that must not
      // count as removing them.
      const mine = { title: 'My tour', tags: ['kept', 'mine'], users: [{ _id: 'ana' }, { _id: 'eve' }], days: ['Tu', 'Mo'] };
      const saved = await change({ ...mine, _lmt: 'later' });
      // The phone number stays "2", since the second change did not touch it. The days hold the
      // same entries in another order, so here the new order itself has to arrive.
      expect(stored).toMatchObject({ title: 'My tour', phone: '2', usersRef: ['ana', 'bob', 'eve'], days: ['Tu', 'Mo'] });
      // Tags come back merged with those of the other user, while `users` keeps the people that
      // the caller gave, without "bob".
      expect(saved).toMatchObject({ phone: '2', tags: ['kept', 'hers', 'mine'], users: mine.users });
      const count = backend.calls.length;
      // Only `_lmt` differs, which is no change by the user. The record comes back as it was read,
      // and the number of calls stays the same.
      expect(await change({ _lmt: 'later' })).toEqual(read);
      expect(backend.calls).toHaveLength(count);

      backend.offline();
      // This change is left waiting on the device, so the next one has to take account of it.
      await first(broker.change('contacts', { tags: ['offline'] }, { _id: 'b' }));
      backend.offline(false);
      backend.answers['PATCH contacts/b'] = created;
      // The list that waits goes along: the backend does not know its first entry yet.
      await first(broker.change('contacts', { tags: ['offline', 'new'] }, { _id: 'b', tags: ['offline'] }));
      expect(backend.calls.at(-1)?.body).toEqual({ _id: 'b', tags: ['offline', 'new'] });
    });

    it('leaves what others have done to a list while a change of it waited on the device', async () => {
      let stored = { _id: 'a', tags: ['old', 'kept'] };
      const read = { ...stored };
      // When false, the change is still applied but its answer is lost: the device must take it
      // for unsent while the backend already has it.
      let isAnswered = true;
      const patched = ({ body }: { body: object }) => {
        stored = { ...stored, ...changedMembers(stored, body) };
        return isAnswered ? stored : refusal(0);
      };
      start({ 'PATCH contacts/a': patched, 'POST businesslogic/tags/incrementTags': {} });
      // The user has seen more than the copy has.
      await TestBed.inject(CacheService).updateDatabaseCollection('contacts', [{ _id: 'a', tags: ['old'] }]);
      backend.offline();
      await first(broker.change('contacts', { tags: ['kept', 'mine'] }, read));
      // A second change of the same list joins the waiting one; neither may push the other out.
      await first(broker.patch('contacts', { _id: 'a', $addToSet: { tags: 'later' } }));
      stored = { ...stored, tags: ['old', 'kept', 'hers'] };
      backend.offline(false);
      isAnswered = false;
      await expect(broker.uploadDatabase()).rejects.toMatchObject({ status: 0 });
      // "old" is gone, "mine" and "later" are added, and "hers", which came in meanwhile, is left
      // alone.
      expect(stored.tags).toEqual(['kept', 'hers', 'mine', 'later']);

      // It has arrived, but nobody here knows that.
      backend.offline();
      // Takes away what the waiting change adds. The two must not simply cancel out: the addition
      // has reached the backend, so the removal has to be sent too.
      await first(broker.patch('contacts', { _id: 'a', $pullAll: { tags: ['mine'] } }));
      backend.offline(false);
      isAnswered = true;
      await broker.uploadDatabase();
      expect(stored.tags).not.toContain('mine');
    });

    it('sends a change that leads back to what the local copy still says', async () => {
      start({ 'PATCH contacts/a': created });
      await TestBed.inject(CacheService).updateDatabaseCollection('contacts', [{ _id: 'a', title: 'Ann', tags: ['old'] }]);
      backend.offline();
      // The user saw "Eve" and the tag "hers" and goes back to "Ann" without it. That equals the
      // outdated local copy, so a comparison with the copy would find nothing to send.
      await first(broker.change('contacts', { title: 'Ann', tags: ['old'] }, { _id: 'a', title: 'Eve', tags: ['old', 'hers'] }));
      backend.offline(false);
      await broker.uploadDatabase();
      const sent = backend.calls.find(({ name }) => name === 'PATCH contacts/a');
      // The tag is sent as a removal and not as a new list, which would overwrite entries that
      // others have added.
      expect(sent?.body).toEqual({ _id: 'a', title: 'Ann', $pullAll: { tags: ['hers'] } });
    });

    it('saves many in chunks', async () => {
      start({ 'POST contacts': ({ body }: { body: unknown[] }) => body });
      const progress: number[] = [];
      const entities = Array.from({ length: 250 }, (_, title) => ({ title }));
      const saved = await broker.saveMultiple('contacts', entities, 100, { emit: (value) => progress.push(value) });
      // 250 records in chunks of 100 make three calls, of 100, 100 and 50. The progress follows
      // the records that are saved: 100 of 250 is 40, then 80, then 100.
      expect([saved.length, backend.calls.length, progress]).toEqual([250, 3, [40, 80, 100]]);
    });

    it('reports a record that is gone, and a change without a condition, as failures', async () => {
      start();
      await expect(first(broker.patch('contacts', { _id: '1' }))).rejects.toMatchObject({ status: 404 });
      await expect(first(broker.deleteAll('contacts', {} as never))).rejects.toThrow('condition');
      // A patch without an id throws at once, before there is an observable, hence the function
      // around the call. The deletion without a condition fails through its observable instead.
      expect(() => broker.patch('contacts', { title: 'A' })).toThrow('Cant patch an empty entity or an entity without an id');
      // Just the first patch reached the backend; the other two were refused before a request was
      // made.
      expect(backend.names()).toEqual(['PATCH contacts/1']);
    });

    it('keeps what was created offline until the upload, also when the network is back', async () => {
      start();
      backend.offline();
      const mine = await first(broker.upsert('contacts', { title: 'Mine', photo: photo() }));
      backend.offline(false);
      // The network is back, yet the backend does not know this record. The patch has to go into
      // the waiting record, as a request for its id would find nothing.
      await first(broker.patch('contacts', { _id: mine._id, title: 'Changed' }));
      expect(broker.isOfflineEntity(mine)).toBe(true);
      // The photo is still a file after the change: it is kept on the device along with the record
      // until the upload.
      expect(await first(broker.getById('contacts', mine._id))).toMatchObject({ title: 'Changed', photo: expect.any(File) });
      expect(backend.calls).toEqual([]);
    });

    it('tells whoever uploads of a record that is kept only when the network is back', async () => {
      start();
      const cache = TestBed.inject(CacheService);
      // Holds the real method before the spy replaces it. Called through the service, the
      // replacement would call itself without end.
      const keep = cache.saveOffline.bind(cache);
      let told = 0;
      const following = writtenLate$.subscribe(() => told++);
      backend.offline();
      await first(broker.upsert('contacts', { title: 'In time' }));
      // Brings the network back between the decision to write on the device and the writing
      // itself. Whoever uploads on reconnecting may have looked already and would miss this
      // record.
      vi.spyOn(cache, 'saveOffline').mockImplementation((...record) => {
        backend.offline(false);
        return keep(...record);
      });
      await first(broker.upsert('contacts', { title: 'Late' }));
      following.unsubscribe();
      // The record that was kept in time gives no signal; the late one gives one.
      expect(told).toBe(1);
    });

    it('changes and deletes many records offline', async () => {
      start();
      backend.offline();
      for (const title of ['A', 'B', 'C']) await first(broker.upsert('contacts', { title, tags: ['old'] }));
      // "old" is on the records already and must not be added twice, so ["old"] becomes ["old",
      // "new"].
      const update = { $addToSet: { tags: { $each: ['new', 'old'] } } };
      await first(broker.updateAllWithQuery('contacts', { where: { title: { inq: ['A', 'B'] } } }, update));
      // The record deleted here was changed just before, so the deletion has to work on the
      // device's current state. "C" matches neither condition and stays untouched.
      await first(broker.deleteAll('contacts', { where: { title: 'B' } }));
      const left = await first(broker.getAll({ collectionName: 'contacts', limit: 20, sorts: ['title ASC'], noCount: true }));
      expect(left.map(({ title, tags }) => [title, tags])).toEqual([
        ['A', ['old', 'new']],
        ['C', ['old']],
      ]);
    });

    it('takes back and restores records offline', async () => {
      const done = { count: 1 };
      start({ 'POST contacts_archive/unarchive': done, 'POST contacts/restore': done });
      // Answers the ids of the contacts that the device still shows. It needs `orNone`, since
      // archiving the one contact leaves the list empty.
      const titles = async () =>
        (await first(broker.getAll({ collectionName: 'contacts', limit: 20, noCount: true, orNone: true }))).map(
          ({ _id }) => _id,
        );
      await TestBed.inject(CacheService).updateDatabaseCollection('contacts', [{ _id: 'a' }]);
      backend.offline();
      await first(broker.archive('contacts', 'a'));
      expect(await titles()).toEqual([]);
      await first(broker.unarchive('contacts_archive', 'a'));
      expect(await titles()).toEqual(['a']);
      // The device has no record "b" to show again, but the request is kept for the upload all the
      // same.
      await broker.unarchiveMany('contacts_archive', ['b']);
      await first(broker.restoreDocument('contacts', 'version'));
      backend.offline(false);
      // Three requests go out for four actions: archiving "a" is dropped since it was taken back
      // later, while taking it back is still sent.
      expect(await broker.uploadDatabase()).toBe(3);
      expect(backend.calls.map(({ name, body }) => [name, body])).toEqual([
        ['POST contacts_archive/unarchive', { ids: ['a'] }],
        ['POST contacts_archive/unarchive', { ids: ['b'] }],
        ['POST contacts/restore', { id: 'version' }],
      ]);
      // A successful upload leaves nothing waiting.
      expect(await broker.uploadDatabaseOrGetCount(true)).toBe(0);
    });

    it('reaches what waits for its upload, too, when many records are changed', async () => {
      const done = { count: 1 };
      start({ 'POST contacts/updateAll': done, 'POST contacts/deleteAll': done, 'POST contacts/archive': done });
      backend.offline();
      const [a, b] = [
        await first(broker.upsert('contacts', { title: 'A' })),
        await first(broker.upsert('contacts', { title: 'B' })),
      ];
      backend.offline(false);
      // One record is changed at the backend and one on the device, and the two are added up.
      // Without the second part, the waiting contact would later go up without its city.
      expect(await first(broker.updateAll('contacts', { title: 'A' }, { city: 'Lyon' }))).toEqual({ count: 2 });
      expect(await first(broker.getById('contacts', a._id))).toMatchObject({ city: 'Lyon' });
      // The condition names one record that waits here and one at the backend, so again each side
      // contributes one.
      expect(await first(broker.deleteAll('contacts', { where: { _id: { inq: [b._id, '1'] } } }))).toEqual({ count: 2 });
      await broker.archiveMany('contacts', [a._id, '1']);
      // The id of the waiting contact is held back, as the backend has no record under it.
      expect(backend.calls.at(-1)?.body).toEqual({ ids: ['1'] });
      // Only "1" is archived at the backend: the other record was never sent.
      expect(await broker.uploadDatabaseOrGetCount(true)).toBe(1);
    });

    it('lets no change that waits for its upload undo a later one of many records', async () => {
      const answers = { 'POST contacts/updateAll': { count: 1 }, 'POST contacts/deleteAll': { count: 1 } };
      start({ ...answers, 'POST contacts/deleted': ['a'], 'GET contacts': [{ _id: 'a' }] });
      backend.offline();
      // Unlike in the test before, the backend knows this record. Just a change of it waits on the
      // device.
      await first(broker.patch('contacts', { _id: 'a', city: 'Lyon' }));
      backend.offline(false);
      // The count is 1 and not 2: the backend's record and the waiting change are the same
      // contact.
      expect(await first(broker.updateAll('contacts', { _id: 'a' }, { city: 'Nice' }))).toEqual({ count: 1 });
      // The backend's row has no city, so "Nice" comes from the waiting change laid over it. Had
      // the bulk change not reached it, "Lyon" would show here and be uploaded later.
      expect((await first(broker.getAll({ collectionName: 'contacts', limit: 20 }))).data).toEqual([{ _id: 'a', city: 'Nice' }]);
      expect(await first(broker.deleteAll('contacts', { where: { _id: 'a' } }))).toEqual({ count: 1 });
      // Deleting the record also takes away its waiting change, which would otherwise go up for a
      // record that is gone.
      expect(await broker.uploadDatabaseOrGetCount(true)).toBe(0);
    });

    it('adds nothing offline to a list that this device does not know', async () => {
      start({ 'PATCH contacts/a': refusal(0) });
      backend.offline();
      // Without the list, the device cannot work out what it would hold after the addition. The
      // change fails like a lost connection, and the count below shows that nothing was left
      // waiting.
      await expect(first(broker.patch('contacts', { _id: 'a', $addToSet: { tags: 'new' } }))).rejects.toMatchObject({
        status: 0,
      });
      expect(await broker.uploadDatabaseOrGetCount(true)).toBe(0);
    });

    it('names what waits for its upload by the id that it will have', async () => {
      start({ 'POST notes': created, 'GET notes': [], 'POST businesslogic/aggregateQuery': { data: [] } });
      backend.offline();
      const contact = await first(broker.upsert('contacts', { title: 'New' }));
      backend.offline(false);
      const { notableRef } = await first(broker.upsert('notes', { notableRef: contact._id }));
      // The contact still waits, but the note goes to the backend at once. It therefore gets the
      // reference without the offline prefix, 24 hexadecimal digits, which stays right after the
      // upload.
      expect(notableRef).toMatch(/^[\da-f]{24}$/);
      // The caller filters by the temporary id that it knows. Lists and grouped queries both have
      // to translate it, or the backend would find no notes of this contact.
      const filters = [[{ field: 'notableRef', operator: { _id: 'eq' }, value: contact._id }]];
      await first(broker.getAll({ collectionName: 'notes', limit: 20, filters }));
      expect(backend.calls.at(-1)?.query).toMatchObject({ where: { notableRef } });
      await first(broker.aggregateQuery({ collectionName: 'notes', filters }));
      expect(backend.calls.at(-1)?.body).toMatchObject({ params: { where: { notableRef } } });
    });

    it('shows once what the backend has although the answer to its upload was lost', async () => {
      // Stands for a connection that breaks after the record arrived: the device sees a failure
      // and keeps the record as unsent.
      start({ 'POST contacts/replaceOrCreate': refusal(0) });
      backend.offline();
      await first(broker.upsert('contacts', { title: 'Mine' }));
      backend.offline(false);
      await expect(broker.uploadDatabase()).rejects.toMatchObject({ status: 0 });
      const sent = backend.calls[0].body;
      // From here on, the backend answers with the very body it received, while the device still
      // holds its own copy.
      Object.assign(backend.answers, { 'GET contacts': [sent], 'POST businesslogic/aggregateQuery': { data: [sent] } });
      expect(await first(broker.getAll({ collectionName: 'contacts', limit: 20, noCount: true }))).toHaveLength(1);
      const aggregateOptionsOffline = (records: EntityBase[]) => records;
      // Grouped rows are matched between backend and device as well, so the record is not shown
      // twice.
      expect(await first(broker.aggregateQuery({ collectionName: 'contacts', aggregateOptionsOffline }))).toHaveLength(1);
    });
  });

  describe('files', () => {
    it('sends data that has no address yet', async () => {
      start({ 'POST upload': UPLOADED });
      // A file is uploaded, an address passes through unchanged, and nothing at all gives an empty
      // text. That makes a single upload for the three.
      const given = [photo(), UPLOADED.url, undefined];
      expect(await Promise.all(given.map((data) => broker.uploadData(data)))).toEqual([UPLOADED.url, UPLOADED.url, '']);
      expect(backend.names()).toEqual(['POST upload']);
    });

    it('go up one after another before their record, and leave their addresses in it', async () => {
      start({ 'POST upload': UPLOADED, 'POST missiondatas': created });
      const progress: UploadProgress[] = [];
      // Three files lie at two depths of one answer, beside an address from an earlier upload that
      // must stay as it is.
      const answer = { value: [photo(), photo(), 'https://a.example/old.png'], extraData: [{ edit: photo() }] };
      const saved = await first(broker.upsert('missiondatas', { shelf: answer }, { emit: (value) => progress.push(value) }));
      expect(backend.names()).toEqual(['POST upload', 'POST upload', 'POST upload', 'POST missiondatas']);
      expect(saved.shelf).toEqual({
        value: [UPLOADED.url, UPLOADED.url, 'https://a.example/old.png'],
        extraData: [{ edit: UPLOADED.url }],
      });
      // Three uploads share the scale, and each reports once, halfway through its third: 0.5, 1.5
      // and 2.5 of 3 give 17, 50 and 83.
      expect(progress.map((value) => Math.round(value as number))).toEqual([17, 50, 83]);
    });

    it('go up however deep they lie, also for many records at once', async () => {
      start({ 'POST upload': UPLOADED, 'POST missiondatas': created, 'POST products/updateAll': { count: 2 } });
      const rows = { value: [{ _id: 'row', photo: { value: photo() } }] };
      // A blob address can be opened just in the browser where it was made, so for others it is as
      // good as a file that was not sent.
      const page = 'blob:https://shop.example/1';
      await first(broker.upsert('missiondatas', { rows, tasks: { values: [{ fieldExtra: [{ edit: photo() }] }] } }));
      await first(broker.updateAll('products', { where: { aisle: 'a' } }, { image: { _downloadURL: photo() } }));
      // Uploads are filtered out, which leaves the two saved bodies. In both, addresses stand
      // where the files were, in lists within lists and in the changes of many records alike.
      expect(backend.calls.filter(({ name }) => name !== 'POST upload').map(({ body }) => body)).toMatchObject([
        { rows: { value: [{ photo: { value: UPLOADED.url } }] }, tasks: { values: [{ fieldExtra: [{ edit: UPLOADED.url }] }] } },
        { update: { image: { _downloadURL: UPLOADED.url } } },
      ]);
      // A record with a file that was not sent is refused, as nobody could open that file.
      const call = TestBed.inject(ProceduresService).call('missionSaveData', { id: '1', missiondata: { photo: page } });
      // The error names the field that holds the file, so that the place can be found in a large
      // record.
      await expect(first(call)).rejects.toThrow('photo');
    });

    it('that cannot be sent keep their record from being saved', async () => {
      let uploads = 0;
      start({ 'POST upload': () => (++uploads === 2 ? refusal(500) : UPLOADED), 'POST photos': created });
      const record = { pictures: [photo(), photo(), photo()] };
      await expect(first(broker.upsert('photos', record))).rejects.toThrow('upload error');
      // The second upload fails, so the third is not begun and the record is not posted.
      expect(backend.names()).toEqual(['POST upload', 'POST upload']);
      // Addresses are written into the caller's own object as they come. After the failure, the
      // first picture is an address and the other two are still files.
      expect(record.pictures.map((picture) => typeof picture)).toEqual(['string', 'object', 'object']);
    });

    it('that are documents get a viewer, videos of posts their size', async () => {
      // The upload answers with an address that ends in the file's own name, so the checks below
      // can tell the document from the video.
      start({
        'POST upload': ({ request }: { request: { body: FormData } }) => ({
          ...UPLOADED,
          url: `https://media.example/${(request.body.get('undefined') as File).name}`,
        }),
        'POST files': created,
        'PATCH files/new': created,
        'POST feeds': created,
        'POST businesslogic/uploadToBox': { data: { id: 'box' } },
      });
      const file = new File(['x'], 'guide.pdf', { type: 'application/pdf' });
      // The record combines several answers: the address from the upload, `boxId` from the call to
      // the box, and read access for the group that was passed in.
      expect(await first(broker.createFile('all', file, ['stores']))).toMatchObject({
        _downloadURL: 'https://media.example/guide.pdf',
        mimeType: 'application/pdf',
        boxId: 'box',
        _acl: { groups: { r: ['stores'] } },
      });
      const post = await first(broker.upsert('feeds', { videoSrc: new File(['x'], 'a.mp4', { type: 'video/mp4' }) }));
      // Width and height are taken from the upload's answer and put into a list, although the
      // video is a single value.
      expect(post).toMatchObject({ videoSrc: 'https://media.example/a.mp4', mediaDimension: [{ width: 4, height: 3 }] });
    });
  });

  // A job without errors ends with true. Otherwise the first error's key becomes the message of
  // the failure; the second entry, which has no key, must not disturb that.
  it.each([
    [[], true],
    [[{ details: { key: 'UNKNOWNKEY' } }, { details: {} }], 'UNKNOWNKEY'],
  ])('follows a job to its end with the errors %j', async (errors, expected) => {
    // Picks the next answer with each question: a failure, then half done, then done. The job has
    // to be asked again after the failure.
    let asked = 0;
    start({
      'GET public/jobs/1': () => [refusal(500), { progress: 0.5 }, { progress: 1, data: { output: { errors } } }][asked++],
    });
    // Takes out the pause between two questions, so the test does not spend real time waiting.
    TestBed.inject(PromiseService).wait = () => Promise.resolve();
    const progress: number[] = [];
    const end = broker.onAfterLongRunningJob({ _id: '1' }, { emit: (value) => progress.push(value) });
    // A failure is turned into its message, so that one comparison serves both outcomes.
    expect(await end.catch(({ message }: Error) => message)).toBe(expected);
    // The failed question reports no progress; 0.5 and 1 become 50 and 100.
    expect(progress).toEqual([50, 100]);
  });
});

describe('access lists', () => {
  // Builds a list with readers, writers and creator, so the rows below show just what differs.
  const acl = (r: string[], w: string[] = [], creator: string | null = null) => ({ groups: { r, w }, creator });
  // Given are the arguments after the entity, the list before and the list after. Groups are
  // merged without repeats: "a", "b" with "b", "c" give "a", "b", "c". With true they may write as
  // well. For translations the old groups are replaced, and the new ones may write even without
  // that flag. An empty creator becomes the current user, except in the last row, whose final
  // argument keeps it as it was.
  it.each([
    ['add groups', [['a', 'b']], acl(['b', 'c']), acl(['a', 'b', 'c'], [], 'me')],
    ['add writers', [['a', 'b'], true], acl(['b'], [], 'you'), acl(['a', 'b'], ['a', 'b'], 'you')],
    ['of translations are replaced', [['a'], false, 'translations'], acl(['c'], ['d']), acl(['a'], ['a'], 'me')],
    ['take further readers and keep their creator', [null, false, null, ['x'], true], acl(['', 'c']), acl(['c', 'x'])],
  ])('%s', (_, args, before, after) => {
    const backend = new FakeBackend().start();
    const broker = TestBed.inject(BrokerService);
    const entity = { _acl: before };
    // The session is a private member, which brackets can reach in TypeScript. Its user is the one
    // expected as creator where there was none.
    broker['session'].userId = 'me';
    // The rows pass different numbers of arguments, so the method is called through a looser type.
    // It answers nothing and changes the given entity, which is then compared.
    (broker.setAcl as (...all: unknown[]) => void)(entity, ...args);
    expect(entity._acl).toEqual(after);
    // The clean-up of the other group does not apply here, so this test stops its own backend.
    backend.stop();
  });
});
