/** The rows of the first sheet of a file. Its reader has as much memory and time as a large file needs, and no more. */
import type { SheetRow } from '@contract/sheet-rows';
import { Worker } from 'node:worker_threads';

const MOST_ROWS = 200_000;
const MOST_MEGABYTES = 1_000;
const PATIENCE_MS = 60_000;

interface Message {
  rows?: SheetRow[];
  isDone?: true;
  /** The key of a text. */
  problem?: string;
}

/** Fails with the key of a text. */
export function readSheet(bytes: Uint8Array): Promise<SheetRow[]> {
  const worker = new Worker(new URL('./sheet-reader.worker.mjs', import.meta.url), {
    workerData: { bytes, mostRows: MOST_ROWS },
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
