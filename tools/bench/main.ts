/** `npm run bench`, or some of it: `npm run bench -- start`. */
import { readdirSync } from 'node:fs';
import { type Compare, compare } from './compare';

const asked = process.argv.slice(2);
const names = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.bench.ts'));

for (const name of names.sort()) {
  if (asked.length && !asked.some((word) => name.includes(word))) continue;
  console.log(`\n${name.replace('.bench.ts', '')}`);
  const { default: run } = (await import(`./${name}`)) as { default: (compare: Compare) => Promise<void> };
  await run(compare);
}
