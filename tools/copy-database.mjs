/**
 * Copies the database into a folder, as it is at this moment, while the server runs: `node tools/copy-database.mjs /mnt/copy`. Files are
 * copied afterwards, as the README says: so all those are there that the copied records name.
 */
import { open } from 'lmdb';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';

const [target] = process.argv.slice(2);
if (!target) {
  console.error('Name the folder for the copy: node tools/copy-database.mjs /mnt/copy');
  process.exit(1);
}
// Nobody else reads the copy either.
process.umask(0o077);
const unfinished = join(target, 'database-unfinished');
await rm(unfinished, { recursive: true, force: true });
await mkdir(unfinished, { recursive: true });
const database = open({ path: join(process.env.DATA_DIR ?? '.data', 'database'), readOnly: true });
await database.backup(unfinished, true);
await database.close();
// The former copy goes only when the new one is whole.
await rm(join(target, 'database'), { recursive: true, force: true });
await rename(unfinished, join(target, 'database'));
