/** Settings of the journeys: tests that do what people come to do, with the built client and a backend with fresh data. */
import { defineConfig } from 'playwright/test';
import { findChrome } from '../tools/chrome.mjs';
import { half } from '../tools/processors.mjs';

export default defineConfig({
  testMatch: '*.journey.ts',
  globalSetup: './backend.ts',
  outputDir: '../test-results',
  fullyParallel: true,
  workers: half,
  // Busy machines need long: the longest journey takes more than a minute on a machine that has nothing else to do.
  timeout: 300_000,
  expect: { timeout: 30_000 },
  // On the CI server a journey may be tried again, so that one unlucky moment does not hold up a day's work. Everywhere else
  // the cause of a failure has to be found.
  retries: process.env['CI'] ? 1 : 0,
  reporter: [['line'], ['json', { outputFile: '../.generated/journeys.json' }]],
  use: {
    // A missing button or field fails here, long before the whole journey runs out of time.
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChrome(), args: ['--no-sandbox'] },
  },
});
