/*
 * Starts a whole backend and checks that awkward values neither break the storage nor get mixed up
 * in it. The first test sends overlong and odd texts through the API, asks whether ordinary
 * requests still work, and then starts a second backend on the same data directory. The second
 * test goes to the database directly and reads back, one by one, records whose indexed values are
 * nearly alike.
 */
import { startTestBackend } from '../testing/test-backend';

/** What a key on disk must not be made of, and what sorts behind nearly everything. */
const ODD = ['x'.repeat(1990), 'x'.repeat(2036), `group_a\0${'9'.repeat(80)}`, 'half \ud800', '😀', '\uffff', '\udbff\udfff'];

it('lets no odd text from outside into a key: others go on, and the next start succeeds', async () => {
  let backend = await startTestBackend();
  const { dataDir } = backend.settings;
  const ask = (path: string, body: object) => backend.call('seller', 'POST', `/api/${path}`, body);
  for (const odd of ODD) {
    const answers = [
      await ask('businesslogic/realtimeHistory', { params: { channels: [odd], start: odd, end: odd } }),
      await ask('businesslogic/callEnter', { params: { room: odd, people: [] } }),
      await ask('locations_store/query', { where: { _id: odd } }),
      await ask('missions/query', { where: { _id: odd, locationRef: odd, tags: odd } }),
      await backend.call('admin', 'POST', '/api/armodel', { targetId: odd, title: odd }),
    ];
    // A refusal is as good as an answer here; what must not happen is a failure of the server.
    expect(answers.every(({ status }) => status < 500)).toBe(true);
  }
  expect((await ask('missions/query', { where: {} })).status).toBe(200);
  expect((await ask('businesslogic/realtimeHistory', { params: { channels: [ODD[0]] } })).status).toBe(400);
  await backend.app.close();
  backend = await startTestBackend({ dataDir });
  expect(backend.database.collectionNames()).toContain('armodel');
  await backend.stop();
});

it('keeps records apart whose states and stores only look alike', async () => {
  const backend = await startTestBackend();
  const missions = backend.database.collection('missions');
  const states = [undefined, null, '', 'a\nb', 'a', true, 7, 'x'.repeat(300)];
  // From `m3` on the places are longer than 100 characters and begin alike, so `asValue` gives
  // them one and the same text.
  await missions.put(
    states.map((status, at) => ({ _id: `m${at}`, _tenantRef: 'garden', status, locationRef: `a\n${'b'.repeat(at * 40)}` })),
  );
  for (const [at, status] of states.entries()) {
    const found = await missions.read({ status: status ?? null, locationRef: `a\n${'b'.repeat(at * 40)}` }, 'garden');
    expect(found.map(({ _id }) => _id)).toEqual([`m${at}`]);
  }
  await backend.stop();
});
