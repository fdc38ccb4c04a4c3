/*
 * Runs a real database in a temporary directory and checks two things worked out of its history:
 * the list of the latest rows, and who set a field last. Each test closes the database before it
 * removes the directory.
 */
import { open } from 'lmdb';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LocalDatabase } from './database';
import { setterOf } from './setters';

it('lists what was written last in a company, also what was written before there was such a list', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'versions-'));
  const database = new LocalDatabase(dataDir, console.error);
  const memos = database.collection('memos');
  const write = (_id: string, _tenantRef = 'garden') => memos.put([{ _id, _tenantRef }]);
  for (const id of ['b', 'gone', 'a', 'b']) await write(id);
  await write('theirs', 'paper');
  await memos.delete(['gone']);
  const latest = (from = database) => [...from.latestHistory('memos', 'garden')].flat().map(({ doc }) => doc._id);
  // A row for each write, not for each record: "b" stands here twice, and the first "gone" is its
  // deletion. The row of "paper" is left out.
  const all = ['gone', 'b', 'a', 'gone', 'b'];
  expect(latest()).toEqual(all);
  await database.close();

  const root = open({ path: join(dataDir, 'database'), maxDbs: 12 });
  // Only the list is emptied; the history keeps its rows, from which the list is filled again.
  await root.openDB({ name: 'versions' }).clearAsync();
  await root.close();
  const reopened = new LocalDatabase(dataDir, console.error);
  expect(latest(reopened)).toEqual([]);
  await reopened.readAll();
  expect(latest(reopened)).toEqual(all);
  await reopened.emptyHistory('memos', 'gone');
  await reopened.forgetHistoryOf('paper', () => undefined);
  // Of six rows four are left: "gone" keeps just its latest, and that of "paper" is removed.
  expect([...reopened.latestHistory('memos')].flat().map(({ doc }) => doc)).toMatchObject([
    { _id: 'gone' },
    { _id: 'b' },
    { _id: 'a' },
    { _id: 'b' },
  ]);
  await reopened.close();
  rmSync(dataDir, { recursive: true });
});

it('knows who has given a field its value, also after further changes', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'setters-'));
  const database = new LocalDatabase(dataDir, console.error);
  const memos = database.collection('memos');
  const setters: unknown[] = [];
  const write = async (userId: string, record: object, operation?: string) => {
    await memos.put([{ _id: 'a', _acl: { groups: { r: [], w: [] }, creator: 'ada' }, ...record }], { userId, operation });
    const memo = memos.get('a')!;
    // Asked after every write, so that later answers build on what was remembered from earlier
    // ones.
    setters.push([setterOf(memos, memo, ['price']), setterOf(memos, memo, ['title']), setterOf(memos, memo, ['price', 'title'])]);
  };
  await write('ada', { price: 1 });
  await write('ben', { price: 2 });
  await write('eve', { price: 2, title: 'New' });
  // An archive row is skipped, so the price stays with ben although it becomes 3.
  await write('ivy', { price: 3, title: 'New' }, 'archive');
  await memos.delete(['a']);
  // Making the record anew forgets ben and eve; the answer falls back to the creator, ada.
  await write('ada', { price: 2 });
  expect(setters).toEqual([
    ['ada', 'ada', 'ada'],
    ['ben', 'ada', 'ben'],
    ['ben', 'eve', 'eve'],
    ['ben', 'eve', 'eve'],
    ['ada', 'ada', 'ada'],
  ]);
  const [, earlier] = memos.history('a');
  // The row given as the bound is itself left out, so only the latest remains.
  expect([...memos.history('a', earlier!._id)]).toHaveLength(1);
  await database.close();
  rmSync(dataDir, { recursive: true });
});
