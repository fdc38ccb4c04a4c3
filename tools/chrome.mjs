/** Finds the Chromium that tests and PDF pages run in: the setting CHROME_BIN, else one on PATH. */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first has no window's frame to draw, which costs a second of every page that a test opens. */
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

export function findChrome() {
  if (process.env.CHROME_BIN) return process.env.CHROME_BIN;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
}

/** Installs Debian's package where it may; else ends the program and says what to do. */
export function requireChrome() {
  if (!findChrome() && process.getuid?.() === 0) {
    console.log('Installing Chromium for the tests …');
    spawnSync('apt-get update -qq && apt-get install -y -qq chromium-headless-shell', {
      shell: true,
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  }
  const chrome = findChrome();
  if (chrome) return chrome;
  console.error('The tests run in Chromium: install it, or set CHROME_BIN to its path.');
  process.exit(1);
}
