/*
 * Tests the device's copies of records and the unsent work on top of them, through `CacheService`
 * and the stores beneath it. Each test begins with a new user who has the notes a and b. Opening a
 * page again builds new services over the same browser storage, which stands for a second tab or a
 * restart. What a test then reads must therefore come from storage, not from the memory of the
 * earlier page.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { keyValueStore } from '@core/platform/key-value-store';
import { settings } from '@core/platform/settings';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import '@models/memo.model';
import { firstValueFrom } from 'rxjs';
import { CacheService } from './cache.service';
import { DatabaseSyncService } from './database-sync.service';
import { holdsFile } from './file-notes';
import { LocalRecords } from './local-records';
import { useModelCache } from './offline-algorithms';

/** The client as it starts anew, in another tab or after a restart. */
function openPage(): CacheService {
  // Services fetched before the reset stay usable through their variables, but a later
  // `TestBed.inject` gives those of the newest page.
  TestBed.resetTestingModule();
  return TestBed.inject(CacheService);
}

/**
 * Changes the session of the newest page, so it has to follow `openPage` when both are needed.
 */
function signIn(userId: string | null, encryptLocalDb = false): void {
  const session = TestBed.inject(SessionService);
  session.userId = userId;
  session.tenant = { _id: 'cafe', name: 'Café', encryptLocalDb };
}

/**
 * `more` is spread last and can replace the title.
 */
const record = (_id: string, more: object = {}): EntityBase => ({ _id, title: `Title of ${_id}`, ...more });
/**
 * Keeps the order of the list, on which many expectations below rely.
 */
const titles = async (cache: CacheService, name = 'notes') =>
  (await cache.getDatabaseCollection(name)).map((entity) => entity['title']);

describe('CacheService', () => {
  let cache: CacheService;
  let ida: string;

  beforeEach(async () => {
    cache = openPage();
    // A random id keeps the notes of earlier tests out of the lists, which are compared as a
    // whole.
    ida = crypto.randomUUID();
    signIn(ida);
    await cache.updateDatabaseCollection('notes', [record('a'), record('b')]);
  });

  it('loses nothing when two tabs write the same list at once', async () => {
    const other = openPage();
    // Both tabs read the list before they write, so a tab that wrote back its own old copy would
    // drop the other's records.
    await Promise.all([titles(cache), titles(other)]);
    const writes = [1, 2, 3, 4, 5].flatMap((n) => [
      cache.upsertInDatabaseCollection('notes', record(`left ${n}`)),
      other.upsertInDatabaseCollection('notes', record(`right ${n}`)),
    ]);
    await Promise.all(writes);
    // The two notes from the start and five from each tab.
    expect(await titles(cache)).toHaveLength(12);
    expect(await titles(cache)).toEqual(await titles(other));
  });

  it('finds what an older version has stored for a chosen server, and shows it to no other server', async () => {
    const { DEMO_URL, PROD_URL } = settings.servers;
    localStorage.removeItem('FIRST_SERVER');
    localStorage.setItem('SERVER', JSON.stringify(DEMO_URL));
    // Browsers send storage events just to other tabs, so the test raises one itself after writing
    // to `localStorage` directly. A null key means that the event is not about a single entry.
    dispatchEvent(new StorageEvent('storage', { key: null, storageArea: localStorage }));
    const updated = openPage();
    expect(await titles(updated)).toEqual(['Title of a', 'Title of b']);
    // The same user signs in again, so the server alone makes the difference between two notes and
    // none.
    TestBed.inject(ConfigService).setServer(PROD_URL);
    signIn(ida);
    expect(await titles(updated)).toEqual([]);
  });

  it('keeps what a person wrote while downloads go over it', async () => {
    await cache.saveOffline('notes', { _id: 'a', title: 'Mine' }, { merge: true });
    await cache.deleteOffline('notes', 'b');
    await cache.updateDatabaseCollection('notes', [record('a', { text: 'Theirs' }), record('b'), record('c')]);
    // The title comes from the unsent change, the text from the download. The deleted b stays away
    // although the download brings it.
    expect(await cache.getDatabaseCollection('notes')).toEqual([{ _id: 'a', title: 'Mine', text: 'Theirs' }, record('c')]);
    const online = [record('a'), record('b'), record('d')];
    // Here the online answer sets which records appear: d is shown, while c, which is on the
    // device, is not added.
    expect((await cache.withUnsentChanges('notes', online)).map(({ title }) => title)).toEqual(['Mine', 'Title of d']);

    // The backend has saved the record in the meantime: what was sent no longer counts as unsent, what was written later does.
    const since = Date.now() + 1;
    // `since` lies one millisecond ahead, so that the change above surely counts as older, even if
    // all ran within the same millisecond.
    await cache.noteSaved('notes', record('a', { title: 'Sent' }), ['title'], since);
    await cache.updateDatabaseCollection('notes', [record('a', { title: 'Newer' })]);
    // The download named just a, yet c remains: an update adds to the list and does not replace
    // it.
    expect(await titles(cache)).toEqual(['Title of c', 'Newer']);
  });

  it('keeps of a record what its change does not name, as the backend does', async () => {
    // Even without `merge`, the title must come from the stored copy, as the change names just the
    // text.
    await cache.saveOffline('notes', { _id: 'a', text: 'Mine' });
    expect((await cache.getDatabaseCollection('notes')).at(-1)).toEqual(record('a', { text: 'Mine' }));
  });

  it('keeps a deletion that came while the record was being saved', async () => {
    // Taken before the deletion, as when a save is already under way while the user deletes the
    // record.
    const since = Date.now();
    await cache.deleteOffline('notes', 'a');
    await cache.noteSaved('notes', record('a'), ['title'], since);
    expect(await titles(cache)).toEqual(['Title of b']);
    // Now the deletion is older than the save, so the saved record comes back, at the end of the
    // list.
    await cache.noteSaved('notes', record('a'), ['title'], Date.now() + 1);
    expect(await titles(cache)).toEqual(['Title of b', 'Title of a']);
  });

  // Leaves a mix of unsent work and mere copies behind, logs out, lets another user look, and then
  // returns as the first one.
  it('shows nobody the work of others, and gives it back at their next login', async () => {
    const note = await cache.saveOffline('notes', { title: 'Unsent' } as Partial<EntityBase>);
    // The status "pending" is what sets this mission apart from the copy written next: it survives
    // the logout, the copy does not.
    await cache.upsertInDatabaseCollection('missions', record('m', { status: 'pending' }));
    for (const list of ['missions', 'courses']) await cache.upsertInDatabaseCollection(list, record('copy'));
    for (const key of ['chart', `chat.waiting.${ida}.1`]) await keyValueStore.set(key, {});
    TestBed.inject(SessionService).clear();
    await TestBed.inject(DatabaseSyncService).clearDatabase();
    signIn('ben');
    expect([await titles(cache), await titles(cache, 'missions')]).toEqual([[], []]);
    // The waiting chat message, whose key names its user, outlives the logout; the entry "chart"
    // does not.
    expect(await keyValueStore.keys()).toEqual([`chat.waiting.${ida}.1`]);
    cache = openPage();
    signIn(ida);
    // The notes a and b were copies of the backend's records and are gone; just the work of this
    // user returns.
    expect([await titles(cache), await titles(cache, 'missions')]).toEqual([['Unsent'], ['Title of m']]);
    expect(await titles(cache, 'courses')).toEqual([]);
    expect(note._id).toMatch(/^offline_/);
  });

  it.each([false, true])('keeps files and drops what no database can hold (encrypted: %s)', async (isEncrypted) => {
    signIn(ida, isEncrypted);
    // A structured clone of a file drops properties that were added to it, so the tag comes back
    // only if it is stored separately.
    const picture = Object.assign(new File(['picture'], 'shelf.png', { type: 'image/png' }), { tag: 'documentuploader' });
    // The address of `sound` ends with the page that made it, so its content has to be stored. A
    // function and a page element cannot be cloned into a database.
    const written = { title: 'Shelf', picture, sound: URL.createObjectURL(picture), draw: () => 1, $elm$: document.body };
    await cache.saveOffline('notes', written);
    // Reads from storage; the old page would still have the file in memory.
    cache = openPage();
    signIn(ida, isEncrypted);
    const kept = (await cache.getDatabaseCollection('notes')).at(-1);
    expect(kept?.['picture']).toHaveProperty('tag', 'documentuploader');
    expect(Object.keys(kept ?? {})).toEqual(['title', 'picture', 'sound', '_id']);
    // Both come back as readable files, also the one that was given as an address.
    expect(await Promise.all([kept?.['picture'], kept?.['sound']].map((file) => (file as File).text()))).toEqual([
      ...['picture', 'picture'],
    ]);
  });

  it('goes on with work that the device does not take, which keeps nothing else from being stored', async () => {
    vi.spyOn(TestBed.inject(LogService), 'error').mockReturnValue();
    // Kept so that the replacement can pass on what it does not refuse. It has to be called on the
    // store itself, which is why the mock is a plain function with its own `this`.
    const put = IDBObjectStore.prototype.put;
    let isFull = false;
    // The database of a private window takes no files.
    const spy = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, value, key) {
      if (isFull || holdsFile(value)) throw new DOMException('', 'DataCloneError');
      return put.call(this, value, key);
    });
    const told = vi.fn();
    document.addEventListener('onlyInMemory', told);
    await cache.saveOffline('notes', { title: 'Film', film: new File(['film'], 'film.webm') });
    // One event for the film, which could not be stored; the text after it is stored normally.
    expect(told).toHaveBeenCalledOnce();
    await cache.saveOffline('notes', { title: 'Text' });
    // The film was written first but comes last: what is held in memory follows what is stored.
    expect(await titles(cache)).toEqual(['Title of a', 'Title of b', 'Text', 'Film']);
    expect(await TestBed.inject(LocalRecords).listsWithUnsentWork()).toEqual(['notes']);
    isFull = true;
    // Copies of the backend's records are refused, so that callers know that they are not stored.
    await expect(cache.updateDatabaseCollection('notes', [record('c')])).rejects.toThrow();
    // In contrast to the download above, the user's own change resolves although the database
    // refuses it, and is held in memory.
    await cache.saveOffline('notes', { _id: 'a', title: 'Mine' });
    expect(await titles(cache)).toContain('Mine');
    expect(await TestBed.inject(DatabaseSyncService).isWorkInMemory()).toBe(true);
    // A logout removes the copies, which makes room.
    isFull = false;
    // The refusal of files is still in force here, so this stores "Mine" but not the film.
    await TestBed.inject(DatabaseSyncService).clearDatabase();
    spy.mockRestore();
    cache = openPage();
    signIn(ida);
    // The film was held just in memory and went with the old page; a and b as downloaded were
    // removed by the logout.
    expect((await titles(cache)).sort()).toEqual(['Mine', 'Text']);
  });

  it('stores all of a write or nothing', async () => {
    // A `WeakMap` cannot be cloned, so the second record makes the write fail after a valid first
    // one.
    const unstorable = { _id: 'c', map: new WeakMap() };
    await expect(cache.updateDatabaseCollection('notes', [record('a', { title: 'New' }), unstorable])).rejects.toThrow();
    expect(await titles(cache)).toEqual(['Title of a', 'Title of b']);
    // The first check reads the page that failed, this one a new page: neither memory nor storage
    // may have the new title.
    expect(await titles(openPage())).toEqual(['Title of a', 'Title of b']);
  });

  it('keeps a record whose recognition model cannot be fetched', async () => {
    TestBed.inject(LogService).error = () => undefined;
    useModelCache(() => Promise.reject(new Error('No model')));
    const algorithm = { offline: true, model_json: 'model.json', model_type: 'shelf' };
    const form = record('form', { description: { slides: [{ items: [{ imageRecognitionAlgorithm: algorithm }] }] } });
    await cache.upsertInDatabaseCollection('notes', form);
    // A second write shows that the failed model does not block the list afterwards either.
    await cache.updateDatabaseCollection('notes', [record('d')]);
    expect(await titles(cache)).toEqual(['Title of a', 'Title of b', 'Title of form', 'Title of d']);
  });

  it('fetches a recognition model once for all forms that use it, and each version of it', async () => {
    const fetched: string[] = [];
    // Notes the location and returns nothing, in place of a real download.
    const getCachedDetectionModel = async (location: string) => void fetched.push(location);
    useModelCache(async () => ({ getCachedDetectionModel, keepFiles: async () => undefined }));
    const form = (_id: string, model_json: string) => {
      const imageRecognitionAlgorithm = { _id: 'shelf', offline: true, model_json };
      return record(_id, { description: { slides: [{ items: [{ imageRecognitionAlgorithm }] }] } });
    };
    // All three forms name the same algorithm id, so the id alone cannot decide: a and b share one
    // fetch, c needs its own for the other model file.
    await cache.updateDatabaseCollection('notes', [form('a', 'new.json'), form('b', 'new.json'), form('c', 'old.json')]);
    expect(fetched.filter((location) => /^(new|old)\.json$/.test(location)).sort()).toEqual(['new.json', 'old.json']);
  });

  it('knows what was created here, also by its final id', async () => {
    // This id has no offline prefix, so the prefix cannot be what marks the record as made here.
    // The record a was downloaded before and carries `_ect`, so it is left out.
    await cache.saveOffline('notes', record('new'), { isWhole: true });
    await cache.saveOffline('notes', record('a', { _ect: '2026-01-01T00:00:00.000Z' }), { isWhole: true });
    const made = cache.getAllOffline({ collectionName: 'notes', offlineOnly: true, noCount: true });
    expect(await firstValueFrom(made)).toMatchObject([{ _id: 'new' }]);
  });

  it('says what its records name, as the backend does', async () => {
    await cache.updateDatabaseCollection('locations', [record('lyon', { title: 'Lyon' })]);
    await cache.updateDatabaseCollection('user', [record('ada', { firstName: 'Ada', note: 'Not for lists' })]);
    // `locationRef` and `usersRef` are to be answered as `location` and `users`. Bob is not on the
    // device and keeps just his id.
    await cache.updateDatabaseCollection('memos', [record('task', { locationRef: 'lyon', usersRef: ['ada', 'bob'] })]);
    const [task] = (await firstValueFrom(cache.getAllOffline({ collectionName: 'memos', noCount: true }))) as EntityBase[];
    expect(task).toMatchObject({ location: { title: 'Lyon' }, users: [{ _id: 'ada', firstName: 'Ada' }, { _id: 'bob' }] });
    // Of a named user just some fields are copied into the answer; the note must not be among
    // them.
    expect(JSON.stringify(task)).not.toContain('Not for lists');
  });

  it('pages lists, with what was created here alone where asked', async () => {
    await cache.saveOffline('notes', { title: 'Here' } as Partial<EntityBase>);
    const ask = (options: object) => firstValueFrom(cache.getAllOffline({ collectionName: 'notes', ...options }));
    // Three notes exist, a, b and the new one. Skipping one and taking one gives b, while `count`
    // still tells all three.
    const page = await ask({ skip: 1, limit: 1 });
    expect(page).toMatchObject({ count: 3, data: [{ _id: 'b' }] });
    // With `noCount` the answer is the bare list, without the object around it.
    expect(await ask({ offlineOnly: true, noCount: true })).toMatchObject([{ title: 'Here' }]);
    // What callers do to an answer does not reach the copy.
    Object.assign((page as { data: EntityBase[] }).data[0], { title: 'Spoilt' });
    expect(await titles(cache)).toEqual(['Title of a', 'Title of b', 'Here']);
  });
});
