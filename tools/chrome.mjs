/** Finds the Chromium that runs the tests and prints PDFs: the one that CHROME_BIN names, else one on PATH. */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Preferred because it draws no window, which saves two seconds for every page that a test opens. */
const WITHOUT_WINDOW = 'chromium-headless-shell';
const NAMES = [WITHOUT_WINDOW, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

export function findChrome() {
  if (process.env.CHROME_BIN) return process.env.CHROME_BIN;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
}

/**
 * Installs Debian's package of the Chromium without windows if it is missing and this program may install packages. When
 * there is no Chromium at all, it says what to do and ends the program.
 */
export function requireChrome() {
  if (!process.env.CHROME_BIN && !findChrome()?.endsWith(WITHOUT_WINDOW) && process.getuid?.() === 0) {
    console.log('Installing Chromium for the tests …');
    spawnSync(`apt-get update -qq && apt-get install -y -qq ${WITHOUT_WINDOW}`, {
      shell: true,
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  }
  const chrome = findChrome();
  if (chrome) return chrome;
  console.error('The tests run in Chromium: install it, or set CHROME_BIN to its path.');
  process.exit(1);
}
