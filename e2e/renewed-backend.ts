/**
 * The process of a backend for journeys. With each message it starts anew with the original demo data. That takes a moment,
 * while a new process would take seconds. Only the process that has started this one can send it messages; clients cannot.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Backend } from '../backend/backend';
import { createBackend } from '../backend/start/server';
import { readSettings } from '../backend/settings';

/** The key belongs to the data, because some links of the demo are signed with it. */
const DEMO_FILES = ['database/data.mdb', 'token.key'];

const settings = readSettings();
let backend: Backend | undefined;

function putDemoData(dataDir: string): void {
  const { DEMO_DATA } = process.env;
  if (!DEMO_DATA) return;
  mkdirSync(join(dataDir, 'database'));
  for (const file of DEMO_FILES) cpSync(join(DEMO_DATA, file), join(dataDir, file));
  // All backends share the folder of pictures, which are drawn once. Files that journeys upload have names of their own.
  const files = join(DEMO_DATA, 'files');
  mkdirSync(files, { recursive: true });
  symlinkSync(files, join(dataDir, 'files'), 'junction');
}

async function renew(): Promise<void> {
  if (backend) {
    await backend.app.close();
    // A picture that was still being drawn may be stored meanwhile.
    rmSync(backend.settings.dataDir, { recursive: true, maxRetries: 10 });
    // Free the former backend's memory. Several such processes run at the same time, and each could grow to gigabytes.
    backend = undefined;
    globalThis.gc?.();
  }
  const dataDir = mkdtempSync(join(settings.dataDir, 'data-'));
  putDemoData(dataDir);
  backend = await createBackend({ ...settings, dataDir });
  await backend.app.listen({ port: settings.port, host: settings.host });
}

process.on('unhandledRejection', (error) => {
  console.error('In the backend of a journey:', error);
});
process.on('uncaughtException', (error) => {
  // A timer of the closed database may still try to read; that does not matter.
  if (error.message.includes('invalid read txn')) return;
  console.error(error);
  process.exit(1);
});
process.on('message', () => {
  renew().then(
    () => process.send?.('renewed'),
    (error: unknown) => {
      console.error(error);
      process.exit(1);
    },
  );
});
process.on('disconnect', () => process.exit());
