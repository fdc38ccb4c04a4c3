/** Reads the rows of the first sheet of a file, in a thread that gets as much memory and time as a large file needs, and no more. */
import type { SheetRow } from '@contract/sheet-rows';
import { Worker } from 'node:worker_threads';
import { Line } from '../../work/line';

const MOST_ROWS = 200_000;
const MOST_MEGABYTES = 1_000;
/** The most bytes of an unpacked file: more than the longest sheet takes. */
const MOST_UNPACKED = 256 * 1024 ** 2;
const PATIENCE_MS = 60_000;

interface Message {
  rows?: SheetRow[];
  isDone?: true;
  /** The key of a text that says what is wrong with the file. */
  problem?: string;
}

const line = new Line(2);

/** The rows of a file. Fails with the key of a text. */
export const readSheet = (bytes: Uint8Array): Promise<SheetRow[]> => line.run(() => read(bytes));

function read(bytes: Uint8Array): Promise<SheetRow[]> {
  const worker = new Worker(new URL('./sheet-reader.worker.mjs', import.meta.url), {
    // They are handed over, and not copied.
    transferList: [bytes.buffer as ArrayBuffer],
    workerData: { bytes, mostRows: MOST_ROWS, mostUnpacked: MOST_UNPACKED },
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEGABYTES },
  });
  const rows: SheetRow[] = [];
  return new Promise<SheetRow[]>((done, failed) => {
    const refuse = (): void => {
      failed(new Error('SHEETTOOLARGE'));
    };
    const clock = setTimeout(refuse, PATIENCE_MS);
    worker
      .on('message', (message: Message) => {
        for (const row of message.rows ?? []) rows.push(row);
        if (message.problem) failed(new Error(message.problem));
        else if (message.isDone) done(rows);
      })
      .on('error', (error: NodeJS.ErrnoException) => (error.code === 'ERR_WORKER_OUT_OF_MEMORY' ? refuse() : failed(error)))
      .on('exit', () => {
        clearTimeout(clock);
        refuse();
      });
  }).finally(() => worker.terminate());
}
