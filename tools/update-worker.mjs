/** Writes the service worker of the built client. It does nothing but differ from build to build: so browsers notice a new one. */
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const folder = process.argv[2] ?? 'dist/client';

// The index names the files of the build, which bear the hashes of their content.
const build = createHash('sha256')
  .update(await readFile(join(folder, 'index.html')))
  .digest('hex');
await writeFile(
  join(folder, 'update-worker.js'),
  `/* ${build} */\naddEventListener('message', ({ data }) => data?.type === 'SKIP_WAITING' && skipWaiting());\n`,
);
