/*
 * Runs the sync service on TestBed's own cache and upload code, with a fake backend in place of
 * the real one. `start` hands the backend its answers, replaces the list of synced collections and
 * fills the shared variables, so it has to run before a test touches `cache` or `sync`. A test
 * then writes through the cache, runs a download or an upload, and compares the requests recorded
 * in `backend.calls` with the rows that the cache still holds. The download tests call `start`
 * themselves. The upload tests get it from a `beforeEach` without answers and assign
 * `backend.answers` later, often several times, to play one run after another.
 */
import { TestBed } from '@angular/core/testing';
import { type EntityBase, HEADERS } from '@contract/wire';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import type { SyncedCollection } from '@core/services/synced-collections';
import { FakeBackend, refusal } from '../testing/fake-backend';
import { CacheService } from './cache.service';
import { DatabaseSyncService } from './database-sync.service';
import { LocalRecords, WHOLE_LISTS } from './local-records';
import { changeLost$ } from './unsent-changes';

const backend = new FakeBackend();
/**
 * Given to `syncDatabase` once as a Date and once as a string, since it takes both. The upload
 * tests use the same value as the `_ect` of records.
 */
const LAST_SYNC = '2026-01-01T00:00:00.000Z';
/**
 * The id doubles as the title, so a test only has to name ids. `answer('a')` gives `{ data: [{
 * _id: 'a', title: 'a' }] }`, and `answer()` an empty list.
 */
const answer = (...ids: string[]) => ({ data: ids.map((_id) => ({ _id, title: _id })) });

let cache: CacheService;
let sync: DatabaseSyncService;
let progress: number[];
/**
 * Rounds to one decimal, so that shares can be compared exactly: 66.666 becomes 66.7. `progress`
 * is looked up at each call, so the emitter also fills the new array that `start` assigns.
 */
const emitter = { emit: (value: number) => void progress.push(Math.round(value * 10) / 10) };
const idsOf = async (name: string) => (await cache.getDatabaseCollection(name)).map(({ _id }) => _id);
/**
 * Method and path in the order of the requests. Several tests compare this with the keys of their
 * answers, so the order in which those keys are written is part of what they check.
 */
const called = () => backend.calls.map(({ name }) => name);

function start(collections: SyncedCollection[], answers: Record<string, unknown>): void {
  backend.start(answers);
  // Each call gets its own clone, so a run that alters a filter, for instance to fill in the
  // language, cannot change what the next call sees.
  TestBed.inject(CoreConfigService).getSyncedCollections = () => structuredClone(collections);
  cache = TestBed.inject(CacheService);
  sync = TestBed.inject(DatabaseSyncService);
  progress = [];
  // An upload logs each record that fails, and many tests make records fail on purpose. Without
  // this their output would be full of expected errors.
  TestBed.inject(LogService).error = () => undefined;
}

afterEach(() => {
  backend.stop();
  // The backend is shared by all tests, and some read its calls by index. Leftover calls would
  // shift these indexes.
  backend.calls.length = 0;
});

describe('The download', () => {
  it('brings one collection after another, as far as each is wanted', async () => {
    // `currentLanguage` is a placeholder: the request below has to carry `en` in its place.
    const language = { field: 'language', operator: { _id: 'inq' }, value: ['currentLanguage'] };
    start(
      [
        { name: 'notes', filters: [[language]] },
        { name: 'contacts', max: 0 },
        { name: 'products', max: 5000 },
      ],
      {
        'POST notes/aggregate': answer('a', 'b'),
        'POST products/aggregate': answer('p'),
        'POST custommodelinstances/aggregate': answer(),
      },
    );
    // The third argument adds one request for the rows of the dataset, after the configured
    // collections. `contacts` gets no request, because its `max` is 0. The limit sent is 1000 both
    // for `notes`, which has no `max`, and for `products`, whose `max` is 5000.
    await sync.syncDatabase(null, emitter, [{ _id: 'dataset' }]);
    expect(called()).toEqual(['POST notes/aggregate', 'POST products/aggregate', 'POST custommodelinstances/aggregate']);
    expect(backend.calls.map(({ body }) => (body as { params: object }).params)).toMatchObject([
      { where: { language: { inq: ['en'] } }, options: [{ $sort: { _lmt: -1 } }, { $limit: 1000 }] },
      { where: {}, options: [{ $sort: { _lmt: -1 } }, { $limit: 1000 }] },
      { where: { custommodelRef: { inq: ['dataset'] } } },
    ]);
    expect(progress).toEqual([0, 50, 75, 100]);
    expect(await idsOf('notes')).toEqual(['a', 'b']);
  });

  it('asks for changes alone where there is a copy, and spares what is unsent', async () => {
    start([{ name: 'notes' }, { name: 'contacts' }], {
      'POST notes/aggregate': answer('b'),
      'POST contacts/aggregate': answer(),
      'POST notes/deleted': ['a', 'c'],
    });
    // Marks `notes` as a list of which the device has a full copy. `contacts` gets no such mark,
    // so it is requested without a time although a last sync is given.
    await cache.updateDatabaseCollection(WHOLE_LISTS, [{ _id: 'notes' }]);
    await cache.updateDatabaseCollection('notes', answer('a', 'b', 'c').data);
    // `c` now has an unsent change, and the next line adds a record that the backend does not know
    // yet. Both have to outlast the download.
    await cache.saveOffline('notes', { _id: 'c', title: 'Mine' });
    await cache.saveOffline('notes', { title: 'New' });
    await sync.syncDatabase(new Date(LAST_SYNC));
    const [notes, deleted, contacts] = backend.calls.map(({ body }) => body);
    // An hour earlier, as the clock of the device may be ahead.
    expect(notes).toMatchObject({ params: { where: { _lmt: { gte: '2025-12-31T23:00:00.000Z' } } } });
    // Only ids without unsent work are asked about, so `c` and the new record are missing here.
    // The backend names `c` as deleted all the same, and the row still stays, while `a` goes.
    expect(deleted).toEqual({ ids: ['a', 'b'] });
    expect(contacts).toMatchObject({ params: { where: {} } });
    expect(await idsOf('notes')).toEqual(['c', expect.stringMatching(/^offline_/), 'b']);
  });

  it('brings the pictures that did not come before, but for those that nobody has', async () => {
    // New addresses in each run, so that a file kept under an earlier one cannot stand in for a
    // fetch.
    const pictures = ['a', 'b', 'gone'].map((name) => `https://media.example/${crypto.randomUUID()}-${name}.png`);
    const data = pictures.map((image, index) => ({ _id: String(index), image }));
    start([{ name: 'products', addToCache: ['image'] }], { 'POST products/aggregate': { data }, 'POST products/deleted': [] });
    let isReached = false;
    // Until `isReached` is set, only the first picture arrives and the others fail as they do
    // without a connection. After that the third is answered with 404, which is a final answer and
    // not a failure to connect.
    const fetching = vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
      if (!isReached && url !== pictures[0]) throw new TypeError('Failed to fetch');
      return new Response('x', { status: url === pictures[2] ? 404 : 200 });
    });
    await sync.syncDatabase(null);
    expect(await sync.keepFiles()).toBe(false);
    isReached = true;
    // True although the third picture never came: a 404 settles it. The next call must not fetch
    // anything, not even that picture again.
    expect(await sync.keepFiles()).toBe(true);
    fetching.mockClear();
    expect([await sync.keepFiles(), fetching.mock.calls]).toEqual([true, []]);
    fetching.mockRestore();
  });

  it('chooses anew each time what is needed of a list that is too long, and says of which one people may miss something', async () => {
    const batches = (...ids: string[]) => ({ data: ids.map((_id) => ({ _id, productRef: `of ${_id}` })) });
    // Two requests go to `productbatch`, and only the text of the body tells them apart. The one
    // that mentions `archived` gets the batches that are due.
    const isOfNeeded = (body: unknown) => JSON.stringify(body).includes('archived');
    let due = 'due today';
    start(
      [
        { name: 'productbatch', max: 2 },
        { name: 'products', max: 2 },
      ],
      {
        'POST productbatch/aggregate': ({ body }: { body: unknown }) =>
          isOfNeeded(body) ? batches(due) : batches('treated', 'treated before'),
        'POST products/aggregate': answer('new', 'newer'),
      },
    );
    // Three batches come for two places. The due one goes first, then `treated`, and `treated
    // before` is left out. The products are asked for by the `productRef` of the two batches that
    // stayed, and only `products` is reported as a list in which something may be missing.
    expect(await sync.syncDatabase(null)).toEqual(['products']);
    expect(await idsOf('productbatch')).toEqual(['due today', 'treated']);
    expect(backend.calls.at(-1)?.body).toMatchObject({ params: { where: { _id: { inq: ['of due today', 'of treated'] } } } });
    due = 'due tomorrow';
    // The choice is made again and not merged with the former one: `due today` has to make room
    // for `due tomorrow`, even though a last sync is given.
    await sync.syncDatabase(LAST_SYNC);
    expect(await idsOf('productbatch')).toEqual(['due tomorrow', 'treated']);
    // The list that was reported as incomplete must not pass for a known one, so the check
    // rejects.
    await expect(cache.checkKnown('products')).rejects.toMatchObject({ status: 0 });
  });

  it('drops what is deleted also when everything comes anew', async () => {
    start([{ name: 'notes' }], { 'POST notes/aggregate': answer('b'), 'POST notes/deleted': ['a'] });
    await cache.updateDatabaseCollection('notes', answer('a', 'b').data);
    // With `null` there is no time to ask from, yet the local ids are still checked for deletion.
    // The answer brings only `b`, and `a` goes.
    await sync.syncDatabase(null);
    expect(await idsOf('notes')).toEqual(['b']);
  });

  it('takes nothing back that was saved while the answer was on its way', async () => {
    const [old, changed] = ['2026-01-01', '2026-01-02'].map((_lmt) => ({ _id: 'a', title: `Of ${_lmt}`, _lmt }));
    // The comma expression starts the save while the request is being answered, then returns the
    // older state. The record of 2026-01-02 has to win over the one of 2026-01-01 that arrives
    // after it.
    const saveMeanwhile = () => (void cache.noteSaved('notes', changed as EntityBase), { data: [old] });
    start([{ name: 'notes' }], { 'POST notes/aggregate': saveMeanwhile, 'POST notes/deleted': [] });
    await cache.updateDatabaseCollection('notes', [old]);
    await sync.syncDatabase(null);
    expect(await cache.getDatabaseCollection('notes')).toEqual([changed]);
  });
});

describe('The upload', () => {
  // The list must not be empty, or `uploadDatabaseOrGetCount` returns undefined before it does
  // anything. `contacts` is not in it, but changes written there are sent nevertheless.
  beforeEach(() => start([{ name: 'notes' }, { name: 'memos' }], {}));

  it('sends what is finished as it was written, with its age, and tells how far it is', async () => {
    let now = Date.now();
    // Each reading of the clock is a second later than the one before. Records are sent by the
    // time of their oldest change, so equal times would leave the order undecided.
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => (now += 1000));
    backend.answers = {
      'POST memos/replaceOrCreate': { _id: 'm' },
      'POST notes/replaceOrCreate': { _id: 'n', title: 'Saved' },
      'PATCH contacts/c': { _id: 'c', title: 'Changed' },
      'DELETE contacts/d': { count: 1 },
    };
    const memo = await cache.saveOffline<{ title: string; _id?: string }>('memos', { title: 'Memo' });
    await cache.saveOffline('notes', { title: 'Finished' });
    await cache.saveOffline('notes', { title: 'Draft', status: 'draft' });
    await cache.saveOffline('contacts', { _id: 'c', title: 'Changed' });
    await cache.deleteOffline('contacts', 'd');
    // This later change does not move the memo back in the queue, because its title is still its
    // oldest field. It also adds no record: four wait, and the draft is not among them.
    await cache.saveOffline('memos', { _id: memo._id, done: true }, { merge: true });
    now += 3_600_000;
    expect(await sync.uploadDatabaseOrGetCount(true)).toBe(4);
    expect(await sync.uploadDatabaseOrGetCount(false, emitter)).toBe(4);
    clock.mockRestore();
    expect(called()).toEqual(Object.keys(backend.answers));
    // Whole hours, so the seconds added by the clock do not matter. A missing header reads as
    // null, which `Number` turns into 0.
    const ages = backend.calls.map(({ request }) => Math.floor(Number(request.headers.get(HEADERS.sentAgo)) / 3_600_000));
    expect(ages).toEqual([1, 1, 1, 0]);
    // The temporary `offline_` id does not leave the device. The record is sent under an id of 24
    // hexadecimal digits.
    expect(backend.calls[1]?.body).toEqual({ _id: expect.stringMatching(/^[\da-f]{24}$/), title: 'Finished' });
    // Four records give steps of 25. The second 100 is emitted after the short pause at the end of
    // the run.
    expect(progress).toEqual([0, 25, 50, 75, 100, 100]);
    expect(await sync.uploadDatabaseOrGetCount(true)).toBe(0);
    expect([await idsOf('notes'), await idsOf('memos'), await idsOf('contacts')]).toEqual([
      ['n', expect.stringMatching(/^offline_/)],
      [],
      ['c'],
    ]);
  });

  // The cases differ only in whether `memos` is noted as a whole list. If it is, the sent memo
  // stays under the id from the backend. If not, it is removed, as a single memo would look like
  // the full list.
  it.each([
    ['stays where the device has the others', [{ _id: 'memos' }], ['m']],
    ['leaves a device that would show it as the only one', [], []],
  ])('of a task: it %s', async (_, whole, left) => {
    backend.answers = { 'POST memos/replaceOrCreate': { _id: 'm' } };
    await cache.updateDatabaseCollection(WHOLE_LISTS, whole);
    await cache.saveOffline('memos', { title: 'Memo' });
    await sync.uploadDatabaseOrGetCount(false);
    expect(await idsOf('memos')).toEqual(left);
  });

  it('undoes what may have been sent, and brings back what others deleted', async () => {
    // Status 0 leaves open whether the record arrived. It keeps the id under which it was sent,
    // and deleting it here therefore has to send a DELETE for that id.
    backend.answers = { 'POST notes/replaceOrCreate': refusal(0) };
    const { _id } = await cache.saveOffline('notes', { title: 'Mistake' } as { title: string; _id?: string });
    await expect(sync.uploadDatabaseOrGetCount(false)).rejects.toMatchObject({ status: 0 });
    const { _id: sentAs } = backend.calls[0]?.body as { _id: string };
    await cache.deleteOffline('notes', _id);
    // The known record supplies what the change lacks. After the 404 the whole record is created
    // again, with `city` from this copy and `title` from the change.
    await cache.updateDatabaseCollection('contacts', [{ _id: 'c', _ect: LAST_SYNC, title: 'Known', city: 'Lyon' }]);
    await cache.saveOffline('contacts', { _id: 'c', title: 'Changed' }, { merge: true });
    backend.calls.length = 0;
    backend.answers = {
      [`DELETE notes/${sentAs}`]: { count: 1 },
      'PATCH contacts/c': refusal(404),
      'POST contacts/replaceOrCreate': { _id: 'c' },
    };
    // Counts records and not requests: two records took three requests.
    expect(await sync.uploadDatabaseOrGetCount(false)).toBe(2);
    expect(called()).toEqual(Object.keys(backend.answers));
    expect(backend.calls[2]?.body).toMatchObject({ _id: 'c', title: 'Changed', city: 'Lyon' });
  });

  it('lets go of a change to a record that is deleted for good, or open to others only, and says so', async () => {
    const lost = vi.fn();
    const following = changeLost$.subscribe(lost);
    await cache.saveOffline('feedsComments', { _id: 'c', text: 'Changed' }, { merge: true });
    // The backend refuses this row with 410, as its dataset was deleted.
    await cache.saveOffline('custommodelinstances', { title: 'A row' } as { title: string; _id?: string });
    // Their incentive has ended.
    await cache.saveOffline('incentivesKpi', { _id: 's', value: 2 } as EntityBase, { isWhole: true });
    await cache.updateDatabaseCollection('contacts', [{ _id: 'c', _ect: LAST_SYNC }]);
    await cache.saveOffline('contacts', { _id: 'c', title: 'Changed' }, { merge: true });
    // Five answers for four records, since `contacts/c` is tried twice: the 404 leads to an
    // attempt to create it again, and that is refused with 403. The run does not reject, because a
    // change that is given up is not kept as a refusal.
    backend.answers = {
      'POST incentivesKpi/replaceOrCreate': refusal(403),
      'PATCH feedsComments/c': refusal(404),
      'POST custommodelinstances/replaceOrCreate': refusal(410),
      'PATCH contacts/c': refusal(404),
      'POST contacts/replaceOrCreate': refusal(403),
    };
    await sync.uploadDatabaseOrGetCount(false);
    following.unsubscribe();
    expect([await sync.uploadDatabaseOrGetCount(true), lost.mock.calls.length]).toEqual([0, 4]);
  });

  it('leaves what others made of a record while its sender did not know that it had arrived', async () => {
    backend.answers = { 'POST notes/replaceOrCreate': refusal(0) };
    const { _id } = await cache.saveOffline('notes', { title: 'Mine', text: 'Mine' } as { title: string; _id?: string });
    await expect(sync.uploadDatabaseOrGetCount(false)).rejects.toMatchObject({ status: 0 });
    const { _id: sentAs } = backend.calls[0]?.body as { _id: string };
    // The page still uses the local id. The next run reads the record under `sentAs` first, then
    // sends only `text`, so the title that others gave it in the meantime survives.
    await cache.saveOffline('notes', { _id, text: 'Later' }, { merge: true });
    const theirs = { _id: sentAs, title: 'Theirs', text: 'Mine' };
    const change = ({ body }: { body: object }) => ({ ...theirs, ...body });
    backend.answers = { [`GET notes/${sentAs}`]: theirs, [`PATCH notes/${sentAs}`]: change };
    await sync.uploadDatabaseOrGetCount(false);
    expect(backend.calls.at(-1)?.body).toEqual({ _id: sentAs, text: 'Later' });
    expect(await cache.getDatabaseCollection('notes')).toEqual([{ _id: sentAs, title: 'Theirs', text: 'Later' }]);
  });

  it('leaves what others did to a list that its user has changed again while it was sent', async () => {
    const write = (...usersRef: string[]) => cache.saveOffline('contacts', { _id: 'a', usersRef }, { merge: true });
    await cache.updateDatabaseCollection('contacts', [{ _id: 'a', usersRef: ['ann'] }]);
    await write('ann', 'bob');
    // Changes the list again while the first request is being answered, and the answer contains an
    // entry that somebody else added.
    const goOn = () => (void write('ann', 'eve'), { _id: 'a', usersRef: ['ann', 'theirs', 'bob'] });
    backend.answers = { 'PATCH contacts/a': goOn };
    await sync.uploadDatabaseOrGetCount(false);
    backend.answers = { 'PATCH contacts/a': { _id: 'a' } };
    await sync.uploadDatabaseOrGetCount(false);
    // Lists are sent as differences. From `ann` to `ann, bob` adds `bob`; from there to `ann, eve`
    // adds `eve` and removes `bob`. `theirs` appears in neither change, so it stays at the
    // backend. Sending the whole list would remove it.
    const changes = [{ $addToSet: { usersRef: { $each: ['bob'] } } }, { $addToSet: { usersRef: { $each: ['eve'] } }, $pullAll: { usersRef: ['bob'] } }]; // prettier-ignore
    expect(backend.calls.map(({ body }) => body)).toEqual(changes.map((change) => ({ _id: 'a', ...change })));
  });

  it('leaves the follower of a batch that somebody else has made meanwhile', async () => {
    // Already has the form of a backend id, so another client can have created a record under the
    // same one. The upload has to look for it with a GET before it writes.
    const _id = 'f'.repeat(24);
    await cache.saveOffline('productbatch', { _id, date: 'Mine', isOutOfStock: false }, { isWhole: true });
    await cache.saveOffline('productbatch', { _id, isOutOfStock: true }, { merge: true });
    const theirs = { _id, date: 'Theirs', isOutOfStock: false };
    const change = ({ body }: { body: object }) => ({ ...theirs, ...body });
    backend.answers = { [`GET productbatch/${_id}`]: theirs, [`PATCH productbatch/${_id}`]: change };
    await sync.uploadDatabaseOrGetCount(false);
    expect(called()).toEqual(Object.keys(backend.answers));
    expect(await cache.getDatabaseCollection('productbatch')).toEqual([{ _id, date: 'Theirs', isOutOfStock: true }]);
  });

  it('leaves nothing of what its user got rid of while it was sent', async () => {
    for (const _id of ['a', 'b']) await cache.saveOffline('contacts', { _id, _ect: LAST_SYNC, title: 'Changed' });
    const note = await cache.saveOffline('notes', { title: 'New' } as { title: string; _id?: string });
    // These answers act while their request is under way. Deleting `a` and archiving the note
    // leave new work behind, whereas `b` is gone on both sides and needs nothing more.
    backend.answers = {
      'PATCH contacts/a': () => (void cache.deleteOffline('contacts', 'a'), { _id: 'a' }),
      // Another client has deleted this record at the backend.
      'PATCH contacts/b': () => (void cache.noteGone('contacts', ['b']), refusal(404)),
      'POST notes/replaceOrCreate': ({ body }: { body: object }) => (void cache.archiveOffline('notes', note._id), body),
      'DELETE contacts/a': { count: 1 },
      'POST notes/archive': { count: 1 },
    };
    // The first run has three records, the second has the deletion and the archiving that came up
    // during the first, and the third has nothing left.
    for (const waiting of [3, 2, 0]) expect(await sync.uploadDatabaseOrGetCount(false)).toBe(waiting);
    expect(called()).toEqual(Object.keys(backend.answers));
    expect([await idsOf('contacts'), await idsOf('notes')]).toEqual([[], []]);
  });

  it('sends what becomes of a memo that is shown still as it was before it was sent', async () => {
    backend.answers = { 'POST memos/replaceOrCreate': ({ body }: { body: object }) => body };
    const { _id } = await cache.saveOffline('memos', { title: 'Sweep' } as { title: string; _id?: string });
    await sync.uploadDatabaseOrGetCount(false);
    const { _id: sentAs } = backend.calls[0]?.body as { _id: string };
    backend.answers = {
      [`PATCH memos/${sentAs}`]: { _id: sentAs },
      [`GET memos/${sentAs}`]: { _id: sentAs, title: 'Sweep' },
      [`DELETE memos/${sentAs}`]: { count: 1 },
    };
    // Saved under the local id after the memo was sent, so the id has to be translated to
    // `sentAs`. Below, the row is removed from the cache first, which shows that the translation
    // does not depend on it.
    await cache.saveOffline('memos', { _id, done: true }, { merge: true });
    await sync.uploadDatabaseOrGetCount(false);
    // The same when the page saves the whole record instead of a change.
    await cache.removeFromDatabaseCollection('memos', sentAs);
    await cache.saveOffline('memos', { _id, done: false });
    await sync.uploadDatabaseOrGetCount(false);
    expect(backend.calls.at(-1)).toMatchObject({ name: `PATCH memos/${sentAs}`, body: { done: false } });
    await cache.removeFromDatabaseCollection('memos', sentAs);
    await cache.deleteOffline('memos', _id);
    await sync.uploadDatabaseOrGetCount(false);
    // The first call, which created the memo, is skipped. The set drops repeated requests and
    // keeps the order in which each first appeared.
    expect([...new Set(called().slice(1))]).toEqual(Object.keys(backend.answers));
  });

  it('takes no document for the one that had its place before', async () => {
    backend.answers = {
      'POST upload': { url: 'https://media.example/a.pdf', cloudinary: {} },
      'POST files/replaceOrCreate': ({ body }: { body: object }) => ({ ...body, boxId: 'box' }),
      'PATCH contacts/c': { _id: 'c' },
    };
    // Both files take the first place in `papers`, one after the other. If the id of a file
    // depended on its place alone, the second would replace the first at the backend.
    for (const name of ['one.pdf', 'two.pdf']) {
      const paper = Object.assign(new File([name], name), { tag: 'documentuploader' });
      await cache.saveOffline('contacts', { _id: 'c', papers: [paper] });
      await sync.uploadDatabaseOrGetCount(false);
    }
    const files = backend.calls.filter(({ name }) => name.startsWith('POST files')).map(({ body }) => body as EntityBase);
    expect(new Set(files.map(({ _id }) => _id)).size).toBe(2);
  });

  it('sends what fills a device that has no room for its journal', async () => {
    backend.answers = { 'POST notes/replaceOrCreate': { _id: 'n' } };
    await cache.saveOffline('notes', { title: 'Large' });
    const full = new DOMException('', 'QuotaExceededError');
    // Only the first write of the journal fails, later ones go through. The record must be sent
    // even so, since sending is what frees the room.
    vi.spyOn(TestBed.inject(LocalRecords), 'change').mockRejectedValueOnce(full);
    expect(await sync.uploadDatabaseOrGetCount(false)).toBe(1);
    expect(await sync.uploadDatabaseOrGetCount(true)).toBe(0);
  });

  // Both runs reject, but at different times. With 422 the memo is still sent and one record
  // remains after two calls; with 503 the run ends after one call and two remain. This is the `3 -
  // calls` below.
  it.each([
    ['goes on with the others when one is refused', 422, 2],
    ['stops when the backend answers nobody', 503, 1],
  ])('%s', async (_, status, calls) => {
    backend.answers = { 'POST notes/replaceOrCreate': refusal(status), 'POST memos/replaceOrCreate': { _id: 'm' } };
    await cache.saveOffline('notes', { title: 'Refused' });
    await cache.saveOffline('memos', { title: 'Memo' });
    await expect(sync.uploadDatabaseOrGetCount(false)).rejects.toMatchObject({ status });
    expect(backend.calls).toHaveLength(calls);
    // The flag has to be reset after a failed run as well, otherwise each later upload would
    // return null.
    expect([sync.isUploadingDatabase, await sync.uploadDatabaseOrGetCount(true)]).toEqual([false, 3 - calls]);
  });
});
