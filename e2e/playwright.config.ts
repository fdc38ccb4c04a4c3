/** The journeys: what a person comes to do, in the built client against a backend with fresh data. */
import { defineConfig } from 'playwright/test';
import { findChrome } from '../tools/chrome.mjs';
import { half } from '../tools/processors.mjs';

export default defineConfig({
  testMatch: '*.journey.ts',
  globalSetup: './backend.ts',
  outputDir: '../test-results',
  fullyParallel: true,
  workers: half,
  // A busy machine takes its time.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  // There one unlucky moment would hold back a day's work; everywhere else a failure has its cause found.
  retries: process.env['CI'] ? 1 : 0,
  reporter: [['line'], ['json', { outputFile: '../.generated/journeys.json' }]],
  use: {
    // What is not there to be clicked says so, long before the journey runs out of time.
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChrome(), args: ['--no-sandbox'] },
  },
});
