/** Reads the rows of the first sheet of a file, in a process that gets as much memory and time as a large file needs, and no more. */
import type { SheetRow } from '@contract/sheet-rows';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { FairQueue } from '../../work/fair-queue';
import { rest } from '../../work/turns';

/** More than the longest sheet has. `unpacked` is in bytes. */
const MOST = { unpacked: 256 * 1024 ** 2, rows: 200_000, cells: 5_000_000, letters: 50_000_000 };
const MOST_MEGABYTES = 1_000;
const PATIENCE_MS = 60_000;

interface Message {
  /** The next ones; none at the end. */
  rows?: SheetRow[];
  /** The key of a text that says what is wrong with the file. */
  problem?: string;
}

const queue = new FairQueue(2);
const program = fileURLToPath(new URL('./sheet-reader.process.mjs', import.meta.url));

/** The rows of a file, as `change` leaves them: they arrive some at a time. Fails with the key of a text. */
export const readSheet = (bytes: Uint8Array, change = (rows: SheetRow[]) => rows): Promise<SheetRow[]> =>
  queue.run(() => read(bytes, change));

async function read(bytes: Uint8Array, change: (rows: SheetRow[]) => SheetRow[]): Promise<SheetRow[]> {
  const reader = fork(program, { serialization: 'advanced', execArgv: [`--max-old-space-size=${MOST_MEGABYTES}`] });
  const clock = setTimeout(() => reader.kill('SIGKILL'), PATIENCE_MS);
  const isOver = once(reader, 'exit').then(() => {
    throw new Error('SHEETTOOLARGE');
  });
  const all: SheetRow[] = [];
  try {
    for (let ask: object = { bytes, most: MOST }; ; ask = {}) {
      reader.send(ask);
      const [{ problem, rows = [] }] = (await Promise.race([once(reader, 'message'), isOver])) as [Message];
      clearTimeout(clock);
      if (problem) throw new Error(problem);
      if (!rows.length) return all;
      all.push(...change(rows));
      await rest();
    }
  } finally {
    clearTimeout(clock);
    reader.kill('SIGKILL');
  }
}
