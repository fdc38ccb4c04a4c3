/**
 * Notes for whom the backend works, so that the next start can name him if it ended in the midst of it. The note stays in the file when the process
 * is killed, also for lack of memory.
 */
import { closeSync, existsSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs';
import { join } from 'node:path';

/** No name is longer, so that each one covers the one before. */
const LONGEST = 100;
let file: number | undefined;
let last = '';

export function noteWorkFor(name: string): void {
  if (file === undefined || name === last) return;
  last = name;
  try {
    writeSync(file, name.slice(0, LONGEST).padEnd(LONGEST), 0);
  } catch {
    // Nothing ends for the sake of a hint, such as on a full disk.
  }
}

/** Begins to note it, and tells what the last start has left. Answers a function for the orderly end, which leaves nothing. */
export function noteWork(dataDir: string, tell: (message: string) => void): () => void {
  const path = join(dataDir, 'at-work');
  const name = existsSync(path) ? readFileSync(path, 'utf8').trim() : '';
  if (name)
    tell(
      `The server was ended by force while it worked for ${name}. This is a hint, no proof: after a power cut it is just whoever was there.`,
    );
  const own = openSync(path, 'w');
  [file, last] = [own, ''];
  return () => {
    if (file === own) file = undefined;
    closeSync(own);
    rmSync(path, { force: true });
  };
}
