/** The import aliases of `tsconfig.json` in the form that Vite takes. */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

const { paths } = JSON.parse(readFileSync('tsconfig.json', 'utf8')).compilerOptions;

export const aliases = Object.entries(paths).map(([alias, [target]]) => ({
  find: new RegExp(`^${alias.replace('*', '(.*)')}$`),
  replacement: resolve(target.replace('*', '$1')),
}));
