/** Runs the benchmarks: `npm run bench` all of them, `npm run bench -- start` those with "start" in their names. */
import { spawnSync } from 'node:child_process';
import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildWhenOld } from '../install-and-build.mjs';
import { type Compare, compare } from './compare';

const asked = process.argv.slice(2);
const found = readdirSync(import.meta.dirname).flatMap((file) => /^([\w-]+)\.bench\.ts$/.exec(file)?.[1] ?? []);
// The start comes first, because everybody feels it.
const names = new Set(['start', ...found.sort()]);

const chosen = [...names].filter((name) => !asked.length || asked.some((word) => name.includes(word)));
const isInClient = (name: string) => readFileSync(join(import.meta.dirname, `${name}.bench.ts`), 'utf8').includes('startBackend');
spawnSync(process.execPath, ['tools/generate.mjs'], { stdio: 'inherit' });
if (chosen.some(isInClient)) buildWhenOld();

for (const name of chosen) {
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
