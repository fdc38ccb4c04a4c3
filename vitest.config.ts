import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

/** Specs that run in Node: the backend and the tools. The client's run in Chromium through `ng test`. */
export default defineConfig({
  resolve: { alias: { '@contract': new URL('./src/contract', import.meta.url).pathname } },
  test: {
    include: ['backend/**/*.spec.ts', 'tools/**/*.spec.ts'],
    environment: 'node',
    globals: true,
    setupFiles: ['tools/spec-setup.mjs'],
    // A container often sees more processors than it may use.
    maxWorkers: Math.min(8, availableParallelism()),
    // A busy machine takes its time.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
