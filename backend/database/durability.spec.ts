/*
 * Ends writing processes with SIGKILL and then opens their data folder again, to see that what
 * they had confirmed is still there. The child processes report on standard output, and the tests
 * take each complete line as a promise that the database must have kept. Other tests stay in one
 * process: they mix long and short writes, or read after closing. Each test works in a temporary
 * folder of its own, and has to close the database before it can be opened again.
 */
import type { EntityBase } from '@contract/wire';
import { open } from 'lmdb';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LocalDatabase } from './database';
import type { KeptCollection } from './kept-collection';

/** Writes without end and says after each answered write how many there are. */
const WRITER = `
  import { LocalDatabase } from './backend/database/database.ts';
  const database = new LocalDatabase(process.argv[1], console.error);
  for (let count = 1; ; count++) {
    await database.collection('memos').put([{ _id: String(count), title: 'x'.repeat(500) }]);
    await database.messages.append('garden', 'chat', { message: count, timetoken: database.messages.nextToken() });
    process.stdout.write(count + '\\n');
  }`;

it('keeps every answered write when the process is killed, and lets one process in at a time', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'durability-'));
  const writer = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', WRITER, dataDir]);
  let output = '';
  writer.stdout.on('data', (chunk: Buffer) => {
    output += chunk.toString();
    // More than 200 pieces mean at least 200 line ends, which is why at least 200 answers are
    // expected below.
    if (output.split('\n').length > 200) writer.kill('SIGKILL');
  });
  let problems = '';
  writer.stderr.on('data', (chunk: Buffer) => (problems += chunk.toString()));
  // The event 'close' comes after the output streams have ended, whereas 'exit' may come while
  // lines are still on their way.
  await once(writer, 'close');
  expect(problems).toBe('');

  // The piece after the last line end is empty or was cut off, so it does not count: "1\n2\n3" has
  // three pieces but two answers.
  const answered = output.split('\n').slice(0, -1).length;
  expect(answered).toBeGreaterThanOrEqual(200);
  const database = new LocalDatabase(dataDir, console.error);
  const memos = database.collection('memos');
  const missing = Array.from({ length: answered }, (_, at) => String(at + 1)).filter((id) => !memos.get(id));
  expect(missing).toEqual([]);
  expect([...memos.history(String(answered))]).toHaveLength(1);
  const said = database.messages.read('garden', 'chat', { count: 1000 }).map(({ message }) => message);
  // Compared up to the last answer, because the writer may have been killed after storing a
  // message and before saying so. More messages than answers are therefore fine, fewer are not.
  expect(said.slice(0, answered)).toEqual(Array.from({ length: answered }, (_, at) => at + 1));
  // The first database is still open at this point, and that is what the second one must stumble
  // over.
  expect(() => new LocalDatabase(dataDir, console.error)).toThrow('Another backend uses the data');
  await database.close();
  rmSync(dataDir, { recursive: true });
});

it('takes long and short writes at the same time', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'writes-'));
  const database = new LocalDatabase(dataDir, console.error);
  // The count is part of the id, so writes of different lengths to one collection do not overwrite
  // each other. '320-319' is the last record of the last short write to the memos, the one with
  // 300 + 20 records.
  const put = (name: string, count: number) =>
    database.collection(name).put(Array.from({ length: count }, (_, at) => ({ _id: `${count}-${at}`, title: name })));
  const long = [put('memos', 1500), put('aisles', 900)];
  // These short writes begin while the long ones let others be answered.
  const short: Promise<unknown>[] = [];
  for (let count = 1; count <= 20; count++) {
    // Gives the event loop a turn, so that the short writes are spread over the time of the long
    // ones and do not all start at once.
    await new Promise(setImmediate);
    short.push(put('tags', count), put('memos', 300 + count));
  }
  await Promise.all([...long, ...short]);
  await database.close();
  // The database is opened anew, so the answers come from what was stored and not from what the
  // first one held in memory.
  const reopened = new LocalDatabase(dataDir, console.error);
  expect([reopened.collection('aisles').all().length, reopened.collection('memos').get('320-319')?.['title']]).toEqual([
    900,
    'memos',
  ]);
  await reopened.close();
  rmSync(dataDir, { recursive: true });
});

it('tells whoever still reads when it closes, and never that something is missing', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'closed-'));
  const records = (name: string) => Array.from({ length: 2000 }, (_, at) => ({ _id: `${name}-${at}`, _tenantRef: 'garden' }));
  const before = new LocalDatabase(dataDir, console.error);
  await before.collection('tags').put(records('tag'));
  await before.collection('missions').put(records('mission'));
  await before.close();

  const database = new LocalDatabase(dataDir, console.error);
  (database.stored('tags') as KeptCollection).readOn(10);
  const missions = database.frozen('missions', 'garden').records[Symbol.iterator]();
  // A generator does nothing until its first next. This call puts the reader in the midst of its
  // list before the database closes.
  missions.next();
  await database.close();
  // Each reading is a function, so that it runs inside expect. One is asked twice, since the first
  // failure must not leave behind a state in which the second look answers undefined, as if the
  // record did not exist.
  const reading = {
    'a long list that is half read': () => missions.next(),
    'a small collection that is half read': () => database.collection('tags').get('tag-1999'),
    'the same once more': () => database.collection('tags').get('tag-1999'),
    'a mission': () => database.collection('missions').get('mission-1999'),
    messages: () => database.messages.read('garden', 'chat', { count: 1 }),
  };
  for (const [what, read] of Object.entries(reading)) expect(read, what).toThrow(/closed/);
  rmSync(dataDir, { recursive: true });
});

/**
 * One line of the busy process, said when a write begins and again when it is done. The check
 * expects the fresh ids to exist together or not at all, and follows the fate of each record
 * through ids. It takes kind 3 for a deletion and kind 4 for a write with a message, and for kinds
 * other than 0 it expects memos beside the missions.
 */
interface Write {
  event: 'begin' | 'done';
  number: number;
  kind: number;
  ids: string[];
  fresh: string[];
}

it('holds all that was confirmed, and each write whole, however often it is ended in the midst of its work', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'ended-'));
  const said: Write[] = [];
  for (let round = 0; round < 4; round++) {
    // The numbers of a round start 100 above the last one said, which keeps them apart from those
    // of the rounds before.
    const first = String((said.at(-1)?.number ?? 0) + 100);
    const worker = spawn(process.execPath, ['--import', 'tsx', 'backend/testing/busy.process.ts', dataDir, first]);
    let output = '';
    // Between 100 and 500 lines, so that each round ends at another point of the work.
    const wanted = 100 + Math.random() * 400;
    worker.stdout.on('data', (chunk: Buffer) => {
      output += chunk.toString();
      if (output.split('\n').length > wanted) worker.kill('SIGKILL');
    });
    let problems = '';
    worker.stderr.on('data', (chunk: Buffer) => (problems += chunk.toString()));
    await once(worker, 'close');
    expect(problems).toBe('');
    // The last piece may be half a line that cannot be parsed, so it is dropped. The list grows
    // over the rounds, and each check covers the earlier rounds again.
    said.push(...output.split('\n').slice(0, -1).map((line) => JSON.parse(line) as Write)); // prettier-ignore
    await check(dataDir, said);
  }
  rmSync(dataDir, { recursive: true });
}, 300_000);

async function check(dataDir: string, said: readonly Write[]): Promise<void> {
  const database = new LocalDatabase(dataDir, console.error);
  await database.goOn();
  const missions = database.collection('missions');
  const begun = said.flatMap((write, at) => (write.event === 'begin' ? [{ ...write, at }] : []));
  // The place in the list serves as the time: a write that begins at a later place than another
  // one's 'done' surely came after it.
  const doneAt = new Map(said.flatMap(({ event, number }, at) => (event === 'done' ? [[number, at] as const] : [])));
  const messages = new Set(database.messages.read('garden', 'chat', { count: 100_000 }).map(({ message }) => message));
  const problems: unknown[] = [];
  for (const { number, kind, fresh } of begun) {
    const there = fresh.filter((id) => missions.get(id)).length;
    const beside = kind ? fresh.filter((id) => database.collection('memos').get(id)).length : there;
    // With three fresh ids, two found are always a problem. None found is fine as long as the
    // write was not confirmed, and three found are fine in either case, provided the memos beside
    // them agree.
    const isWhole = (there === fresh.length || (!there && !doneAt.has(number))) && beside === there;
    if (!isWhole || (kind === 4 && doneAt.has(number) && !messages.has(number))) problems.push({ number, kind, there, beside });
  }
  // Of the writes to one record, the last one counts, or one that was under way beside it.
  for (const id of new Set(begun.flatMap(({ ids }) => ids))) {
    const writes = begun.filter(({ ids, kind }) => ids.includes(id) && kind !== 4);
    // A write drops out once a confirmed one began after it was done. If A is done at place 1 and
    // B begins at 2, a confirmed B rules out A; if B begins before A is done, both may count. An
    // unconfirmed write has Infinity as its end, so nothing rules it out.
    const mayCount = writes.filter(
      ({ number }) => !writes.some((later) => doneAt.has(later.number) && later.at > (doneAt.get(number) ?? Infinity)),
    );
    const found = (missions.get(id) as EntityBase | undefined)?.['number'];
    // A record may be missing if a deletion may count, or if none of the writes to it was
    // confirmed.
    const isDeleted = mayCount.some(({ kind }) => kind === 3) || !writes.some(({ number }) => doneAt.has(number));
    if (found === undefined ? !isDeleted : !mayCount.some(({ number, kind }) => number === found && kind !== 3))
      problems.push({ id, found, mayCount });
  }
  expect(problems).toEqual([]);
  const found = new Map<string, string[]>();
  const ways = [0, 1, 2, 3, 4].flatMap((store) =>
    ['booked', 'finished', '', null].map((status) => ({ locationRef: `s${store}`, status })),
  );
  for (const where of ways) found.set(JSON.stringify(where), (await missions.read(where, 'garden')).map(({ _id }) => _id).sort());
  await database.close();

  // The table is read past the database, which must be closed by now. A plain look at each stored
  // mission is the measure for what the searches found above.
  const root = open({ path: join(dataDir, 'database'), maxDbs: 12 });
  const records = root.openDB<EntityBase, string[]>({ name: 'records', sharedStructuresKey: Symbol.for('structures') });
  const stored = [...records.getRange({ start: ['missions', ''], end: ['missions', '~'] })].map(({ value }) => value);
  for (const where of ways) {
    const fitting = stored.filter(
      ({ locationRef, status }) => locationRef === where.locationRef && (status ?? null) === where.status,
    );
    expect(found.get(JSON.stringify(where))).toEqual(fitting.map(({ _id }) => _id).sort());
  }
  await root.close();
}
