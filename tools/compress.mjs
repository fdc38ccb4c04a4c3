/**
 * Writes a compressed copy beside every larger file of the built client that compresses well. The backend sends the copy to
 * browsers that accept it.
 */
import { readFile, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';

const folder = process.argv[2] ?? 'dist/client';
const SMALLEST = 1000;

const files = await readdir(folder, { recursive: true });
const large = files.filter((file) => /\.(m?js|css|html|json|svg|wasm|bin)$/.test(file));
await Promise.all(
  large.map(async (file) => {
    const path = join(folder, file);
    const content = await readFile(path);
    if (content.length >= SMALLEST) await writeFile(`${path}.br`, await promisify(brotliCompress)(content));
  }),
);
