/*
 * Runs the limits on disk room, and the notices of noteRoom, against a made-up amount of free
 * space. The mocked statfs reports disk.free, so a test fills or empties the disk by setting that
 * number. It is shared by the whole file: each test that lowers it raises it to 100 gigabytes
 * again, and the third one reckons with that amount. What was taken for one user also counts on
 * within a test, so the order of the steps matters.
 */
import { acl, startTestBackend } from '../../testing/test-backend';
import type { Refusal } from '../../http/errors';
import { inRoomAsItArrives, mayFollow, takeDatabase } from '../../work/disk-room';
import { usageOf } from '../../work/usage';
import { noteRoom } from './disk.module';

const [GIGABYTE, DAY] = [1024 ** 3, 24 * 60 * 60 * 1000];

/**
 * Hoisted above the imports, because the mock below needs this object before any module that asks
 * for the free room is loaded.
 */
const disk = vi.hoisted(() => {
  // Specs before this one may have loaded what looks at the real disk.
  vi.resetModules();
  return { free: 100 * 1024 ** 3 };
});
vi.mock('node:fs/promises', async (load) => ({
  ...(await load<object>()),
  // With blocks of one byte, bavail is the number of free bytes, and disk.free can be set in
  // bytes.
  statfs: () => Promise.resolve({ bavail: disk.free, bsize: 1 }),
}));

it('keeps the last gigabyte for the database, and half of the rest for others, however much somebody sends at once', async () => {
  const place = { dataDir: 'data' };
  let least = (disk.free = 8 * GIGABYTE);
  // Sixty pieces of 16 MiB make 960 MiB, a little less than a gigabyte.
  const film = async function* () {
    const piece = Buffer.alloc(GIGABYTE / 64);
    for (let at = 0; at < 60; at++) yield await Promise.resolve(piece);
  };
  // Plays the disk as well: each piece that is let through lowers the free room at once, and a
  // refused film gives back what it had taken, as if its unfinished file were deleted.
  const send = async (userId: string) => {
    let stored = 0;
    try {
      for await (const { length } of inRoomAsItArrives(place, { userId }, film())) {
        stored += length;
        disk.free -= length;
        least = Math.min(least, disk.free);
      }
      return 'stored';
    } catch (error) {
      disk.free += stored;
      return (error as Refusal).name;
    }
  };
  // Nine films at once would need about 8.4 of the 8 gigabytes. Some must be refused while more
  // than 3 gigabytes stay free, so that a colleague's film still fits.
  const sent = await Promise.all(Array.from({ length: 9 }, () => send('greedy')));
  expect(sent).toContain('InsufficientStorage');
  expect(least).toBeGreaterThan(3 * GIGABYTE);
  expect(await send('colleague')).toBe('stored');
  // Nine different people stay below what one person may take, so here it is the last gigabyte
  // that has to stop them.
  await Promise.all(Array.from({ length: 9 }, (_, at) => send(`other${at}`)));
  expect(least).toBeGreaterThan(GIGABYTE);

  // People still tick off their work on a full disk, and nobody fills it up that way.
  disk.free = GIGABYTE / 2;
  expect(await send('late')).toBe('InsufficientStorage');
  // Each tick takes 10,000 bytes in the name of the user for whom it runs: 2000 of them, 20 MB,
  // are too much for one person, but do not count against a colleague.
  const tick = (userId: string) => usageOf({ userId }).run(() => takeDatabase(place, 10_000));
  expect(() => Array.from({ length: 2000 }, () => tick('greedy'))).toThrow('no room');
  expect(() => tick('colleague')).not.toThrow();
  // Once there is room again, also what is large finds it.
  disk.free = 100 * GIGABYTE;
  // takeDatabase throws at once, while statfs answers through a promise, so the new room is
  // noticed only a little later and the test has to try again.
  const save = () => usageOf({ userId: 'colleague' }).run(() => takeDatabase(place, 100_000));
  await vi.waitFor(() => expect(save).not.toThrow());
});

it('takes short records on a full disk, however many are written together, and what the backend notes by itself', async () => {
  const backend = await startTestBackend();
  disk.free = GIGABYTE / 2;
  const write = (lengths: number[], isSilent = false) =>
    usageOf({ userId: 'seller' }).run(() => {
      const memos = lengths.map((length, at) => ({ _id: `memo${at}`, _tenantRef: 'garden', text: 'x'.repeat(length) }));
      return backend.database.collection('memos').put(memos, { userId: 'seller', isSilent });
    });
  // Repeated until the full disk has been noticed; before that the write may still succeed.
  await vi.waitFor(() => expect(write([20_000])).rejects.toThrow('no room'));
  // Together these are longer than the 20,000 characters just refused: the length of each record
  // counts, not their sum.
  expect(await write([9000, 9000, 9000])).toHaveLength(3);
  expect(await write([20_000], true)).toHaveLength(1);
  disk.free = 100 * GIGABYTE;
  await backend.stop();
});

it('lets thousands of records follow what somebody has changed, and him wait when they have become too much', async () => {
  const long = 10 * 1024 ** 2;
  // Each call asks for 20 MiB on behalf of the translator; growth tells whether the record becomes
  // longer or shorter.
  const follow = (growth: number) => mayFollow('translator', 2 * long, growth, false);
  const write = (userId: string) => usageOf({ userId }).run(() => takeDatabase({ dataDir: 'data' }, 10_000));
  // The colleague's write comes first and throws as long as the disk still seems full, so no
  // failed try of it counts for the translator.
  await vi.waitFor(() => {
    write('colleague');
    expect(follow(long)).toBe(true);
  });
  // Begins at one for the call that has just succeeded above.
  let count = 1;
  while (follow(long)) count++;
  // Half of the disk's free room, and half a gigabyte.
  expect((count * 2 * long) / GIGABYTE).toBeCloseTo((100 - 1.3 + 0.5) / 2, 1);
  // Whoever is taken out of the readers of a record must not stay.
  expect(follow(-100)).toBe(true);
  // What followed his changes counts as his own, so even a short write of his is refused now.
  expect(() => write('translator')).toThrow('no room');
  expect(() => write('colleague')).not.toThrow();
});

it('lets a record that is too long become shorter, and the backend go on with it', async () => {
  const backend = await startTestBackend();
  await backend.fill({ memos: [{ _id: 'long', _tenantRef: 'garden', _acl: acl(['all']), title: 'x'.repeat(9_000_000) }] });
  const statusFor = async (length: number) =>
    (await backend.call('seller', 'PATCH', '/api/memos/long', { title: 'x'.repeat(length) })).status;
  const memos = backend.database.collection('memos');
  await memos.put([{ ...memos.get('long')!, status: 'archived' }]);
  // The order matters, as each length is compared with the one stored before: 4,600,000 is shorter
  // than the first title, but longer than the 4,500,000 just saved, and is refused.
  expect([await statusFor(4_500_000), await statusFor(4_600_000), await statusFor(4_200_000)]).toEqual([200, 413, 200]);
  await backend.stop();
});

it('tells those who run the server or a company for how many days the disk lasts, in time and once at each step', async () => {
  const backend = await startTestBackend();
  let day = 0;
  // Notes the room twice a day, at 8 and at 14 o'clock UTC, so that a second look on the same day
  // must not tell people again. The day counts on through both loops.
  const pass = async (room: number) => {
    const morning = Date.UTC(2030, 0, 1, 8) + day++ * DAY;
    for (const time of [morning, morning + DAY / 4]) await noteRoom(backend, room * GIGABYTE, new Date(time));
  };
  // Each day takes a gigabyte, until there is a larger disk.
  for (let room = 100; room > 0; room--) await pass(room);
  // The jump from 1 to 900 adds nothing to the pace, which stays near a gigabyte a day. With some
  // 900 days left the last step told is forgotten, and no new one is reached.
  for (let room = 900; room > 880; room--) await pass(room);
  const notices = backend.database.collection('notifications').all('garden');
  expect(notices.map(({ _acl }) => _acl?.groups.r)).toContainEqual(['admin', 'office']);
  expect(notices.map(({ params }) => (params as { smart_count: number }).smart_count)).toEqual([90, 60, 30, 14, 7, 3, 1]);
  const [mail] = backend.mails.filter(({ kind }) => kind === 'mail');
  expect(mail?.content).toMatchObject({
    body: expect.stringMatching(/^If as much is added as lately, it lasts for 90 more days/),
  });
  // Counts different recipients over all mails, so that seven notices to the same people do not
  // raise the number.
  expect(new Set(backend.mails.flatMap(({ to }) => to)).size).toBe(4);
  await backend.stop();
});
