/**
 * Keeps a second backend away from the data: each has all records in memory, and would undo what the other writes. The backend keeps a file
 * beside the data open for reading; the system notices when such a reader was killed.
 */
import { open } from 'lmdb';
import { join } from 'node:path';

/** Answers the function that lets go of the data again. */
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
