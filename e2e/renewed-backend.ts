/**
 * The process of a backend for journeys. At each message it begins anew with the demo's data as it was made, which takes a
 * moment where another process takes seconds. Only whoever has started the process can send one, and no client.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Backend } from '../backend/backend';
import { createBackend } from '../backend/server';
import { readSettings } from '../backend/settings';

/** Some links of the demo are signed. */
const DEMO_FILES = ['database/data.mdb', 'token.key'];

const settings = readSettings();
let backend: Backend | undefined;

function putDemoData(dataDir: string): void {
  const { DEMO_DATA } = process.env;
  if (!DEMO_DATA) return;
  mkdirSync(join(dataDir, 'database'));
  for (const file of DEMO_FILES) cpSync(join(DEMO_DATA, file), join(dataDir, file));
  // Pictures are drawn once for all: nobody's file has the name of another one.
  const files = join(DEMO_DATA, 'files');
  mkdirSync(files, { recursive: true });
  symlinkSync(files, join(dataDir, 'files'), 'junction');
}

async function renew(): Promise<void> {
  if (backend) {
    await backend.app.close();
    rmSync(backend.settings.dataDir, { recursive: true });
    // Several of them stand beside each other, and each would else keep what is over until it holds gigabytes.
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
  // What an ended backend still wanted to read: a timer of the database tells it once more.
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
