/** Runs the generators at once, and again whenever one of their sources changes (for `npm run dev` and `npm run workshop`). */
import { spawnSync } from 'node:child_process';
import { watch } from 'node:fs';

const SOURCES = /texts\.\w+\.json$|zux-[\w-]+\.ts$|\.examples\.ts$|[\\/]theme[\\/]/;

const generate = () => spawnSync(process.execPath, ['tools/generate.mjs'], { stdio: 'inherit' });

export function generateAndWatch() {
  generate();
  let pending;
  watch('src', { recursive: true }, (_, path) => {
    if (!path || !SOURCES.test(path)) return;
    clearTimeout(pending);
    pending = setTimeout(generate, 200);
  });
}
