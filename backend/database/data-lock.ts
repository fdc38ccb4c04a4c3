/**
 * Keeps a second backend away from the data: each has them in memory and would undo what the other writes. Whoever uses
 * them goes on reading a file beside them, and the system knows when such a reader was killed.
 */
import { open } from 'lmdb';
import { join } from 'node:path';

/** Answers what lets go of the data again. */
export function lockData(dataDir: string): () => Promise<void> {
  const file = open({ path: join(dataDir, 'lock') });
  const reading = file.useReadTransaction();
  file.get('');
  const release = () => {
    reading.done();
    return file.close();
  };
  file.readerCheck();
  const [, ...readers] = file.readerList().trim().split('\n');
  if (readers.length > 1) {
    void release();
    throw new Error(`Another backend uses the data in "${dataDir}". End it, or set DATA_DIR to another folder.`);
  }
  return release;
}
