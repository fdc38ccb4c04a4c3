/** Scanning with the camera: how soon a code or date is read, its product found, and the page shown. */
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { barcodePicture, connectCamera, holdBeforeCamera, printedPicture } from '../../e2e/camera';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { openPage } from './page';

const KNOWN = '3760123000000';
const BATCHES = 'Found in these aisles';
const DATE = '[0-9]{2}-[0-9]{2}-[0-9]{4}';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('scan');
  await compare('A scanned product found among 10,000, of 16 ms', timed('scan'), () => 16, { atMost: 1 });
  await close();

  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true });
  // The compiler adds calls of `__name` to functions, also to those that run in the page.
  await page.addInitScript('globalThis.__name = (named) => named');
  const token = await backend.signIn('store@marigold.example');
  await page.addInitScript(knowUser, token);
  await page.goto(`${backend.addressOf('tolvarin')}/?device=phone#/login/${token}`);
  await connectCamera(page, barcodePicture(KNOWN));

  const screen = () => timeToScreen(page);
  await compare('From a read code to the page that it opens, of 500 ms', screen, () => 500, { atMost: 1, rounds: 5 });
  const code = () => timeToAnswer(page, { scanMode: 'default' }, barcodePicture(KNOWN));
  await compare('From a code in view to its answer, of 300 ms', code, () => 300, { atMost: 1, rounds: 5 });
  const date = () => timeToAnswer(page, { scanMode: 'ocr', currentOcrRegex: { regex: DATE } }, printedPicture('12-06-2027'));
  await compare('From a date in view to its answer, of 1 s', date, () => 1000, { atMost: 1, rounds: 5 });
  await browser.close();
  await backend.stop();
}

/** Milliseconds from the scanner's answer until the page that it opens is shown. */
async function timeToScreen(page: Page): Promise<number> {
  const read = page.evaluate(
    () =>
      new Promise<number>((resolve) =>
        document.addEventListener('scannedSuccess', () => resolve(performance.now()), { once: true, capture: true }),
      ),
  );
  await page.getByRole('button', { name: 'Scan a code' }).click();
  await page.getByText(BATCHES).waitFor();
  const took = (await page.evaluate(() => performance.now())) - (await read);
  await page.keyboard.press('Escape');
  await page.getByText(BATCHES).waitFor({ state: 'detached' });
  return took;
}

/** Milliseconds from when a picture appears before the running camera until the scanner answers. */
async function timeToAnswer(page: Page, props: object, picture: string): Promise<number> {
  await holdBeforeCamera(page, '');
  await page.evaluate((wanted) => {
    const scanner = Object.assign(document.createElement('zux-scandit'), wanted);
    // The size that the scanner has in its dialog.
    scanner.style.cssText = 'position:fixed;inset:230px 0 auto;height:605px;z-index:9999';
    document.body.append(scanner);
  }, props);
  await page.waitForTimeout(2000);
  const took = await page.evaluate(async (address) => {
    const scanner = document.querySelector('body > zux-scandit');
    const answer = new Promise((resolve) => scanner?.addEventListener('scannedSuccess', resolve, { once: true }));
    const start = performance.now();
    window.beforeCamera = address;
    await answer;
    scanner?.remove();
    return performance.now() - start;
  }, picture);
  return took;
}
