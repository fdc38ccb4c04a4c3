import { defineConfig } from 'vitest/config';
import { half } from './tools/processors.mjs';

/** The client's specs, which `ng test` runs in Chromium. */
export default defineConfig({
  // Runs at the same time would take each other's prepared packages away.
  plugins: [{ name: 'own-cache', config: () => ({ cacheDir: process.env['SPEC_CACHE'] ?? '.generated/specs' }) }],
  test: {
    // A busy machine takes its time, also to open the browser.
    browser: { screenshotFailures: false, connectTimeout: 300_000 },
    setupFiles: ['tools/spec-setup.mjs'],
    // Which specs would share a page depends on the machine, and they leave things behind.
    isolate: true,
    maxWorkers: half,
    // A finger on a page that gets no time is taken for a scroll. Elsewhere a failure has its cause found.
    retry: process.env['CI'] ? 1 : 0,
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
