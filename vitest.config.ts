import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { aliases } from './tools/aliases.mjs';

/** What the backend takes from the client too: its specs run on both sides. */
const SHARED = ['src/design-system/foundation/helpers/conditions', 'src/models/form-definition', 'src/forms/rules'];

/** Specs that run in Node: the backend and the tools. The client's run in Chromium through `ng test`. */
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    include: ['backend/**/*.spec.ts', 'tools/**/*.spec.ts', ...SHARED.map((folder) => `${folder}/**/*.spec.ts`)],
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
