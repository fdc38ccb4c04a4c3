import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LocalDatabase } from './database';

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
    if (output.split('\n').length > 200) writer.kill('SIGKILL');
  });
  let problems = '';
  writer.stderr.on('data', (chunk: Buffer) => (problems += chunk.toString()));
  await once(writer, 'close');
  expect(problems).toBe('');

  const answered = output.split('\n').slice(0, -1).length;
  expect(answered).toBeGreaterThanOrEqual(200);
  const database = new LocalDatabase(dataDir, console.error);
  const memos = database.collection('memos');
  const missing = Array.from({ length: answered }, (_, at) => String(at + 1)).filter((id) => !memos.get(id));
  expect(missing).toEqual([]);
  expect(memos.history(String(answered))).toHaveLength(1);
  const said = database.messages.read('garden', 'chat', { count: 1000 }).map(({ message }) => message);
  expect(said.slice(0, answered)).toEqual(Array.from({ length: answered }, (_, at) => at + 1));
  expect(() => new LocalDatabase(dataDir, console.error)).toThrow('Another backend uses the data');
  await database.close();
  rmSync(dataDir, { recursive: true });
});

it('takes long and short writes at the same time', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'writes-'));
  const database = new LocalDatabase(dataDir, console.error);
  const put = (name: string, count: number) =>
    database.collection(name).put(Array.from({ length: count }, (_, at) => ({ _id: `${count}-${at}`, title: name })));
  const long = [put('memos', 1500), put('notes', 900)];
  // These short writes begin while the long ones let others be answered.
  const short: Promise<unknown>[] = [];
  for (let count = 1; count <= 20; count++) {
    await new Promise(setImmediate);
    short.push(put('tags', count), put('memos', 300 + count));
  }
  await Promise.all([...long, ...short]);
  await database.close();
  const reopened = new LocalDatabase(dataDir, console.error);
  expect([reopened.collection('notes').all().length, reopened.collection('memos').get('320-319')?.['title']]).toEqual([
    900,
    'memos',
  ]);
  await reopened.close();
  rmSync(dataDir, { recursive: true });
});
