/** Expiry dates on the shelf: how long the backend counts the due products of all aisles, and how soon a check opens after a scan. */
import { chromium, type Page } from 'playwright';
import type { EntityBase } from '../../src/contract/wire';
import { activityPipeline } from '../../src/core/services/products/batch-queries';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const AISLES = 36;
const BATCHES = 50_000;
/** One batch in ten is still on the shelf; the others have been dealt with. */
const OPEN = 10;
const DAY = 86_400_000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  await backend.fill({ aisles: aisles(), productbatch: batches() });
  // Processor time, as other programs may be at work on the machine.
  const count = async () => {
    const begun = process.cpuUsage();
    const params = { collectionName: 'aisles', where: {}, options: activityPipeline(false, 0, -1) };
    const { status, body } = await backend.call('admin', 'POST', '/api/businesslogic/aggregateQuery', { params });
    if (status !== 200 || body.data.length !== AISLES) throw new Error(JSON.stringify(body).slice(0, 300));
    const { user, system } = process.cpuUsage(begun);
    return (user + system) / 1000;
  };
  await compare('What is due in 36 aisles with 50,000 batches, of 150 ms', count, () => 150, { atMost: 1 });
  await backend.stop();
  await compare('From a code to its control, beside the requests, of 250 ms', fromCodeToControl, () => 250, {
    atMost: 1,
    rounds: 1,
  });
}

const shared = { _tenantRef: 'garden', _acl: acl(['all']) };
const aisles = (): EntityBase[] =>
  Array.from({ length: AISLES }, (_, at) => ({
    _id: `aisle${at}`,
    title: `Aisle ${at}`,
    locationRef: 'north',
    ...shared,
    withdrawalDelay: 1,
    markdownDelay: 3,
    stockDelay: 5,
  }));
const batches = (): EntityBase[] =>
  Array.from({ length: BATCHES }, (_, at) => ({
    _id: `batch${at}`,
    aisleRef: `aisle${at % AISLES}`,
    locationRef: 'north',
    productRef: `product${at % 900}`,
    ...shared,
    date: new Date(Date.now() + ((at % 60) - 2) * DAY),
    ...(at % OPEN && { archived: true, treatedDate: new Date(Date.now() - (at % 300) * DAY) }),
  }));

const CODES = ['3760123000178', '3760123000185', '3760123000161', '3760123000017'];

/**
 * Scans codes as on a device with a built-in reader: a check opens, is left, and the next code is read. Answers the median
 * milliseconds, without the time of the requests.
 */
async function fromCodeToControl(): Promise<number> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })).newPage();
  const token = await backend.signIn('store@marigold.example');
  await page.addInitScript(() => sessionStorage.setItem('played-phone', JSON.stringify({ model: 'TC52' })));
  await page.addInitScript(knowUser, token);
  await page.goto(`${backend.addressOf('tolvarin')}/?device=phone#/login/${token}?returnUrl=menu/home`);
  await page.locator('app-productbatch-grid').getByText('Fresh food').click();
  await page.locator('product-batch-page zux-entity').first().waitFor();
  const times: number[] = [];
  for (const code of CODES) times.push(await controlOf(page, code));
  await browser.close();
  await backend.stop();
  // The first scan does not count, because it also loads the form.
  return times.slice(1).sort((one, other) => one - other)[1]!;
}

async function controlOf(page: Page, code: string): Promise<number> {
  const control = page.locator('zux-form-product-batch');
  const start = await page.evaluate((text) => {
    // The browser remembers only a limited number of requests, and would not note the later ones.
    performance.clearResourceTimings();
    window.playedPhone.scan(text);
    return performance.now();
  }, code);
  await control.waitFor();
  const [now, requests] = await page.evaluate((since) => {
    const entries = performance
      .getEntriesByType('resource')
      .filter(({ name, startTime }) => startTime >= since - 5 && /\/api\//.test(name));
    return [performance.now(), entries.reduce((sum, { duration }) => sum + duration, 0)] as const;
  }, start);
  await page.waitForTimeout(600);
  await page.locator('zux-ion-modal').last().getByRole('button', { name: 'Close' }).first().click();
  await control.waitFor({ state: 'detached' });
  return now - start - requests;
}
