/** Stores records in one compressed file. Each collection is a folder in it, and each record a line. */
import type { EntityBase } from '@contract/wire';
import { createReadStream, createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import { text } from 'node:stream/consumers';
import { createGunzip, createGzip } from 'node:zlib';
import { extract, pack } from 'tar-stream';
import { reviveDates } from '../database/dates';
import type { Progress, RecordsByCollection } from './tenant-records';

/** How many records are written or read at once, so that nobody has to wait for long. */
const RECORDS_A_FILE = 300;

/** Resolves when the file is on disk. */
export async function writeArchive(path: string, records: RecordsByCollection, progress: Progress): Promise<void> {
  const parts = [...records].flatMap(([name, list]) =>
    Array.from({ length: Math.ceil(list.length / RECORDS_A_FILE) }, (_, at) => ({
      name: `${name}/${at + 1}.jsonl`,
      records: list.slice(at * RECORDS_A_FILE, (at + 1) * RECORDS_A_FILE),
    })),
  );
  const archive = pack();
  const fill = async () => {
    for (const [at, part] of parts.entries()) {
      progress(at / parts.length);
      const lines = part.records.map((record) => JSON.stringify(record)).join('\n');
      await new Promise<void>((done, fail) => {
        const entry = archive.entry({ name: part.name }, lines, (error) => {
          if (error) fail(error);
          else done();
        });
        entry.on('error', fail);
      });
    }
    archive.finalize();
  };
  await Promise.all([pipeline(archive, createGzip(), createWriteStream(path, { mode: 0o600, flush: true })), fill()]);
}

/** The records of some collections; it fails when the file is damaged. */
export async function readArchive(path: string, names: ReadonlySet<string>): Promise<RecordsByCollection> {
  const found: RecordsByCollection = new Map();
  const archive = extract();
  const take = async () => {
    for await (const entry of archive) {
      const [name = ''] = entry.header.name.split('/');
      const lines = await text(entry);
      if (!names.has(name) || !lines) continue;
      const records = lines.split('\n').map((line) => reviveDates(JSON.parse(line) as EntityBase));
      found.set(name, [...(found.get(name) ?? []), ...records]);
    }
  };
  await Promise.all([pipeline(createReadStream(path), createGunzip(), archive), take()]);
  return found;
}
