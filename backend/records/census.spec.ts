import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { atOnce } from '../work/turns';
import { censusOf, countAhead } from './census';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

/** More than are read rather than looked up. */
const MANY = 4000;

it('knows how many records each person reads, whatever becomes of them', async () => {
  const { database } = backend;
  const missions = database.collection('missions');
  const made = Array.from({ length: MANY }, (_, at) => ({
    _id: `m${at}`,
    _tenantRef: 'garden',
    type: at % 2 ? 'mission' : 'todo',
    locationRef: `store-${at % 3}`,
    _acl: acl([at % 5 ? 'north-1' : 'all']),
    _ect: new Date(at),
  }));
  await backend.fill({ missions: made });
  const count = async (who: 'admin' | 'seller', where: object) =>
    (await backend.call(who, 'POST', '/api/missions/count', { where, subQuery: [] })).body as number;
  const questions = [{}, { type: 'mission' }, { or: [{ locationRef: 'store-1' }, { status: 'finished' }] }, { title: 'Sweep' }];
  const counts = async () => {
    const found: number[] = [];
    for (const who of ['admin', 'seller'] as const) for (const where of questions) found.push(await count(who, where));
    return found;
  };
  const read = await counts();

  // Some change while they are counted, and one is deleted before its turn.
  const work = countAhead(database, () => false);
  for (let step = 0; step < 100; step++) work.next();
  const going = missions.delete(['m3900']);
  await missions.put([3, 3800].map((at) => ({ ...missions.get(`m${at}`)!, status: 'finished', title: 'Sweep' })));
  atOnce(work);
  await going;
  expect(censusOf(database, 'missions').isReady('garden')).toBe(true);
  const known = await counts();
  expect(known[0]).toBe(read[0]! - 1);
  expect(known[3]).toBe(2);
  censusOf(database, 'missions').forget();
  expect(await counts()).toEqual(known);
});
