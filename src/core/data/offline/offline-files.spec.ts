/*
 * Checks which files reach the key-value store, under which keys, and when they leave it again.
 * The services are the real ones from TestBed, while fetch, the log and the native calls that
 * would touch photos are replaced. The tests about records set a random user in the session, write
 * the records through CacheService, let SyncedFiles.keep bring the store in line with them and
 * then compare its keys. The store outlives a single test, so it is emptied before each one, and a
 * test that sets a user clears the session at its end.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { keyValueStore } from '@core/platform/key-value-store';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import type { HostBridge } from '@helpers/host-bridge';
import '@models/question.model';
import { firstValueFrom } from 'rxjs';
import { CacheService } from './cache.service';
import { DatabaseSyncService } from './database-sync.service';
import { LocalRecords, WHOLE_LISTS } from './local-records';
import { SyncedFiles } from './synced-files';

/**
 * The replaced fetch cuts this off, so that `fetched` holds bare names. Addresses under the page's
 * own origin stay whole there.
 */
const AT = 'https://media.example/upload/';
const PHOTOS = 'file:///storage/emulated/0/Android/data/images/';

describe('The files of the local copy', () => {
  let cache: CacheService;
  let fetched: string[];
  // Leaves out the notes about fetched files, which share the store with the files themselves.
  // Other keys stay in, which is how the draft shows up further down. Sorted, so that the order of
  // fetching plays no part.
  const keptFiles = async () => (await keyValueStore.keys()).filter((key) => !key.startsWith('fetched for ')).sort();

  beforeEach(async () => {
    cache = TestBed.inject(CacheService);
    await keyValueStore.clear();
    Object.assign(TestBed.inject(LogService), { log: () => undefined, error: () => undefined });
    fetched = [];
    vi.spyOn(window, 'fetch').mockImplementation((url, init) => {
      // Noted before the signal is looked at, so that even a request that starts out aborted would
      // show up in `fetched`.
      const name = String(url).replace(AT, '');
      fetched.push(name);
      init?.signal?.throwIfAborted();
      return Promise.resolve(new Response(name, { status: name.startsWith('gone') ? 404 : 200 }));
    });
  });

  afterEach(() => vi.restoreAllMocks());

  it('are fetched once, but for those that fail', async () => {
    const urls = ['shelf.png', 'gone.png', 'film.3gp?token=1', 'shelf.png'].map((name) => AT + name);
    const onEach = vi.fn();
    await cache.cacheFilesForOffline(urls, onEach);
    await cache.cacheFilesForOffline(urls.slice(0, 2));
    // The shelf stands twice in the first list and once in the second, but is fetched once. The
    // file that got a 404 was not kept, so the second call tries it again. The 3gp film is asked
    // for as mp4, with its query.
    expect(fetched).toEqual(['shelf.png', 'gone.png', 'film.mp4?token=1', 'gone.png']);
    // Four entries give four calls, though one is a double and one fails; otherwise a progress
    // display would stop short of its total.
    expect(onEach).toHaveBeenCalledTimes(4);
    expect(await keptFiles()).toEqual(['film.mp4', 'shelf.png']);
    expect(await keyValueStore.get('shelf.png')).toMatch(/^data:.*;base64,/);
    // The list may hold doubles and names that were never kept; neither may make the cleaning
    // fail.
    await cache.cleanFilesFromCache([...urls, `${AT}never.png`]);
    expect(await keptFiles()).toEqual([]);
  });

  it('are asked for with the token that opens those of secured tenants', async () => {
    const root = document.createElement('zux-app') as HTMLElement & HostBridge;
    // Of this cookie only the part before the semicolon goes into the address, as its query. The
    // key of the kept file has no trace of it.
    root.getSession = () => ({ tenant: { securedDoc: true }, cookie: '__cld_token__=exp=1;domain=media.example' });
    document.body.append(root);
    const url = `${location.origin}/cloudinary/t1/upload/shelf.png`;
    await cache.cacheFilesForOffline([url]);
    // Taken out before the expectations, so that a failing one does not leave a secured tenant in
    // the page for the tests that follow.
    root.remove();
    expect(fetched).toEqual([`${url}?__cld_token__=exp=1`]);
    expect(await keptFiles()).toEqual(['shelf.png']);
  });

  it('come with what shows them, and go when nobody on the device needs them any more', async () => {
    const [files, session] = [TestBed.inject(SyncedFiles), TestBed.inject(SessionService)];
    const form = (_id: string, isKeptAhead: boolean, ...names: string[]) => ({
      _id,
      isKeptAhead,
      slides: [{ items: names.map((name) => ({ type: 'document', document: { _downloadURL: AT + name } })) }],
    });
    const users = [crypto.randomUUID(), crypto.randomUUID()];
    // Makes the given forms the whole copy of one user. The user has to be set first, as the
    // following calls work for the user of the session; then the rows he had are removed before
    // the new ones are written.
    const keepAs = async (user: string, ...forms: object[]): Promise<string[]> => {
      session.userId = user;
      const ids = (await cache.getDatabaseCollection('missiondescriptions')).map(({ _id }) => _id);
      await cache.cleanupDeletedDatabaseCollection('missiondescriptions', ids);
      await cache.updateDatabaseCollection('missiondescriptions', forms as EntityBase[]);
      expect(await files.keep()).toBe(true);
      return keptFiles();
    };
    // Nobody has begun the second mission, so its film does not use up the user's data yet.
    const all = [form('a', false, 'plan.pdf', 'film.mp4'), form('b', true, 'shelf.png', 'long.mp4')];
    expect(await keepAs(users[0], ...all)).toEqual(['film.mp4', 'plan.pdf', 'shelf.png']);
    // The second user needs only the plan, but the files of the first stay, and the plan is not
    // fetched a second time.
    expect(await keepAs(users[1], form('c', false, 'plan.pdf'))).toEqual(['film.mp4', 'plan.pdf', 'shelf.png']);
    expect(fetched.sort()).toEqual(['film.mp4', 'plan.pdf', 'shelf.png']);
    await keyValueStore.set('a draft', 'stays');
    // The film goes, as its form is gone and nobody else shows it. The plan stays for the second
    // user, and the draft because it was never a file of a record.
    expect(await keepAs(users[0], all[1])).toEqual(['a draft', 'plan.pdf', 'shelf.png']);
    // Now nobody needs the plan any more, while the shelf still belongs to a form of the first
    // user.
    expect(await keepAs(users[1])).toEqual(['a draft', 'shelf.png']);
    session.clear();
  });

  it('are also those of open to-dos and requests, and of answers with which people go on', async () => {
    const session = TestBed.inject(SessionService);
    session.userId = crypto.randomUUID();
    const file = (name: string): string => `${location.origin}/cloudinary/t1/upload/${name}`;
    await cache.updateDatabaseCollection('missions', [
      { _id: 'a', todo: { values: [{ fieldValue: [file('shelf.jpg')] }] } },
      { _id: 'b', isKeptAhead: true, serviceData: { door: { value: file('door.jpg') }, film: { value: file('door.mp4') } } },
    ]);
    await TestBed.inject(MissionKeeper).supplyAnswers([
      { _id: 'c', missionRef: 'a', window: { value: [file('window.jpg')] } } as never,
    ]);
    await TestBed.inject(SyncedFiles).keep();
    // The window comes from an answer that points to mission "a". The film of "b" is absent, as
    // that record is kept ahead like the second form above.
    expect(await keptFiles()).toEqual(['door.jpg', 'shelf.jpg', 'window.jpg']);
    session.clear();
  });

  it('are those of what was read last, which is found in its lists', async () => {
    const [files, session] = [TestBed.inject(SyncedFiles), TestBed.inject(SessionService)];
    session.userId = crypto.randomUUID();
    const file = (name: string, more = {}) => ({ _id: name, _filename: name, _downloadURL: AT + name, ...more });
    const origin = 'document';
    // The lists as they come: an article names its document, and the film is too long to be kept.
    await cache.updateDatabaseCollection('filesFolders', [
      { _id: 'safety', name: 'Safety', fftype: 'folder' },
      file('unread.pdf', { origin, fftype: 'file' }),
    ]);
    await cache.updateDatabaseCollection(WHOLE_LISTS, [{ _id: 'filesFolders' }]);
    await files.noteRead('files', file('first.pdf', { origin }));
    // Awaited one by one, because the order of reading decides which file has to go first.
    for (let at = 0; at < 27; at++) await files.noteRead('files', file(`${at}.pdf`, { origin }));
    await files.noteRead('files', file('film.mp4', { origin, size: 30_000_000 }));
    const article = { _id: 'fire', isWiki: true, documentRef: 'plan.pdf', userRef: 'ada' };
    await files.noteRead('questions', { ...article, document: file('plan.pdf') });
    await cache.updateDatabaseCollection('questions', [article]);
    expect(await files.keep()).toBe(true);
    // These are first.pdf, the 27 numbered files and the document of the article: 1 + 27 + 1 = 29.
    // The film is not among them.
    expect(await keptFiles()).toHaveLength(29);
    await files.noteRead('files', file('last.pdf', { origin }));
    await files.keep();
    // One more file read pushes out first.pdf, the oldest. The pattern wants four letters in a
    // row, which hides the numbered files.
    expect((await keptFiles()).filter((name) => /[a-z]{4}/.test(name.split('.')[0]))).toEqual(['last.pdf', 'plan.pdf']);

    const read = async (collectionName: string) =>
      (await firstValueFrom(cache.getAllOffline({ collectionName, limit: -1, noCount: true }))) as EntityBase[];
    const [documents, recent, articles] = await Promise.all(['filesFolders', 'files', 'questions'].map(read));
    // With an origin there are first.pdf, 27 numbered files, the film and last.pdf, which makes
    // 30, and unread.pdf from the list as the 31st. The folder is the 32nd row. So first.pdf is
    // still listed, although its content is no longer kept.
    expect([documents.length, recent.filter((row) => row['origin']).length]).toEqual([32, 31]);
    await cache.noteGone('files', ['last.pdf']);
    expect(await read('filesFolders')).toHaveLength(31);
    // The article was stored with a mere documentRef; its document comes from what was noted when
    // it was read.
    expect(articles).toMatchObject([{ document: { _filename: 'plan.pdf' } }]);
    session.clear();
  });

  it('that were taken here leave a day after they were sent, or with their user, unless a record still names them', async () => {
    const [files, session] = [TestBed.inject(SyncedFiles), TestBed.inject(SessionService)];
    session.userId = crypto.randomUUID();
    const remove = vi.spyOn(nativeBridge().files, 'remove').mockResolvedValue();
    // Sets up a photo as it stands after sending: a note with the time under the owner's name, and
    // the path under the photo's own name. 25 hours lie beyond the day of grace, 1 hour within it.
    const sent = async (name: string, hoursAgo: number) => {
      const note = { file: PHOTOS + name, time: Date.now() - hoursAgo * 3_600_000 };
      await keyValueStore.set(`sent for ${TestBed.inject(LocalRecords).owner}/${name}`, note);
      await keyValueStore.set(name, note.file);
    };
    await Promise.all([sent('old.jpg', 25), sent('new.jpg', 1), sent('named.jpg', 25)]);
    await cache.updateDatabaseCollection('missiondatas', [{ _id: 'a', value: { shelf: { value: [`${PHOTOS}named.jpg`] } } }]);
    await files.keep();
    // A second run must not remove the same photo again.
    await files.keep();
    expect(remove.mock.calls).toEqual([[`${PHOTOS}old.jpg`]]);
    // The notes end in ".jpg" too, but have a slash in their keys.
    expect((await keyValueStore.keys()).filter((key) => key.endsWith('.jpg') && !key.includes('/')).sort()).toEqual(['named.jpg', 'new.jpg']); // prettier-ignore
    // Nobody would know of them after a logout.
    await TestBed.inject(DatabaseSyncService).clearDatabase();
    // Skips the call for old.jpg. The new photo goes without waiting for its day to end, while the
    // one that a record names is still spared.
    expect(remove.mock.calls.slice(1)).toEqual([[`${PHOTOS}new.jpg`]]);
    session.clear();
  });

  it('that were taken for a mission leave with their user, also when he has given it back', async () => {
    const [keeper, session, { files }] = [TestBed.inject(MissionKeeper), TestBed.inject(SessionService), nativeBridge()];
    session.userId = crypto.randomUUID();
    // A plain property, which restoreAllMocks does not put back; hence the assignment at the end
    // of the test.
    const { native } = runtime;
    runtime.native = true;
    vi.spyOn(files, 'folder').mockResolvedValue(PHOTOS);
    const remove = vi.spyOn(files, 'remove').mockResolvedValue();
    const photoOf = (_id: string) => ({ shelf: { value: [`${PHOTOS}${_id}.jpg`] } }) as object;
    for (const _id of ['given-back', 'begun']) await keeper.addMissionDataToCache({ _id }, photoOf(_id));
    await keeper.cleanupMissionCacheById('given-back');
    await TestBed.inject(DatabaseSyncService).clearDatabase();
    // Only the photo of the mission that was given back is removed; the one of the mission still
    // begun is left alone.
    expect(remove.mock.calls).toEqual([[`${PHOTOS}given-back.jpg`]]);
    runtime.native = native;
    session.clear();
  });

  it('are all fetched anew for a course, until the user stops it', async () => {
    const controller = new AbortController();
    const urls = ['film.avi', 'b.png', 'c.png', 'd.png'].map((name) => AT + name);
    // The mock already counts the call under way, so the second call aborts, after two of four
    // files.
    const onEach = vi.fn((total: number) => (onEach.mock.calls.length === 2 ? controller.abort() : total));
    const run = cache.cacheFilesForOfflinePromise(urls, onEach, 4, controller);
    await expect(run).rejects.toHaveProperty('name', 'AbortError');
    // The third file was not even asked for.
    expect(fetched).toEqual(['film.mp4', 'b.png']);
    const owner = `fetched for ${TestBed.inject(LocalRecords).owner}`;
    // What came before the stop remains, each file with a note for its owner. The film keeps its
    // own ending in the key, though it was fetched as mp4.
    expect((await keyValueStore.keys()).sort()).toEqual(['b.png', `${owner}/b.png`, `${owner}/film.avi`, 'film.avi']);
  });

  it('are those that a form shows, each once', () => {
    const file = (name: string) => ({ _downloadURL: AT + name });
    const fields = [
      { type: 'document', document: file('1.pdf') },
      { type: 'image', imagesCarousel: [`${AT}2.png`, `${AT}1.pdf`] },
      { type: 'imagetagging', image: file('3.png'), explanationDocument: file('4.pdf') },
      { type: 'information', value: `<img src="${AT}5.png?a=1&amp;b=2"> <a href="https://shop.example/page">`, description: 'x' },
      { type: 'selectimage', values: [{ file: `${AT}6.png` }, {}], images: [file('7.png')] },
      { type: 'swipecards', images: [file('8.png')], instructionsDocument: file('8.pdf') },
      { type: 'videoplayer', videoData: `${AT}9.mp4`, subtitles: [file('10.vtt'), { _downloadURL: '' }] },
      { type: 'text', description: `See ${AT}11.mp4.`, explanation: null },
      { type: 'connect', values: [['Shelf', `${AT}12.png`], [`${AT}13.png`]] },
      { type: 'imagecollection', complexImageCollectionValues: [{ image: `${AT}14.png`, description: 'x' }] },
      { type: 'scratch', scratchValues: [{ image: file('15.png') }, { text: 'Well done' }] },
      { type: 'videoplayer', videoData: file('16.mp4') },
      // Forms that were read from a sheet have no list of pictures.
      { type: 'image', image: file('17.png') },
    ];
    // The empty object is a slide without items, which has to be passed over.
    const names = cache.getFilesToCacheForOffline([{ items: fields.slice(0, 4) }, {}, { items: fields.slice(4) }]);
    // The order is that of the fields, and 1.pdf, named twice, comes once. The link to a page, the
    // empty address and the entries without a file add nothing. In texts "&amp;" is read as "&",
    // and the full stop after 11.mp4 does not belong to the address.
    expect(names.map((url) => url.replace(AT, ''))).toEqual([
      ...['1.pdf', '2.png', '3.png', '4.pdf', '5.png?a=1&b=2', '6.png', '7.png', '8.png', '8.pdf', '9.mp4', '10.vtt', '11.mp4'],
      ...['12.png', '13.png', '14.png', '15.png', '16.mp4', '17.png'],
    ]);
  });
});
