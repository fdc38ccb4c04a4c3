/** Measures how much code a page loads. */
import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import type { Page } from 'playwright';

const folder = process.env['CLIENT_DIR'] ?? 'dist/client';
/** Scripts that only exist to play a phone in the browser: its panel, and the database for its files. */
const PLAYED_PHONE = ['src/core/platform/test-panel.ts', 'node_modules/localforage/dist/localforage.js'];

/** The scripts that the page has loaded so far. Those that contain a file matching `without` do not count. */
export async function scriptsOf(page: Page, without?: RegExp): Promise<string[]> {
  const addresses = await page.evaluate(() =>
    performance.getEntriesByType('resource').map((entry) => new URL(entry.name).pathname),
  );
  const files = new Set(addresses.filter((address) => /^\/[\w-]+\.js$/.test(address)).map((address) => basename(address)));
  if (!files.size) throw new Error('The page has fetched no script');
  const { outputs } = JSON.parse(readFileSync(join(folder, 'stats.json'), 'utf8')) as Stats;
  return [...files].filter((file) => {
    const inputs = Object.keys(outputs[file]!.inputs);
    return !PLAYED_PHONE.includes(inputs.join()) && !inputs.some((input) => without?.test(input));
  });
}

/** The compressed size of these scripts. */
export async function scriptWeight(page: Page, without?: RegExp): Promise<number> {
  const files = await scriptsOf(page, without);
  return files.reduce((sum, file) => sum + brotliCompressSync(readFileSync(join(folder, file))).length, 0);
}

interface Stats {
  /** The source files of each script. */
  outputs: Record<string, { inputs: object }>;
}
