/** `npm run bench`, or some of it: `npm run bench -- start`. */
import { readdirSync } from 'node:fs';
import { type Compare, compare } from './compare';

const asked = process.argv.slice(2);
const found = readdirSync(import.meta.dirname).flatMap((file) => /^([\w-]+)\.bench\.ts$/.exec(file)?.[1] ?? []);
// What everybody feels comes first.
const names = new Set(['start', ...found.sort()]);

for (const name of names) {
  if (asked.length && !asked.some((word) => name.includes(word))) continue;
  console.log(`\n${name}`);
  const { default: run } = (await import(`./${name}.bench.ts`)) as { default: (compare: Compare) => Promise<void> };
  try {
    await run(compare);
  } catch (error) {
    console.log(`✗ ${error instanceof Error ? error.message : error}`);
    process.exitCode = 1;
  }
}
process.exit();
