/*
 * Starts the backend twice on one temporary folder, first while it is empty and then after its
 * modes were opened, and expects after each start that nothing in it grants a right to group or
 * others.
 */
import { chmodSync, mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBackend } from './server';
import { readSettings } from '../settings';

it('keeps new data, and those of an older version, from other accounts of the machine', async () => {
  const umask = process.umask(0o022);
  const dataDir = mkdtempSync(join(tmpdir(), 'private-'));
  const settings = readSettings({ DATA_DIR: dataDir, LOG_LEVEL: 'silent', CLIENT_DIR: 'none' }, ['--scale', '0']);
  const start = async () => (await createBackend(settings)).app.close();
  // The empty name stands for the folder itself. A mode of 0o755 leaves 0o055 here, so the name is
  // listed.
  const open = () =>
    ['', ...readdirSync(dataDir, { recursive: true, encoding: 'utf8' })].filter(
      (name) => statSync(join(dataDir, name)).mode & 0o077,
    );
  await start();
  const wasOpen = open();
  for (const name of ['', 'database', 'database/data.mdb', 'database/lock.mdb']) chmodSync(join(dataDir, name), 0o755);
  await start();
  expect([wasOpen, open()]).toEqual([[], []]);
  process.umask(umask);
  rmSync(dataDir, { recursive: true });
});
