/*
 * Tests `FileStore` on real folders under the temporary directory, each test with one of its own.
 * The first test keeps a list for a day beside a plain photo and moves the clock past that day.
 * The second takes a file in the former place and a new one through the same calls, since the
 * store must find both by id alone.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { FileStore } from './file-store';

it('forgets an exported list after a day, and nothing else', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'files-'));
  const store = new FileStore(dataDir);
  const list = await store.keepForDay({ tenantId: 'garden', userId: 'seller' }, [Buffer.from('Ada;0612345678')], 'list.csv');
  const photo = await store.keep('garden', Readable.from(['a']), 'a.txt');
  // Only `Date` is faked: the times of the folders on disk stay real, so at 25 hours the list's
  // folder seems older than a day. The count falls from 2 to 1 as that folder goes.
  const left = async (hours: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hours * 3_600_000 });
    const found = await Promise.all([list, photo].map(({ name }) => store.find('garden', name.split('.')[0]!)));
    await store.deleteOver();
    vi.useRealTimers();
    return [found.map((file) => file !== undefined), readdirSync(join(dataDir, 'files/garden')).length];
  };
  expect([await left(23), await left(25)]).toEqual([
    [[true, true], 2],
    [[false, true], 1],
  ]);
  rmSync(dataDir, { recursive: true });
});

it('finds, copies, closes and deletes photos of today and of former versions', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'files-'));
  const store = new FileStore(dataDir);
  // 24 hex digits look like a new id too, so the store has to notice that this folder lies
  // directly in the tenant's.
  const former = 'a'.repeat(24);
  mkdirSync(join(dataDir, 'files/garden', former), { recursive: true });
  writeFileSync(join(dataDir, 'files/garden', former, 'original.txt'), 'a');
  const { name } = await store.keep('garden', Readable.from(['a']), 'a.txt');
  const ids = [former, name.split('.')[0]!];
  const found = (tenantId: string) => Promise.all(ids.map(async (id) => (await store.find(tenantId, id)) !== undefined));
  await store.copyAll('garden', 'paper', () => undefined);
  for (const id of ids) await store.close('garden', id);
  // Closing leaves a mark in one tenant's folder only, so the copies in `paper` still open.
  expect([await found('garden'), await found('paper')]).toEqual([[false, false], [true, true]]); // prettier-ignore
  for (const id of ids) await store.close('garden', id, false);
  for (const id of ids) await store.delete('paper', id);
  expect([await found('garden'), await found('paper')]).toEqual([[true, true], [false, false]]); // prettier-ignore
  rmSync(dataDir, { recursive: true });
});
