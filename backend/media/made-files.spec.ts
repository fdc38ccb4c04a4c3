/*
 * Tests the folder of made files: that it stays within its limit by giving up what was used
 * longest ago, and that old leftovers beside the originals are removed. Both tests share one data
 * folder, but work in different parts of it.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { FileStore } from './file-store';
import { MadeFiles } from './made-files';

const dataDir = mkdtempSync(join(tmpdir(), 'made-'));
afterAll(() => rmSync(dataDir, { recursive: true }));

it('has room for so many pictures, however small they are, and gives up those that nobody uses', async () => {
  // A quarter of `least` is 10,000 bytes, less than the smallest size that counts, so every new
  // file leads to a tidy.
  const files = new MadeFiles(dataDir, { most: 100_000, least: 40_000 });
  const make = async (name: string, minutesAgo: number) => {
    const path = files.pathFor(name, 'png');
    // Odd minutes give 100 bytes, which count as 16,384; even ones give 20,000. At most six files
    // fit into 100,000.
    await files.make(path, () => writeFile(path, Buffer.alloc(minutesAgo % 2 ? 100 : 20_000)));
    const date = new Date(Date.now() - minutesAgo * 60_000);
    await utimes(path, date, date);
    return path;
  };
  const [logo, old] = [await make('logo', 1000), await make('old', 1000)];
  // Each word is a minute younger than the one before. The logo, dated 1000 minutes back, stays
  // only because `has` renews its time of use.
  for (let word = 0; word < 50; word++) {
    await make(`word ${word}`, 100 - word);
    // The logo is on every page.
    expect(await files.has(logo)).toBe(true);
  }
  expect(existsSync(old)).toBe(false);
  expect(readdirSync(join(dataDir, 'made')).length).toBeLessThan(12);
});

it('no longer lies beside the files, also where it once did', async () => {
  const store = new FileStore(dataDir);
  const [folder, drawing] = ['a'.repeat(24), 'drawn-shelf-7577ff-word'].map((id) => join(dataDir, 'files/garden', id)) as [string, string]; // prettier-ignore
  const path = join(folder, 'original.txt');
  for (const place of [folder, drawing]) mkdirSync(place, { recursive: true });
  writeFileSync(path, 'a');
  for (const place of [folder, drawing]) writeFileSync(join(place, '0123456789abcdef0123.png'), '');
  writeFileSync(join(folder, 'still-1.jpg'), '');
  // Works once for each data folder, so everything must lie there before. The drawing's folder
  // goes as well, since nothing is left in it.
  await store.deleteMade();
  expect([readdirSync(folder), existsSync(path), existsSync(drawing)]).toEqual([['original.txt'], true, false]);
});
