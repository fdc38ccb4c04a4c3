/*
 * Follows uploaded files after the record or message that showed them was deleted. A deletion
 * leaves a note in deletedFiles, and a later look closes the file, keeps it open because something
 * else names it, or deletes it once it has been closed for long enough. The tests call look
 * themselves and pass a later time instead of waiting. They have to wait for the note first, since
 * without one a look does nothing.
 */
import type { EntityBase } from '@contract/wire';
import { Readable } from 'node:stream';
import type { LocalDatabase } from '../../database/database';
import { fileAddress } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { DeletedFiles, noteFilesOf } from './deleted-files';

const DAY = 24 * 60 * 60 * 1000;
const own = { _tenantRef: 'garden', _acl: acl(['all']) };

describe('the photo of a deleted comment', () => {
  let backend: TestBackend;
  let files: DeletedFiles;
  let photo: string;
  let comment: string;
  // Each test needs a new backend and a new DeletedFiles, which remembers when it last looked. The
  // store uses the data directory of the backend, so both see the same file.
  beforeEach(async () => {
    backend = await startTestBackend();
    const store = new FileStore(backend.settings.dataDir);
    files = new DeletedFiles(backend.database as LocalDatabase, store);
    photo = fileAddress('garden', (await store.keep('garden', Readable.from(['a']), 'a.txt')).name);
    await backend.fill({ feeds: [{ _id: 'post', ...own }] });
    const { body } = await backend.call('seller', 'POST', '/api/feedsComments', { feedRef: 'post', text: 'Look', media: photo });
    comment = body._id;
  });
  afterEach(() => backend.stop());

  const opens = async () => {
    const { statusCode, headers } = await backend.app.inject({ url: new URL(photo).pathname });
    // Nobody remembers that it was closed.
    if (statusCode === 404) expect(headers['cache-control']).toBe('no-store');
    return statusCode === 200;
  };
  // The note is written by a change listener, perhaps after the answer to the request. Exactly one
  // is expected, so an earlier look must have cleared any older note.
  const remove = async () => {
    expect((await backend.call('seller', 'DELETE', `/api/feedsComments/${comment}`)).status).toBe(200);
    await vi.waitFor(() => expect(backend.database.collection('deletedFiles').all()).toHaveLength(1));
  };
  const put = (name: string, record: object) =>
    backend.database.collection(name).put([{ ...own, ...record } as unknown as EntityBase]);
  // The address of a smaller picture has one more part in its path but the same file id, and the
  // id is what counts.
  const small = () => photo.replace('/upload/', '/upload/w_200,c_fill/');

  it('no longer opens, opens again with the comment, and ends with the last backup', async () => {
    await remove();
    // Deleting the comment only leaves a note. The file closes with the next look.
    expect(await opens()).toBe(true);
    await files.look();
    expect(await opens()).toBe(false);

    // The history still has the deleted comment. Putting it back names the photo again, so the
    // next look opens the file and removes the note.
    const [row] = backend.database.collection('feedsComments').history(comment);
    await put('feedsComments', row!.doc);
    await files.look();
    expect(await opens()).toBe(true);

    await remove();
    await files.look();
    // The look before closed the file, and 31 days are longer than a closed file is kept, so now
    // it is deleted. The comment that is put back afterwards names a file that is gone, and there
    // is no note left to work on.
    await files.look(Date.now() + 31 * DAY);
    await put('feedsComments', row!.doc);
    await files.look();
    expect([await opens(), backend.database.collection('deletedFiles').all()]).toEqual([false, []]);
  });

  it('no longer opens with the last to-do that shows it', async () => {
    await put('missions', { _id: 'todo', todo: { values: [{ imageData: photo }] } });
    await remove();
    await files.look();
    expect(await opens()).toBe(true);
    // The look above dropped the note because the to-do named the photo. Only this deletion writes
    // a new one, and without it the file would stay open.
    await backend.database.collection('missions').delete(['todo']);
    await vi.waitFor(() => expect(backend.database.collection('deletedFiles').all()).toHaveLength(1));
    await files.look();
    expect(await opens()).toBe(false);
  });

  it('ends with all that it was attached to, and its own record with it', async () => {
    // This record holds the address of the photo, while the post and the article name only the id
    // of the record. By itself it does not keep the file open.
    const { _id: file } = (await backend.call('seller', 'POST', '/api/files', { _downloadURL: photo, group: ['all'] })).body;
    const attach = () => put('feeds', { _id: 'news', documentsRef: [file] });
    // Deletes one record that names the file, then tells whether the photo still opens after a
    // look.
    const without = async (name: string, id: string) => {
      await backend.database.collection(name).delete([id]);
      await vi.waitFor(() => expect(backend.database.collection('deletedFiles').all()).toHaveLength(1));
      await files.look();
      return opens();
    };
    await attach();
    await put('questions', { _id: 'article', documentRef: file });
    expect(await without('feedsComments', comment)).toBe(true);
    expect(await without('feeds', 'news')).toBe(true);
    expect(await without('questions', 'article')).toBe(false);
    const own = async () => (await backend.call('seller', 'GET', '/api/files')).body.length;
    // The record went into the archive when the file closed, so it is no longer listed.
    expect(await own()).toBe(0);
    // The post names the record and not the photo, and that is enough to open the file and bring
    // the record back from the archive.
    await attach();
    await files.look();
    expect([await opens(), await own()]).toEqual([true, 1]);
    await without('feeds', 'news');
    await files.look(Date.now() + 31 * DAY);
    const places = ['files', 'file_archive'].map((name) => backend.database.collection(name).get(file));
    expect([await opens(), ...places]).toEqual([false, undefined, undefined]);
  });

  // The rows hold functions because the photo has no address until beforeEach has run. The encoded
  // address needs decoding: the "2f" of a "%2f" right before an id looks like a part of it, so a
  // match of 24 signs would start too early and miss the last two.
  it.each<[string, () => Promise<unknown>]>([
    ['the answers of a copied mission', () => put('missiondatas', { shelf: { value: [photo], fieldType: 'multiphotos' } })],
    ['a small picture in the words of an article', () => put('questions', { text: `<p><img src="${small()}"></p>` })],
    [
      'an address within another one',
      () => put('memos', { text: `https://viewer.example/?file=${photo.replaceAll('/', '%2f')}` }),
    ],
    ['a campaign in the archive', () => put('missiondescription_archive', { slides: [{ items: [{ image: photo }] }] })],
    [
      'a message that was forwarded',
      () =>
        (backend.database as LocalDatabase).messages.append('garden', 'group_1', {
          message: { img: small() },
          timetoken: `${Date.now()}0000`,
        }),
    ],
  ])('stays for %s', async (_, name) => {
    // The other record has to be there before the look, or the file would close.
    await name();
    await remove();
    await files.look();
    expect(await opens()).toBe(true);
  });
});

it('is not kept busy by addresses that lead to no file', async () => {
  const backend = await startTestBackend();
  const start = '/cloudinary/garden/upload/';
  const ids = Array.from({ length: 1000 }, (_, number) => String(number).padStart(24, '0'));
  // The text repeats the address 50,000 times without an id, and the title has 1,000 well-formed
  // ids without a file. Neither may leave a note.
  await noteFilesOf(backend, 'garden', { text: start.repeat(50_000), title: ids.map((id) => start + id).join(' ') });
  expect(backend.database.collection('deletedFiles').all()).toEqual([]);
  await backend.stop();
});

it('closes the photo of a deleted message', async () => {
  const backend = await startTestBackend();
  const store = new FileStore(backend.settings.dataDir);
  const database = backend.database as LocalDatabase;
  const { name } = await store.keep('garden', Readable.from(['a']), 'a.txt');
  await backend.fill({ channels: [{ _id: 'team', channel: 'group_1', usersRef: ['seller'], ...own }] });
  const timetoken = `${Date.now()}0000`;
  await database.messages.append('garden', 'group_1', {
    message: { sender_id: 'seller', img: `http://garden.localhost/cloudinary/garden/upload/${name}` },
    timetoken,
  });
  // Erasing a message leaves a note just as deleting a record does. The host in its address
  // doesn't matter, as only the path is compared.
  await backend.realtime.erase(backend.caller('seller'), 'group_1', [timetoken]);
  await vi.waitFor(() => expect(database.collection('deletedFiles').all()).toHaveLength(1));
  await new DeletedFiles(database, store).look();
  expect((await backend.app.inject({ url: `/cloudinary/garden/upload/${name}` })).statusCode).toBe(404);
  await backend.stop();
});
