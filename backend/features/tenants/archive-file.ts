/** Stores records in one compressed file. Each collection is a folder in it, and each record a line. */
import type { EntityBase } from '@contract/wire';
import { createReadStream, createWriteStream } from 'node:fs';
import { dirname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { text } from 'node:stream/consumers';
import { createGunzip, createGzip } from 'node:zlib';
import { extract, pack } from 'tar-stream';
import { reviveDates } from '../../http/dates';
import { inRoomAsItArrives } from '../../work/disk-room';
import { MUCH_READ } from '../../work/heap';
import { withRests } from '../../work/turns';
import type { Progress, RecordsByCollection } from './tenant-records';

/** How many records are written or read at once, so that nobody has to wait for long. Long ones are fewer. */
const RECORDS_A_FILE = 300;

/** Resolves when the file is on disk. `progress` is told how many of the collections are written. */
export async function writeArchive(
  path: string,
  lists: readonly [name: string, records: Iterable<EntityBase>][],
  progress: Progress,
): Promise<void> {
  const archive = pack();
  const write = (name: string, lines: readonly string[]) =>
    new Promise<void>((done, fail) => {
      const entry = archive.entry({ name }, lines.join('\n'), (error) => {
        if (error) fail(error);
        else done();
      });
      entry.on('error', fail);
    });
  const fill = async () => {
    for (const [at, [name, records]] of lists.entries()) {
      progress(at / lists.length);
      let [part, length, number]: [string[], number, number] = [[], 0, 0];
      for await (const record of withRests(records)) {
        const line = JSON.stringify(record);
        length += line.length;
        if (part.push(line) < RECORDS_A_FILE && length < MUCH_READ) continue;
        await write(`${name}/${++number}.jsonl`, part);
        [part, length] = [[], 0];
      }
      if (part.length) await write(`${name}/${number + 1}.jsonl`, part);
    }
    archive.finalize();
  };
  const counted = (packed: AsyncIterable<Buffer>) => inRoomAsItArrives({ dataDir: dirname(path) }, undefined, packed);
  const target = createWriteStream(path, { mode: 0o600, flush: true });
  await Promise.all([pipeline(archive, createGzip(), counted, target), fill()]);
}

/** The records of some collections, as far as they are wanted; it fails when the file is damaged. */
export async function readArchive(
  path: string,
  names: ReadonlySet<string>,
  isWanted: (name: string, record: EntityBase) => boolean = () => true,
): Promise<RecordsByCollection> {
  const found: RecordsByCollection = new Map();
  const archive = extract();
  const take = async () => {
    for await (const entry of archive) {
      const [name = ''] = entry.header.name.split('/');
      const lines = await text(entry);
      if (!names.has(name) || !lines) continue;
      const records = lines.split('\n').map((line) => reviveDates(JSON.parse(line) as EntityBase));
      const known = found.get(name) ?? [];
      for (const record of records) if (isWanted(name, record)) known.push(record);
      found.set(name, known);
    }
  };
  await Promise.all([pipeline(createReadStream(path), createGunzip(), archive), take()]);
  return found;
}
