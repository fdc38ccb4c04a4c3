/*
 * Sends requests for archives and notes of photos to a test backend that is new for each test. An
 * archive is announced on a channel after the request has been answered, so the setup replaces the
 * publisher of the backend and gathers the messages of one channel in heard. zip starts an archive
 * and waits there for its final message; fetchNames then opens what that message points to. Mails
 * and stored records are read from the backend itself.
 */
import type { PhotosZipProgress } from '@contract/photos';
import { unzipSync } from 'fflate';
import { fileAddress } from '../media/addresses';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

const CHANNEL = 'photozip_1';
const own = { _tenantRef: 'garden' };

describe('photos', () => {
  let backend: TestBackend;
  let heard: PhotosZipProgress[];
  beforeEach(async () => {
    backend = await startTestBackend();
    heard = [];
    // Must be in place before an archive is asked for. Messages on other channels are dropped, and
    // void throws away the number that push returns.
    backend.realtime.publish = (_, channel, message) => void (channel === CHANNEL && heard.push(message as PhotosZipProgress));
    const photo = { ...own, title: 'Window', missiondescriptionRef: 'spring', _ect: new Date('2026-03-05T12:00') };
    const drawn = (word: string) => fileAddress('garden', `drawn-shelf-7577ff-${word}.jpg`);
    // Three photos are open to north-1, and the seller reads these: one and two with a file,
    // without with an address elsewhere. Hence 2 packed and 1 left, or 1 packed and 2 left when
    // the limit is 1.
    await backend.fill({
      missiondescriptions: [{ _id: 'spring', title: 'Spring: 1/2', ...own }],
      locations: ['lyon', 'nice'].map((_id) => ({ _id, title: `../${_id}`, ...own })),
      photos: [
        { ...photo, _id: 'one', value: drawn('a'), locationRef: 'lyon', _acl: acl(['north-1']) },
        { ...photo, _id: 'two', value: drawn('b'), locationRef: 'lyon', _acl: acl(['north-1']) },
        { ...photo, _id: 'three', value: drawn('a'), locationRef: 'nice', _acl: acl(['office']) },
        { ...photo, _id: 'without', value: 'https://else.example/x.jpg', locationRef: 'nice', _acl: acl(['north-1']) },
      ],
    });
  });
  afterEach(() => backend.stop());

  // Use it once in a test: heard is emptied only before the next one, so a second call could take
  // the final message of the first for its own.
  const zip = async (who: PersonName, options: object, query: object = {}) => {
    const params = { query, fields: [['location.title', 'address']], options, channel: CHANNEL };
    const { status } = await backend.call(who, 'POST', '/api/businesslogic/downloadPhotosZip', { params });
    expect(status).toBe(200);
    return vi.waitFor(() => {
      const last = heard.at(-1);
      if (!last?.url && !last?.error) throw new Error('It is not there yet');
      return last;
    });
  };
  const fetchNames = async (url: string) => {
    const answer = await backend.app.inject({ url: new URL(url).pathname });
    return answer.statusCode === 200 ? Object.keys(unzipSync(answer.rawPayload)).sort() : answer.statusCode;
  };

  it('packs those that somebody may read, a folder for each store, and tells where they are', async () => {
    const options = { oneFolderPerStore: true, mode: 'email', emails: ['seller@example.org'] };
    const { url = '', ...numbers } = await zip('seller', options);
    // The file of the third is elsewhere.
    expect(numbers).toEqual({ count: 2, total: 2, left: 1 });
    // Unfit characters are gone: ../lyon became the folder lyon, and Spring: 1/2 became Spring 1
    // 2. Both photos would have the same name, so one gets (2); it sorts first because a space
    // comes before a dot.
    expect(await fetchNames(url)).toEqual([
      'lyon/Spring 1 2 - Window - 2026-03-05 (2).jpg',
      'lyon/Spring 1 2 - Window - 2026-03-05.jpg',
    ]);
    expect(backend.mails).toMatchObject([{ to: ['seller@example.org'], links: [url] }]);
    const { body: jobs } = await backend.call('admin', 'POST', '/api/businesslogic/getJobDashboardUrl', { params: {} });
    expect((await backend.call(null, 'GET', new URL(jobs.data).pathname)).body).toContain('<td>seller</td>');
    // Changes the last hex digit of the name, 0 to 1 and others to 0, so the address surely
    // differs.
    expect(await fetchNames(url.replace(/[\da-f](?=\.zip)/, (last) => (last === '0' ? '1' : '0')))).toBe(404);
  });

  it('says how many do not fit into the file', async () => {
    expect(await zip('seller', { mode: 'notification' }, { limit: 1 })).toMatchObject({ count: 1, left: 2 });
    expect(backend.mails).toMatchObject([{ subject: expect.stringMatching(/^1 of 3 photos/) }]);
  });

  it('says when there is nothing to pack', async () => {
    // The failure comes as a message on the channel, after an answer of 200.
    expect(await zip('office', {}, { where: { _id: 'without' } })).toEqual({ error: 'PHOTOSNOTFOUND' });
  });

  it('knows the same picture by its fingerprint', async () => {
    const photos = backend.database.collection('photos');
    await photos.put(['four', 'five'].map((_id) => ({ ...photos.get('one')!, _id })));
    // The fingerprint is there only some time after put. Its length is checked first, or two
    // missing ones would pass as equal.
    await vi.waitFor(() => {
      const [four, five] = ['four', 'five'].map((id) => photos.get(id)?.['fingerprint']);
      expect(four).toHaveLength(32);
      expect(five).toBe(four);
    }, 10_000);
  });

  it('are written on by those who took them or judge them, in the answer and in their own record', async () => {
    const mission = { ...own, status: 'finished', ownerRef: 'else', _acl: acl(['north-1', 'north']) };
    await backend.fill({
      missions: [{ _id: 'm', ...mission }],
      missiondatas: [
        { _id: 'd', missionRef: 'm', ...own, shelf: { value: ['a.jpg', 'b.jpg'], extraData: { 1: { tags: ['x'] } } } },
      ],
      photos: [{ _id: 'b', missionRef: 'm', name: 'shelf', multiIndex: 1, ...own, _acl: acl(['north-1']) }],
    });
    const annotations = [{ type: 'dot', text: 'Here' }];
    const write = (who: PersonName) =>
      backend.call(who, 'POST', '/api/businesslogic/annotatePhoto', {
        params: { missionRef: 'm', name: 'shelf', multiIndex: 1, drawings: 'd.png', annotations },
      });
    expect((await write('seller')).status).toBe(403);
    expect((await write('manager')).status).toBe(200);
    const notes = { drawings: 'd.png', annotations };
    expect(backend.database.collection('missiondatas').get('d')).toMatchObject({
      shelf: { value: ['a.jpg', 'b.jpg'], extraData: { 1: { tags: ['x'], ...notes } } },
    });
    expect(backend.database.collection('photos').get('b')).toMatchObject(notes);

    // Whoever has read them before one of them was deleted still means the same photo.
    const later = (value: string) =>
      backend.call('manager', 'POST', '/api/businesslogic/annotatePhoto', {
        params: { missionRef: 'm', name: 'shelf', multiIndex: 2, value, drawings: 'later.png' },
      });
    // Index 2 is past the two values, but b.jpg is found by its value at index 1, so the record b
    // gets the drawing. For deleted.jpg neither leads to a photo.
    expect((await later('b.jpg')).status).toBe(200);
    expect(backend.database.collection('photos').get('b')).toMatchObject({ drawings: 'later.png' });
    expect((await later('deleted.jpg')).status).toBe(404);
  });
});
