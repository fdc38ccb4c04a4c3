/**
 * Keeps the data from all other accounts of the machine: they hold password hashes, links that sign people in, and photos that only
 * colleagues may see.
 */
import { chmodSync, existsSync, mkdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

const FOR_OTHERS = 0o077;
/** The folder closes all that is in it. The database was readable once, and stays closed where somebody opens the folder again. */
const CLOSED = ['', 'database', 'database/data.mdb', 'database/lock.mdb'];

/** Whatever is written from now on can be read by this account alone, and so can what is there. `warn` hears of what cannot be closed. */
export function keepPrivate(dataDir: string, warn: (error: Error) => void): void {
  process.umask(FOR_OTHERS);
  mkdirSync(dataDir, { recursive: true });
  for (const path of CLOSED.map((name) => join(dataDir, name)).filter((name) => existsSync(name))) {
    const { mode } = statSync(path);
    if (!(mode & FOR_OTHERS)) continue;
    try {
      chmodSync(path, mode & ~FOR_OTHERS);
    } catch (cause) {
      warn(new Error(`Other accounts of this machine can read "${path}", which belongs to one of them`, { cause }));
    }
  }
}
