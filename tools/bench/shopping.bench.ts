/** Shopping calls: whether their catalogue scrolls as smoothly as any other list, and how much code ordering adds. */
import { readFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import { buildWhenOld } from '../install-and-build.mjs';
import type { Compare } from './compare';
import { openPage } from './page';

const CLIENT = 'dist/client';
const CALL = ['src/main.ts', 'src/features/chat/calls/call.page.ts'];
const ORDER = ['basket.flows', 'basket.page', 'checkout.page', 'order-details.page'].map(
  (name) => `src/features/shopping/${name}.ts`,
);

interface Output {
  imports: { path: string; kind: string }[];
  inputs: object;
}

/** The compressed size of all scripts that the browser loads for these source files. */
function weigh(sources: string[]): number {
  const { outputs } = JSON.parse(readFileSync(`${CLIENT}/stats.json`, 'utf8')) as { outputs: Record<string, Output> };
  const files = new Set(Object.keys(outputs).filter((file) => sources.some((source) => source in outputs[file]!.inputs)));
  // `files` grows during the loop, which then visits the new files, too.
  for (const file of files) {
    for (const { path, kind } of outputs[file]!.imports) if (kind === 'import-statement' && outputs[path]) files.add(path);
  }
  const scripts = [...files].filter((file) => file.endsWith('.js'));
  return scripts.reduce((sum, file) => sum + brotliCompressSync(readFileSync(`${CLIENT}/${file}`)).length, 0);
}

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('shopping', true);
  await compare('A frame of 2,000 products, against any list of as many cards', timed('catalogue'), timed('any'), {
    atMost: 1.1,
  });
  await close();
  buildWhenOld();
  await compare(
    'Basket and checkout beside what a call has loaded, of 60 kB',
    () => weigh([...CALL, ...ORDER]) - weigh(CALL),
    () => 60_000,
    { atMost: 1, rounds: 1 },
  );
}
