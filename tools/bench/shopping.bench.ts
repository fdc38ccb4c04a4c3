/** What is sold in calls scrolls like any other list, and the way to an order brings little code of its own. */
import { readFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import { buildWhenOld } from '../built.mjs';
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

/** What the browser fetches for these files, compressed. */
function weigh(sources: string[]): number {
  const { outputs } = JSON.parse(readFileSync(`${CLIENT}/stats.json`, 'utf8')) as { outputs: Record<string, Output> };
  const files = new Set(Object.keys(outputs).filter((file) => sources.some((source) => source in outputs[file]!.inputs)));
  // A set grows while it is walked through.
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
