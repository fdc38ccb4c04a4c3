/*
 * Runs the marking of missions, answers and photos against a test backend, with the calls of a
 * seller, a manager and an admin. The tests start from one mission, change what becomes of it, and
 * compare three figures: the sum of the pieces, the photos that count, and the dataset rows
 * outside the archive. Where a change of the mission reaches its answers through work that runs
 * later, the figures are polled; where the mark is set as a record is written, they are compared
 * at once.
 */
import type { EntityBase } from '@contract/wire';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';

const own = { _tenantRef: 'garden', _acl: acl(['north', 'north-1'], 'office') };
const form = {
  _id: 'form',
  ...own,
  slides: [
    {
      items: [
        { name: 'pieces', type: 'number' },
        { name: 'window', type: 'photo' },
        { name: 'stock', type: 'table', collectionName: 'stock1' },
      ],
    },
  ],
};

let backend: TestBackend;
beforeEach(async () => {
  backend = await startTestBackend();
  // The name is the `collectionName` of the form's table, so the stock rows of a sent answer end
  // up in this dataset.
  const dataset = { _id: 'dataset', name: 'stock1', _tenantRef: 'garden' };
  const mission = { _id: 'one', type: 'mission', descriptionRef: 'form', locationRef: 'lyon', ...own };
  await backend.fill({ missiondescriptions: [form], custommodels: [dataset], missions: [mission] });
});
afterEach(() => backend.stop());

const call = async (who: PersonName, name: string, params: object): Promise<EntityBase> =>
  (await backend.call(who, 'POST', `/api/businesslogic/${name}`, { params })).body.data;
/**
 * Reads the collection itself, not its archive: rows that were moved there are missing from the
 * figures.
 */
const all = (name: string): EntityBase[] => backend.database.collection(name).find({}, 'garden');
const counted = (name: string): EntityBase[] => all(name).filter(({ isUncounted }) => !isUncounted);
/** The sum of what counts, its photos, and the rows of the dataset. */
const figures = () => [
  counted('missiondatas').reduce((sum, { pieces }) => sum + (pieces as { value: number }).value, 0),
  counted('photos').length,
  all('custommodelinstances').length,
];
const answered = (value: number) => ({
  pieces: { value },
  window: { value: `https://media/${value}.jpg` },
  stock: { value: [{ sku: '1' }] },
});
async function send(id: string, value: number): Promise<void> {
  await call('seller', 'missionBook', { id });
  await call('seller', 'missionFinish', { id, missiondata: answered(value) });
}

it('counts answers once they are sent, and those of a mission that was done again once', async () => {
  await call('seller', 'missionBook', { id: 'one' });
  // The `isUncounted: false` sent along has no effect: the mark is worked out anew on writing, and
  // an answer without a date is left out.
  await call('seller', 'missionSaveRawData', { id: 'one', missiondata: { ...answered(7), isUncounted: false } });
  expect(figures()).toEqual([0, 0, 0]);
  await send('one', 20);
  expect(figures()).toEqual([20, 1, 1]);

  // Stores that don't conform are marked by this verdict, and count.
  await call('manager', 'missionValidate', { id: 'one', status: false });
  expect(figures()).toEqual([20, 1, 1]);
  await call('manager', 'missionValidate', { id: 'one', status: false, republish: true });
  await expect.poll(figures).toEqual([0, 0, 0]);
  const next = all('missions').find(({ originalId }) => originalId === 'one')!;
  await send(next._id, 2);
  expect(figures()).toEqual([2, 1, 1]);

  // A correction of the first does not bring it back, but another verdict does.
  await call('manager', 'missionCorrect', { id: 'one', missiondata: answered(21) });
  expect(figures()).toEqual([2, 1, 1]);
  // The corrected 21 counts again beside the 2 of the repetition: 23 pieces, two photos, two rows.
  await call('manager', 'missionValidate', { id: 'one', status: true });
  await expect.poll(figures).toEqual([23, 2, 2]);
});

it('leaves out what is in the archive, and what a backup lacks, until it is back', async () => {
  await send('one', 20);
  const before = all('missiondatas');
  await backend.call('admin', 'POST', '/api/missions/archive', { ids: ['one'] });
  await expect.poll(figures).toEqual([0, 0, 0]);
  await backend.call('admin', 'POST', '/api/missions/unarchive', { ids: ['one'] });
  await expect.poll(figures).toEqual([20, 1, 1]);
  // Marking and unmarking leave no trace: the mark is removed rather than set to false, and the
  // records are changed silently.
  expect(all('missiondatas')).toEqual(before);

  const missions = backend.database.collection('missions');
  // This operation is not among the deleting ones, so the answers are merely marked while the
  // mission is missing, and count again after `put`.
  const by = { operation: 'restoreBackup' };
  const gone = await missions.delete(['one'], by);
  await expect.poll(figures).toEqual([0, 0, 0]);
  await missions.put(gone, by);
  await expect.poll(figures).toEqual([20, 1, 1]);
});

it('deletes the answers, photos and rows of a deleted mission, with their history', async () => {
  await send('one', 20);
  await backend.call('admin', 'DELETE', '/api/missions/one');
  const names = ['missiondatas', 'photos', 'custommodelinstances'];
  const left = () =>
    names.flatMap((name) => [...all(name), ...[...backend.database.collection(name).history()].map(({ doc }) => doc)]);
  // Emptied history keeps documents with nothing but `_id`; a record that is still there, or a
  // history document with other fields, keeps the poll going.
  await expect.poll(() => left().every((doc) => Object.keys(doc).join() === '_id')).toBe(true);
});
