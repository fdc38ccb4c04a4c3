/** What a page costs to open. */
import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import type { Page } from 'playwright';

/** The compressed size of all scripts of the client that the page has fetched so far. */
export async function scriptWeight(page: Page): Promise<number> {
  const addresses = await page.evaluate(() =>
    performance.getEntriesByType('resource').map((entry) => new URL(entry.name).pathname),
  );
  const files = new Set(addresses.filter((address) => /^\/[\w-]+\.js$/.test(address)).map((address) => basename(address)));
  if (!files.size) throw new Error('The page has fetched no script');
  const folder = process.env['CLIENT_DIR'] ?? 'dist/client';
  return [...files].reduce((sum, file) => sum + brotliCompressSync(readFileSync(join(folder, file))).length, 0);
}
