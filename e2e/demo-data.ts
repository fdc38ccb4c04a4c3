/** Makes the demo data once for all journeys; each backend begins with a copy. */
import { rmSync } from 'node:fs';
import { startBackend } from './backend';

export default async function makeDemoData(): Promise<() => void> {
  const backend = await startBackend();
  await backend.stop(true);
  process.env['DEMO_DATA'] = backend.dataDir;
  return () => rmSync(backend.dataDir, { recursive: true, force: true });
}
