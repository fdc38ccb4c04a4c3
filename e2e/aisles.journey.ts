import type { Page } from 'playwright/test';
import { expect, journey, writeIn } from './journey';

const user = 'store@marigold.example';
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();
const aisle = (page: Page, name: string) => page.locator('app-productbatch-grid zux-entity', { hasText: name });

/** Types a code instead of scanning it, as people do when the camera does not recognise it. */
async function scan(page: Page, code: string): Promise<void> {
  const scanner = page.locator('zux-form-barcode-dialog');
  await scanner.getByText('Keyboard').click();
  await writeIn(scanner.getByRole('textbox'), code);
  await button(page, 'Done').click();
}

journey('A store manager walks an aisle until nothing on it is past its date', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user, path: 'menu/home' });
  let lists = 0;
  page.on('request', (request) => {
    // Only the list of today's products asks for those that have been dealt with: count how often it loads.
    if (request.method() === 'GET' && /productbatch.*treatedDate/.test(decodeURIComponent(request.url()))) lists++;
  });
  await aisle(page, 'Fresh food').click();
  const due = page.locator('product-batch-page .score strong');
  await expect(due).toHaveText(/^0\/\d+$/);
  const count = Number((await due.innerText()).split('/')[1]);
  expect(lists).toBe(1);

  await button(page, 'Scan').click();
  for (let at = 0; at < count; at++) {
    // The scanner opens again when the last answer has been saved. Products that are still to check come first in the list.
    await expect(page.locator('zux-form-barcode-dialog')).toBeVisible();
    const code = await page
      .locator('product-batch-page zux-entity')
      .getByText(/^\d{13}$/)
      .first()
      .innerText();
    await scan(page, code);
    const control = page.locator('zux-ion-modal', { has: page.locator('zux-form-product-batch') });
    await expect(control.getByText(code)).toBeVisible();
    if (at === 0) {
      await page.getByRole('combobox', { name: /Next expiry/ }).click();
      await page.locator('zux-calendar').getByRole('button', { name: 'Next' }).click();
      await page.getByRole('gridcell', { name: / 20 / }).last().click();
    } else await control.getByText(/^(Still out|Out) of stock$/).click();
    await button(page, at < count - 1 ? 'Next' : 'Save').click();
    await expect(control).toBeHidden();
  }
  await expect(due).toHaveText(/^(\d+)\/\1$/);
  expect(lists).toBe(1);
  await button(page, 'Close').click();
  await expect(aisle(page, 'Fresh food')).toContainText(/(\d+) of \1 done/);
});

journey('A reader built into the phone opens what it reads, and a new product is created on the way', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user, path: 'menu/home' });
  const read = (code: string) => page.evaluate((text) => window.playedPhone.scan(text), code);
  await page.evaluate(() => sessionStorage.setItem('played-phone', JSON.stringify({ model: 'TC52' })));
  await page.reload();
  await aisle(page, 'Fresh food').click();
  // Open the aisle first: a code that is read before would come too early.
  await page.locator('product-batch-page app-page-header').waitFor({ state: 'attached' });
  await read('4012345678901');
  await expect(page.getByText('No product has the code 4012345678901. Create it?')).toBeVisible();
  // A code that is read while a question is open must be ignored.
  await read('3760123000178');
  await button(page, 'Yes').click();
  // The first catalogue is chosen already.
  await expect(page.getByRole('combobox', { name: /^Catalogue/ })).toContainText('Food and drink');
  await writeIn(page.getByRole('textbox', { name: /^Title/ }), 'Elderflower soda 330 ml');
  await button(page, 'Save').click();
  const control = page.locator('zux-ion-modal', { has: page.locator('zux-form-product-batch') });
  await expect(control).toContainText('Elderflower soda 330 ml');
  await control.getByText('Out of stock', { exact: true }).click();
  await button(page, 'Save').click();
  await expect(control).toBeHidden();
  await page.getByRole('tab', { name: 'Inventory' }).click();
  await writeIn(page.locator('product-batch-page').getByRole('textbox', { name: 'Search' }), 'Elderflower');
  await expect(page.locator('product-batch-page zux-entity', { hasText: 'Elderflower soda 330 ml' })).toBeVisible();
});

journey('A cut between two saves loses no batch and makes none twice', async ({ openClient }) => {
  let isCut = true;
  const page = await openClient({
    device: 'phone',
    user,
    path: 'menu/home',
    calls: {
      '**/api/productbatch/*': (route) => {
        // By then the new batch has been saved, but the old one has not been archived yet.
        const isLast = route.request().postData()?.includes('"archived":true') ?? false;
        if (!isCut || !isLast) return route.fallback();
        isCut = false;
        return route.abort();
      },
    },
  });
  await aisle(page, 'Fresh food').click();
  await button(page, 'Scan').click();
  await scan(page, '3760123000185');
  const control = page.locator('zux-ion-modal', { has: page.locator('zux-form-product-batch') });
  await control.getByText('Out of stock', { exact: true }).click();
  await button(page, 'Save').click();
  await button(page, 'OK').click();
  // The answer is still in the form, so it can be saved again.
  await button(page, 'Save').click();
  await expect(control).toBeHidden();
  await expect(page.locator('product-batch-page .score strong')).toHaveText(/^1\//);
  await page.getByRole('tab', { name: 'Inventory' }).click();
  await writeIn(page.locator('product-batch-page').getByRole('textbox', { name: 'Search' }), "Baker's rolls");
  await expect(page.getByText('1 entry', { exact: true })).toBeVisible();
});
