import { defineConfig } from 'vitest/config';
import { aliases } from './tools/aliases.mjs';
import { half } from './tools/processors.mjs';
import { SHARED_FOLDERS, SHARED_HELPERS } from './tools/shared-code.cjs';

/** Specs that run in Node: the backend and the tools. The client's run in Chromium through `ng test`. */
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    include: [
      ...['backend', 'tools', ...SHARED_FOLDERS].map((folder) => `${folder}/**/*.spec.ts`),
      ...SHARED_HELPERS.map((helper) => `${helper}.spec.ts`),
    ],
    environment: 'node',
    globals: true,
    setupFiles: ['tools/spec-setup.mjs'],
    // Nothing here keeps anything between two specs, and to read all modules anew for each file takes as long as the specs.
    isolate: false,
    maxWorkers: half,
    // A busy machine takes its time.
    testTimeout: 300_000,
    hookTimeout: 300_000,
  },
});
