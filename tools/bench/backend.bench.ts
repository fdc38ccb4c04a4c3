/** How quickly the backend answers when it holds many records. */
import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { open, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { LocalDatabase } from '../../backend/database/database';
import { EVERY_COMPANY } from '../../backend/database/companies';
import { stableId } from '../../backend/database/ids';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { EntityBase } from '../../src/contract/wire';
import type { Compare } from './compare';

const MISSIONS = 50_000;
const DOCUMENTS = 100_000;
const MINUTE = 60_000;
const MEGABYTE = 2 ** 20;

/** Runs in a process of its own: uploads a file, and reads it piece by piece while sending. */
const UPLOAD = `(async ([file, address, token]) => {
  const body = new FormData();
  body.append('file', await require('node:fs').openAsBlob(file), 'film');
  const answer = await fetch(address, { method: 'POST', headers: { authorization: 'Bearer ' + token }, body });
  if (!answer.ok) throw new Error(await answer.text());
})(process.argv.slice(1))`;

const run = promisify(execFile);

export default async function (compare: Compare): Promise<void> {
  // One temporary folder holds the small files, the film, the JSON file and the second database.
  // It is removed as a whole at the end.
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const backend = await startTestBackend();
  await backend.fill({ missions: missions(MISSIONS), locations: stores() });
  // Port 0 lets the system pick a free one. The calls go through real HTTP, so parsing and sending
  // count as they do for a client.
  const address = await backend.app.listen({ port: 0, host: '127.0.0.1' });
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'seller', password: 'correct horse' })).body;
  const post = async (path: string, body: unknown) => {
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` };
    const answer = await fetch(`${address}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    if (!answer.ok) throw new Error(await answer.text());
    return answer.json();
  };

  // The limits below mean 60 ms and 150 ms: they were set on a machine that reads 50,000 missions as JSON in about 120 ms.
  const json = JSON.stringify(missions(MISSIONS));
  // The text is made beforehand, so just the parsing is timed. A yardstick that runs on the same
  // machine lets the limits hold on slower and faster ones.
  const parse = () => void JSON.parse(json);
  const page = { order: ['title ASC'], limit: 20 };
  // A quarter of the missions, 12,500, are booked. Their scores are multiples of 4, and 0, 4 and 8
  // fall out, so 11,000 match the filter and need sorting before 20 are taken.
  await compare(
    'First 20 of 50,000 missions, filtered and sorted, against reading them as JSON',
    () => post('missions/query', { ...page, where: { status: 'booked', score: { gt: 10 } } }),
    parse,
    { atMost: 0.5 },
  );
  // The booked missions name 15 of the 60 stores: `store-0`, `store-4` and so on up to `store-56`.
  const subQuery = { collectionName: 'missions', where: { status: 'booked' }, field: '_id', values: 'locationRef' };
  await compare(
    'A sub-query over 50,000 missions, against reading them as JSON',
    () => post('locations/query', { ...page, where: {}, subQuery }),
    parse,
    { atMost: 1.25 },
  );
  await compare(
    'A write, against ten small files that reach the disk',
    () => post('memos', { title: 'Water the plants', tags: ['Monday'] }),
    () => writeFiles(folder, 10),
    { atMost: 1 },
  );
  const film = join(folder, 'film');
  await writeFile(film, Buffer.alloc(100 * MEGABYTE));
  // The sender is a process of its own, so that its buffers do not count: `memoryDuring` sees just
  // the process in which the backend runs.
  await compare(
    'The memory that an upload of 100 MB takes, against 50 MB',
    () => memoryDuring(() => run(process.execPath, ['-e', UPLOAD, film, `${address}/upload`, token])),
    () => 50 * MEGABYTE,
    { atMost: 1, rounds: 3 },
  );
  await backend.stop();

  const many = missions(DOCUMENTS);
  const database = new LocalDatabase(folder, console.error);
  await database.seed({ missions: many });
  // Closed before the comparison, because each round opens the same folder with a new instance and
  // has to begin with what is stored there.
  await database.close();
  await writeFile(join(folder, 'many.json'), JSON.stringify(many));
  await compare(
    'Opening 100,000 documents and using all of them, against reading them from a JSON file',
    async () => {
      const opened = new LocalDatabase(folder, console.error);
      await opened.collection('missions').read({}, EVERY_COMPANY);
      return opened.close();
    },
    async () => void JSON.parse(await readFile(join(folder, 'many.json'), 'utf8')),
    { atMost: 6, rounds: 3 },
  );
  rmSync(folder, { recursive: true });
}

function missions(count: number): EntityBase[] {
  const now = Date.now();
  // 7919 is a prime that divides neither 50,000 nor 100,000, so the product modulo `count` yields
  // each number once, in a scattered order: with 50,000, mission 1 gets 7919 and mission 7 gets
  // 5433. Titles and `_lmt` are therefore unique but unsorted, which gives sorting real work. A
  // `count` that is a multiple of 7919 would break this.
  return Array.from({ length: count }, (_, at) => ({
    _id: stableId('mission', at),
    _tenantRef: 'garden',
    _acl: acl([at % 3 ? 'all' : 'north-1']),
    _ect: new Date(now - at * MINUTE),
    _lmt: new Date(now - ((at * 7919) % count) * MINUTE),
    title: `Mission ${(at * 7919) % count}`,
    status: ['booked', 'finished', 'archived', 'free'][at % 4],
    locationRef: `store-${at % 60}`,
    score: at % 100,
    tags: ['window', 'spring'],
  }));
}

/**
 * Looks at the memory of all buffers every 5 ms while `work` runs, and answers how far the highest
 * value lies above the first, in bytes: 40 MB before and 70 MB at the peak give 30 MB. Peaks
 * between two looks go unseen, and the clock ticks only while the event loop is free.
 */
async function memoryDuring(work: () => Promise<unknown>): Promise<number> {
  const before = process.memoryUsage().arrayBuffers;
  let most = before;
  const clock = setInterval(() => (most = Math.max(most, process.memoryUsage().arrayBuffers)), 5);
  await work();
  clearInterval(clock);
  return most - before;
}

/**
 * The ids have to match the `locationRef` of the missions, which also counts to 60.
 */
const stores = (): EntityBase[] =>
  Array.from({ length: 60 }, (_, at) => ({ _id: `store-${at}`, _tenantRef: 'garden', title: `Store ${at}` }));

async function writeFiles(folder: string, count: number): Promise<void> {
  for (let at = 0; at < count; at++) {
    const file = await open(join(folder, `file-${at}`), 'w');
    await file.writeFile('x'.repeat(200));
    // Without this the data could still be in the system's cache when the file is closed, and the
    // yardstick would not include the disk.
    await file.sync();
    await file.close();
  }
}
